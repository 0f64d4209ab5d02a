import { InjectionToken } from '@angular/core';
import { Deploy } from '../../shell/environment/enums';
import { environment } from '../../shell/environment/environment';

/** Where the app and its content are reached from outside. */
export const APP_BASE_URL = new InjectionToken<string>('APP_BASE_URL', {
  providedIn: 'root',
  factory: () =>
    environment.deploy === Deploy.Production && environment.assetDomain !== location.host
      ? `https://${environment.assetDomain}`
      : location.origin,
});

export const VIEWER_BASE_URL = new InjectionToken<string>('VIEWER_BASE_URL', {
  providedIn: 'root',
  factory: () =>
    environment.deploy === Deploy.Local ? 'http://localhost:4202' : `${location.origin}/viewer`,
});
