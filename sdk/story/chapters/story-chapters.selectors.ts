import { createSelector } from '@ngxs/store';
import { getViewLanguage } from '../../shell/view/view.selectors';
import {
  STORY_CHAPTERS,
  storyChaptersDefaults,
  StoryChaptersStateModel,
} from './story-chapters.model';

const getState = createSelector(
  [STORY_CHAPTERS],
  (state: StoryChaptersStateModel = storyChaptersDefaults) => state,
);

export const getStoryChapters = createSelector([getState], ({ chapters }) => chapters);
export const getChapterCount = createSelector([getState], ({ chapters }) => chapters.length);
export const getIsChapterAnimated = createSelector(
  [getState],
  ({ isChapterAnimated }) => isChapterAnimated,
);

export const getSelectedChapterId = createSelector(
  [getState],
  ({ selectedChapter }) => selectedChapter,
);
export const getSelectedChapter = createSelector(
  [getState],
  ({ chapters, selectedChapter }) => chapters.find(({ id }) => id === selectedChapter) ?? null,
);
/** -1 while no chapter is selected. */
export const getSelectedChapterIndex = createSelector([getState], ({ chapters, selectedChapter }) =>
  chapters.findIndex(({ id }) => id === selectedChapter),
);
/** The narration in the language of the view. */
export const getSelectedChapterAudio = createSelector(
  [getSelectedChapter, getViewLanguage],
  (chapter, language) =>
    Object.values(chapter?.media ?? {}).find(
      ({ data }) => data.streamType === 'audio' && (data.lang ?? 'en') === language,
    ),
);
export const getSelectedChapterCurrentLayers = createSelector(
  [getSelectedChapter],
  (chapter) => chapter?.visibilityLayers?.current?.layers ?? [],
);
