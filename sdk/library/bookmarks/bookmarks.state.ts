/*
 * Keeps the library's record of the open story in the store. SelectBookmark chooses a source and
 * waits for its record, then a second action writes that to the state.
 */
import { inject, Injectable } from '@angular/core';
import { Action, State, StateContext } from '@ngxs/store';
import { from, Observable, switchMap } from 'rxjs';
import { ContentItem, normalizeContentItem } from '../../shell/content-items/content-item';
import { ExportType } from '../../shell/environment/enums';
import { StorageService } from '../../shell/storage/storage.service';
import { ExploreService } from '../search/explore.service';
import * as BookmarksActions from './bookmarks.actions';
import { BOOKMARKS, BookmarksStateDefaults, BookmarksStateModel } from './bookmarks.model';
import { BookmarksService } from './bookmarks.service';

type Context = StateContext<BookmarksStateModel>;

@State<BookmarksStateModel>({ name: BOOKMARKS, defaults: BookmarksStateDefaults })
@Injectable()
export class BookmarksState {
  private readonly bookmarksService = inject(BookmarksService);
  private readonly exploreService = inject(ExploreService);
  private readonly storageService = inject(StorageService);

  /** A story that the library doesn't know leaves the selection as it was. */
  @Action(BookmarksActions.SelectBookmark, { cancelUncompleted: true })
  selectBookmark(ctx: Context, action: BookmarksActions.SelectBookmark) {
    // A newer SelectBookmark cancels this stream, so a slow reply for an earlier story can't
    // overwrite the later choice.
    return this.resolveSource(action).pipe(
      switchMap((bookmark) => ctx.dispatch(new BookmarksActions.SelectBookmarkSuccess(bookmark))),
    );
  }
  @Action(BookmarksActions.SelectBookmarkSuccess)
  selectBookmarkSuccess(ctx: Context, { bookmark }: BookmarksActions.SelectBookmarkSuccess) {
    // The shallow copy keeps top-level changes made in normalizing away from the action's payload.
    ctx.patchState({ selectedBookmark: bookmark && normalizeContentItem({ ...bookmark }) });
  }

  protected resolveSource({
    id,
    type,
    preview,
  }: BookmarksActions.SelectBookmark): Observable<ContentItem | null | undefined> {
    // Preview is tested first, whatever the type. An undefined answer from storage is still a
    // value and empties the selection, unlike a stream that completes without one.
    if (preview) return from(this.storageService.getDatabaseItem<ContentItem>('previewBookmark'));
    return type === ExportType.Bookmark
      ? this.bookmarksService.getBookmarkModel(id)
      : this.exploreService.getConditionModel(id);
  }
}
