/*
 * Describes the bookmarks slice of the store, its starting values and the sort orders on offer.
 * BookmarksState registers the slice under the BOOKMARKS token, and the selectors read it through
 * the same token.
 */
import { StateToken } from '@ngxs/store';
import { ContentItem } from '../../shell/content-items/content-item';

/** By which of an item's fields a list is ordered. */
export interface SortOption {
  label: string;
  fields: string[];
  ascending: boolean;
}

/**
 * One object serves as both list entry and default, so the initial sort is itself one of
 * SORT_OPTIONS.
 */
const MOST_RECENT: SortOption = {
  label: 'Most Recent',
  fields: ['collection_content_createdate', 'update_date_time', 'create_date_time'],
  ascending: false,
};

export const SORT_OPTIONS: SortOption[] = [
  { label: 'Relevance', fields: [], ascending: true },
  MOST_RECENT,
  { label: 'Title (A-Z)', fields: ['title'], ascending: true },
  { label: 'Title (Z-A)', fields: ['title'], ascending: false },
  { label: 'Author (A-Z)', fields: ['author'], ascending: true },
  { label: 'Author (Z-A)', fields: ['author'], ascending: false },
];

export interface BookmarksStateModel {
  loading: boolean;
  exporting: boolean;
  copying: boolean;
  saving: boolean;
  /** In the order in which they were delivered. */
  bookmarks: ContentItem[];
  /** The library's record of the open story. */
  selectedBookmark: ContentItem | null | undefined;
  sort: SortOption;
  /** Ids. */
  checkedBookmarks: string[];
  selectedCategory: string | null;
}

export const BOOKMARKS = new StateToken<BookmarksStateModel>('bookmarks');

/**
 * Loading starts as true, so the list counts as loading even before the first request is
 * dispatched.
 */
export const BookmarksStateDefaults: BookmarksStateModel = {
  loading: true,
  exporting: false,
  copying: false,
  saving: false,
  bookmarks: [],
  selectedBookmark: null,
  sort: MOST_RECENT,
  checkedBookmarks: [],
  selectedCategory: null,
};
