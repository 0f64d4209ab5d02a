/*
 * Shows the library in a panel beside the model and lets views be searched, saved, published,
 * shared and deleted. Its buttons mostly dispatch actions, and listeners set up in the constructor
 * answer what comes of them, with messages, a new search or a shorter list. The store keeps
 * config, options and results; the page itself keeps only what is typed and whether something is
 * under way. A search has to navigate first, since the active tags depend on the route.
 */
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  inject,
  signal,
  viewChild,
  viewChildren,
} from '@angular/core';
import { FormsModule } from '@angular/forms';
import { MatDialog } from '@angular/material/dialog';
import { MatSnackBar } from '@angular/material/snack-bar';
import { Router } from '@angular/router';
import { Store } from '@ngxs/store';
import { fromEvent, startWith } from 'rxjs';
import { VerifyFail } from '../../account/auth/auth.actions';
import { SetEnginePosition } from '../../engine-bridge/engine/engine.actions';
import { EngineVisibility } from '../../engine-bridge/engine/engine.model';
import { EngineComponent } from '../../engine-host/engine.component';
import { ContentItem } from '../../shell/content-items/content-item';
import { ExportType } from '../../shell/environment/enums';
import { keepFocus } from '../../shell/input/keep-focus';
import { bindKeys } from '../../shell/input/key-binder';
import { pressOnce } from '../../shell/input/press-once';
import { createListener } from '../../shell/store/create-listener';
import { getStoryChapters } from '../../story/chapters/story-chapters.selectors';
import { LoadCurrentStory } from '../../story/load/story.actions';
import { ViewUndoComponent } from '../../tools/undo/view-undo.component';
import { ButtonComponent } from '../../ui/kit/button.component';
import { IconComponent } from '../../ui/kit/icon.component';
import { watchChapters } from '../../view/view-page/chapter-changes';
import { watchLabelSpace } from '../../view/view-page/label-space';
import { watchLoading } from '../../view/view-page/loading';
import { watchNodes } from '../../view/view-page/node-changes';
import { watchUndoBar } from '../../view/view-page/tag-obstacles';
import { createUndoKeys } from '../../view/view-page/undo-keys';
import * as BookmarksActions from '../bookmarks/bookmarks.actions';
import { SORT_OPTIONS } from '../bookmarks/bookmarks.model';
import { DialogService } from '../dialogs/dialog.service';
import { GalleryFiltersComponent } from '../gallery/gallery-filters.component';
import * as GalleryActions from '../gallery/gallery.actions';
import { GallerySearchOptions, PAGE_SIZE } from '../gallery/gallery.model';
import {
  getActiveTags,
  getAllResults,
  getFilteredResults,
  getLoading,
  getSearchConfig,
  getSearchOptions,
} from '../gallery/gallery.selectors';
import * as PublishActions from '../publish/publish.actions';
import { ShareService } from '../share/share.service';
import { SaveViewDialogComponent } from './save-view-dialog.component';

const STORY = 'production/maleAdult/heart';
/**
 * The second of the sort options, so their order matters here.
 */
const [, MOST_RECENT] = SORT_OPTIONS;

/**
 * All that applications do with the library, with the back end's stand-in. No part of the viewer:
 * `npm start -- --pages` serves it at `/library.html`.
 */
