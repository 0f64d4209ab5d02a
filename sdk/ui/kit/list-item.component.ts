import { ChangeDetectionStrategy, Component } from '@angular/core';

/** An entry of `app-list`. */
@Component({
  selector: 'app-list-item',
  template: `<ng-content />`,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ListItemComponent {}
