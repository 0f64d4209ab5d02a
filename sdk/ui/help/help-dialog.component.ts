import { ChangeDetectionStrategy, Component } from '@angular/core';

/** How the viewer is used. */
@Component({
  selector: 'app-help-dialog',
  template: '',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class HelpDialogComponent {}
