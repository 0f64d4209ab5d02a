import { ChangeDetectionStrategy, Component } from '@angular/core';

/** A coloured bar around whatever it is given. */
@Component({
  selector: 'app-warning-message',
  template: `<div class="warning-message" role="status"><ng-content /></div>`,
  styles: `
    .warning-message {
      padding: 8px 16px;
      background: var(--warning);
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class WarningMessageComponent {}
