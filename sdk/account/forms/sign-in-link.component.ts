import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { Failure } from '../records/failure';

const UNAUTHORIZED = 401;

/** For those whose session has ended. The form beside it keeps what they have typed, so the page opens once more. */
@Component({
  selector: 'app-sign-in-link',
  template: `
    @if (failure()?.status === UNAUTHORIZED) {
      <a class="text-link" target="_blank" [href]="address">Open a new tab to sign in</a>
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class SignInLinkComponent {
  readonly failure = input<Failure>();

  protected readonly UNAUTHORIZED = UNAUTHORIZED;
  protected readonly address = location.href;
}
