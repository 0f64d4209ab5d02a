import { LiveAnnouncer } from '@angular/cdk/a11y';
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
import { Store } from '@ngxs/store';
import { CameraService } from '../../engine-bridge/camera/camera.service';
import { createListener } from '../../shell/store/create-listener';
import { RecordCamera } from '../../story/chapters/story-chapters.actions';
import { getSelectedChapterId } from '../../story/chapters/story-chapters.selectors';
import { ButtonComponent } from '../../ui/kit/button.component';
import { MessageToggleComponent } from '../../ui/kit/message-toggle.component';
import * as BookmarksActions from '../bookmarks/bookmarks.actions';
import { getSaving } from '../bookmarks/bookmarks.selectors';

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
  private readonly announcer = inject(LiveAnnouncer);
  private readonly cameraService = inject(CameraService);
  private readonly dialog = inject(MatDialogRef);
  private readonly store = inject(Store);

  protected readonly title = signal('');
  protected readonly hasTitle = computed(() => !!this.title().trim());
  protected readonly hasFailed = signal(false);
  private readonly saving = this.store.selectSignal(getSaving);
  protected readonly isBusy = computed(() => this.saving() && !this.hasFailed());

  constructor() {
    const { onDispatched, onHandled } = createListener();
    onDispatched(BookmarksActions.BookmarkSaveFailed, () => this.hasFailed.set(true));
    // Without a failure the view is kept, even if the back end could not show it yet.
    onHandled(BookmarksActions.SaveBookmark, () => {
      if (this.hasFailed()) return;
      this.dialog.close();
      void this.announcer.announce('View saved');
    });
    // A view that could not be saved counts as being saved until then.
    inject(DestroyRef).onDestroy(() =>
      this.store.dispatch(new BookmarksActions.CancelSaveBookmark()),
    );
  }

  protected save(): void {
    if (!this.hasTitle() || this.isBusy()) return;
    this.hasFailed.set(false);
    this.store.dispatch([
      new RecordCamera(
        this.store.selectSnapshot(getSelectedChapterId)!,
        structuredClone(this.cameraService.getCamera()),
        this.cameraService.getCameraRotationCenter(),
      ),
      new BookmarksActions.SaveBookmark({ title: this.title(), isOwner: true }, false),
    ]);
  }
}
