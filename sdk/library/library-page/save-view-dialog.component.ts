import {
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  inject,
  signal,
} from '@angular/core';
import { FormsModule } from '@angular/forms';
import { MatDialogClose, MatDialogRef } from '@angular/material/dialog';
import { MatSnackBar } from '@angular/material/snack-bar';
import { Actions, Store } from '@ngxs/store';
import { catchError, Observable, of } from 'rxjs';
import { CameraService } from '../../engine-bridge/camera/camera.service';
import { createListener } from '../../shell/store/create-listener';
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

/** Keeps the open view under a name. */
@Component({
  selector: 'app-save-view-dialog',
  imports: [ButtonComponent, FormsModule, MatDialogClose, MessageToggleComponent],
  template: `
    <header class="dialog__header"><h2 id="saveViewTitle">Save view</h2></header>
    <form class="dialog__body" (ngSubmit)="save()">
      @if (hasFailed()) {
        <app-message-toggle type="error" icon="exclamation-circle" role="alert" [hideDelay]="0"
          >The view could not be saved.</app-message-toggle
        >
      }
      <label class="field">
        <span class="field__label">Name</span>
        <input name="title" required [(ngModel)]="title" />
      </label>
      <div class="dialog__actions">
        <button app-button type="button" buttonSize="large" buttonTheme="light" mat-dialog-close>
          Cancel
        </button>
        <button
          app-button
          type="submit"
          buttonSize="large"
          buttonType="primary"
          [disabled]="!hasTitle() || isBusy()"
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

  protected readonly title = signal('');
  protected readonly hasTitle = computed(() => !!this.title().trim());
  protected readonly hasFailed = signal(false);
  protected readonly isBusy = signal(false);

  private readonly listener = createListener();

  constructor() {
    const { onDispatched, onHandled } = this.listener;
    onDispatched(BookmarksActions.BookmarkSaveFailed, () => {
      this.hasFailed.set(true);
      this.isBusy.set(false);
    });
    // Without a failure the view is kept, even if the back end could not show it yet.
    onHandled(BookmarksActions.SaveBookmark, () => {
      if (this.hasFailed()) return;
      this.dialog.close();
      this.snackBar.open('View saved');
    });
    // A view that could not be saved counts as being saved until then.
    inject(DestroyRef).onDestroy(() =>
      this.store.dispatch(new BookmarksActions.CancelSaveBookmark()),
    );
  }

  protected save(): void {
    if (!this.hasTitle() || this.isBusy()) return;
    this.hasFailed.set(false);
    this.isBusy.set(true);
    const view = { title: this.title(), isOwner: true };
    const chapterId = this.store.selectSnapshot(getSelectedChapterId)!;
    const camera = structuredClone(this.cameraService.getCamera());
    this.store.dispatch(
      new RecordCamera(chapterId, camera, this.cameraService.getCameraRotationCenter()),
    );
    // Without a picture of its own, the view gets that of the chapter.
    const picture = this.takePicture(chapterId).pipe(catchError(() => of(null)));
    this.listener.follow(picture, () =>
      this.store.dispatch(new BookmarksActions.SaveBookmark(view, false)),
    );
  }

  private takePicture(chapterId: string): Observable<Blob> {
    const background = this.store.selectSnapshot(getSelectedChapterBackground);
    const { medium } = SnapshotSize;
    return requestPicture(
      this.store,
      this.actions,
      new TakePicture(chapterId, background, ImageType.JPEG, 0.92, medium, 'square'),
    );
  }
}
