/*
 * Signs people in with email and password. Submitting builds a request from the fields, adds what
 * the product and the address of the page say, and dispatches it to the store. Failures arrive as
 * separate actions, for which the constructor sets up listeners that write the error signal. The
 * form itself does nothing on success except check that the store now holds a session.
 */
import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { Router } from '@angular/router';
import { Store } from '@ngxs/store';
import { createListener } from '../../shell/store/create-listener';
import { ButtonComponent } from '../../ui/kit/button.component';
import { MessageToggleComponent } from '../../ui/kit/message-toggle.component';
import * as AuthActions from '../auth/auth.actions';
import { getLoggedIn } from '../auth/auth.selectors';
import { AuthService } from '../auth/auth.service';
import { AnswerDirective } from '../forms/answer.directive';
import { FormFieldComponent } from '../forms/form-field.component';
import { serverErrorMessage } from '../forms/server-error-message';
import { ProductService } from '../product/product.service';
import { EmailSignInRequest } from '../records/account-requests';

/**
 * Stands in when the server gives no message of its own, and when a login succeeds without a
 * session.
 */
const GENERAL_ERROR = 'There was an error logging in.';

@Component({
  selector: 'app-sign-in-form',
  imports: [
    AnswerDirective,
    ButtonComponent,
    FormFieldComponent,
    FormsModule,
    MessageToggleComponent,
  ],
  template: `
    <form (ngSubmit)="signIn()">
      <app-form-field label="Email" theme="light" [uppercase]="false">
        <input name="email" type="email" autocomplete="username" [(ngModel)]="email" />
      </app-form-field>
      <app-form-field label="Password" theme="light" [uppercase]="false">
        <input
          name="password"
          type="password"
          autocomplete="current-password"
          [(ngModel)]="password"
        />
      </app-form-field>
      @if (error(); as error) {
        <app-message-toggle type="error" icon="exclamation-circle" appAnswer [hideDelay]="0">{{
          error
        }}</app-message-toggle>
      }
      <div class="dialog__actions">
        <button
          app-button
          type="submit"
          buttonSize="large"
          buttonType="primary"
          [disabled]="!email() || !password()"
          [loading]="signingIn()"
        >
          {{ signingIn() ? 'Signing in' : 'Sign in' }}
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
export class SignInFormComponent {
  private readonly authService = inject(AuthService);
  private readonly productService = inject(ProductService);
  private readonly router = inject(Router);
  private readonly store = inject(Store);

  protected readonly email = signal('');
  protected readonly password = signal('');
  protected readonly error = signal('');
  /**
   * Kept by this form and not read from the store, so it covers just the login started here.
   */
  protected readonly signingIn = signal(false);

  constructor() {
    const { onDispatched, onHandled } = createListener();
    // The failure may carry no readable message; an empty text then falls through to the general
    // one.
    onDispatched(AuthActions.LoginFailure, ({ error }) =>
      this.error.set(serverErrorMessage(error) || GENERAL_ERROR),
    );
    // The back end can take the password and still not know the session.
    onHandled(AuthActions.LoginSuccess, () => {
      // loggedIn may be true, false or null, and both false and null count as not signed in here.
      // The snapshot is read when the action has been handled, since before that it could still
      // hold the old value.
      if (!this.store.selectSnapshot(getLoggedIn)) this.error.set(GENERAL_ERROR);
    });
    // The action's own error is optional, so a fixed text is shown instead of it.
    onDispatched(AuthActions.VerifyFail, () =>
      this.error.set('Are you a person? Please try again.'),
    );
  }

  protected signIn(): void {
    // A second submit while the first still runs would send the login twice.
    if (this.signingIn()) return;
    const { productType, productKey } = this.productService;
    // The router shares query parameters among all routes, so the root snapshot is enough to read
    // them.
    const route = this.router.routerState.snapshot.root;
    // The last argument becomes email_remember_me in the request, so this form asks not to be
    // remembered.
    const login = new EmailSignInRequest(this.email(), this.password(), false);
    // Later entries win over earlier ones with the same name: platform over group, group over
    // product. An address without platform parameters yields undefined, and spreading undefined
    // adds nothing.
    Object.assign(login, {
      app_producttype: productType,
      app_productkey: productKey,
      ...this.authService.getGroupConfigFromRoute(route),
      ...this.authService.getPlatformConfigFromRoute(route),
    });
    // Clears the old message before dispatching, so that a message on the page belongs to the
    // latest try.
    this.error.set('');
    this.signingIn.set(true);
    // Hands the button back when the dispatch reports that it is done. The reason for a failed
    // login comes through the listeners and not through this subscription.
    this.store
      .dispatch(new AuthActions.LoginWithQuorvane(login))
      .subscribe(() => this.signingIn.set(false));
  }
}
