/*
 * Takes a comma-separated list of email addresses and a role, sends them as one action, and shows
 * what became of them. The outcome comes back through the store's actions rather than from the
 * dispatch, so the constructor subscribes before anything can be sent. Results live in signals
 * that are cleared on each new sending and before each new outcome. Addresses that went out leave
 * the field, and only when none remain does the component report success to its parent.
 */
import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  inject,
  input,
  output,
  signal,
} from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { NonNullableFormBuilder, ReactiveFormsModule, Validators } from '@angular/forms';
import { MatSnackBar } from '@angular/material/snack-bar';
import { Store } from '@ngxs/store';
import { combineLatest, filter, map, take } from 'rxjs';
import { createListener } from '../../shell/store/create-listener';
import { outcomesOf } from '../../shell/store/outcomes-of';
import { ButtonComponent } from '../../ui/kit/button.component';
import { IconComponent } from '../../ui/kit/icon.component';
import { MessageToggleComponent } from '../../ui/kit/message-toggle.component';
import * as AuthActions from '../auth/auth.actions';
import { getUserRole, getUserRoles } from '../auth/auth.selectors';
import { AnswerDirective } from '../forms/answer.directive';
import { EmailListErrors, emailListValidator } from '../forms/email-list-validator';
import { FormFieldComponent } from '../forms/form-field.component';
import { readEmailList } from '../forms/read-email-list';
import { serverErrorMessage } from '../forms/server-error-message';
import { SignInLinkComponent } from '../forms/sign-in-link.component';
import { Organization, UserRole } from '../records/account-records';
import { Failure } from '../records/failure';
import { OrganizationRole, roleOrder } from '../records/roles';
import { InvitationOutcome } from './member-records';
import * as UsersActions from './users.actions';
import { getInviting } from './users.selectors';

/**
 * A higher index means a higher role. A name that roleOrder lacks gets -1 and so ranks below the
 * listed ones.
 */
const getRank = (role: UserRole) => roleOrder.indexOf(role.role_name as OrganizationRole);

/**
 * The || also replaces an empty message, so there is always some text to show.
 */
const getErrorText = (error: Failure | undefined) =>
  serverErrorMessage(error) || 'There was an error sending the invites, please try again.';

