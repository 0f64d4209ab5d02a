import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { ErrorService } from '../errors/error.service';
import { IeWarningComponent } from '../warnings/ie-warning.component';
import { ShowIE11Directive } from '../warnings/show-ie11.directive';

/** Surrounds every screen. */
@Component({
  selector: 'app-widget-master',
  imports: [IeWarningComponent, RouterOutlet, ShowIE11Directive],
  template: `
    <div class="widget theme-light">
      <router-outlet />
      <div class="widget__messages"><app-ie-warning appShowIE11 /></div>
    </div>
  `,
  styles: `
    .widget__messages {
      position: fixed;
      inset: 0 0 auto;
      z-index: 1;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class WidgetMasterComponent {
  /** From here on, fatal errors lead to the error page. */
  protected readonly errorService = inject(ErrorService);
}
