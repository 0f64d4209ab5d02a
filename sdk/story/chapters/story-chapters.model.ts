import { StateToken } from '@ngxs/store';
import { GradientBackground } from './gradient-background';

export interface VisibilityLayer {
  name: string;
  objectIds: string[];
}

/** A clip of the chapter, and which language it speaks. */
export interface ChapterMediaEntry {
  data: { clipId: string; streamType: 'audio' | 'videos'; lang?: string };
}

/** One chapter of the story. */
export interface StoryChapter {
  id: string;
  info?: { displayName?: string; description?: string };
  background?: GradientBackground | null;
  legend?: unknown[];
  contentBlocks?: unknown[];
  media?: Record<string, ChapterMediaEntry>;
  visibilityLayers?: { current?: { layers?: VisibilityLayer[] } };
}

export interface StoryChaptersStateModel {
  chapters: StoryChapter[];
  /** Its id. */
  selectedChapter: string | null;
  isChapterAnimated: boolean;
}

export const STORY_CHAPTERS = new StateToken<StoryChaptersStateModel>('storyChapters');

export const storyChaptersDefaults: StoryChaptersStateModel = {
  chapters: [],
  selectedChapter: null,
  isChapterAnimated: false,
};