/** Invites people into a team, in a role that is not above one's own. */
@Component({
  selector: 'app-team-invite',
  imports: [
    AnswerDirective,
    ButtonComponent,
    FormFieldComponent,
    IconComponent,
    MessageToggleComponent,
    ReactiveFormsModule,
    SignInLinkComponent,
  ],
  templateUrl: './team-invite.component.html',
  styles: `
    app-message-toggle {
      display: block;
    }
    app-message-toggle:not(:last-child) {
      margin-bottom: var(--space-l);
    }
    .invite__actions {
      display: flex;
      flex-wrap: wrap;
      justify-content: flex-end;
      gap: var(--space-s);
    }
    .invite--block .invite__actions {
      flex-direction: column-reverse;
    }
  `,
  host: { class: 'theme-light' },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class TeamInviteComponent {
  readonly organization = input.required<Organization>();
  readonly layout = input<'inline' | 'block'>('inline');
  readonly enableActions = input(true);
  readonly sendText = input('Send invites');
  readonly cancelText = input('Cancel');
  readonly inviteSent = output<InvitationOutcome[]>();
  readonly inviteCancelled = output();

  /**
   * Shared by the validator and the error text, so both state the same limit.
   */
  protected readonly maxEmailCount = 50;
  private readonly destroyRef = inject(DestroyRef);
  private readonly snackBar = inject(MatSnackBar);
  private readonly store = inject(Store);
  /**
   * The list validator stands in the async place: it runs only once the required check has passed,
   * and the form is not valid while it is pending.
   */
  protected readonly form = inject(NonNullableFormBuilder).group({
    emails: ['', [Validators.required], [emailListValidator(this.maxEmailCount)]],
    roleId: ['', [Validators.required]],
  });
  protected readonly emails = this.form.controls.emails;
  protected readonly roleId = this.form.controls.roleId;
  /**
   * Form events include status changes, so this also updates when the async validator finishes,
   * which happens after the value has changed.
   */
  protected readonly isValid = toSignal(this.form.events.pipe(map(() => this.form.valid)), {
    initialValue: false,
  });

  /**
   * Waits for a role and then keeps it. A later change of one's own role does not alter the
   * choices while this form is open.
   */
  private readonly currentUserRole = this.store.select(getUserRole).pipe(filter(Boolean), take(1));
  private readonly userRoles = this.store
    .select(getUserRoles)
    .pipe(filter((roles) => roles.length > 0));
  /**
   * Stays empty until both the own role and the list have arrived. With an own rank of 2, roles of
   * rank 0, 1 and 2 are offered and rank 3 is left out.
   */
  protected readonly availableRoles = toSignal(
    combineLatest([this.currentUserRole, this.userRoles]).pipe(
      map(([own, roles]) => roles.filter((role) => getRank(role) <= getRank(own))),
    ),
    { initialValue: [] },
  );
  protected readonly inviting = this.store.selectSignal(getInviting);
  protected readonly sent = signal(false);
  protected readonly sentResponses = signal<InvitationOutcome[]>([]);
  protected readonly errorResponses = signal<InvitationOutcome[]>([]);
  protected readonly errorMessage = signal('');
  protected readonly failure = signal<Failure | undefined>(undefined);
  /**
   * The addresses of the latest sending, kept because the field may have been edited by the time
   * the outcome comes.
   */
  private invitees: string[] = [];

  get valid(): boolean {
    return this.form.valid;
  }

  constructor() {
    const { onDispatched } = createListener();
    onDispatched(UsersActions.SendOrganizationInvite, () => this.backToFormClick());
    outcomesOf(
      UsersActions.SendOrganizationInvite,
      UsersActions.SendOrganizationInviteSuccess,
      UsersActions.SendOrganizationInviteFail,
      AuthActions.VerifyFail,
    ).subscribe((outcome) => {
      // An outcome can arrive after the form is gone. Its signals are then no longer shown and an
      // output of a destroyed component must not emit, so the snack bar takes over.
      if (this.destroyRef.destroyed) this.tellFailure(outcome);
      else if ('responses' in outcome) this.showOutcome(outcome.responses);
      else this.showError(outcome.error);
    });
    this.store.dispatch(new AuthActions.GetUserRoles());
  }

  handleInviteClick(): void {
    // Keeps a second click from sending the same invites again while the first request is under
    // way.
    if (this.inviting()) return;
    const { emails, roleId } = this.form.getRawValue();
    this.invitees = readEmailList(emails);
    // The form holds the role id as text, while the entry needs a number: '3' goes out as 3.
    const invites = this.invitees.map((email) => ({
      user_email: email,
      role_id: parseInt(roleId, 10),
    }));
    this.store.dispatch(
      new UsersActions.SendOrganizationInvite(this.organization().eid ?? '', invites),
    );
  }
  handleCancelClick(): void {
    this.inviteCancelled.emit();
  }
  /**
   * Clears the results only. The addresses and the role stay, so people can correct them and send
   * again.
   */
  backToFormClick(): void {
    this.sent.set(false);
    this.sentResponses.set([]);
    this.errorResponses.set([]);
    this.errorMessage.set('');
    this.failure.set(undefined);
  }

  /**
   * Both problems can show together. With 53 entries, one of them 'ann@', the text is "Please
   * limit your entry to 50. Current count: 53. ann@ is not a valid email address." Null gives an
   * empty string.
   */
  describeEmailErrors(errors: EmailListErrors | null): string {
    const { maxEmailsExceeded, currentEmailCount, invalidEmails = [] } = errors ?? {};
    const lines: string[] = [];
    if (maxEmailsExceeded) {
      lines.push(
        `Please limit your entry to ${this.maxEmailCount}. Current count: ${currentEmailCount}.`,
      );
    }
    if (invalidEmails.length) {
      const isWhat =
        invalidEmails.length > 1 ? 'are not valid email addresses' : 'is not a valid email address';
      lines.push(`${this.formatEmails(invalidEmails)} ${isWhat}.`);
    }
    return lines.join(' ');
  }
  formatEmails(emails: string[]): string {
    return emails.join(', ');
  }
  /** A line for each reason. */
  formatResponses(responses: InvitationOutcome[]): string[] {
    // The Set keeps reasons in the order they first appear, so three responses with two reasons
    // become two lines, the shared reason listing both its addresses.
    const reasons = [...new Set(responses.map(({ reason }) => reason))];
    return reasons.map((reason) => {
      const emails = responses.filter((other) => other.reason === reason);
      return `"${reason}": ${this.formatEmails(emails.map(({ email }) => email))}`;
    });
  }

  /** A press on a greyed-out button falls through to what it stands on. */
  protected askForRole({ target, currentTarget }: Event): void {
    // Only a press on the listening element itself counts; one that lands on a working child has a
    // different target. Touching the control lets its missing value show as an error.
    if (target === currentTarget) this.roleId.markAsTouched();
  }

  private showOutcome(responses: InvitationOutcome[]): void {
    const withStatus = (status: string) => responses.filter((other) => other.status === status);
    this.backToFormClick();
    this.sentResponses.set(withStatus('success'));
    this.errorResponses.set(withStatus('error'));
    const hasErrors = this.errorResponses().length > 0;
    // With errors, only addresses reported as sent are removed, so the failed ones remain for
    // another try. Without errors the whole sending is removed, even where a response is missing
    // or spells an address differently.
    this.removeInvited(hasErrors ? this.sentResponses().map(({ email }) => email) : this.invitees);
    // Addresses typed in the meantime count as unfinished work too: the form stays open and the
    // parent hears nothing.
    if (hasErrors || readEmailList(this.emails.value).length) return;
    this.sent.set(true);
    this.inviteSent.emit(responses);
  }
  /** Only them: somebody may write on at the end of the others. */
  private removeInvited(emails: string[]): void {
    // Comparison ignores case and surrounding spaces. If the field holds 'Ann, bob, cy' and 'ann'
    // was invited, the rest is ' bob, cy', and trimStart makes it 'bob, cy'. The spacing between
    // the others is left as typed.
    const invited = emails.map((email) => email.toLowerCase());
    const others = this.emails.value
      .split(',')
      .filter((email) => !invited.includes(email.trim().toLowerCase()));
    this.emails.setValue(others.join(',').trimStart());
  }
  private showError(error: Failure | undefined): void {
    this.backToFormClick();
    this.errorMessage.set(getErrorText(error));
    this.failure.set(error);
  }

  /** Whoever closes the form while the invites are on their way still learns that some didn't go out. */
  private tellFailure(
    outcome: { responses: InvitationOutcome[] } | { error?: Failure | undefined },
  ): void {
    const text =
      'responses' in outcome
        ? this.formatResponses(outcome.responses.filter(({ status }) => status === 'error')).join(
            ' ',
          )
        : getErrorText(outcome.error);
    // The text is empty when no invite failed, and then nothing opens. A duration of 0 keeps the
    // message until it is dismissed.
    if (text) this.snackBar.open(text, 'Close', { duration: 0 });
  }
}
