/*
 * Answers the actions of a library: loading lists, saving, copying, filing, deleting and exporting
 * views. Most handlers build a request and hand it to runRequest with state changes and functions
 * that make the follow-up actions; other handlers then bring the list up to date or show a
 * message. Saving and copying are longer chains, in which the story gets its chapter ids, the
 * pictures are uploaded, their addresses are written into the story, and only then is the bookmark
 * posted. The loads share one subject, so that a new load or a reset ends the one before.
 */
import { inject, Injectable } from '@angular/core';
import { MatSnackBar } from '@angular/material/snack-bar';
import { Action, Actions, ofActionSuccessful, State, StateContext, Store } from '@ngxs/store';
import {
  defer,
  finalize,
  forkJoin,
  map,
  Observable,
  of,
  Subject,
  switchMap,
  take,
  takeUntil,
  tap,
} from 'rxjs';
import { TweenParticleLookupUtils } from '../../engine-bridge/particles/tween-particle-lookup-utils';
import { PendoService } from '../../shell/analytics/pendo.service';
import { ContentItem } from '../../shell/content-items/content-item';
import { Collection, OrganizationsService } from '../../shell/content-items/organizations.service';
import { runRequest } from '../../shell/store/run-request';
import { makeChapterIdMap } from '../../story/chapters/chapter-id-map';
import { getStoryChapters } from '../../story/chapters/story-chapters.selectors';
import { ModuleRecord } from '../../story/load/module-record';
import { StoryService } from '../../story/load/story.service';
import { RegisterThumbnails } from '../../story/pictures/story-thumbnails.actions';
import { ChapterThumbnail } from '../../story/pictures/story-thumbnails.model';
import { getRegisteredThumbnails } from '../../story/pictures/story-thumbnails.selectors';
import { ChapterImagesService, ChapterImageUpload } from '../images/chapter-images.service';
import { PublishService } from '../publish/publish.service';
import { BookmarkEntry } from './bookmark-entry';
import * as BookmarksActions from './bookmarks.actions';
import { BOOKMARKS, BookmarksStateDefaults, BookmarksStateModel } from './bookmarks.model';
import { BookmarksState } from './bookmarks.state';
import { LibraryBookmarksService } from './library-bookmarks.service';

type Context = StateContext<BookmarksStateModel>;
/**
 * Keyed by chapter id.
 */
type Pictures = ReadonlyMap<string, ChapterThumbnail>;

/**
 * forkJoin completes without a value on an empty list, and the steps after it would never run. A
 * story without pictures to upload would then not be saved at all, so an empty result is emitted
 * instead.
 */
const runAll = <T>(requests: Observable<T>[]): Observable<T[]> =>
  requests.length ? forkJoin(requests) : of([]);

/** What applications register in which people keep a library. The viewer only knows the open story's record. */
@State<BookmarksStateModel>({ name: BOOKMARKS, defaults: BookmarksStateDefaults })
@Injectable()
export class LibraryBookmarksState extends BookmarksState {
  private readonly actions = inject(Actions);
  private readonly imagesService = inject(ChapterImagesService);
  private readonly libraryService = inject(LibraryBookmarksService);
  private readonly organizationsService = inject(OrganizationsService);
  private readonly pendoService = inject(PendoService);
  private readonly publishService = inject(PublishService);
  private readonly snackBar = inject(MatSnackBar);
  private readonly store = inject(Store);
  private readonly storyService = inject(StoryService);

  /** Nobody waits for the last list any more. */
  private readonly listLeft = new Subject<void>();

  // The list

