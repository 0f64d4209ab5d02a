/*
 * Defines the messages that drive the bookmarks part of the NGXS store. The static type string of
 * each class is what NGXS matches against its handlers, and the constructor arguments are the
 * payload. Work that takes time is split into a request and its outcome: BookmarksState looks up a
 * record on SelectBookmark, then stores it on SelectBookmarkSuccess. Outcome actions repeat the
 * items or ids they concern, so a handler needn't remember the request.
 */
import { ContentItem, ContentViewMode, GroupAccess } from '../../shell/content-items/content-item';
import { Collection } from '../../shell/content-items/organizations.service';
import { ExportType } from '../../shell/environment/enums';
import { ModuleRecord } from '../../story/load/module-record';
import type { WidgetOptions } from '../publish/widget-options';
import { BookmarkEntry, CollectionContents } from './bookmark-entry';
import { SortOption } from './bookmarks.model';

/**
 * The number 7 and the text '7' are both valid ids but not equal under ===, so convert before
 * comparing.
 */
type Id = number | string;

/** Looks up the library's record of the story. */
export class SelectBookmark {
  /**
   * This static type names the action; the instance field type below is the kind of content. They
   * don't clash, since NGXS looks at the class first.
   */
  static readonly type = '[Bookmarks] Select Bookmark';
  /**
   * With preview set, BookmarksState reads a stored record and uses neither id nor type.
   */
  constructor(
    readonly id: string,
    readonly type: ExportType,
    readonly preview = false,
  ) {}
}

/**
 * Null or undefined means that there is no record, and empties the selection.
 */
export class SelectBookmarkSuccess {
  static readonly type = '[Bookmarks] Select Bookmark Success';
  constructor(readonly bookmark?: ContentItem | null) {}
}

export class Load {
  static readonly type = '[Bookmarks] Load';
  constructor(readonly query?: string) {}
}

export class LoadOrganizationBookmarks {
  static readonly type = '[Bookmarks] Load Organization Bookmarks';
  constructor(readonly organizationId: Id) {}
}

export class LoadCollectionBookmarks {
  static readonly type = '[Bookmarks] Load Collection Bookmarks';
  constructor(
    readonly organizationId: Id,
    readonly collectionId: Id,
  ) {}
}

/**
 * The result needn't follow the chosen sort, since getBookmarks orders the list on reading.
 */
export class LoadSuccess {
  static readonly type = '[Bookmarks] Load Success';
  constructor(readonly result: ContentItem[]) {}
}

/**
 * An entry with an id stands for an existing bookmark, one without for a new one. Leaving out
 * inplace gives undefined, but leaving out includeIndex gives true.
 */
export class SaveBookmark {
  static readonly type = '[Bookmarks] Save Bookmark';
  constructor(
    readonly bookmarkEntry: BookmarkEntry,
    readonly inplace?: boolean,
    readonly includeIndex = true,
  ) {}
}

/**
 * The method is also the last word of the address that the save went to. A missing story has to be
 * passed as null, as the argument can't be left out.
 */
export class BookmarkSaved {
  static readonly type = '[Bookmarks] Bookmark Saved';
  constructor(
    readonly bookmark: ContentItem,
    readonly story: ModuleRecord | null,
    readonly method: 'save' | 'update',
  ) {}
}

/**
 * Returns the entry that was to be saved, so its input isn't lost, but gives no reason.
 */
export class BookmarkSaveFailed {
  static readonly type = '[Bookmarks] Bookmark Save Failed';
  constructor(readonly bookmarkEntry: BookmarkEntry) {}
}

/**
 * Has no payload to tell one save from another, just as the state has a single saving flag.
 */
export class CancelSaveBookmark {
  static readonly type = '[Bookmarks] Cancel Save Bookmark';
}

export class DeleteBookmark {
  static readonly type = '[Bookmarks] Delete Bookmark';
  constructor(readonly bookmarkId: string) {}
}

export class BookmarkDeleteSuccess {
  static readonly type = '[Bookmarks] Bookmark Delete Success';
  constructor(readonly bookmarkId: string) {}
}

/**
 * The message can be empty: deleteBookmark of LibraryBookmarksService fails with '' when the reply
 * gives no reason.
 */
export class BookmarkDeleteFail {
  static readonly type = '[Bookmarks] Bookmark Delete Fail';
  constructor(
    readonly bookmarkId: string,
    readonly message: string,
  ) {}
}

export class BulkDeleteBookmark {
  static readonly type = '[Bookmarks] BulkDelete Bookmark';
  constructor(readonly bookmarkIds: string[]) {}
}

export class BookmarkBulkDeleteSuccess {
  static readonly type = '[Bookmarks] Bookmark BulkDelete Success';
  constructor(readonly bookmarkIds: string[]) {}
}

/**
 * One message covers the whole list, so it can't be told from this which id was refused.
 */
export class BookmarkBulkDeleteFail {
  static readonly type = '[Bookmarks] Bookmark BulkDelete Fail';
  constructor(
    readonly bookmarkIds: string[],
    readonly message: string,
  ) {}
}

/**
 * Takes the whole option, not its label, because getBookmarks needs the fields and direction.
 */
export class Sort {
  static readonly type = '[Bookmarks] Sort';
  constructor(readonly sort: SortOption) {}
}

