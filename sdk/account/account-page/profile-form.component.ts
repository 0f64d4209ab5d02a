/*
 * Lets people change their first and last name and tells them how the saving went. The two fields
 * start from the profile that the parent passes in, and saving dispatches an update with the whole
 * profile. The answer does not come back through that call: listeners set up in the constructor
 * wait for the success or failure action and fill the outcome that the template shows. After a
 * success the profile is read again.
 */
import {
  ChangeDetectionStrategy,
  Component,
  inject,
  input,
  linkedSignal,
  signal,
} from '@angular/core';
import { FormsModule } from '@angular/forms';
import { Store } from '@ngxs/store';
import { createListener } from '../../shell/store/create-listener';
import { ButtonComponent } from '../../ui/kit/button.component';
import { MessageToggleComponent } from '../../ui/kit/message-toggle.component';
import * as AuthActions from '../auth/auth.actions';
import { getProfileUpdating } from '../auth/auth.selectors';
import { AnswerDirective } from '../forms/answer.directive';
import { FormFieldComponent } from '../forms/form-field.component';
import { serverErrorMessage } from '../forms/server-error-message';
import { SignInLinkComponent } from '../forms/sign-in-link.component';
import { UserProfile } from '../records/account-records';
import { Failure } from '../records/failure';

interface Outcome {
  type: 'message' | 'error';
  text: string;
  failure?: Failure;
}

@Component({
  selector: 'app-profile-form',
  imports: [
    AnswerDirective,
    ButtonComponent,
    FormFieldComponent,
    FormsModule,
    MessageToggleComponent,
    SignInLinkComponent,
  ],
  template: `
    <form (ngSubmit)="save()">
      <app-form-field label="First name" theme="light" [uppercase]="false">
        <input name="firstName" autocomplete="given-name" [(ngModel)]="firstName" />
      </app-form-field>
      <app-form-field label="Last name" theme="light" [uppercase]="false">
        <input name="lastName" autocomplete="family-name" [(ngModel)]="lastName" />
      </app-form-field>
      @if (outcome(); as outcome) {
        <app-message-toggle
          [type]="outcome.type"
          [icon]="outcome.type === 'error' ? 'exclamation-circle' : 'check-circle'"
          appAnswer
          [hideDelay]="0"
        >
          {{ outcome.text }}
          <app-sign-in-link [failure]="outcome.failure" />
        </app-message-toggle>
      }
      <div class="dialog__actions">
        <button app-button type="submit" buttonType="outline" [loading]="updating()">
          Save profile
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
export class ProfileFormComponent {
  readonly profile = input.required<UserProfile>();

  private readonly store = inject(Store);
  /**
   * The order of the fields matters here: store has to be set before updating uses it. The
   * required profile input is read inside a function that runs later, so creating the fields does
   * not touch it too early.
   */
  protected readonly firstName = this.createField('first_name');
  protected readonly lastName = this.createField('last_name');
  protected readonly outcome = signal<Outcome | null>(null);
  protected readonly updating = this.store.selectSignal(getProfileUpdating);

  constructor() {
    const { onDispatched } = createListener();
    // The payload is not used. Reading the profile again brings the saved names into the store.
    onDispatched(AuthActions.UpdateUserProfileSuccess, () => {
      this.outcome.set({ type: 'message', text: 'Your profile is saved.' });
      this.store.dispatch(new AuthActions.GetUserProfile());
    });
    onDispatched(AuthActions.UpdateUserProfileFailure, ({ error }) => {
      // An empty server message counts as none, because || also skips the empty string. The
      // failure travels along for the sign-in link in the template.
      const text = serverErrorMessage(error) || 'Your profile could not be saved.';
      this.outcome.set({ type: 'error', text, failure: error });
    });
  }

  /** Holds the name on the profile until somebody types another one, which no late answer replaces. */
  private createField(name: 'first_name' | 'last_name') {
    // A linked signal can be written by the input and still follows its source, which a computed
    // signal could not do.
    return linkedSignal<string, string>({
      // A missing name becomes an empty string, so the comparison below works on strings
      // throughout.
      source: () => this.profile()[name] ?? '',
      // A value that differs from the source it was based on was typed. With 'Ann' saved and
      // 'Anna' typed, a late 'Anne' leaves 'Anna' in place; with nothing typed, 'Anne' is taken
      // over. Once 'Anna' itself comes back as the saved name, value and source agree and the
      // field follows the profile again.
      computation: (saved, previous) =>
        previous && previous.value !== previous.source ? previous.value : saved,
    });
  }

  protected save(): void {
    // Submitting the form again while an update runs does nothing, so one save cannot overtake
    // another.
    if (this.updating()) return;
    this.outcome.set(null);
    // Trims the fields themselves, so the page shows just what is sent.
    for (const name of [this.firstName, this.lastName]) name.update((text) => text.trim());
    const names = { first_name: this.firstName(), last_name: this.lastName() };
    // The names come last in the spread and so win over the old ones, while the other parts of the
    // profile go along unchanged.
    this.store.dispatch(new AuthActions.UpdateUserProfile({ ...this.profile(), ...names }));
  }
}
