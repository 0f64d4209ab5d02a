import { ChangeDetectionStrategy, Component, input, signal } from '@angular/core';

/** A page of `app-tabs`. */
@Component({
  selector: 'app-tab',
  template: `
    @if (isActive()) {
      <ng-content />
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class TabComponent {
  readonly label = input<string>();
  readonly isActive = signal(false);
}
