/*
 * Reads the chapters' slice for the rest of the app. The selectors form a chain: the slice gives
 * the list and the selected id, these give an index, the index gives the selected chapter, and
 * most of the others take one member of that chapter. NGXS keeps an answer until its inputs
 * change, so a link that returns the same object stops the chain there. Fallbacks for absent
 * members are therefore constants shared by all callers, who must not change them.
 */
import { createSelector } from '@ngxs/store';
import { DefaultBackground } from '../../shell/colors/gradient-background';
import { getViewLanguage } from '../../shell/view/view.selectors';
import { getAskedQuestion } from '../quiz/quiz.selectors';
import { ContentBlock } from './content-block';
import {
  ChapterMediaEntry,
  LegendEntry,
  StoryChapter,
  TimelineMapEntry,
  VisibilityLayer,
} from './story-chapter';
import {
  STORY_CHAPTERS,
  StoryChaptersStateDefaults,
  StoryChaptersStateModel,
} from './story-chapters.model';

// A selector that makes its answer anew emits whenever its slice changes.
const NO_AUDIO: ChapterMediaEntry[] = [];
const NO_BLOCKS: ContentBlock[] = [];
const NO_LAYERS: VisibilityLayer[] = [];
const NO_LEGEND: LegendEntry[] = [];
const NO_MAPS: TimelineMapEntry[] = [];

/**
 * The default applies while the store has no such slice, so that the selectors below can take the
 * state apart without a check.
 */
const getState = createSelector(
  [STORY_CHAPTERS],
  (state: StoryChaptersStateModel = StoryChaptersStateDefaults) => state,
);

// All chapters

export const getStoryChapters = createSelector([getState], ({ chapters }) => chapters);
export const getChaptersViewed = createSelector([getState], ({ chaptersViewed }) => chaptersViewed);
/**
 * Makes a new selector at each call, with a memory of its own. It gives undefined for an id that
 * isn't in the list.
 */
export const getChapter = (chapterId: string) =>
  createSelector([getStoryChapters], (chapters) => chapters.find(({ id }) => id === chapterId));
export const getChapterCount = createSelector([getStoryChapters], (chapters) => chapters.length);
export const getAllChaptersBackground = createSelector([getStoryChapters], (chapters) =>
  chapters.map(({ background }) => background),
);
/**
 * A chapter without layers gives an empty list and keeps its place, so the positions match those
 * of the chapters.
 */
export const getAllChaptersCurrentLayers = createSelector([getStoryChapters], (chapters) =>
  chapters.map(layersOf),
);
export const getChaptersLoaded = createSelector([getStoryChapters], (chapters) => ({
  count: chapters.length,
  modelChapters: chapters.filter(isModelReady).length,
  animationChapters: chapters.filter(isAnimationReady).length,
}));
/**
 * `every` is true for an empty list, so without the check of the length a story with no chapters
 * would count as loaded.
 */
export const getAllChaptersModelsReady = createSelector(
  [getStoryChapters],
  (chapters) => chapters.length > 0 && chapters.every(isModelReady),
);
export const getAllChaptersAnimationsReady = createSelector(
  [getStoryChapters],
  (chapters) => chapters.length > 0 && chapters.every(isAnimationReady),
);
/** Always empty. The chapters' pictures are in the slice "storyThumbnails". */
export const getRegisteredThumbnails = createSelector([getState], ({ thumbnails }) => thumbnails);

// The selected chapter

export const getSelectedChapterId = createSelector(
  [getState],
  ({ selectedChapter }) => selectedChapter,
);
/** -1 while no chapter is selected. */
export const getSelectedChapterIndex = createSelector(
  [getStoryChapters, getSelectedChapterId],
  (chapters, selectedId) => chapters.findIndex(({ id }) => id === selectedId),
);
/**
 * Null both when nothing is selected and when the selected id isn't in the list: the index is -1
 * in either case.
 */
export const getSelectedChapter = createSelector(
  [getStoryChapters, getSelectedChapterIndex],
  (chapters, index): StoryChapter | null => chapters[index] ?? null,
);
/**
 * With nothing selected this is the first chapter, as -1 + 1 is 0. After the last chapter it is
 * undefined.
 */
