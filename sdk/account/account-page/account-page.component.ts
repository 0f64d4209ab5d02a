/*
 * Shows one of four views, chosen from signals of the store and from flags that the page keeps
 * itself. The sign-in form appears only when `loggedIn` is exactly false; otherwise a profile is
 * shown if there is one, then a spinner, and last an error with a button to try again. User input
 * leaves as dispatched actions, and their outcomes come back as further actions, which the
 * listeners in the constructor turn into flags, focus or the next action.
 */
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  Injector,
  signal,
  viewChild,
} from '@angular/core';
import { Store } from '@ngxs/store';
import { keepFocus } from '../../shell/input/keep-focus';
import { pressOnce } from '../../shell/input/press-once';
import { createListener } from '../../shell/store/create-listener';
import { ButtonComponent } from '../../ui/kit/button.component';
import { MessageToggleComponent } from '../../ui/kit/message-toggle.component';
import { SpinnerComponent } from '../../ui/kit/spinner.component';
import * as AuthActions from '../auth/auth.actions';
import { getLoading, getLoggedIn, getUserProfile } from '../auth/auth.selectors';
import { ProfileFormComponent } from './profile-form.component';
import { SignInFormComponent } from './sign-in-form.component';
import { TeamListComponent } from './team-list.component';

/**
 * All that applications do with an account, with the back end's stand-in. No part of the viewer:
 * `npm start -- --pages` serves it at `/account.html`.
 */
@Component({
  selector: 'app-account-page',
  imports: [
    ButtonComponent,
    MessageToggleComponent,
    ProfileFormComponent,
    SignInFormComponent,
    SpinnerComponent,
    TeamListComponent,
  ],
  template: `
    <main>
      <header>
        <h1 #title class="takes-focus" tabindex="-1">
          {{ loggedIn() === false ? 'Sign in' : 'Your account' }}
        </h1>
        @if (loggedIn()) {
          <button
            app-button
            type="button"
            buttonTheme="light"
            [loading]="signingOut()"
            (click)="signOut()"
          >
            Sign out
          </button>
        }
      </header>
      @if (signOutFailed()) {
        <app-message-toggle type="error" icon="exclamation-circle" role="alert" [hideDelay]="0"
          >You are still signed in. Please try again.</app-message-toggle
        >
      }
      @if (loggedIn() === false) {
        <app-sign-in-form />
      } @else if (profile(); as profile) {
        <app-profile-form [profile]="profile" />
        @if (profile.organizations?.[0]; as organization) {
          <app-team-list [organization]="organization" />
        }
      } @else if (loading() || (loggedIn() && !profileFailed())) {
        <app-spinner />
      } @else {
        <app-message-toggle type="error" icon="exclamation-circle" role="alert" [hideDelay]="0"
          >Your profile could not be read.</app-message-toggle
        >
        <button app-button type="button" buttonType="outline" (click)="checkSession()">
          Try again
        </button>
      }
    </main>
  `,
  styles: `
    main {
      max-width: 480px;
      margin: 0 auto;
      padding: var(--space-l);
    }
    header {
      display: flex;
      flex-wrap: wrap;
      gap: var(--space-s) var(--space-m);
      align-items: center;
      margin-bottom: var(--space-l);
    }
    header button {
      margin: 0 calc(-1 * var(--space-m)) 0 auto; /* Its words end where the fields do. */
    }
    h1 {
      margin: 0;
      font: var(--type-title);
    }
    app-message-toggle {
      display: block;
      margin-bottom: var(--space-l);
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AccountPageComponent {
  private readonly injector = inject(Injector);
  private readonly store = inject(Store);
  /**
   * The heading stands outside every condition of the template, so this required query finds it in
   * whichever view is shown. Its `tabindex` of -1 lets code focus it while the Tab key passes it
   * by.
   */
  private readonly title = viewChild.required<ElementRef<HTMLElement>>('title');

  protected readonly loading = this.store.selectSignal(getLoading);
  /** Null as long as the back end hasn't told, also where it can't be reached. */
  protected readonly loggedIn = this.store.selectSignal(getLoggedIn);
  /**
   * The template asks for this before `loading`, so a profile that is already there stays visible
   * while it is read again.
   */
  protected readonly profile = this.store.selectSignal(getUserProfile);

  /**
   * Tells a profile that failed from one that is yet to come. When signed in with no profile and
   * nothing loading, false shows the spinner and true shows the error.
   */
  protected readonly profileFailed = signal(false);
  protected readonly signingOut = signal(false);
  protected readonly signOutFailed = signal(false);

  constructor() {
    keepFocus();
    pressOnce();
    const { onDispatched, onHandled } = createListener();
    onHandled(AuthActions.LoginSuccess, () => {
      // Unless the store says that the user is in, neither is the profile requested nor does the
      // focus move.
      if (!this.loggedIn()) return;
      this.store.dispatch(new AuthActions.GetUserProfile());
      // Tells those who can't see that they are in, and leads on from there.
      const read = () => this.title().nativeElement.focus();
      // Waits until the view is updated, so that the heading already reads "Your account" when it
      // gets the focus. Listeners run outside an injection context, hence the injector is passed
      // along.
      afterNextRender({ read }, { injector: this.injector });
    });
    // Clears the error for whoever asks for the profile, so a new attempt begins with the spinner
    // instead of the old message.
    onDispatched(AuthActions.GetUserProfile, () => this.profileFailed.set(false));
    onDispatched(AuthActions.GetUserProfileFailure, () => this.profileFailed.set(true));
    onHandled(AuthActions.LogoutSuccess, () =>
      this.store.dispatch(new AuthActions.IsLoggedInFailure()),
    );
    onDispatched(AuthActions.LogoutFailure, () => this.signOutFailed.set(true));
  }

  /** Reads the profile, too, if the session still holds. */
  protected checkSession(): void {
    // Awaits nothing: the outcome arrives through the store's signals. This also serves the case
    // where `loggedIn` is still null and nothing is loading, which shows the same error and
    // button.
    this.store.dispatch(new AuthActions.CheckSession());
  }
  protected signOut(): void {
    // A second click while the first request is under way sends no other.
    if (this.signingOut()) return;
    // Takes away the message of an earlier attempt before the new one starts.
    this.signOutFailed.set(false);
    this.signingOut.set(true);
    // Ends only the button's loading state. Whether signing out worked is told by `LogoutSuccess`
    // or `LogoutFailure`, which the constructor listens for.
    this.store.dispatch(new AuthActions.Logout()).subscribe(() => this.signingOut.set(false));
  }
}
