import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { watchHeight } from '../../ui/warnings/watch-height';

/** Stays for as long as the network is away. People go on with what is there, so it covers nothing. */
@Component({
  selector: 'app-view-network-notice',
  template: `
    @if (isShown()) {
      <p>Waiting for the network...</p>
    }
  `,
  styles: `
    :host {
      position: fixed;
      inset: 0 0 auto;
      z-index: var(--layer-controls);
    }
    p {
      margin: 0;
      padding: var(--space-xs) var(--space-m);
      outline: var(--edge);
      background: var(--text);
      color: var(--on-dark);
      font: var(--type-caption);
      text-align: center;
    }
  `,
  host: { role: 'status' },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewNetworkNoticeComponent {
  readonly isShown = input.required<boolean>();
  readonly height = watchHeight();
}
