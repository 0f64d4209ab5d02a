import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { Router } from '@angular/router';
import { Store } from '@ngxs/store';
import { createListener } from '../../shell/store/create-listener';
import { ButtonComponent } from '../../ui/kit/button.component';
import { MessageToggleComponent } from '../../ui/kit/message-toggle.component';
import * as AuthActions from '../auth/auth.actions';
import { getLoading } from '../auth/auth.selectors';
import { AuthService } from '../auth/auth.service';
import { FormFieldComponent } from '../forms/form-field.component';
import { serverErrorMessage } from '../forms/server-error-message';
import { ProductService } from '../product/product.service';
import { EmailSignInRequest } from '../records/account-requests';

@Component({
  selector: 'app-sign-in-form',
  imports: [ButtonComponent, FormFieldComponent, FormsModule, MessageToggleComponent],
  template: `
    <form (ngSubmit)="signIn()">
      @if (error(); as error) {
        <app-message-toggle type="error" icon="exclamation-circle" role="alert">{{
          error
        }}</app-message-toggle>
      }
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
      <div class="dialog__actions">
        <button
          app-button
          type="submit"
          buttonSize="large"
          buttonType="primary"
          [disabled]="!email() || !password() || loading()"
        >
          Sign in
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
  protected readonly loading = this.store.selectSignal(getLoading);

  constructor() {
    const { onDispatched } = createListener();
    onDispatched(AuthActions.LoginFailure, ({ error }) =>
      this.error.set(serverErrorMessage(error) || 'There was an error logging in.'),
    );
    onDispatched(AuthActions.VerifyFail, () =>
      this.error.set('Are you a person? Please try again.'),
    );
  }

  protected signIn(): void {
    const { productType, productKey } = this.productService;
    const route = this.router.routerState.snapshot.root;
    const login = new EmailSignInRequest(this.email(), this.password(), false);
    Object.assign(login, {
      app_producttype: productType,
      app_productkey: productKey,
      ...this.authService.getGroupConfigFromRoute(route),
      ...this.authService.getPlatformConfigFromRoute(route),
    });
    this.error.set('');
    this.store.dispatch(new AuthActions.LoginWithQuorvane(login));
  }
}
