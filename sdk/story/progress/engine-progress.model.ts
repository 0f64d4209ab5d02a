import { StateToken } from '@ngxs/store';

/** How much has loaded, from 0 to 1. */
export interface EngineProgressStateModel {
  /** Of the whole story. */
  storyLoadProgress: number;
  /** Of what is loading now. */
  chunkLoadProgress: number;
}

export const ENGINE_PROGRESS = new StateToken<EngineProgressStateModel>('engineProgress');

export const engineProgressDefaults: EngineProgressStateModel = {
  storyLoadProgress: 0,
  chunkLoadProgress: 0,
};