  @Action(BookmarksActions.Load)
  load(ctx: Context, { query }: BookmarksActions.Load) {
    return this.loadList(ctx, this.libraryService.getPrivateContent(query));
  }
  @Action(BookmarksActions.LoadOrganizationBookmarks)
  loadOrganization(ctx: Context, action: BookmarksActions.LoadOrganizationBookmarks) {
    return this.loadList(ctx, this.libraryService.getOrganizationContent(action.organizationId));
  }
  @Action(BookmarksActions.LoadCollectionBookmarks)
  loadCollection(ctx: Context, action: BookmarksActions.LoadCollectionBookmarks) {
    const { organizationId, collectionId } = action;
    return this.loadList(
      ctx,
      this.organizationsService.getCollectionContent(organizationId, collectionId),
    );
  }
  private loadList(ctx: Context, request: Observable<ContentItem[]>) {
    // Ends the load before this one first. Whatever its ending does to the state is then done
    // before loading is raised again, and the new request, which listens to the same subject, is
    // not ended by its own signal. After loading collection 1 and then 2, only the answer for 2
    // arrives.
    this.listLeft.next();
    // The checks go together with the list, or they could point to views that are no longer shown.
    return runRequest(ctx, request, {
      busy: { loading: true, bookmarks: [], checkedBookmarks: [] },
      idle: { loading: false },
      success: (items) => new BookmarksActions.LoadSuccess(items),
    }).pipe(takeUntil(this.listLeft));
  }
  @Action(BookmarksActions.LoadSuccess)
  setList(ctx: Context, { result }: BookmarksActions.LoadSuccess) {
    ctx.patchState({ bookmarks: result });
  }
  @Action(BookmarksActions.ClearBookmarks)
  clear(ctx: Context) {
    ctx.patchState({ bookmarks: [], checkedBookmarks: [] });
  }
  @Action(BookmarksActions.Reset)
  reset(ctx: Context) {
    // Without this, an answer still on its way would fill the list again after the reset.
    this.listLeft.next();
    ctx.setState(BookmarksStateDefaults);
  }
  @Action(BookmarksActions.Sort)
  sort(ctx: Context, { sort }: BookmarksActions.Sort) {
    ctx.patchState({ sort });
  }
  @Action(BookmarksActions.SetSelectedCategory)
  setCategory(ctx: Context, { category }: BookmarksActions.SetSelectedCategory) {
    // An empty category is kept as null, so there is one value for "none".
    ctx.patchState({ selectedCategory: category || null });
  }
  @Action(BookmarksActions.CheckBookmark)
  check(ctx: Context, { id, checked }: BookmarksActions.CheckBookmark) {
    const { checkedBookmarks } = ctx.getState();
    // The Set keeps the first place of an id: checking a, b and a again gives [a, b]. Taking away
    // an id that is not there changes nothing.
    ctx.patchState({
      checkedBookmarks: checked
        ? [...new Set([...checkedBookmarks, id])]
        : checkedBookmarks.filter((other) => other !== id),
    });
  }
  @Action(BookmarksActions.SetCheckedBookmarks)
  setChecked(ctx: Context, { ids }: BookmarksActions.SetCheckedBookmarks) {
    ctx.patchState({ checkedBookmarks: ids });
  }

  // The open story's record

  @Action(BookmarksActions.SetBookmarkText)
  setText(ctx: Context, { title }: BookmarksActions.SetBookmarkText) {
    this.changeSelected(ctx, { title });
  }
  @Action(BookmarksActions.SetBookmarkViewMode)
  setViewMode(ctx: Context, { viewMode }: BookmarksActions.SetBookmarkViewMode) {
    this.changeSelected(ctx, { viewMode });
  }
  /**
   * Does nothing while no story is selected, so a title set too early is not kept. Otherwise a new
   * object takes the old one's place, as state is not changed in place.
   */
  private changeSelected(ctx: Context, change: Partial<ContentItem>): void {
    const { selectedBookmark } = ctx.getState();
    if (selectedBookmark) ctx.patchState({ selectedBookmark: { ...selectedBookmark, ...change } });
  }

  // Saving

