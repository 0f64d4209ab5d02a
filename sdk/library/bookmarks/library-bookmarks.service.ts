/*
 * Builds the requests with which a library lists, saves, deletes and translates saved views, and
 * shapes the answers for lists, cards and showcase rows. The lists come from two sources,
 * bookmarks and conditions; the narrower methods filter what the two general ones fetch, and a
 * helper joins both kinds into one list. Saving sends the normalized entry together with the
 * current product and then reads the record again, so callers get a full item and not just an id.
 * The open story, its chapters and the user's role are read from the store at the moment of the
 * call.
 */
import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { catchError, forkJoin, map, Observable, of, switchMap, throwError } from 'rxjs';
import { getUserRole } from '../../account/auth/auth.selectors';
import { ProductService } from '../../account/product/product.service';
import { Organization } from '../../account/records/account-records';
import { Failure, getReason } from '../../account/records/failure';
import { hasGroupAccess, hasPermission } from '../../account/records/roles';
import { ContentItem, readContentItem } from '../../shell/content-items/content-item';
import { ExportType } from '../../shell/environment/enums';
import { JsonHttpOptions } from '../../shell/http/json-http-options';
import { buildQueryString } from '../../shell/http/query-string';
import { retryThenEmpty } from '../../shell/http/retry-then-empty';
import { getStoryChapters } from '../../story/chapters/story-chapters.selectors';
import { ModuleRecord } from '../../story/load/module-record';
import { translateStory } from '../../story/load/story-translation';
import { getStory } from '../../story/load/story.selectors';
import { StoryService } from '../../story/load/story.service';
import { SerializeModuleService } from '../../story/writer/serialize-module.service';
import { StoryExportOptions } from '../../story/writer/story-export-options';
import { BookmarkEntry, getNormalizedBookmarkEntry } from './bookmark-entry';
import { BookmarksService } from './bookmarks.service';
import { Showcase } from './showcase';

export enum BookmarkAccessType {
  Private = 'private',
  Group = 'enterprise',
  Public = 'public',
}

type Id = number | string;

/**
 * The page size when a caller names none. Lists are asked for in a single request, and nothing
 * here fetches a second page.
 */
const ALL = 10_000;
const SHOWCASE_SIZE = 10;
const TITLE_LENGTH = 60;
/**
 * Keyed by the values of BookmarkAccessType. Public has no entry, so getUserConditions falls back
 * to an empty level for it.
 */
const ACCESSOR_LEVELS: Record<string, string> = { private: 'user', enterprise: 'group' };
/** Ids come as numbers, and from addresses as texts. */
const isSame = (one: Id | undefined, other: Id) => `${one}` === `${other}`;
const readAll = (items: ContentItem[]) => items.map(readContentItem);

/** All that people do with their saved views. The viewer itself only looks them up. */
@Injectable({ providedIn: 'root' })
export class LibraryBookmarksService extends BookmarksService {
  private readonly productService = inject(ProductService);
  private readonly serializeModuleService = inject(SerializeModuleService);
  private readonly store = inject(Store);
  private readonly storyService = inject(StoryService);

  getBookmarkData(be: string): Observable<{ moduleId?: string }> {
    // The module named in customData wins; otherwise the first active module is taken, and
    // moduleId stays undefined when there is neither.
    return this.http.get<any>(`/search/bookmarks/data${buildQueryString({ be })}`).pipe(
      retryThenEmpty(),
      map(({ bookmark }) => ({
        ...bookmark,
        moduleId: bookmark.customData?.moduleId ?? bookmark.modules?.activeModules?.[0],
      })),
    );
  }

  // Lists

