/*
 * Holds what a search of the libraries needs and brings: its config, its options, the results and
 * the checked ids. Setting a config or tags only stores them. A separate `SearchStudio` then reads
 * the stored config, picks the service by its `type` and hands the found items on as
 * `SearchSuccess`, which puts them into the state. So whoever wants new results first has the
 * config stored and then asks for the search. A reset ends a running search and restores the
 * defaults.
 */
import { inject, Injectable } from '@angular/core';
import { Action, Actions, ofActionDispatched, State, StateContext, Store } from '@ngxs/store';
import { map, Observable, takeUntil, tap } from 'rxjs';
import { getUserLanguage } from '../../account/auth/auth.selectors';
import { ContentItem } from '../../shell/content-items/content-item';
import { OrganizationsService } from '../../shell/content-items/organizations.service';
import { runRequest } from '../../shell/store/run-request';
import { LibraryBookmarksService } from '../bookmarks/library-bookmarks.service';
import { ModulesService } from '../modules/modules.service';
import { LibrarySearchService } from '../search/library-search.service';
import * as GalleryActions from './gallery.actions';
import {
  CategorySearchConfig,
  CommunitySearchConfig,
  GALLERY,
  GallerySearchConfig,
  GalleryStateDefaults,
  GalleryStateModel,
  PAGE_SIZE,
} from './gallery.model';
import { GalleryService } from './gallery.service';
import { getOfflineModels } from './offline-models';
import { DownloadedGroup } from './tag-groups';

type Context = StateContext<GalleryStateModel>;

/**
 * The first tag of its group, 'Downloaded'. The back end isn't asked for it in a category search:
 * `search` leaves it out of the request and `searchStudio` applies it to the answer, so both must
 * go by the same word.
 */
const [DOWNLOADED] = DownloadedGroup.tags;

/** Searches the libraries, and keeps what was found. */
@State<GalleryStateModel>({ name: GALLERY, defaults: GalleryStateDefaults })
@Injectable()
export class GalleryState {
  private readonly bookmarksService = inject(LibraryBookmarksService);
  private readonly exploreService = inject(LibrarySearchService);
  private readonly galleryService = inject(GalleryService);
  private readonly modulesService = inject(ModulesService);
  private readonly organizationsService = inject(OrganizationsService);
  /**
   * Read only for the user's language. The handlers write through their own context.
   */
  private readonly store = inject(Store);

  /** Whoever was searching has left. */
  private readonly resets = inject(Actions).pipe(ofActionDispatched(GalleryActions.Reset));

  // The screen

  @Action(GalleryActions.SetSearchMode)
  setSearchMode(ctx: Context, { searchMode }: GalleryActions.SetSearchMode) {
    ctx.patchState({ searchMode });
  }
  @Action(GalleryActions.SetViewMode)
  setViewMode(ctx: Context, { viewMode }: GalleryActions.SetViewMode) {
    ctx.patchState({ viewMode });
  }
  @Action(GalleryActions.ShowFilters)
  showFilters(ctx: Context, { show, triggerDrawer }: GalleryActions.ShowFilters) {
    // The flag is stored in either case. The drawer moves only if the action asks for it, so the
    // flag can also be brought in line with a drawer that has moved already.
    ctx.patchState({ showFilters: show });
    if (!triggerDrawer) return;
    if (show) this.galleryService.openDrawer();
    else this.galleryService.closeDrawer();
  }
  @Action(GalleryActions.SetSidenav)
  setSidenav(ctx: Context, { sidenav }: GalleryActions.SetSidenav) {
    ctx.patchState({ sidenav: { ...sidenav } });
  }
  /**
   * Merged into what is there, unlike the sidenav and the card actions, which are replaced whole.
   * With { a: 1, b: 2 } stored, { b: 3 } leaves { a: 1, b: 3 }.
   */
  @Action(GalleryActions.SetBulkActions)
  setBulkActions(ctx: Context, { bulkActions }: GalleryActions.SetBulkActions) {
    ctx.patchState({ bulkActions: { ...ctx.getState().bulkActions, ...bulkActions } });
  }
  @Action(GalleryActions.SetCardActions)
  setCardActions(ctx: Context, { cardActions }: GalleryActions.SetCardActions) {
    ctx.patchState({ cardActions: { ...cardActions } });
  }

  // The search

  /** What isn't given stays. */
  @Action(GalleryActions.SetSearchConfig)
  setSearchConfig(ctx: Context, { config, options }: GalleryActions.SetSearchConfig) {
    // The given config stands in when none is stored yet. With neither, nothing is patched, not
    // even given options. A given config replaces the stored one whole: a field it leaves out is
    // gone, not kept.
    const { searchConfig = config, searchOptions } = ctx.getState();
    if (!searchConfig) return;
    ctx.patchState({
      searchConfig: { ...(config ?? searchConfig) },
      searchOptions: { ...(options ?? searchOptions) },
    });
  }
  @Action(GalleryActions.SetSearchOptions)
  setSearchOptions(ctx: Context, { options }: GalleryActions.SetSearchOptions) {
    ctx.patchState({ searchOptions: { ...options } });
  }
  @Action(GalleryActions.SetActiveTags)
  setActiveTags(ctx: Context, { activeTags }: GalleryActions.SetActiveTags) {
    // Changes the tags and keeps the rest of the config. The dispatch is returned so that this
    // action is complete only when the new config is stored; a search started after it then reads
    // the new tags.
    const { searchConfig } = ctx.getState();
    const tags = [...activeTags.values()];
    return ctx.dispatch(new GalleryActions.SetSearchConfig({ ...searchConfig, tags }));
  }
  @Action(GalleryActions.SearchCategory)
  searchCategory(ctx: Context, { categoryId }: GalleryActions.SearchCategory) {
    // Only 'public' leads to the community's content. Any other id is taken for a category.
    const config =
      categoryId === 'public' ? new CommunitySearchConfig() : new CategorySearchConfig(categoryId);
    return ctx.dispatch(new GalleryActions.SetSearchConfig(config));
  }

