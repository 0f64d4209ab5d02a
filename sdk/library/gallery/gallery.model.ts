/*
 * Describes the gallery's slice of the store: what is searched for, which part of the results is
 * shown, what was found and how the screen is set up. The config says what to request, whereas the
 * order and the page in the options are applied afterwards by the selectors, to items that have
 * already been delivered. The token and the defaults tie the model to NGXS.
 */
import { StateToken } from '@ngxs/store';
import { ContentItem } from '../../shell/content-items/content-item';
import { Application } from '../../shell/environment/enums';
import { environment } from '../../shell/environment/environment';
import { SortOption } from '../bookmarks/bookmarks.model';

/**
 * Numeric, so Query is 0 and falsy; compare with the member instead of testing for truth.
 */
export enum GallerySearchMode {
  Query,
  Path,
}

export enum GalleryViewMode {
  List,
  Card,
}

/** Which library is searched. */
export enum GallerySearchType {
  Organization = 'Organization',
  Collection = 'Collection',
  Private = 'Private',
  Category = 'Category',
  Community = 'Community',
  Internal = 'Internal',
  Mezzan = 'Mezzan',
}

/** What is searched for. Each type reads the members that it needs. */
export interface GallerySearchConfig {
  /**
   * The template literal type accepts the plain text 'Private' as well as the enum member.
   */
  type?: `${GallerySearchType}`;
  query?: string;
  /** An empty text stands for a filter that was cleared. */
  tags?: string[];
  categoryId?: string;
  organizationId?: number | string;
  collectionId?: number | string;
  directory?: string;
  primary?: string;
  secondary?: string;
}

export class CategorySearchConfig implements GallerySearchConfig {
  readonly type = GallerySearchType.Category;
  constructor(
    readonly categoryId: string,
    readonly tags: string[] = [],
    readonly query = '',
  ) {}
}

/**
 * Takes the query first and the tags second, the reverse of CategorySearchConfig.
 */
export class CommunitySearchConfig implements GallerySearchConfig {
  readonly categoryId = 'public';
  readonly type = GallerySearchType.Community;
  constructor(
    readonly query = '',
    readonly tags: string[] = [],
  ) {}
}

export const PAGE_SIZE = 25;

/** Which part of the results is shown, and in which order. */
export class GallerySearchOptions {
  /**
   * offset counts items, not pages: the third page of 25 starts at 50. sortBy has no default, and
   * until one is given the selectors yield no results.
   */
  constructor(
    readonly query = '',
    readonly sortBy?: SortOption,
    readonly pageSize = PAGE_SIZE,
    readonly offset = 0,
  ) {}
}

export interface GalleryResults {
  /**
   * Counts the whole find, even where items holds a single page.
   */
  total: number;
  items: ContentItem[];
}

export interface GallerySidenav {
  enabled: boolean;
  open: boolean;
  disableClose: boolean;
}

export interface GalleryBulkActions {
  enabled: boolean;
  active: boolean;
  items: unknown[];
}

export interface GalleryCardActions {
  enabled: boolean;
}

export interface GalleryStateModel {
  loading: boolean;
  searchMode: GallerySearchMode;
  viewMode: GalleryViewMode;
  showFilters: boolean;
  /** In the order in which they were delivered. */
  searchResults: GalleryResults;
  /** Ids. */
  checkedResults: string[];
  searchConfig?: GallerySearchConfig;
  searchOptions?: Partial<GallerySearchOptions>;
  sidenav: GallerySidenav;
  bulkActions: GalleryBulkActions;
  cardActions: GalleryCardActions;
}

/**
 * DormantGalleryState uses the same token, so the selectors also work in applications that
 * register it instead.
 */
export const GALLERY = new StateToken<GalleryStateModel>('gallery');

/**
 * viewMode is settled when the module loads, so the application has to be known by then. loading
 * begins as true, before a search has started.
 */
export const GalleryStateDefaults: GalleryStateModel = {
  loading: true,
  searchMode: GallerySearchMode.Query,
  viewMode:
    environment.application === Application.Mezzan ? GalleryViewMode.List : GalleryViewMode.Card,
  showFilters: false,
  searchResults: { total: 0, items: [] },
  checkedResults: [],
  searchConfig: undefined,
  searchOptions: undefined,
  sidenav: { enabled: true, open: true, disableClose: false },
  bulkActions: { enabled: true, active: false, items: [] },
  cardActions: { enabled: true },
};
