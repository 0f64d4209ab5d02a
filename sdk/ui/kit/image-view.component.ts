/*
 * Shows a picture as a button that opens it in a dialog. The fit inputs become CSS limits for the
 * small picture, while a click, Enter or Space leads to handleFullscreen(), which passes the
 * larger address on. Both keys act on keyup, and the keydown of Space is cancelled because it
 * would scroll the page.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { MatDialog } from '@angular/material/dialog';
import { MatTooltip } from '@angular/material/tooltip';
import { toContentAddress } from '../../shell/http/content-address';
import { makeId } from '../../shell/ids/make-id';
import { DialogId } from './dialog-id';
import { IconComponent } from './icon.component';
import { ImageDialogComponent, ImageDialogData } from './image-dialog.component';

/** A picture in a text, which a click enlarges. */
@Component({
  selector: 'app-image-view',
  imports: [IconComponent, MatTooltip],
  template: `
    <div
      class="image-view"
      [class.image-view--auto-fit]="fit() === 'auto'"
      role="button"
      tabindex="0"
      matTooltip="Expand"
      [attr.aria-labelledby]="taskId + ' ' + pictureId"
      (click)="handleFullscreen($event)"
      (keyup.enter)="handleFullscreen($event)"
      (keydown.space)="$event.preventDefault()"
      (keyup.space)="handleFullscreen($event)"
    >
      <!-- Only the name of the button takes in what is hidden, not the description of a label around it. -->
      <span class="visually-hidden" aria-hidden="true" [id]="taskId"
        >Click to expand the image</span
      >
      <img
        [id]="pictureId"
        class="ink-drawing"
        [src]="src()"
        [alt]="alt() ?? ''"
        [style.max-width]="limit()"
        [style.max-height]="heightLimit()"
      />
      <span class="image-view__overlay" aria-hidden="true"><app-icon icon="expand-alt" /></span>
    </div>
  `,
  styleUrl: './image-view.component.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ImageViewComponent {
  readonly fit = input<'normal' | 'auto'>('normal');
  /**
   * Counts only with fit 'auto'. Missing or 0 means no limit in pixels.
   */
  readonly fitSize = input<number>();
  readonly src = input.required({ transform: toContentAddress<string> });
  readonly fullscreenSrc = input(undefined, { transform: toContentAddress<string | undefined> });
  readonly alt = input<string>();

  private readonly dialog = inject(MatDialog);
  /**
   * The button's accessible name is put together from two elements by id, the hidden task and the
   * picture's alt. Both ids therefore have to be unique in the document, and the second is derived
   * from the first.
   */
  protected readonly pictureId = makeId('picture');
  protected readonly taskId = `${this.pictureId}-task`;
  /**
   * Fit 'auto' with a size of 100 gives '100px', and the height limit becomes min(100px,
   * var(--picture-room, 100px)). Everything else gives '100%'.
   */
  protected readonly limit = computed(() => {
    const size = this.fitSize();
    return this.fit() === 'auto' && size ? `${size}px` : '100%';
  });
  /** Where it stands, there may be less room. */
  protected readonly heightLimit = computed(
    () => `min(${this.limit()}, var(--picture-room, ${this.limit()}))`,
  );

  protected handleFullscreen(event: Event): void {
    // Elements around the picture may react to clicks as well, and enlarging it should not set
    // them off.
    event.stopPropagation();
    // Material expects the id of an open dialog to be unique, so a second one must not be opened
    // under it.
    if (this.dialog.getDialogById(DialogId.ImageDialog)) return; // The second click of a double one
    const data: ImageDialogData = {
      src: this.fullscreenSrc() || this.src(),
      alt: this.alt() || '',
    };
    // The fixed id is what the check above finds. The role and label sit on the element inside
    // ImageDialogComponent, which autoFocus selects by that role.
    this.dialog.open(ImageDialogComponent, {
      id: DialogId.ImageDialog,
      backdropClass: 'qv-dialog-backdrop',
      panelClass: 'qv-dialog-panel',
      // What lies inside is the dialog: a screen reader shall meet one.
      role: undefined,
      ariaModal: undefined,
      // On the button, its tooltip would come while the dialog still grows, and stay behind in the picture.
      autoFocus: '[role=dialog]',
      data,
    });
  }
}
