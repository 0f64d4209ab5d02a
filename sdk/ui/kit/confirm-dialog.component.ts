/*
 * Asks a question in a dialog, with up to three buttons. askFor() builds the configuration to open
 * it with, and the component lays the same data over the default settings to fill its template.
 * The description for screen readers is tied to the paragraph by the id confirmQuestion, so the
 * two must change together.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogConfig, MatDialogRef } from '@angular/material/dialog';
import { ButtonComponent } from './button.component';

/**
 * Serves both as the defaults and as the source of the Settings type, so a new setting is added
 * here alone. An empty miscText leaves the third button out and makes the row of actions compact.
 */
export const ConfirmDialogSettings = {
  titleText: 'Confirm Action',
  bodyText: '',
  confirmText: 'Confirm',
  cancelText: 'Cancel',
  confirmEnabled: true,
  cancelEnabled: true,
  /** Of a third button, which answers neither. */
  miscText: '',
};
type Settings = Partial<typeof ConfirmDialogSettings>;

/** How the dialog opens, so that screen readers know it as a question. */
export function askFor(data?: Settings | null): MatDialogConfig<Settings> {
  // Falls back to the same default as the heading, so a question without a title is announced as
  // "Confirm Action".
  const ariaLabel = data?.titleText ?? ConfirmDialogSettings.titleText;
  return {
    role: 'alertdialog',
    ariaModal: true,
    ariaLabel,
    ariaDescribedBy: 'confirmQuestion',
    data,
  };
}

/** Closes with true or false, and with nothing for those who don't decide. */
@Component({
  selector: 'app-confirm-dialog',
  imports: [ButtonComponent],
  template: `
    <header class="dialog__header">
      <h2>{{ settings.titleText }}</h2>
    </header>
    <div class="dialog__body">
      <p id="confirmQuestion">{{ settings.bodyText }}</p>
      <div class="dialog__actions" [class.dialog__actions--compact]="!settings.miscText">
        @if (settings.miscText; as text) {
          <button
            app-button
            type="button"
            class="misc"
            buttonSize="large"
            buttonTheme="light"
            (click)="dialog.close()"
          >
            {{ text }}
          </button>
        }
        @if (settings.cancelEnabled) {
          <button
            app-button
            type="button"
            buttonSize="large"
            buttonTheme="light"
            (click)="dialog.close(false)"
          >
            {{ settings.cancelText }}
          </button>
        }
        @if (settings.confirmEnabled) {
          <button
            app-button
            type="button"
            buttonSize="large"
            buttonType="primary"
            cdkFocusInitial
            (click)="dialog.close(true)"
          >
            {{ settings.confirmText }}
          </button>
        }
      </div>
    </div>
  `,
  styles: `
    p {
      margin: 0 0 var(--space-l);
    }
    .misc {
      margin-right: auto;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ConfirmDialogComponent {
  /**
   * The third button closes without a value, so callers must tell undefined from false: false
   * comes from the cancel button.
   */
  protected readonly dialog = inject(MatDialogRef);
  /**
   * Later entries win, so the data overrides the defaults: with only cancelEnabled set to false,
   * the title and the confirm button stay as they were. Without data null is spread, which adds
   * nothing.
   */
  protected readonly settings = {
    ...ConfirmDialogSettings,
    ...inject<Settings | null>(MAT_DIALOG_DATA),
  };
}
