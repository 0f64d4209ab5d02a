/*
 * Shows a read-only text, selects it once rendered and reports through the dialog's result whether
 * it was copied. The caller's data is laid over the default settings, and both the template and
 * the row count read the merged result. Copying works on the rendered text field itself, so the
 * field has to exist before it is selected or copied.
 */
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  viewChild,
} from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogClose, MatDialogRef } from '@angular/material/dialog';
import { ClipboardService } from '../../ui/clipboard/clipboard.service';
import { ButtonComponent } from '../../ui/kit/button.component';

export const ClipboardDialogSettings = { title: 'Copy to Clipboard', copyText: '' };

/** Shows a text to be copied. Closes with whether it was. */
@Component({
  selector: 'app-clipboard-dialog',
  imports: [ButtonComponent, MatDialogClose],
  template: `
    <header class="dialog__header">
      <h2 id="clipboardTitle">{{ settings.title }}</h2>
    </header>
    <div class="dialog__body">
      <div class="field">
        <textarea
          #field
          cdkFocusInitial
          readonly
          aria-labelledby="clipboardTitle"
          [rows]="rows"
          [value]="settings.copyText"
        ></textarea>
      </div>
      <div class="dialog__actions">
        <button
          app-button
          type="button"
          buttonSize="large"
          buttonTheme="light"
          [mat-dialog-close]="false"
        >
          Cancel
        </button>
        <button app-button type="button" buttonSize="large" buttonType="primary" (click)="copy()">
          Copy to Clipboard
        </button>
      </div>
    </div>
  `,
  styles: `
    textarea {
      padding-bottom: calc(11px + 1lh); /* A row more than it has lines, however narrow these are */
      max-height: calc(100dvh - 200px); /* The buttons stay in sight. */
      field-sizing: content;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ClipboardDialogComponent {
  private readonly clipboardService = inject(ClipboardService);
  private readonly dialog = inject(MatDialogRef);
  private readonly field = viewChild.required<ElementRef<HTMLTextAreaElement>>('field');

  /**
   * The caller's data comes last and so wins over the defaults; null data spreads to nothing and
   * leaves them as they are.
   */
  protected readonly settings = {
    ...ClipboardDialogSettings,
    ...inject<Partial<typeof ClipboardDialogSettings> | null>(MAT_DIALOG_DATA),
  };
  /**
   * Windows and Unix line ends both count as one break: "a\r\nb" has two lines and gets 3 rows, an
   * empty text gets 2.
   */
  protected readonly rows = this.settings.copyText.split(/\r?\n/).length + 1;

  constructor() {
    // The required view child can't be read in the constructor, because the view isn't rendered
    // yet; reading it there would throw.
    afterNextRender(() => {
      const { nativeElement } = this.field();
      nativeElement.select();
      // Without preventScroll, focusing a long text could make the browser scroll to it.
      nativeElement.focus({ preventScroll: true });
    });
  }

  /**
   * Closes the dialog whether or not copying worked; the service's return value becomes the
   * result, just as Cancel gives false.
   */
  protected copy(): void {
    this.dialog.close(this.clipboardService.copyInputFieldValue(this.field().nativeElement));
  }
}