  @Action(BookmarksActions.SaveBookmark)
  save(ctx: Context, { bookmarkEntry, inplace, includeIndex }: BookmarksActions.SaveBookmark) {
    this.pendoService.track('Bookmark Save - Start');
    const chapters = this.store.selectSnapshot(getStoryChapters);
    // Only an explicit false gives the chapters new ids; true and undefined keep them.
    const regenerate = inplace === false;
    const chapterIds = makeChapterIdMap(chapters, regenerate);
    // A copy, because the story is added to it below. The failure action hands back the caller's
    // entry without that addition.
    const entry = { ...bookmarkEntry };
    const method = entry.id ? 'update' : 'save';
    // The pictures as they are before the upload. registerPictures compares them with the store
    // later, to find those taken in the meantime.
    const pictures = this.store.selectSnapshot(getRegisteredThumbnails);
    let story: ModuleRecord | null = null;

    // defer runs this on subscription, so an error thrown while the story is written becomes a
    // failure of the request. Without the story there is nothing to upload, and the empty list
    // lets the chain go on to the save.
    const request = defer(() => {
      if (!includeIndex) return of([]);
      ({ story } = this.libraryService.createBookmarkStory(chapterIds));
      entry.index = story;
      return this.uploadPictures(story, chapterIds, pictures);
    }).pipe(
      tap((uploads) => this.registerPictures(ctx, entry, uploads, pictures)),
      switchMap(() => this.libraryService.saveBookmark(entry)),
    );
    // There is no idle change here: saving goes down on success or by CancelSaveBookmark, and
    // stays up after a failure.
    return runRequest(ctx, request, {
      busy: { saving: true },
      success: (saved) => {
        ctx.patchState({ saving: false });
        const outcome = new BookmarksActions.BookmarkSaved(saved, story, method);
        const { addCollections = [], removeCollections = new Map() } = entry;
        if (!addCollections.length && !removeCollections.size) return outcome;
        // Listening has to start before the collection action returned below is dispatched, or a
        // quick answer could be missed. With no collections to change, BookmarkSaved follows at
        // once instead.
        this.afterCollections(() => ctx.dispatch(outcome));
        return new BookmarksActions.UpdateBookmarkCollections(
          saved,
          addCollections,
          removeCollections,
        );
      },
      failure: () => new BookmarksActions.BookmarkSaveFailed(bookmarkEntry),
    });
  }
  private uploadPictures(
    story: ModuleRecord,
    chapterIds: Record<string, string>,
    pictures: Pictures,
  ): Observable<(ChapterImageUpload | null)[]> {
    // The story already carries the new ids, while the pictures are still filed under the old
    // ones. So { one: 'x1' } is turned into { x1: 'one' }, which works only as long as no two
    // chapters share a new id.
    const oldIds = Object.fromEntries(Object.entries(chapterIds).map(([from, to]) => [to, from]));
    return runAll(this.imagesService.saveChapterThumbnails(story.chapters ?? [], pictures, oldIds));
  }
  private registerPictures(
    ctx: Context,
    { id, index }: BookmarkEntry,
    uploads: (ChapterImageUpload | null)[],
    pictures: Pictures,
  ): void {
    // Read again and not taken from pictures, since the store may have changed during the upload.
    // The copy keeps the registered Map itself untouched.
    const thumbnails = new Map(this.store.selectSnapshot(getRegisteredThumbnails));
    for (const upload of uploads) {
      if (!upload) continue;
      const { chapterId, uris } = upload;
      // Taken while the last one was on its way: it is for the next time.
      const snapshot = thumbnails.get(chapterId)?.snapshot;
      // If 'blob:picture' was uploaded and the store now holds 'blob:newer', the newer one is kept
      // beside the addresses. If both are the same, the snapshot is left out, as it has been
      // uploaded. A chapter with a new id is in neither map, so undefined equals undefined and it
      // does not count as new.
      const isNew = snapshot !== pictures.get(chapterId)?.snapshot;
      thumbnails.set(chapterId, {
        storyId: id,
        chapterId,
        urls: { ...uris },
        ...(isNew && { snapshot }),
      });
    }
    // Changes the story in place. The entry and the later BookmarkSaved action share this object,
    // so both carry the addresses, and this has to happen before the entry is posted.
    setPictures(index, uploads);
    ctx.dispatch(new RegisterThumbnails(thumbnails));
  }
  /** Whatever becomes of it. */
  private afterCollections(run: () => void): void {
    // Success and error alike end the wait. updateCollections sends one of these two last, after
    // the more detailed actions, and take(1) keeps a later change of collections from announcing
    // the same save again.
    const { UpdateBookmarkCollectionsSuccess, UpdateBookmarkCollectionsError } = BookmarksActions;
    this.actions
      .pipe(
        ofActionSuccessful(UpdateBookmarkCollectionsSuccess, UpdateBookmarkCollectionsError),
        take(1),
      )
      .subscribe(run);
  }
  @Action(BookmarksActions.BookmarkSaved)
  showSaved(ctx: Context, { bookmark, method }: BookmarksActions.BookmarkSaved) {
    const { bookmarks } = ctx.getState();
    // Puts the saved view in the place of the old one. A new view is in no place yet, so it is not
    // added to the list, but it becomes the selected one.
    ctx.patchState({
      bookmarks: bookmarks.map((item) => (item.id === bookmark.id ? bookmark : item)),
      ...(method === 'save' && { selectedBookmark: bookmark }),
    });
    this.pendoService.track('Bookmark Save - Success');
  }
  @Action(BookmarksActions.BookmarkSaveFailed)
  trackFailure() {
    this.pendoService.track('Bookmark Save - Failure');
  }
  @Action(BookmarksActions.CancelSaveBookmark)
  cancelSave(ctx: Context) {
    // Since save() leaves the flag up after a failure, this is what lowers it then.
    ctx.patchState({ saving: false });
  }

