import { ChangeDetectionStrategy, Component } from '@angular/core';

/** Where the story shows. */
@Component({
  selector: 'app-view-page',
  template: '',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewPageComponent {}