export class ClearBookmarks {
  static readonly type = '[Bookmarks] Clear Bookmarks';
}

export class Reset {
  static readonly type = '[Bookmarks] Reset';
}

/**
 * Carries the wanted value rather than a request to flip it.
 */
export class CheckBookmark {
  static readonly type = '[Bookmarks] Check Bookmark';
  constructor(
    readonly id: string,
    readonly checked: boolean,
  ) {}
}

export class SetCheckedBookmarks {
  static readonly type = '[Bookmarks] Set Checked Bookmarks';
  constructor(readonly ids: string[]) {}
}

/**
 * Collections can't be left out, but may be null. The arguments after widgetURL are optional yet
 * positional, so giving a later one means passing undefined for those skipped.
 */
export class ExportBookmarks {
  static readonly type = '[Bookmarks] Export Bookmarks';
  constructor(
    readonly bookmarks: ContentItem[],
    readonly organizationId: Id,
    readonly collections: Collection[] | null,
    readonly widgetURL: string,
    readonly userLanguage?: string,
    readonly widgetOptions?: WidgetOptions | null,
    readonly offlineEnabled?: boolean,
    readonly productAccountId?: string,
  ) {}
}

export class ExportBookmarksSuccess {
  static readonly type = '[Bookmarks] Export Bookmarks Success';
  constructor(readonly bookmarks: ContentItem[]) {}
}

/**
 * Unlike CopyBookmarkFailure, it carries no cause.
 */
export class ExportBookmarksError {
  static readonly type = '[Bookmarks] Export Bookmarks Error';
  constructor(readonly bookmarks: ContentItem[]) {}
}

/**
 * Either change may be left out. The defaults are created anew for each action, so no two share a
 * list or Map.
 */
export class UpdateBookmarkCollections {
  static readonly type = '[Bookmarks] Update Bookmark Collections';
  constructor(
    readonly bookmark: ContentItem,
    readonly addCollections: Collection[] = [],
    readonly removeCollections: CollectionContents = new Map(),
  ) {}
}

export class UpdateBookmarkCollectionsSuccess {
  static readonly type = '[Bookmarks] Update Bookmark Collections Success';
  constructor(
    readonly bookmark: ContentItem,
    readonly addCollections: Collection[],
    readonly removeCollections: CollectionContents,
  ) {}
}

export class UpdateBookmarkCollectionsError {
  static readonly type = '[Bookmarks] Update Bookmark Collections Error';
  constructor(
    readonly bookmark: ContentItem,
    readonly addCollections: Collection[],
    readonly removeCollections: CollectionContents,
  ) {}
}

export class AddBookmarkCollectionsSuccess {
  static readonly type = '[Bookmarks] Add Bookmark Collections Success';
  constructor(
    readonly bookmark: ContentItem,
    readonly collections: Collection[],
  ) {}
}

export class AddBookmarkCollectionsError {
  static readonly type = '[Bookmarks] Add Bookmark Collections Error';
  constructor(
    readonly bookmark: ContentItem,
    readonly collections: Collection[],
  ) {}
}

/**
 * Holds a plain list; the content ids that the request's Map had for each collection are gone
 * here.
 */
export class RemoveBookmarkCollectionsSuccess {
  static readonly type = '[Bookmarks] Remove Bookmark Collections Success';
  constructor(
    readonly bookmark: ContentItem,
    readonly collections: Collection[],
  ) {}
}

export class RemoveBookmarkCollectionsError {
  static readonly type = '[Bookmarks] Remove Bookmark Collections Error';
  constructor(
    readonly bookmark: ContentItem,
    readonly collections: Collection[],
  ) {}
}

/**
 * Only undefined brings in the language 'en'. Group access is a single entry here, not a list as
 * in BookmarkEntry.
 */
export class CopyBookmark {
  static readonly type = '[Bookmarks] Copy Bookmark';
  constructor(
    readonly id: string,
    readonly title: string,
    readonly type: ExportType,
    readonly lang = 'en',
    readonly groupAccess?: GroupAccess,
    readonly collections?: Collection[],
  ) {}
}

export class CopyBookmarkSuccess {
  static readonly type = '[Bookmarks] Copy Bookmark Success';
  constructor(readonly newBookmark: ContentItem) {}
}

/**
 * The error may be of any kind, so narrow it before reading a message from it.
 */
export class CopyBookmarkFailure {
  static readonly type = '[Bookmarks] Copy Bookmark Failure';
  constructor(
    readonly id: string,
    readonly error: unknown,
  ) {}
}

export class CancelCopyBookmark {
  static readonly type = '[Bookmarks] Cancel Copy Bookmark';
}

/**
 * The text is the title alone; a description has no place here.
 */
export class SetBookmarkText {
  static readonly type = '[Bookmarks] Set Bookmark Text';
  constructor(readonly title: string) {}
}

export class SetBookmarkViewMode {
  static readonly type = '[Bookmarks] Set Bookmark View Mode';
  constructor(readonly viewMode: ContentViewMode) {}
}

/**
 * Accepts undefined as well as null, while the state knows only null for no category.
 */
export class SetSelectedCategory {
  static readonly type = '[Bookmarks] Set Selected Category';
  constructor(readonly category?: string | null) {}
}
