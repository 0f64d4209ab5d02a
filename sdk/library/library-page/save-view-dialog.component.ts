/*
 * Asks for a name and saves the open view under it. Saving records the camera, takes a picture and
 * then dispatches the bookmark, strictly in that order. The outcome is whichever comes first: a
 * failure reported for this very view, or the end of the save. It goes on when the dialog is
 * closed, so the result is told either in the dialog or in a snack bar.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { MatDialogClose, MatDialogRef, MatDialogState } from '@angular/material/dialog';
import { MatSnackBar } from '@angular/material/snack-bar';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import { catchError, filter, map, merge, Observable, of, switchMap, take } from 'rxjs';
import { AnswerDirective } from '../../account/forms/answer.directive';
import { CameraService } from '../../engine-bridge/camera/camera.service';
import { RecordCamera } from '../../story/chapters/story-chapters.actions';
import {
  getSelectedChapterBackground,
  getSelectedChapterId,
} from '../../story/chapters/story-chapters.selectors';
import { requestPicture } from '../../story/pictures/request-picture';
import { ImageType, SnapshotSize } from '../../story/pictures/snapshot-options';
import { TakePicture } from '../../story/pictures/story-thumbnails.actions';
import { ButtonComponent } from '../../ui/kit/button.component';
import { MessageToggleComponent } from '../../ui/kit/message-toggle.component';
import * as BookmarksActions from '../bookmarks/bookmarks.actions';

/** It may have been saved, and only the answer lost. */
const FAILURE = 'The view may not have been saved. If it isn’t in your list, please try again.';

/** Keeps the open view under a name. */
@Component({
  selector: 'app-save-view-dialog',
  imports: [AnswerDirective, ButtonComponent, FormsModule, MatDialogClose, MessageToggleComponent],
  template: `
    <header class="dialog__header"><h2 id="saveViewTitle">Save view</h2></header>
    <form class="dialog__body" (ngSubmit)="save()">
      <label class="field">
        <span class="field__label">Name</span>
        <input name="title" required [(ngModel)]="title" />
      </label>
      @if (hasFailed()) {
        <app-message-toggle type="error" icon="exclamation-circle" appAnswer [hideDelay]="0">{{
          failure
        }}</app-message-toggle>
      }
      <div class="dialog__actions">
        <button app-button type="button" buttonSize="large" buttonTheme="light" mat-dialog-close>
          {{ isBusy() ? 'Close' : 'Cancel' }}
        </button>
        <button
          app-button
          type="submit"
          buttonSize="large"
          buttonType="primary"
          [disabled]="!hasTitle()"
          [loading]="isBusy()"
        >
          {{ isBusy() ? 'Saving' : 'Save' }}
        </button>
      </div>
    </form>
  `,
  styles: `
    app-message-toggle {
      display: block;
      margin-bottom: var(--space-l);
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class SaveViewDialogComponent {
  private readonly actions = inject(Actions);
  private readonly cameraService = inject(CameraService);
  private readonly dialog = inject(MatDialogRef);
  private readonly snackBar = inject(MatSnackBar);
  private readonly store = inject(Store);

  /**
   * The template reaches only members of the class, not constants of the module.
   */
  protected readonly failure = FAILURE;
  protected readonly title = signal('');
  /**
   * Spaces alone are no name.
   */
  protected readonly hasTitle = computed(() => !!this.title().trim());
  protected readonly hasFailed = signal(false);
  protected readonly isBusy = signal(false);

  protected save(): void {
    // A second submit while the first is under way would save the view twice.
    if (!this.hasTitle() || this.isBusy()) return;
    this.hasFailed.set(false);
    this.isBusy.set(true);
    // The same object goes into the action and is looked for in the failure below. A copy in
    // between would break that comparison.
    const view = { title: this.title(), isOwner: true };
    const chapterId = this.store.selectSnapshot(getSelectedChapterId)!;
    // A copy, so that moving the camera while the view is being saved doesn't change what was
    // recorded.
    const camera = structuredClone(this.cameraService.getCamera());
    this.store.dispatch(
      new RecordCamera(chapterId, camera, this.cameraService.getCameraRotationCenter()),
    );
    // Without a picture of its own, the view gets that of the chapter.
    const picture = this.takePicture(chapterId).pipe(catchError(() => of(null)));
    // Nothing happens until `merge` subscribes. The null of a failed picture is still a value, so
    // `switchMap` goes on to save.
    const saved = picture.pipe(
      switchMap(() => this.store.dispatch(new BookmarksActions.SaveBookmark(view, false))),
      map(() => true),
    );
    // Comes first in `merge`, so it already listens when the save is dispatched. A failure is
    // dispatched while the save is still being handled, so its false arrives before the true of
    // `saved`, and `take(1)` drops the rest. Failures of other views are passed over.
    const failed = this.actions.pipe(
      ofActionDispatched(BookmarksActions.BookmarkSaveFailed),
      filter(({ bookmarkEntry }) => bookmarkEntry === view),
      map(() => false),
    );
    // Without a failure the view is kept, even if the back end could not show it yet.
    merge(failed, saved)
      .pipe(take(1))
      .subscribe((isSaved) => this.tell(isSaved));
  }

  /** Also those who have closed the dialog meanwhile. */
  private tell(isSaved: boolean): void {
    // Read before the dialog is closed below. If it is open, success closes it and shows a snack
    // bar, and failure shows its message inside. If it was closed meanwhile, either result goes to
    // the snack bar, and a failure stays there until it is dismissed.
    const isOpen = this.dialog.getState() === MatDialogState.OPEN;
    // What could not be saved, or not be shown, counts as being saved until then.
    this.store.dispatch(new BookmarksActions.CancelSaveBookmark());
    this.isBusy.set(isSaved); // On its way out, the dialog still hears keys.
    this.hasFailed.set(!isSaved);
    if (isSaved && isOpen) this.dialog.close();
    if (isSaved) this.snackBar.open('View saved');
    else if (!isOpen) this.snackBar.open(FAILURE, 'Close', { duration: 0 });
  }

  private takePicture(chapterId: string): Observable<Blob> {
    // The background is that of the selected chapter, so the picture matches what is on the
    // screen. Errors aren't caught here: `save` turns them into null.
    const background = this.store.selectSnapshot(getSelectedChapterBackground);
    const { medium } = SnapshotSize;
    return requestPicture(
      this.store,
      this.actions,
      new TakePicture(chapterId, background, ImageType.JPEG, 0.92, medium, 'square'),
    );
  }
}