export const getNextChapter = createSelector(
  [getStoryChapters, getSelectedChapterIndex],
  (chapters, index): StoryChapter | undefined => chapters[index + 1],
);
/**
 * Undefined at the first chapter, where the index becomes -1, and also with nothing selected,
 * where it becomes -2.
 */
export const getPreviousChapter = createSelector(
  [getStoryChapters, getSelectedChapterIndex],
  (chapters, index): StoryChapter | undefined => chapters[index - 1],
);
export const getIsChapterAnimated = createSelector(
  [getState],
  ({ isChapterAnimated }) => isChapterAnimated,
);
export const getSelectedChapterTitle = createSelector(
  [getSelectedChapter],
  (chapter) => chapter?.info?.displayName,
);
export const getSelectedChapterReadyState = createSelector(
  [getSelectedChapter],
  (chapter) => chapter?.readyState,
);
export const getSelectedChapterModelReady = createSelector(
  [getSelectedChapterReadyState],
  (readyState) => !!readyState?.model,
);
/**
 * A background of null, which the actions allow, gives the default too.
 */
export const getSelectedChapterBackground = createSelector(
  [getSelectedChapter],
  (chapter) => chapter?.background ?? DefaultBackground,
);
/**
 * The keys of `media` play no part: an entry counts by its `streamType`.
 */
export const getSelectedChapterAllAudio = createSelector([getSelectedChapter], (chapter) => {
  const entries = Object.values(chapter?.media ?? {});
  return entries.length ? entries.filter(({ data }) => data.streamType === 'audio') : NO_AUDIO;
});
/** The narration in the language of the view. */
export const getSelectedChapterAudio = createSelector(
  [getSelectedChapterAllAudio, getViewLanguage],
  (entries, language) => entries.find(({ data }) => (data.lang ?? 'en') === language),
);
export const getSelectedChapterLegend = createSelector(
  [getSelectedChapter],
  (chapter) => chapter?.legend ?? NO_LEGEND,
);
export const getSelectedChapterClippingPlanes = createSelector(
  [getSelectedChapter],
  (chapter) => chapter?.clippingPlanes,
);
/** From where the selected chapter wants to be seen, or else the question that is asked about it. */
export const getChapterCamera = createSelector(
  [getSelectedChapter, getAskedQuestion],
  (chapter, question) => {
    // A question about another chapter must not move the camera of this one. With neither a
    // chapter nor a question both ids are undefined and equal, and the camera is undefined as
    // well.
    const asked = question?.chapterId === chapter?.id ? question?.sceneConfig?.camera : undefined;
    return asked?.location ?? chapter?.camera?.location;
  },
);
/**
 * These are the layers under `src`; the ones under `current` come from the next selector. Both
 * fall back to the same empty list.
 */
export const getSelectedChapterSrcLayers = createSelector(
  [getSelectedChapter],
  (chapter) => chapter?.visibilityLayers?.src?.layers ?? NO_LAYERS,
);
export const getSelectedChapterCurrentLayers = createSelector([getSelectedChapter], layersOf);
export const getSelectedChapterCurrentLayersIndex = createSelector(
  [getSelectedChapter],
  (chapter) => chapter?.visibilityLayers?.current?.index,
);
export const getSelectedChapterCurrentLayersPosition = createSelector(
  [getSelectedChapter],
  (chapter) => chapter?.visibilityLayers?.current?.position,
);
export const getSelectedChapterContentBlocks = createSelector(
  [getSelectedChapter],
  (chapter) => chapter?.contentBlocks ?? NO_BLOCKS,
);
export const getSelectedChapterTimelineMap = createSelector(
  [getSelectedChapter],
  (chapter) => chapter?.timelineMap ?? NO_MAPS,
);

/**
 * This and the two functions below are used while the selectors above are being created. That
 * works because function declarations are hoisted; as constants they would not be initialised yet.
 */
function layersOf(chapter: StoryChapter | null): VisibilityLayer[] {
  return chapter?.visibilityLayers?.current?.layers ?? NO_LAYERS;
}

function isModelReady({ readyState }: StoryChapter): boolean {
  return !!readyState?.model;
}

function isAnimationReady({ readyState }: StoryChapter): boolean {
  return !!readyState?.animation;
}
