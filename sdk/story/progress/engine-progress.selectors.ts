/*
 * Reads the two load shares. Both selectors build on one that puts the defaults in place of a
 * state that is undefined.
 */
import { createSelector } from '@ngxs/store';
import {
  ENGINE_PROGRESS,
  engineProgressDefaults,
  EngineProgressStateModel,
} from './engine-progress.model';

const getState = createSelector(
  [ENGINE_PROGRESS],
  (state: EngineProgressStateModel = engineProgressDefaults) => state,
);

export const getStoryLoadProgress = createSelector(
  [getState],
  ({ storyLoadProgress }) => storyLoadProgress,
);
export const getChunkLoadProgress = createSelector(
  [getState],
  ({ chunkLoadProgress }) => chunkLoadProgress,
);
