/*
 * Holds how much of the story and of the current chunk has loaded. Each report replaces both
 * numbers as they come, and a reset brings back the zeros.
 */
import { Injectable } from '@angular/core';
import { Action, State, StateContext } from '@ngxs/store';
import * as EngineProgressActions from './engine-progress.actions';
import {
  ENGINE_PROGRESS,
  engineProgressDefaults,
  EngineProgressStateModel,
} from './engine-progress.model';

type Context = StateContext<EngineProgressStateModel>;

@State<EngineProgressStateModel>({ name: ENGINE_PROGRESS, defaults: engineProgressDefaults })
@Injectable()
export class EngineProgressState {
  @Action(EngineProgressActions.SetProgress)
  setProgress(
    ctx: Context,
    { storyLoadProgress, chunkLoadProgress }: EngineProgressActions.SetProgress,
  ) {
    // This replaces the whole model, so a field added to it has to be set here too.
    ctx.setState({ storyLoadProgress, chunkLoadProgress });
  }

  @Action(EngineProgressActions.ResetProgress)
  resetProgress(ctx: Context) {
    ctx.setState(engineProgressDefaults);
  }
}