  // Copying

  @Action(BookmarksActions.CopyBookmark)
  copy(ctx: Context, action: BookmarksActions.CopyBookmark) {
    const { id, title, type, lang, groupAccess, collections = [] } = action;
    this.pendoService.track('Bookmark Copy - Start');
    // Made only to be handed to resolveSource; it is not dispatched here.
    const source = new BookmarksActions.SelectBookmark(id, type);
    const request = forkJoin([
      this.resolveSource(source),
      this.storyService.getStory(id, type, lang),
    ]).pipe(
      switchMap(([item, story]) => {
        const { copy, chapterIds } = copyStory(story);
        // The pictures are drawn from the original story, under its old chapter ids, and stored
        // under the new ones. Their addresses must be in the copy before it is posted, so the save
        // waits for all uploads.
        return this.copyPictures(story, id, chapterIds).pipe(
          tap((uploads) => setPictures(copy, uploads)),
          switchMap(() =>
            this.libraryService.saveBookmark({
              title,
              isOwner: true,
              index: copy,
              viewMode: item?.viewMode,
              is_content_copy: true,
              ...(groupAccess && { add_group_access: [groupAccess] }),
            }),
          ),
        );
      }),
      switchMap((saved) =>
        groupAccess && collections.length
          ? this.fileInto(saved, collections).pipe(map(() => saved))
          : of(saved),
      ),
    );
    // Filing into collections belongs to this request, so a refusal there ends in
    // CopyBookmarkFailure, while in save() the same refusal still lets BookmarkSaved follow.
    // Without groupAccess or collections that step is skipped.
    return runRequest(ctx, request, {
      busy: { copying: true, saving: true },
      idle: { copying: false, saving: false },
      success: (saved) => {
        this.pendoService.track('Bookmark Copy - Success');
        return new BookmarksActions.CopyBookmarkSuccess(saved);
      },
      failure: (error) => {
        this.pendoService.track('Bookmark Copy - Failure');
        return new BookmarksActions.CopyBookmarkFailure(id, error);
      },
    });
  }
  @Action(BookmarksActions.CancelCopyBookmark)
  cancelCopy(ctx: Context) {
    ctx.patchState({ copying: false });
  }
  private copyPictures(story: ModuleRecord, id: string, chapterIds: Record<string, string>) {
    // Each snapshot is an object URL that holds its picture in memory until it is revoked.
    // finalize does that once the upload is over, whether it succeeded, failed or was dropped; any
    // earlier, and the upload could find nothing to read.
    return this.imagesService
      .generateFreshChapterImages(story.chapters ?? [], id)
      .pipe(
        switchMap((pictures) =>
          runAll(
            pictures.map(({ chapterId, snapshot }) =>
              this.imagesService
                .saveNewChapterImage(chapterIds[chapterId!], snapshot!)
                .pipe(finalize(() => URL.revokeObjectURL(snapshot!))),
            ),
          ),
        ),
      );
  }
  private fileInto(item: ContentItem, collections: Collection[]): Observable<unknown> {
    const added = collections.map((collection) => toAddedContent(item, collection));
    // Needs at least one collection, which copy() checks before. The group of the first one is
    // used for all of them.
    return this.organizationsService.updateCollectionContent(collections[0].group_id, added, []);
  }

