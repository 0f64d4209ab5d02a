import { StateToken } from '@ngxs/store';
import { StatePatch } from '../../shell/undo/undo.model';
import { StoryChapter } from './story-chapter';

/** The chapters of the open story, and which one shows. */
export interface StoryChaptersStateModel {
  loading: boolean;
  chapters: StoryChapter[];
  /** Their ids, in the order in which they were first selected. */
  chaptersViewed: string[];
  /** Its id. */
  selectedChapter: string | null;
  isChapterAnimated: boolean;
  /** The pictures of the chapters are in "storyThumbnails". */
  thumbnails: ReadonlyMap<string, unknown>;
  /** Changes of a drag that isn't finished: they join the next undo step. */
  patches: StatePatch[];
  inversePatches: StatePatch[];
}

export const STORY_CHAPTERS = new StateToken<StoryChaptersStateModel>('storyChapters');

export const StoryChaptersStateDefaults: StoryChaptersStateModel = {
  loading: false,
  chapters: [],
  chaptersViewed: [],
  selectedChapter: null,
  isChapterAnimated: false,
  thumbnails: new Map(),
  patches: [],
  inversePatches: [],
};
