import { createSelector, StateToken } from '@ngxs/store';

interface EngineProgressStateModel {
  storyLoadProgress: number;
}

const ENGINE_PROGRESS = new StateToken<EngineProgressStateModel>('engineProgress');

/** How much of the story has loaded, from 0 to 1. */
export const getStoryLoadProgress = createSelector(
  [ENGINE_PROGRESS],
  (state: EngineProgressStateModel = { storyLoadProgress: 0 }) => state.storyLoadProgress,
);
