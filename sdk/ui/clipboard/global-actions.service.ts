import { inject, Injectable } from '@angular/core';
import { ViewService } from '../view-service/view.service';

/** What the native app can call in the page. */
@Injectable({ providedIn: 'root' })
export class GlobalActionsService {
  private readonly viewService = inject(ViewService);

  initialize(): void {
    const QVGlobalActions = {
      toggleTutorial: (on: boolean) => this.viewService.toggleTutorial(on),
    };
    Object.assign(window, { QVGlobalActions });
  }
}
