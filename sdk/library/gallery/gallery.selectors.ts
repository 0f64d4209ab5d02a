/*
 * Derives what the gallery shows from its slice of the store. Results pass through three steps:
 * the delivered items, the same items sorted, and one page cut from them. Tags are read from two
 * sides, those in the search config and those found on the results. The selectors are memoized, so
 * a projection runs again when one of its inputs changes.
 */
import { createSelector } from '@ngxs/store';
import { ExportType } from '../../shell/environment/enums';
import { SORT_OPTIONS, SortOption } from '../bookmarks/bookmarks.model';
import { sortContentItems } from '../bookmarks/sort-content-items';
import { GALLERY, GalleryResults, GalleryStateDefaults, GalleryStateModel } from './gallery.model';
import { getOfflineModels } from './offline-models';
import { ContentTagGroups, DownloadedGroup, GalleryFilterTags } from './tag-groups';

/**
 * The default stands in when no state is registered for the slice, so the selectors below can take
 * it apart without a check.
 */
const getState = createSelector(
  [GALLERY],
  (state: GalleryStateModel = GalleryStateDefaults) => state,
);

// The screen

export const getLoading = createSelector([getState], ({ loading }) => loading);
export const getViewMode = createSelector([getState], ({ viewMode }) => viewMode);
export const getShowFilters = createSelector([getState], ({ showFilters }) => showFilters);
export const getSidenav = createSelector([getState], ({ sidenav }) => sidenav);
export const getCardActions = createSelector([getState], ({ cardActions }) => cardActions);
export const getBulkActions = createSelector([getState], ({ bulkActions }) => bulkActions);
export const getBulkActionsAvailable = createSelector(
  [getBulkActions],
  ({ enabled, items }) => enabled && items.length > 0,
);
export const getBulkActionsActive = createSelector([getBulkActions], ({ active }) => active);

// The search

export const getSearchMode = createSelector([getState], ({ searchMode }) => searchMode);
export const getSearchConfig = createSelector([getState], ({ searchConfig }) => searchConfig);
export const getSearchOptions = createSelector([getState], ({ searchOptions }) => searchOptions);
export const getSort = createSelector([getSearchOptions], (options) => options?.sortBy);
/**
 * null means that no search was set; undefined, that the config names no type.
 */
export const getSearchType = createSelector([getSearchConfig], (config) =>
  config ? config.type : null,
);
/**
 * Without a config or a type, the default case applies.
 */
export const getSearchGroup = createSelector([getSearchType], (type) => {
  switch (type) {
    case 'Category':
    case 'Community':
    case 'Internal':
    case 'Mezzan':
      return ExportType.Module;
    case 'Collection':
    case 'Private':
    case 'Organization':
      return ExportType.Bookmark;
    default:
      return undefined;
  }
});
export const getSortOptions = createSelector([getSearchConfig], (config) => {
  if (!config) return undefined;
  // Taken by position, so SORT_OPTIONS must keep this order: relevance, recent, title up, title
  // down, then whatever remains as authors.
  const [relevance, recent, titleUp, titleDown, ...authors] = SORT_OPTIONS;
  if (config.type === 'Mezzan') return [titleUp, titleDown];
  if (config.type === 'Category') return [relevance, recent, titleUp, titleDown];
  return [recent, titleUp, titleDown, ...authors];
});

// Its tags

/** By the title of the group. What no group lists goes without a title. */
export const getActiveTags = createSelector([getSearchConfig], (config) => {
  const findTitle = (tag: string) =>
    ContentTagGroups.find(({ tags }) => tags.includes(tag))?.title ?? '';
  // A later tag of a group replaces an earlier one. A cleared filter belongs to no group and lands
  // under the empty title: ['Anatomy', ''] gives 'Type' on 'Anatomy' and '' on ''.
  return new Map((config?.tags ?? []).map((tag) => [findTitle(tag), tag]));
});
/**
 * Counts the tags of the config, not the entries of the map, and drops the cleared ones:
 * ['Anatomy', ''] counts as 1.
 */
export const getActiveTagsCount = createSelector(
  [getSearchConfig],
  (config) => (config?.tags ?? []).filter(Boolean).length,
);

const getResults = createSelector([getState], ({ searchResults }) => searchResults);

/** What the results can be narrowed by. */
export const getAvailableTags = createSelector([getResults], ({ items }) => {
  // Not an input of the selector, so it is read again only when the results change.
  const offlineModels = getOfflineModels();
  // 'quiz' is renamed before the filter, which minds case: ['tour', 'quiz', 'Tour'] yields 'Quiz'
  // and 'Tour'.
  const found = items.flatMap(({ id, tags }) => [
    ...(tags ?? [])
      .map((tag) => (tag === 'quiz' ? 'Quiz' : tag))
      .filter((tag) => GalleryFilterTags.includes(tag)),
    ...(offlineModels.includes(id) ? DownloadedGroup.tags : []),
  ]);
  // A set keeps the order of first appearance.
  return [...new Set(found)];
});

// The results

/** Nothing as long as nobody has said in which order. */
export const getAllResults = createSelector(
  [getResults, getSort],
  ({ total, items }: GalleryResults, sort: SortOption | undefined): GalleryResults | undefined =>
    sort && { total, items: sortContentItems(items, sort.fields, sort.ascending) },
);
/** One page of them. */
export const getFilteredResults = createSelector(
  [getAllResults, getSearchOptions],
  (results, options) => {
    // Without a pageSize the page is empty. With 60 items, offset 50 and pageSize 25, slice(50,
    // 75) stops at the end and returns 10, while total stays 60.
    const { offset = 0, pageSize = 0 } = options ?? {};
    return results && { ...results, items: results.items.slice(offset, offset + pageSize) };
  },
);
export const getCheckedResults = createSelector([getState], ({ checkedResults }) => checkedResults);