  // Collections

  @Action(BookmarksActions.UpdateBookmarkCollections)
  updateCollections(ctx: Context, action: BookmarksActions.UpdateBookmarkCollections) {
    const { bookmark, addCollections, removeCollections } = action;
    const removed = [...removeCollections.keys()];
    // The group comes from the first collection, whether added or removed, and stands for all.
    // With both lists empty the destructuring throws, so a caller must bring at least one, as
    // save() makes sure.
    const [{ group_id }] = [...addCollections, ...removed];
    const request = this.organizationsService.updateCollectionContent(
      group_id,
      addCollections.map((collection) => toAddedContent(bookmark, collection)),
      removed.map((collection) => ({
        collection_id: collection.collection_id,
        collection_content_id_list: [removeCollections.get(collection)!],
      })),
    );
    // The const tuple lets the same three arguments be spread into either closing action.
    const given = [bookmark, addCollections, removeCollections] as const;
    return runRequest(ctx, request, {
      // The detailed actions come first, and only for the part that was asked for. The closing one
      // is last, because afterCollections waits for it and the save should be announced after all
      // the others.
      success: () => [
        ...(addCollections.length
          ? [new BookmarksActions.AddBookmarkCollectionsSuccess(bookmark, addCollections)]
          : []),
        ...(removed.length
          ? [new BookmarksActions.RemoveBookmarkCollectionsSuccess(bookmark, removed)]
          : []),
        new BookmarksActions.UpdateBookmarkCollectionsSuccess(...given),
      ],
      failure: () => [
        ...(addCollections.length
          ? [new BookmarksActions.AddBookmarkCollectionsError(bookmark, addCollections)]
          : []),
        ...(removed.length
          ? [new BookmarksActions.RemoveBookmarkCollectionsError(bookmark, removed)]
          : []),
        new BookmarksActions.UpdateBookmarkCollectionsError(...given),
      ],
    });
  }
  @Action(BookmarksActions.RemoveBookmarkCollectionsSuccess)
  dropFromCollection(ctx: Context, action: BookmarksActions.RemoveBookmarkCollectionsSuccess) {
    // In another category, such as 'team', the view still belongs to the list after it has left a
    // collection.
    if (ctx.getState().selectedCategory === 'collection') this.drop(ctx, [action.bookmark.id]);
  }

  // Deleting

