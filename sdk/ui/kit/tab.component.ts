import { ChangeDetectionStrategy, Component, input, signal } from '@angular/core';

/** A page of `app-tabs`. */
@Component({
  selector: 'app-tab',
  template: `
    @if (isActive()) {
      <ng-content />
    }
  `,
  styles: `
    :host([role='tabpanel']:not([hidden])) {
      display: block;
    }
    /* The page may be as wide as the screen. */
    :host(:focus-visible) {
      outline-offset: -2px;
      box-shadow: none;
    }
  `,
  host: {
    '[attr.role]': "panelId() ? 'tabpanel' : null",
    '[id]': 'panelId() ?? ""',
    '[attr.aria-labelledby]': 'tabId()',
    '[attr.tabindex]': 'panelId() ? 0 : null',
    '[hidden]': '!isActive()',
  },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class TabComponent {
  readonly label = input<string>();
  /** Of the button, and of this page: they name each other to screen readers. */
  readonly tabId = input<string>();
  readonly panelId = input<string>();
  readonly isActive = signal(false);
}
