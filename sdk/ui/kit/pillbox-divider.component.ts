import { ChangeDetectionStrategy, Component } from '@angular/core';

/** The thin line between groups inside a pillbox. */
@Component({
  selector: 'app-pillbox-divider',
  template: '',
  styles: `
    :host {
      flex: none;
      width: 1px;
      height: 18px;
      margin: 0 8px;
      background: rgb(0 0 0 / 0.1);
      user-select: none;
    }
  `,
  host: { class: 'pillbox__divider' },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class PillboxDividerComponent {}