  getUserBookmarks(
    kind: BookmarkAccessType,
    query = '',
    pageSize = ALL,
    isOwner?: boolean,
  ): Observable<ContentItem[]> {
    // Three cases: true becomes '1', false becomes '0', and undefined leaves the question of
    // ownership open, as getOrganizationBookmarks needs it.
    const owner = isOwner === undefined ? undefined : isOwner ? '1' : '0';
    const parameters = buildQueryString({ q: query, page_size: pageSize, is_owner: owner });
    return this.http
      .get<ContentItem[]>(`/ws/search/bookmarks/${kind}${parameters}`)
      .pipe(retryThenEmpty(), map(readAll));
  }
  /**
   * The address is the same for every kind, so kind and accessorId are applied here, on the raw
   * items. With Group and accessorId 7, an item stays if its level is 'group' and its accessor id
   * is 7 or '7'. As pageSize counts before this filter, the result can be shorter than a page.
   */
  getUserConditions(
    kind: BookmarkAccessType,
    query = '',
    accessorId?: Id,
    pageSize = ALL,
  ): Observable<ContentItem[]> {
    const parameters = buildQueryString({ q: query, page_size: pageSize });
    const level = ACCESSOR_LEVELS[kind] ?? '';
    return this.http
      .get<ContentItem[]>(`/ws/search/conditions/private${parameters}`)
      .pipe(
        map((items) =>
          readAll(
            items.filter(
              (item) =>
                item.module_accessor_level === level &&
                (accessorId === undefined || isSame(item.module_accessor_id, accessorId)),
            ),
          ),
        ),
      );
  }
  getPrivateBookmarks(query = '', pageSize = ALL): Observable<ContentItem[]> {
    return this.getUserBookmarks(BookmarkAccessType.Private, query, pageSize, true);
  }
  getPrivateConditions(query = ''): Observable<ContentItem[]> {
    return this.getUserConditions(BookmarkAccessType.Private, query);
  }
  getPrivateContent(query = ''): Observable<ContentItem[]> {
    return both(this.getPrivateBookmarks(query), this.getPrivateConditions(query));
  }
  /**
   * Shared views are found among the private kind, whoever owns them: an item needs the tag
   * 'enterprise' and an access entry for this organization. Items without tags or group_access
   * drop out. The page size limits what is fetched, not what is left after the filter.
   */
  getOrganizationBookmarks(
    organizationId: Id,
    query = '',
    pageSize = ALL,
  ): Observable<ContentItem[]> {
    return this.getUserBookmarks(BookmarkAccessType.Private, query, pageSize).pipe(
      map((items) =>
        items.filter(
          ({ tags, group_access }) =>
            tags?.includes('enterprise') &&
            group_access?.some(({ group_id }) => isSame(group_id, organizationId)),
        ),
      ),
    );
  }
  getOrganizationConditions(organizationId: Id, query = ''): Observable<ContentItem[]> {
    return this.getUserConditions(BookmarkAccessType.Group, query, organizationId);
  }
  getOrganizationContent(organizationId: Id, query = ''): Observable<ContentItem[]> {
    return both(
      this.getOrganizationBookmarks(organizationId, query),
      this.getOrganizationConditions(organizationId, query),
    );
  }
  getPublicBookmarks(query = ''): Observable<ContentItem[]> {
    return this.getUserBookmarks(BookmarkAccessType.Public, query);
  }

  /**
   * With no tags given, the default keeps nothing, as some() is false on an empty list, while all
   * = true keeps every item.
   */
  filterByTags(items: ContentItem[], tags: string[], all = false): ContentItem[] {
    return items.filter((item) => {
      const has = (tag: string) => !!item.tags?.includes(tag);
      return all ? tags.every(has) : tags.some(has);
    });
  }

  // Saving

  createBookmarkStory(chapterIdMap: Record<string, string>): { story: ModuleRecord } {
    // A story has to be loaded by now, as the "!" checks nothing at run time. The map leads from
    // the present chapter ids to those that are to be written.
    return this.serializeModuleService.serialize(
      {},
      new StoryExportOptions(),
      false,
      this.store.selectSnapshot(getStory)!,
      this.store.selectSnapshot(getStoryChapters),
      chapterIdMap,
    );
  }
  getNormalizedBookmarkEntry(entry: BookmarkEntry): object {
    return getNormalizedBookmarkEntry(entry, this.product);
  }
  saveBookmark(entry: BookmarkEntry): Observable<ContentItem> {
    // An entry with an id changes that bookmark, one without makes a new one. The state class
    // applies the same test to name its outcome, so the two must stay alike.
    const verb = entry.id ? 'update' : 'save';
    const body = this.getNormalizedBookmarkEntry(entry);
    return this.http
      .post<{ id: string }>(`/ws/user/bookmark/v4/${verb}`, body, JsonHttpOptions)
      .pipe(switchMap(({ id }) => this.getBookmarkModel(id)));
  }
  /** Fails with what the back end says. */
  deleteBookmark(eid: string): Observable<unknown> {
    // The error is replaced by plain text, so subscribers receive a string and not a Failure.
    return this.http
      .delete(`/ws/user/bookmark/v4/delete${buildQueryString({ eid, ...this.product })}`)
      .pipe(catchError((error: Failure) => throwError(() => getReason(error) ?? '')));
  }
  /** Puts the translation in the place of the bookmark's story. */
  translateBookmark(id: string, path: string, type: ExportType, lang: string): Observable<string> {
    // Only a bookmark's path is used as it stands; for other types 'heart.json' becomes 'heart'.
    const translationPath = type === ExportType.Bookmark ? path : path.replace('.json', '');
    // Both texts are needed before they can be merged. A 404 from any step, the save included,
    // ends in the id that was given; other failures go on to the caller.
    return forkJoin([
      this.storyService.getStory(id, ExportType.Bookmark),
      this.storyService.getStoryTranslation(translationPath, type, lang),
    ]).pipe(
      map(([story, translation]) => translateStory(story, translation)),
      switchMap((index) => {
        const title = (index.displayName ?? '').slice(0, TITLE_LENGTH);
        return this.saveBookmark({ isOwner: true, title, id, index });
      }),
      map((saved) => saved.id),
      catchError((error: Failure) => (error.status === 404 ? of(id) : throwError(() => error))),
    );
  }

