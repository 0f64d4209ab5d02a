/*
 * Turns the outcome of loading a story into signals for the engine, the embedding page and the
 * error page. A failure is announced first and then redirects. Success, meaning that the models of
 * all chapters are ready, dispatches a ready action and reports the current chapter as activated.
 * The platform decides which ready action fires the engine's start event.
 */
import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { filter } from 'rxjs';
import { EngineEvent } from '../../engine-bridge/engine-event';
import { EngineService } from '../../engine-bridge/engine.service';
import { Platform } from '../../shell/environment/enums';
import { environment } from '../../shell/environment/environment';
import { ErrorType, OUT_OF_REACH } from '../../shell/errors/error.model';
import { ErrorService } from '../../shell/errors/error.service';
import { createListener } from '../../shell/store/create-listener';
import { getWidgetUrlConfig } from '../../shell/widget/widget.selectors';
import { AnimationService } from '../../story/animation/animation.service';
import {
  getAllChaptersModelsReady,
  getSelectedChapterIndex,
} from '../../story/chapters/story-chapters.selectors';
import * as StoryActions from '../../story/load/story.actions';

/** A story that can't be loaded ends in the error page. */
export function watchStoryErrors(): void {
  const store = inject(Store);
  const errorService = inject(ErrorService);
  createListener().onDispatched(StoryActions.LoadFail, ({ id, isOutOfReach }) => {
    // The page around the viewer hears of it before this one goes.
    Orvex.fatalError('STORY', `The story "${id}" can't be loaded`);
    // No story is on its way any more once loading has failed.
    store.dispatch(new StoryActions.SetIncomingStoryId(null, null));
    const errorCode = isOutOfReach ? OUT_OF_REACH : undefined;
    // The story is named only if the address doesn't already do so. If x fails at an address with
    // id y, errorStory is "x"; at an address with id x it stays undefined.
    const errorStory = id === store.selectSnapshot(getWidgetUrlConfig).id ? undefined : id;
    errorService.redirectToErrorPage(ErrorType.Content, errorCode, undefined, { errorStory });
  });
}

/** Tells the engine, and whoever embeds the viewer, that the story can be used. */
export function watchStoryReady(): void {
  const store = inject(Store);
  const animationService = inject(AnimationService);
  const engineService = inject(EngineService);
  const listener = createListener();
  // The filter drops the "not ready" values, so this runs again whenever readiness comes back
  // after it was lost.
  listener.follow(store.select(getAllChaptersModelsReady).pipe(filter(Boolean)), () => {
    store.dispatch(new StoryActions.OrvexReadyWeb());
    const index = store.selectSnapshot(getSelectedChapterIndex);
    const time = animationService.getTime();
    // No chapter has really changed, so old and new are the same index: with the first one
    // selected, both are 0.
    const change = { oldChapterIndex: index, newChapterIndex: index, time };
    engineService.fireEvent(EngineEvent.TimelineChaptersActivated, change);
  });
  const isSDK = environment.platform === Platform.SDK;
  // On the web, the dispatch above is what is heard here, so the start is told before the
  // chapter's activation. In the SDK the start waits for its own action, whenever that is
  // dispatched.
  listener.onDispatched(isSDK ? StoryActions.OrvexReadySDK : StoryActions.OrvexReadyWeb, () =>
    engineService.fireEvent(EngineEvent.Started, null),
  );
}
