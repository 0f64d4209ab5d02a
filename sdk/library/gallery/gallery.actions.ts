/*
 * Messages to the gallery's state, in which the fields of a class are the data it carries. NGXS
 * finds the handlers by the static type, so two classes must not share a text. A search runs in
 * steps: a config is set, a search action starts the request, and a success action carries the
 * items found.
 */
import { ContentItem } from '../../shell/content-items/content-item';
import {
  GalleryBulkActions,
  GalleryCardActions,
  GallerySearchConfig,
  GallerySearchMode,
  GallerySearchOptions,
  GallerySidenav,
  GalleryViewMode,
} from './gallery.model';

// The screen

export class SetSearchMode {
  static readonly type = '[Gallery] Set Search Mode';
  constructor(readonly searchMode: GallerySearchMode) {}
}

export class SetViewMode {
  static readonly type = '[Gallery] Set View Mode';
  constructor(readonly viewMode: GalleryViewMode) {}
}

/**
 * Without triggerDrawer the drawer is left alone: ShowFilters(true) leaves the page without one,
 * whereas ShowFilters(true, true) lays one over it.
 */
export class ShowFilters {
  static readonly type = '[Gallery] Show Filters';
  constructor(
    readonly show: boolean,
    readonly triggerDrawer = false,
  ) {}
}

export class SetSidenav {
  static readonly type = '[Gallery] Set Sidenav';
  constructor(readonly sidenav: GallerySidenav) {}
}

/**
 * Partial, so a caller names just the members it wants to change.
 */
export class SetBulkActions {
  static readonly type = '[Gallery] Set Bulk Actions';
  constructor(readonly bulkActions: Partial<GalleryBulkActions>) {}
}

export class SetCardActions {
  static readonly type = '[Gallery] Set Card Actions';
  constructor(readonly cardActions: GalleryCardActions) {}
}

// The search

export class SetSearchConfig {
  static readonly type = '[Gallery] Set Search Config';
  /**
   * Options matter for more than paging: without a sortBy among them, getAllResults yields
   * undefined.
   */
  constructor(
    readonly config?: GallerySearchConfig,
    readonly options?: Partial<GallerySearchOptions>,
  ) {}
}

export class SetSearchOptions {
  static readonly type = '[Gallery] Set Search Options';
  constructor(readonly options: Partial<GallerySearchOptions>) {}
}

/**
 * Ends up as the tags of the search config, in the order of the map: 'Type' on 'Anatomy' and
 * 'Downloaded' on '' become ['Anatomy', ''].
 */
export class SetActiveTags {
  static readonly type = '[Gallery] Set Active Tags';
  /** By the title of the group. */
  constructor(readonly activeTags: ReadonlyMap<string, string>) {}
}

/**
 * The id 'public' turns into a search of the type Community.
 */
export class SearchCategory {
  static readonly type = '[Gallery] Search Category';
  constructor(readonly categoryId: string) {}
}

/**
 * Carries nothing, since it searches for the config in the state; SetSearchConfig has to be
 * dispatched before it.
 */
export class SearchStudio {
  static readonly type = '[Gallery] Search Studio';
}

export class SearchStudioSuccess {
  static readonly type = '[Gallery] Search Studio Success';
  constructor(readonly bookmarks: ContentItem[]) {}
}

export class GetStudioOptions {
  static readonly type = '[Gallery] Get Studio Options';
  constructor(readonly organizationId: number | string) {}
}

export class GetStudioOptionsSuccess {
  static readonly type = '[Gallery] Get Studio Options Success';
  constructor(readonly options: unknown) {}
}

export class SearchMezzan {
  static readonly type = '[Gallery] Search Mezzan';
  constructor(readonly config: GallerySearchConfig) {}
}

export class SearchMezzanSuccess {
  static readonly type = '[Gallery] Search Mezzan Success';
  constructor(readonly bookmarks: ContentItem[]) {}
}

// The results

export class SearchSuccess {
  static readonly type = '[Gallery] Search Success';
  constructor(readonly bookmarks: ContentItem[]) {}
}

export class SelectBookmark {
  static readonly type = '[Gallery] Select Bookmark';
  constructor(readonly result: ContentItem) {}
}

export class ClearResults {
  static readonly type = '[Gallery] Clear Results';
}

/**
 * Checking an id that is checked already does not list it twice.
 */
export class CheckItem {
  static readonly type = '[Gallery] Check Item';
  constructor(
    readonly id: string,
    readonly checked: boolean,
  ) {}
}

export class CheckAll {
  static readonly type = '[Gallery] Check All';
}

export class UncheckAll {
  static readonly type = '[Gallery] Uncheck All';
}

export class SetCheckedItems {
  static readonly type = '[Gallery] Set Checked Items';
  constructor(readonly ids: string[]) {}
}

/**
 * Also cancels a search that is still running, so a late reply cannot fill the state again.
 */
export class Reset {
  static readonly type = '[Gallery] Reset';
}
