import { createSelector } from '@ngxs/store';
import {
  STORY_THUMBNAILS,
  StoryThumbnailsStateDefaults,
  StoryThumbnailsStateModel,
} from './story-thumbnails.model';

/** The pictures, by chapter id. */
export const getRegisteredThumbnails = createSelector(
  [STORY_THUMBNAILS],
  (state: StoryThumbnailsStateModel = StoryThumbnailsStateDefaults) => state.thumbnails,
);
