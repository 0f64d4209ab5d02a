/*
 * Draws projected content as a pill inside a native button or link, so that focus, keys and clicks
 * stay those of the element itself. The dimmed look hangs on `:disabled`, which a link never
 * matches.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';

/** A word to choose, on a native button or link. */
@Component({
  selector: 'button[app-pill-button], a[app-pill-button]',
  template: `
    <span class="pill-button" [class.pill-button--selected]="selected()"><ng-content /></span>
  `,
  styles: `
    :host {
      border-radius: var(--corner-round);
    }
    .pill-button {
      display: flex;
      align-items: center;
      justify-content: center;
      gap: var(--space-s);
      width: 100%;
      min-height: 40px;
      padding: 0 var(--space-m);
      border: 1px solid var(--text-muted);
      border-radius: inherit;
      font: var(--type-control);
      transition: background-color var(--quick);
    }
    @media (hover: hover) {
      :host(:hover:not(:disabled)) .pill-button {
        background: var(--hover);
      }
    }
    .pill-button.pill-button--selected {
      border-color: var(--text);
      background: var(--accent);
      font-weight: 600;
    }
    :host(:disabled) {
      opacity: 0.5;
      cursor: default;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class PillButtonComponent {
  /**
   * Changes the look alone. A click doesn't flip it, so whoever uses the pill keeps the choice and
   * binds the new value.
   */
  readonly selected = input(false);
}