  /** Starts again on the first page, with nothing checked. What the last search still brings isn't asked for now. */
  @Action(GalleryActions.SearchStudio, { cancelUncompleted: true })
  searchStudio(ctx: Context) {
    // The options keep their other fields, such as the sorting, while the page goes back to the
    // start. A search cancelled by a newer one never completes, so it can't switch off the
    // `loading` that the newer one has set.
    const { searchConfig, searchOptions } = ctx.getState();
    ctx.patchState({
      loading: true,
      checkedResults: [],
      searchOptions: { ...searchOptions, pageSize: PAGE_SIZE, offset: 0 },
    });
    const request = searchConfig && this.search(searchConfig);
    if (!request) return;
    // In the pipe below, `takeUntil` stands last so that a reset also cuts off the `tap`.
    // Otherwise a late patch could land on the restored defaults.
    const search = runRequest(ctx, request, {
      success: (items) => {
        // The host knows the downloaded ids, so the answer is narrowed here. Outside a native host
        // that list is empty, and with the tag chosen nothing is found.
        const isDownloaded = ({ id }: ContentItem) => getOfflineModels().includes(id);
        const onlyDownloaded = searchConfig.tags?.includes(DOWNLOADED);
        const found = onlyDownloaded ? items.filter(isDownloaded) : items;
        return new GalleryActions.SearchSuccess(found);
      },
    });
    // Once the results are there.
    return search.pipe(
      tap({ complete: () => ctx.patchState({ loading: false }) }),
      takeUntil(this.resets),
    );
  }
  private search(config: GallerySearchConfig): Observable<ContentItem[]> | undefined {
    const { query = '', tags = [], organizationId = '', collectionId = '' } = config;
    switch (config.type) {
      case 'Category': {
        const { categoryId = '' } = config;
        const language = this.store.selectSnapshot(getUserLanguage);
        // With the tags 'Tissue' and 'Downloaded', only 'Tissue' goes into the request. The
        // category 'all' is sent as an empty one.
        const wanted = tags.filter((tag) => !tag.startsWith(DOWNLOADED));
        const category = categoryId === 'all' ? '' : categoryId;
        return this.exploreService.getAnatomyCategory(query, category, wanted, language);
      }
      case 'Organization':
        return this.bookmarksService.getOrganizationContent(organizationId, query);
      case 'Collection':
        return this.organizationsService.getCollectionContent(organizationId, collectionId, query);
      case 'Community':
        return this.bookmarksService.getPublicBookmarks(query);
      case 'Private':
        return this.bookmarksService.getPrivateContent(query);
      case 'Internal':
        return this.exploreService.searchInternal(query, config.directory);
      case 'Mezzan':
        return this.searchModules(config);
      default:
        return undefined;
    }
  }
  /** A query with ".json" in it names one file. Any other is looked for in the titles. */
  private searchModules({ primary = '', secondary = '', query = '' }: GallerySearchConfig) {
    // Something must stand before ".json": 'heart.json' has it at index 5 and is a file, while
    // '.json' alone has it at 0 and is looked for in the titles. For a file the whole answer is
    // kept. For titles case counts, and items without a title drop out.
    const isFile = query.indexOf('.json') > 0;
    return this.modulesService
      .listContents(primary, secondary, isFile ? query : '', true)
      .pipe(map((items) => items.filter(({ title }) => isFile || title?.includes(query))));
  }

  // The results

  @Action(GalleryActions.SearchSuccess)
  searchSuccess(ctx: Context, { bookmarks }: GalleryActions.SearchSuccess) {
    ctx.patchState({ searchResults: { items: bookmarks, total: bookmarks.length } });
  }
  @Action(GalleryActions.ClearResults)
  clearResults(ctx: Context) {
    ctx.patchState({ searchResults: { items: [], total: 0 } });
  }
  @Action(GalleryActions.CheckItem)
  checkItem(ctx: Context, { id, checked }: GalleryActions.CheckItem) {
    // The set keeps an id from being there twice: checking 2 in [1, 2] leaves [1, 2]. Unchecking
    // an id that isn't there changes nothing.
    const { checkedResults } = ctx.getState();
    ctx.patchState({
      checkedResults: checked
        ? [...new Set([...checkedResults, id])]
        : checkedResults.filter((other) => other !== id),
    });
  }
  @Action(GalleryActions.CheckAll)
  checkAll(ctx: Context) {
    // Takes in all that was found, also what a filter or the page size keeps off the screen.
    const { items } = ctx.getState().searchResults;
    ctx.patchState({ checkedResults: items.map(({ id }) => id) });
  }
  @Action(GalleryActions.UncheckAll)
  uncheckAll(ctx: Context) {
    ctx.patchState({ checkedResults: [] });
  }
  @Action(GalleryActions.SetCheckedItems)
  setCheckedItems(ctx: Context, { ids }: GalleryActions.SetCheckedItems) {
    // Replaces the checked ids and takes the list as it is, without removing duplicates.
    ctx.patchState({ checkedResults: ids });
  }
  @Action(GalleryActions.Reset)
  resetGallery(ctx: Context) {
    // Replaces the whole state, where a patch would leave fields that the defaults don't name.
    ctx.setState(GalleryStateDefaults);
  }
}