  // Rows and cards

  getGalleryTags(item?: ContentItem | null): string[] {
    if (!item) return [];
    const isViewOnly = item.type === ExportType.Bookmark && !this.isEditable(item);
    // The order of the keys is the order of the badges. An animated quiz that the user may edit
    // gives ['Animated', 'Quiz'].
    const badges = {
      'View Only': isViewOnly,
      Animated: item.animated,
      Tour: item.tour,
      Quiz: item.quiz,
    };
    return Object.entries(badges).flatMap(([badge, isShown]) => (isShown ? badge : []));
  }
  getShowcase(organization?: Organization): Observable<Showcase[]> {
    const own = this.getPrivateBookmarks('', SHOWCASE_SIZE).pipe(
      map((bookmarks) => ({
        title: 'Pick up where you left off',
        description: '',
        url: '/results/bookmarks?type=Private',
        bookmarks,
      })),
    );
    if (!organization) return own.pipe(map((row) => [row]));
    const { id, name } = organization;
    const team = this.getOrganizationBookmarks(id!, '', SHOWCASE_SIZE).pipe(
      map((bookmarks) => ({
        title: `Recently added to ${name}`,
        description: 'Recently added models to your Team library.',
        url: `/results/bookmarks?organizationId=${encodeURIComponent(id!)}&type=Organization`,
        bookmarks,
      })),
    );
    // Own views come first, then the team's. forkJoin waits for both to complete, and if one of
    // them completed without a value there would be no rows at all.
    return forkJoin([own, team]);
  }
  /** To be shown until the real ones are there. */
  createMockBookmarks(count: number): object[] {
    const now = new Date().toISOString();
    const texts = [
      ...['author', 'author_first_name', 'author_last_name', 'description', 'id', 'last_editor'],
      ...['last_editor_first_name', 'last_editor_last_name', 'thumbnail_url', 'title'],
    ];
    // Every second one, from the first on, is marked as animated and as a tour: with a count of 3
    // these are 0 and 2. Spreading false adds nothing to the others.
    return Array.from({ length: count }, (_, index) => ({
      ...Object.fromEntries(texts.map((name) => [name, ''])),
      cost: 0,
      create_date_time: now,
      update_date_time: now,
      is_owner: true,
      tags: [],
      type: ExportType.Bookmark,
      ...(index % 2 === 0 && { animated: true, tour: true }),
    }));
  }

  /**
   * The checks go from general to special. Without 'editBookmarks' nothing can be edited, not even
   * an own view; then modules and own views pass. The rest needs group access, plus either the
   * right to all team views or the right to team views with member_edit in the first access entry.
   */
  private isEditable(item: ContentItem): boolean {
    const role = this.store.selectSnapshot(getUserRole);
    if (!hasPermission(role, 'editBookmarks')) return false;
    if (item.type === ExportType.Module || item.is_owner) return true;
    const mayEdit =
      hasPermission(role, 'editAllTeamBookmarks') ||
      (hasPermission(role, 'editTeamBookmarks') && !!item.group_access?.[0]?.member_edit);
    return hasGroupAccess(item) && mayEdit;
  }
  /**
   * Read anew for each request, so a change of product counts from the next one on.
   */
  private get product() {
    const { productType, productKey } = this.productService;
    return { app_producttype: productType, app_productkey: productKey };
  }
}

const both = (first: Observable<ContentItem[]>, second: Observable<ContentItem[]>) =>
  forkJoin([first, second]).pipe(map((lists) => lists.flat()));