@Component({
  selector: 'app-library-page',
  imports: [
    ButtonComponent,
    EngineComponent,
    FormsModule,
    GalleryFiltersComponent,
    IconComponent,
    ViewUndoComponent,
  ],
  templateUrl: './library-page.component.html',
  styleUrl: './library-page.component.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class LibraryPageComponent {
  private readonly dialog = inject(MatDialog);
  private readonly dialogService = inject(DialogService);
  private readonly router = inject(Router);
  private readonly shareService = inject(ShareService);
  private readonly snackBar = inject(MatSnackBar);
  private readonly store = inject(Store);

  private readonly panel = viewChild.required<ElementRef<HTMLElement>>('panel');
  private readonly undoBar = viewChild(ViewUndoComponent, { read: ElementRef });
  /**
   * The names in the list, in its order: `leave` takes the index of a result for the index of its
   * name.
   */
  private readonly names = viewChildren<ElementRef<HTMLElement>>('name');
  protected readonly query = signal('');
  /**
   * What the next search will look through. `hasFilters` goes by the stored config instead, so it
   * changes only once a search has been asked for.
   */
  protected readonly type = signal<'Private' | 'Category'>('Private');
  protected readonly loading = this.store.selectSignal(getLoading);
  protected readonly results = this.store.selectSignal(getFilteredResults);
  private readonly searchConfig = this.store.selectSignal(getSearchConfig);
  protected readonly hasFilters = computed(() => this.searchConfig()?.type === 'Category');
  /**
   * Also true before the first search, when there is no config yet.
   */
  protected readonly searchesAllViews = computed(
    () => !this.hasFilters() && !this.searchConfig()?.query,
  );
  /** The list shows what is searched for now. */
  protected readonly isAnswered = signal(false);
  /** A view is being published or deleted. */
  protected readonly isRunning = signal(false);
  private readonly chapters = this.store.selectSignal(getStoryChapters);
  protected readonly isOpen = computed(() => this.chapters().length > 0);

  /**
   * The listeners come before the first dispatches at the end, so that none of their actions is
   * missed.
   */
  constructor() {
    watchLoading();
    watchChapters();
    watchLabelSpace();
    watchNodes();
    watchUndoBar(this.undoBar);
    bindKeys(createUndoKeys());
    keepFocus();
    pressOnce();
    const { follow, onDispatched, onHandled } = createListener();
    // The panel is a required view child, and reading it before the first render would throw.
    // `startWith` places the model once without waiting for a resize.
    afterNextRender(() =>
      follow(fromEvent(window, 'resize').pipe(startWith(null)), () => this.placeModel()),
    );
    // The gallery state only stores the chosen tags. The search is started here, after that,
    // because it reads them from the state.
    onHandled(GalleryActions.SetActiveTags, () =>
      this.store.dispatch(new GalleryActions.SearchStudio()),
    );
    // A new config makes the list outdated until results arrive. A refresh sets no config, so the
    // list counts as answered all the while.
    onDispatched(GalleryActions.SetSearchConfig, () => this.isAnswered.set(false));
    onDispatched(GalleryActions.SearchSuccess, () => this.isAnswered.set(true));
    // Whatever was searched for, the list then shows the new view, also if only the answer was lost.
    onHandled(BookmarksActions.SaveBookmark, () => {
      // Both are set first because `search` reads them.
      this.query.set('');
      this.type.set('Private');
      void this.search();
    });
    // Takes the view off the list at once, without waiting for the refresh below.
    onDispatched(BookmarksActions.BookmarkDeleteSuccess, ({ bookmarkId }) => this.drop(bookmarkId));
    // What can't be deleted may have gone in another tab.
    onHandled(BookmarksActions.DeleteBookmark, () => this.refresh());
    follow(fromEvent(document, 'visibilitychange'), () => {
      // The event also comes when the page is being hidden, and then there is nobody to refresh
      // for.
      if (!document.hidden) this.refresh();
    });
    // Nobody comes back to a window that stands beside this one.
    const otherWindows = new BroadcastChannel('library');
    // A channel doesn't hear its own messages, so only the other windows refresh. What the message
    // says doesn't matter.
    follow(fromEvent(otherWindows, 'message'), () => this.refresh());
    for (const change of [BookmarksActions.SaveBookmark, BookmarksActions.DeleteBookmark]) {
      onHandled<object>(change, () => otherWindows.postMessage('changed'));
    }
    // An empty message, too, gives way to the sentence.
    onDispatched(BookmarksActions.BookmarkDeleteFail, ({ message }) =>
      this.snackBar.open(message || 'The view could not be deleted.'),
    );
    onDispatched(PublishActions.GetIFrameSuccess, ({ embed }) =>
      this.dialogService
        .openClipboardDialog(embed)
        .afterClosed()
        .subscribe((isCopied) => {
          // Closing the dialog without copying says nothing.
          if (isCopied) this.snackBar.open('Copied to clipboard.');
        }),
    );
    onDispatched(PublishActions.GetIFrameFail, () =>
      this.snackBar.open('The view could not be published.'),
    );
    onDispatched(VerifyFail, () => this.snackBar.open('Are you a person? Please try again.'));
    this.store.dispatch(new LoadCurrentStory(STORY, ExportType.Module));
    void this.search();
  }

  protected async search(): Promise<void> {
    // The filters are those of the route. The page stays where it is.
    const route = this.type() === 'Category' ? '/results/modules' : '/results/bookmarks';
    // Waited for, because the tags below are read for the route that is then active. Query and
    // type are read after it as well, so what is typed meanwhile still counts.
    await this.router.navigateByUrl(route, { skipLocationChange: true });
    const tags = [...this.store.selectSnapshot(getActiveTags).values()];
    // `GalleryState` sends 'all' as an empty category. A search of private views uses neither it
    // nor the tags in its request.
    const config = { type: this.type(), query: this.query(), categoryId: 'all', tags };
    const options = new GallerySearchOptions('', MOST_RECENT);
    // The order counts: the config is stored at once, and the search then reads it.
    this.store.dispatch([
      new GalleryActions.SetSearchConfig(config, options),
      new GalleryActions.SearchStudio(),
    ]);
  }
  protected showMore(): void {
    const options = this.store.selectSnapshot(getSearchOptions)!;
    // Shows more of what was found and asks for nothing new: the size grows from one `PAGE_SIZE`
    // to two, then three. The next search sets it back to one. The options must be there, so a
    // search has to come first.
    const pageSize = options.pageSize! + PAGE_SIZE;
    this.store.dispatch(new GalleryActions.SetSearchOptions({ ...options, pageSize }));
  }
  protected showFilters(): void {
    // The first value shows the filters, the second has the drawer opened as well.
    this.store.dispatch(new GalleryActions.ShowFilters(true, true));
  }
  protected save(): void {
    this.dialog.open(SaveViewDialogComponent, { ariaLabelledBy: 'saveViewTitle' });
  }
  /** Where others find it, too. */
  protected getAddress(item: ContentItem): string {
    return this.shareService.generateShareLink(item).relativeUrl;
  }
  protected publish(item: ContentItem): void {
    this.run(new PublishActions.GetIFrame(item));
  }
  protected share(item: ContentItem): void {
    const link = this.shareService.generateShareLink(item);
    this.dialogService.openShareDialog(link, 'Share', item.title);
  }
  protected delete(item: ContentItem): void {
    // Keeps the question from being asked while something runs. `run` looks again, since the
    // dialog may stay open for a while.
    if (this.isRunning()) return;
    const data = { titleText: 'Delete view', bodyText: `Delete “${item.title}”?` };
    this.dialogService
      .openConfirmDialog({ data: { ...data, confirmText: 'Delete' } })
      .afterClosed()
      .subscribe((isSure) => {
        if (!isSure) return;
        // Before the deletion, while the view and its name are still in the list.
        this.leave(item.id);
        this.run(new BookmarksActions.DeleteBookmark(item.id));
      });
  }

  /** To the next view's name, where keys do nothing: from its "Delete", Enter pressed on and on would delete it. */
  private leave(id: string): void {
    const names = this.names();
    const index = this.results()!.items.findIndex((item) => item.id === id);
    // Of three views, deleting the second moves to the third, and deleting the third moves back to
    // the second. With a single view there is no neighbour, and the focus stays where it is.
    const next = names[index + 1] ?? names[index - 1];
    next?.nativeElement.focus({ preventScroll: true });
  }
  /** Whoever reads the list keeps their place, and all of it if the library can't be reached. */
  private refresh(): void {
    // Read before the search, which goes back to the first page at once. Putting the options back
    // right after it keeps a list that was extended by `showMore` as long as it was. Checked
    // results are not kept.
    const options = this.store.selectSnapshot(getSearchOptions)!;
    this.store.dispatch([
      new GalleryActions.SearchStudio(),
      new GalleryActions.SetSearchOptions(options),
    ]);
  }
  /** Whether or not the library can be searched then. */
  private drop(id: string): void {
    // Starts from all results, not the filtered ones: otherwise those that a filter hides would be
    // lost with the deleted view. `SearchSuccess` also counts the total anew.
    const { items } = this.store.selectSnapshot(getAllResults)!;
    const left = items.filter((item) => item.id !== id);
    this.store.dispatch(new GalleryActions.SearchSuccess(left));
  }

  /** Beside the panel, or above it where that takes the whole width. */
  private placeModel(): void {
    // In a window of 1200 by 800, a panel ending at 400 leaves the model 800 by 800 from there. In
    // one 390 wide, a panel that ends at 390 and begins 300 down leaves it the 390 by 300 above.
    const { right, top } = this.panel().nativeElement.getBoundingClientRect();
    const place =
      right < innerWidth
        ? { left: right, width: innerWidth - right, height: innerHeight }
        : { left: 0, width: innerWidth, height: top };
    this.store.dispatch(
      new SetEnginePosition({ ...place, top: 0, visibility: EngineVisibility.Shown }),
    );
  }

  /** Two quick clicks are one: the buttons can't be locked between them. */
  private run(action: object): void {
    if (this.isRunning()) return;
    // Set before the dispatch, in the same turn as the check, so a second click finds it. The
    // dispatch emits once the handlers are through, and that frees the buttons.
    this.isRunning.set(true);
    this.store.dispatch(action).subscribe(() => this.isRunning.set(false));
  }
}
