/*
 * Lists the members of one organization together with the people invited to it, and opens the
 * dialog for inviting more. The component asks for both lists by dispatching actions and reads the
 * results back from the store through signals, which it merges into one list for the template. An
 * effect starts the reading and repeats it whenever the organization input changes. Listeners
 * raise a flag when either list fails, and the template then offers to try again.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  inject,
  input,
  signal,
} from '@angular/core';
import { Store } from '@ngxs/store';
import { DialogService } from '../../library/dialogs/dialog.service';
import { createListener } from '../../shell/store/create-listener';
import { ButtonComponent } from '../../ui/kit/button.component';
import { MessageToggleComponent } from '../../ui/kit/message-toggle.component';
import { canInviteUsers } from '../auth/auth.selectors';
import { Organization } from '../records/account-records';
import * as UsersActions from '../team/users.actions';
import { getInvites, getUsers } from '../team/users.selectors';
import { UsersService } from '../team/users.service';

/** Who is in a team, and who is asked to join. */
@Component({
  selector: 'app-team-list',
  imports: [ButtonComponent, MessageToggleComponent],
  template: `
    <header>
      <h2>{{ organization().name }}</h2>
      @if (canInvite()) {
        <button app-button type="button" buttonType="primary" (click)="invite()">
          Invite members
        </button>
      }
    </header>
    @if (listsFailed()) {
      <app-message-toggle type="error" icon="exclamation-circle" role="alert" [hideDelay]="0"
        >The team could not be read.</app-message-toggle
      >
      <button app-button type="button" buttonType="outline" (click)="readPeople()">
        Try again
      </button>
    }
    <ul>
      @for (person of people(); track person.email) {
        <li>
          <strong>{{ person.name || person.email }}</strong>
          <span>{{ person.invitationStatus || person.role.role_display_name }}</span>
        </li>
      }
    </ul>
  `,
  styles: `
    header {
      display: flex;
      flex-wrap: wrap;
      gap: var(--space-s) var(--space-m);
      align-items: center;
      margin: var(--space-xl) 0 var(--space-s);
    }
    header button {
      margin-left: auto;
    }
    app-message-toggle,
    app-message-toggle + button {
      display: block;
      margin-bottom: var(--space-l);
    }
    h2 {
      font: var(--type-heading);
    }
    ul {
      margin: 0;
      padding: 0;
      list-style: none;
    }
    li {
      display: flex;
      justify-content: space-between;
      gap: var(--space-m);
      padding: var(--space-m) 0;
      border-top: 1px solid var(--line);
    }
    strong {
      overflow-wrap: anywhere;
    }
    span {
      color: var(--text-muted);
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class TeamListComponent {
  readonly organization = input.required<Organization>();

  private readonly dialogService = inject(DialogService);
  private readonly store = inject(Store);
  private readonly usersService = inject(UsersService);

  /**
   * Hides the invite button from people whose role lacks the permission.
   */
  protected readonly canInvite = this.store.selectSignal(canInviteUsers);
  private readonly members = this.store.selectSignal(getUsers);
  private readonly invites = this.store.selectSignal(getInvites);
  /**
   * Members come first, then invitations, and a change in either store list rebuilds the whole.
   * Members get an empty status, so the template falls back to the name of their role, while
   * invited people show 'Invited'. The template tracks rows by email.
   */
  protected readonly people = computed(() => [
    ...this.members().map((user) => this.usersService.createUserDisplayModel(user, '')),
    ...this.invites().map(({ invitee_user }) =>
      this.usersService.createUserDisplayModel(invitee_user, 'Invited'),
    ),
  ]);

  /**
   * One flag serves both requests: either failure raises it, and readPeople alone lowers it.
   */
  protected readonly listsFailed = signal(false);

  constructor() {
    // Whoever was signed in before may have been in another team.
    this.store.dispatch(new UsersActions.Reset());
    // Each time the profile has been read, since its name stands in the list
    effect(() => this.readPeople());
    const { onDispatched } = createListener();
    // Sending an invitation changes no members, so the invitations alone are read again.
    onDispatched(UsersActions.SendOrganizationInviteSuccess, () => this.readInvites());
    onDispatched(UsersActions.GetOrganizationUsersFail, () => this.listsFailed.set(true));
    onDispatched(UsersActions.GetOrganizationInvitedUsersFail, () => this.listsFailed.set(true));
  }

  /**
   * The dialog's result is not awaited here. A sent invitation is noticed through its success
   * action.
   */
  protected invite(): void {
    this.dialogService.openAddUserDialog();
  }
  /**
   * Runs from the effect and from the button for trying again. Because it reads organization()
   * while the effect runs, that input becomes what the effect depends on; moving the read out of
   * this call would stop the list from following the input.
   */
  protected readPeople(): void {
    // Lowered before the dispatches, so that a failure of the new requests is not wiped out
    // afterwards.
    this.listsFailed.set(false);
    // The ! tells the compiler that the id is there, so the parent has to pass an organization
    // that already has one.
    this.store.dispatch(new UsersActions.GetOrganizationUsers(this.organization().id!));
    this.readInvites();
  }
  /**
   * Reads the id again at each call, so a refresh after an invitation asks for the organization
   * shown at that moment.
   */
  private readInvites(): void {
    this.store.dispatch(new UsersActions.GetOrganizationInvitedUsers(this.organization().id!));
  }
}
