/*
 * Offers a link for copying and sends it by e-mail to a list of addresses. Submitting dispatches
 * ShareEmailLink, and the outcome comes back as another action, which the constructor listens for
 * and turns into a success or an error message. Two signals hold that message and are set
 * together, so the two never show at once. After a success the form returns by itself; after a
 * failure the addresses stay for another try. An outcome may arrive when the dialog is already
 * closed, and a failure is then told in the snack bar.
 */
import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  signal,
  viewChild,
} from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { NonNullableFormBuilder, ReactiveFormsModule, Validators } from '@angular/forms';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';
import { MatSnackBar } from '@angular/material/snack-bar';
import { MatTooltip } from '@angular/material/tooltip';
import { Store } from '@ngxs/store';
import { map } from 'rxjs';
import { VerifyFail } from '../../account/auth/auth.actions';
import { AnswerDirective } from '../../account/forms/answer.directive';
import { EmailListErrors, emailListValidator } from '../../account/forms/email-list-validator';
import { FormFieldComponent } from '../../account/forms/form-field.component';
import { readEmailList } from '../../account/forms/read-email-list';
import { serverErrorMessage } from '../../account/forms/server-error-message';
import { Failure } from '../../account/records/failure';
import { createListener } from '../../shell/store/create-listener';
import { outcomesOf } from '../../shell/store/outcomes-of';
import { ClipboardService } from '../../ui/clipboard/clipboard.service';
import { ButtonComponent } from '../../ui/kit/button.component';
import { IconComponent } from '../../ui/kit/icon.component';
import { MessageToggleComponent } from '../../ui/kit/message-toggle.component';
import { SpinnerComponent } from '../../ui/kit/spinner.component';
import { TextUtils } from '../../ui/text/text-utils';
import { ShareLink } from './share-link';
import * as ShareActions from './share.actions';
import { getSharing } from './share.selectors';

export interface ShareDialogSettings {
  title?: string;
  description?: string;
  shareLink: ShareLink;
}

/**
 * Spread before the settings that the opener passes, so a title given there wins.
 */
export const ShareDialogDefaults = { title: 'Share' };

/** As long as people need to read that all went well. */
const READING_TIME = 5000; // ms

