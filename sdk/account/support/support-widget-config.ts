import { Injectable } from '@angular/core';
import { environment } from '../../shell/environment/environment';

/** The vendor's function: a command and its options, or a callback for when its script is there. */
export type SupportWidget = ((...parameters: unknown[]) => void) & Record<string, any>;

@Injectable({ providedIn: 'root' })
export class SupportWidgetConfig {
  readonly accountUrl: string = environment.supportDeskUrl;

  beforePageLoad(widget: SupportWidget): void {
    widget['setLocale']('en');
    widget['hide']();
  }
}
