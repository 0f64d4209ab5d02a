/*
 * Fills a dialog with one picture and a spinner until that has loaded. Clicks on the picture, on
 * the space around it or on the close button all bubble to the outer element, which closes the
 * dialog; the button has no handler of its own. Enter closes on keyup, and its keydown is
 * cancelled so that the focused button does not click earlier. Otherwise focus could be back on
 * the picture before the key is released, and that keyup would open it again.
 */
import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';
import { MatTooltip } from '@angular/material/tooltip';
import { PinButtonComponent } from './pin-button.component';
import { SpinnerComponent } from './spinner.component';

export interface ImageDialogData {
  src: string;
  alt: string;
  title?: string;
}

/** A picture as large as the screen. Any click closes it. */
@Component({
  selector: 'app-image-dialog',
  imports: [MatTooltip, PinButtonComponent, SpinnerComponent],
  template: `
    <div
      class="image-dialog"
      role="dialog"
      aria-modal="true"
      [attr.aria-label]="label"
      (click)="handleCloseClick()"
      (keydown.enter)="$event.preventDefault()"
      (keyup.enter)="handleCloseClick()"
    >
      @if (!isLoaded()) {
        <div class="theme-dark"><app-spinner size="huge" /></div>
      }
      <img
        [src]="data.src"
        [title]="data.title ?? ''"
        [alt]="data.alt"
        [attr.aria-label]="data.title ?? ''"
        (load)="handleImageLoaded()"
      />
      <button
        app-pin-button
        type="button"
        class="image-dialog__close"
        buttonType="dark"
        size="large"
        icon="times"
        matTooltip="Close"
        matTooltipPosition="left"
        aria-label="Close Dialog"
      ></button>
    </div>
  `,
  styles: `
    .image-dialog {
      display: grid;
      place-items: center;
      min-width: 128px;
      height: 100%;
      min-height: 128px;
      outline: none;
    }
    .image-dialog > * {
      grid-area: 1 / 1;
    }
    img {
      max-width: 100%;
      max-height: calc(100 * var(--vh, 1vh));
      border-radius: var(--corner);
    }
    .image-dialog__close {
      position: fixed;
      top: 24px;
      inset-inline-end: 24px;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ImageDialogComponent {
  protected readonly data = inject<ImageDialogData>(MAT_DIALOG_DATA);
  private readonly dialog = inject(MatDialogRef);
  /**
   * Set by the picture's load event; the spinner is shown until then.
   */
  protected readonly isLoaded = signal(false);
  /**
   * Uses data, so it must be declared after it. An empty title falls back to the alt text: 'A wide
   * ellipse' gives 'A wide ellipse Image Dialog'.
   */
  protected readonly label = `${this.data.title || this.data.alt} Image Dialog`;

  protected handleImageLoaded(): void {
    this.isLoaded.set(true);
  }

  protected handleCloseClick(): void {
    this.dialog.close();
  }
}
