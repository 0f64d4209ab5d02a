/*
 * Reads the bookmarks slice for the rest of the app. The selectors all build on getState, which
 * guarantees them an object to destructure.
 */
import { createSelector } from '@ngxs/store';
import { ContentViewMode } from '../../shell/content-items/content-item';
import { BOOKMARKS, BookmarksStateDefaults, BookmarksStateModel } from './bookmarks.model';
import { sortContentItems } from './sort-content-items';

/**
 * While the slice isn't registered its value is undefined, and the defaults take its place.
 */
const getState = createSelector(
  [BOOKMARKS],
  (state: BookmarksStateModel = BookmarksStateDefaults) => state,
);

export const getSelectedBookmark = createSelector(
  [getState],
  ({ selectedBookmark }) => selectedBookmark,
);
/**
 * Falls back to All both without a selection and for a record without a view mode.
 */
export const getSelectedBookmarkViewMode = createSelector(
  [getSelectedBookmark],
  (bookmark) => bookmark?.viewMode || ContentViewMode.All,
);

export const getSort = createSelector([getState], ({ sort }) => sort);
/**
 * Sorting on reading leaves the delivered order in the state, so another sort needs no new load.
 */
export const getBookmarks = createSelector([getState], ({ bookmarks, sort }) =>
  sortContentItems(bookmarks, sort.fields, sort.ascending),
);
export const getCheckedBookmarks = createSelector(
  [getState],
  ({ checkedBookmarks }) => checkedBookmarks,
);
export const getSelectedCategory = createSelector(
  [getState],
  ({ selectedCategory }) => selectedCategory,
);
export const getLoading = createSelector([getState], ({ loading }) => loading);
export const getExporting = createSelector([getState], ({ exporting }) => exporting);
export const getSaving = createSelector([getState], ({ saving }) => saving);
export const getCopying = createSelector([getState], ({ copying }) => copying);
