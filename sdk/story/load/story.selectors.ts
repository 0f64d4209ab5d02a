/*
 * Gives the app read access to single fields of the story slice. All selectors build on
 * `getState`, directly or through another one, so its fallback holds for them too.
 */
import { createSelector } from '@ngxs/store';
import { STORY, storyDefaults, StoryStateModel } from './story.model';

/**
 * One shared array: a new one for each call would look like a change to whoever compares by
 * reference.
 */
const NO_TAGS: string[] = [];

/**
 * The default applies when the slice is undefined, as in a store where the story state isn't
 * registered.
 */
const getState = createSelector([STORY], (state: StoryStateModel = storyDefaults) => state);

export const getStory = createSelector([getState], ({ story }) => story);
export const getStoryId = createSelector([getState], ({ storyId }) => storyId);
/** Unknown where the story comes as it was written. */
export const getStoryLanguage = createSelector(
  [getStory],
  (story) => (story?.['lang'] as string | undefined) ?? null,
);
export const getStoryTags = createSelector([getStory], (story) => story?.tags ?? NO_TAGS);
export const getStoryInfo = createSelector(
  [getStoryId, createSelector([getState], ({ storyType }) => storyType)],
  (id, type) => ({ id, type }),
);
export const getIncomingStoryInfo = createSelector([getState], ({ incoming }) => incoming);

export const getLoadingChunk = createSelector([getState], ({ loadingChunk }) => loadingChunk);
export const getLoadChunks = createSelector([getState], ({ loadChunks }) => loadChunks);
export const getLoadChunksRemaining = createSelector(
  [getState],
  ({ loadChunksRemaining }) => loadChunksRemaining,
);