  @Action(BookmarksActions.DeleteBookmark)
  delete(ctx: Context, { bookmarkId }: BookmarksActions.DeleteBookmark) {
    return runRequest(ctx, this.libraryService.deleteBookmark(bookmarkId), {
      success: () => new BookmarksActions.BookmarkDeleteSuccess(bookmarkId),
      // deleteBookmark fails with plain text, so it can be passed on as the message.
      failure: (message) => new BookmarksActions.BookmarkDeleteFail(bookmarkId, message),
    });
  }
  @Action(BookmarksActions.BookmarkDeleteSuccess)
  showDeleted(ctx: Context, { bookmarkId }: BookmarksActions.BookmarkDeleteSuccess) {
    this.drop(ctx, [bookmarkId]);
    this.snackBar.open('Successfully deleted 3D model');
  }
  @Action(BookmarksActions.BulkDeleteBookmark)
  deleteAll(ctx: Context, { bookmarkIds }: BookmarksActions.BulkDeleteBookmark) {
    const requests = bookmarkIds.map((id) => this.libraryService.deleteBookmark(id));
    // All must succeed. The first failure drops the other requests and reports the whole group as
    // failed, so the list stays as it was. With no ids, forkJoin completes without a value and
    // neither action follows.
    return runRequest(ctx, forkJoin(requests), {
      success: () => new BookmarksActions.BookmarkBulkDeleteSuccess(bookmarkIds),
      failure: (message) => new BookmarksActions.BookmarkBulkDeleteFail(bookmarkIds, message),
    });
  }
  @Action(BookmarksActions.BookmarkBulkDeleteSuccess)
  showAllDeleted(ctx: Context, { bookmarkIds }: BookmarksActions.BookmarkBulkDeleteSuccess) {
    this.drop(ctx, bookmarkIds);
    this.snackBar.open('Successfully deleted 3D models');
  }
  private drop(ctx: Context, ids: string[]): void {
    const { bookmarks } = ctx.getState();
    // Makes a new array and passes over ids that are not in the list.
    ctx.patchState({ bookmarks: bookmarks.filter(({ id }) => !ids.includes(id)) });
  }

  @Action(BookmarksActions.ExportBookmarks)
  export(ctx: Context, action: BookmarksActions.ExportBookmarks) {
    const { bookmarks } = action;
    // The arguments go by position: the bare undefined keeps the later ones in their places, and a
    // null in widgetOptions becomes undefined.
    const request = this.publishService.exportBookmarks(
      bookmarks,
      action.organizationId,
      action.collections,
      action.widgetURL,
      action.widgetOptions ?? undefined,
      undefined,
      action.userLanguage,
      action.offlineEnabled,
      action.productAccountId,
    );
    return runRequest(ctx, request, {
      busy: { exporting: true },
      idle: { exporting: false },
      success: () => new BookmarksActions.ExportBookmarksSuccess(bookmarks),
      failure: () => new BookmarksActions.ExportBookmarksError(bookmarks),
    });
  }
}

/**
 * One entry for each collection, holding this single item: bookmark b1 and collection 1 give
 * collection_id 1 and a content_list with b1 alone.
 */
const toAddedContent = ({ type, id }: ContentItem, { collection_id }: Collection) => ({
  collection_id,
  content_list: [{ content_type: type, content_id: id }],
});

/** With chapters of its own. */
function copyStory(story: ModuleRecord) {
  // A deep copy, because the chapters are changed below while copy() still needs the original with
  // its old ids for drawing the pictures.
  const copy = structuredClone(story);
  // The map has to be made before the loop overwrites the ids it starts from.
  const chapterIds = makeChapterIdMap((copy.chapters ?? []) as { id: string }[], true);
  for (const chapter of copy.chapters ?? []) chapter.id = chapterIds[chapter.id!];
  // The lookup is keyed by chapter id too, so it has to follow the new ids or the copied chapters
  // would lose their entries.
  if (copy.tweenParticleLookup) {
    copy.tweenParticleLookup = TweenParticleLookupUtils.updateChapterIds(
      copy.tweenParticleLookup,
      chapterIds,
    );
  }
  return { copy, chapterIds };
}

function setPictures(
  story: ModuleRecord | undefined,
  uploads: (ChapterImageUpload | null)[],
): void {
  // Matches by the id the chapter has now, so new ids must be in place before. Chapters without an
  // upload keep their thumbnails, and with no story, as when it is left out of a save, nothing
  // happens.
  for (const chapter of story?.chapters ?? []) {
    const upload = uploads.find((other) => other?.chapterId === chapter.id);
    if (upload) Object.assign(chapter, { thumbnails: { ...upload.uris } });
  }
}
