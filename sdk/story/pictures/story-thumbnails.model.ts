import { StateToken } from '@ngxs/store';

/** The picture of a chapter. */
export interface ChapterThumbnail {
  /** The addresses follow from the ids. Otherwise the chapter names them. */
  legacy?: boolean;
  storyId?: string;
  chapterId?: string;
  urls?: { small: string; large: string };
  /** A local address: the picture was taken in this page. It stands before the stored ones. */
  snapshot?: string;
}

export interface StoryThumbnailsStateModel {
  /** By chapter id. */
  thumbnails: ReadonlyMap<string, ChapterThumbnail>;
}

export const STORY_THUMBNAILS = new StateToken<StoryThumbnailsStateModel>('storyThumbnails');

export const StoryThumbnailsStateDefaults: StoryThumbnailsStateModel = { thumbnails: new Map() };