/** Shares content by link, by e-mail and on the networks. */
@Component({
  selector: 'app-share-url-dialog',
  imports: [
    AnswerDirective,
    ButtonComponent,
    FormFieldComponent,
    IconComponent,
    MatTooltip,
    MessageToggleComponent,
    ReactiveFormsModule,
    SpinnerComponent,
  ],
  templateUrl: './share-url-dialog.component.html',
  styles: `
    app-message-toggle {
      display: block;
      margin-bottom: var(--space-l);
    }
    .share-dialog__emails {
      display: flex;
      flex-wrap: wrap;
      align-items: start;
      gap: var(--space-s);
    }
    app-form-field {
      flex: 1 1 200px;
      min-width: 0; /* Many addresses may be one long word. */
    }
    textarea {
      max-height: 160px;
      field-sizing: content;
    }
    .share-dialog__links {
      display: flex;
      flex-wrap: wrap;
      gap: var(--space-m);
      margin-top: var(--space-l);
    }
    .share-dialog__links a {
      display: flex;
      border-radius: 50%;
    }
    .share-dialog__links img {
      width: 48px;
      height: 48px;
    }
    .share-dialog__description {
      margin: var(--space-l) 0 0;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ShareUrlDialogComponent {
  private readonly clipboardService = inject(ClipboardService);
  /**
   * Kept to find out, when a late failure arrives, whether the dialog still exists.
   */
  private readonly destroyRef = inject(DestroyRef);
  private readonly dialog = inject(MatDialogRef);
  private readonly snackBar = inject(MatSnackBar);
  private readonly store = inject(Store);

  /**
   * Used by the validator and by the message about too many addresses. It has to stand above the
   * form, because fields are initialized in order.
   */
  protected readonly maxEmailCount = 50;
  protected readonly settings: ShareDialogSettings = {
    ...ShareDialogDefaults,
    ...inject<ShareDialogSettings>(MAT_DIALOG_DATA),
  };
  /**
   * The third entry holds asynchronous validators, which run once the required check has passed.
   * Until they finish the form is pending, and so not valid. Being non-nullable, the field resets
   * to an empty string and not to null.
   */
  protected readonly form = inject(NonNullableFormBuilder).group({
    emails: ['', [Validators.required], [emailListValidator(this.maxEmailCount)]],
  });
  protected readonly emails = this.form.controls.emails;
  /**
   * Follows every event of the form, so the end of the asynchronous check is noticed too. It
   * starts as false because the empty field fails the required check.
   */
  protected readonly isValid = toSignal(this.form.events.pipe(map(() => this.form.valid)), {
    initialValue: false,
  });
  protected readonly sharing = this.store.selectSignal(getSharing);
  /**
   * Changed through show(), apart from the timer in showSuccess, which only takes the success
   * back.
   */
  protected readonly emailSent = signal(false);
  protected readonly errorMessage = signal('');
  protected readonly toTitleCase = TextUtils.toTitleCase;
  /** The field, or the message in its place. */
  private readonly start = viewChild<string, ElementRef<HTMLElement>>('start', {
    read: ElementRef,
  });

  constructor() {
    const { onDispatched } = createListener();
    // A new attempt clears what the last one left behind.
    onDispatched(ShareActions.ShareEmailLink, () => this.show(false));
    // Tying this subscription to the life of the dialog would silence failures that arrive after
    // closing. VerifyFail matches neither check below, so it leaves both messages empty.
    outcomesOf(
      ShareActions.ShareEmailLink,
      ShareActions.ShareEmailLinkSuccess,
      ShareActions.ShareEmailLinkFail,
      VerifyFail,
    ).subscribe((outcome) => {
      if (outcome instanceof ShareActions.ShareEmailLinkSuccess) this.showSuccess();
      if (outcome instanceof ShareActions.ShareEmailLinkFail) this.showError(outcome.error);
    });
  }

  describeErrors(errors: EmailListErrors | null): string {
    // A malformed address is reported before an excess of them. With 51 addresses, all well
    // formed, the text says 51 of 50.
    if (errors?.invalidEmails) return 'Please enter a valid email address.';
    if (!errors?.maxEmailsExceeded) return '';
    return `Maximum email addresses excceeded, ${errors.currentEmailCount} of ${this.maxEmailCount} max.`;
  }
  submitForm(link: ShareLink): void {
    // While one e-mail is on its way, submitting again does nothing.
    if (this.sharing()) return;
    this.store.dispatch(
      new ShareActions.ShareEmailLink({
        share_type: link.type,
        share_title: link.title,
        share_thumbnail_path: link.thumbUrl,
        share_link_path: link.relativeUrl,
        share_emails: readEmailList(this.emails.value),
      }),
    );
  }
  handleCopyClick(url: string, event: Event): void {
    // Keeps the browser from doing what the clicked element would do by default, so that the click
    // only copies.
    event.preventDefault();
    this.clipboardService.copyToClipboard(url, 'url').subscribe((isCopied) => {
      this.snackBar.open(`Link ${isCopied ? 'copied' : 'not copied'}.`);
    });
  }
  handleCloseClick(): void {
    this.dialog.close();
  }
  /** Once it is on the page. What became of the email stays in view. */
  focus(): void {
    // The wait lets Angular swap the field and the message first. If neither is there by then,
    // nothing happens.
    setTimeout(() => this.start()?.nativeElement.focus({ preventScroll: true }));
  }

  private showSuccess(): void {
    this.show(true);
    setTimeout(() => {
      // Has to be read before the signal changes, because the message that holds the focus then
      // goes away. Someone who has moved on to another element in the meantime keeps the focus
      // there.
      const isWaiting = this.start()?.nativeElement === document.activeElement;
      this.emailSent.set(false);
      // The addresses are cleared after a success only.
      this.emails.reset();
      if (isWaiting) this.focus();
    }, READING_TIME);
  }
  /** Also to those who have closed the dialog meanwhile. */
  private showError(error: Failure): void {
    // An error without a text of its own gets a general one.
    const text = serverErrorMessage(error) || 'There was an error sending the email.';
    // A duration of 0 keeps the message open until it is dismissed.
    if (this.destroyRef.destroyed) this.snackBar.open(text, 'Close', { duration: 0 });
    this.show(false, text);
    this.focus();
  }
  private show(isSent: boolean, message = ''): void {
    this.emailSent.set(isSent);
    this.errorMessage.set(message);
  }
}
