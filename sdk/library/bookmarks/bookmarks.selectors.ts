import { createSelector } from '@ngxs/store';
import { ContentViewMode } from '../../shell/content-items/content-item';
import { BOOKMARKS, BookmarksStateDefaults, BookmarksStateModel } from './bookmarks.model';

const getState = createSelector(
  [BOOKMARKS],
  (state: BookmarksStateModel = BookmarksStateDefaults) => state,
);

export const getSelectedBookmark = createSelector(
  [getState],
  ({ selectedBookmark }) => selectedBookmark,
);
export const getSelectedBookmarkViewMode = createSelector(
  [getSelectedBookmark],
  (bookmark) => bookmark?.viewMode || ContentViewMode.All,
);
