/*
 * Works out the base addresses that published links start with, each when it is first injected.
 * They rest on one another: the viewer's address on the app's, and that one, in production, on the
 * public address.
 */
import { inject, InjectionToken } from '@angular/core';
import { Deploy } from '../../shell/environment/enums';
import { environment } from '../../shell/environment/environment';

/** Where everybody finds the app, whichever deployment this is. */
export const PUBLIC_APP_URL = new InjectionToken<string>('PUBLIC_APP_URL', {
  providedIn: 'root',
  factory: () => {
    const { assetDomain } = environment;
    // The domain may carry a path, so only the part before the first slash is compared with the
    // host. On that host the page's own protocol is kept.
    const isHere = assetDomain.split('/')[0] === location.host;
    return `${isHere ? location.protocol : 'https:'}//${assetDomain}`;
  },
});

/** Where the app and its content are reached from outside. */
export const APP_BASE_URL = new InjectionToken<string>('APP_BASE_URL', {
  providedIn: 'root',
  factory: () =>
    environment.deploy === Deploy.Production ? inject(PUBLIC_APP_URL) : location.origin,
});

export const VIEWER_BASE_URL = new InjectionToken<string>('VIEWER_BASE_URL', {
  providedIn: 'root',
  factory: () =>
    environment.deploy === Deploy.Local
      ? 'http://localhost:4202'
      : `${inject(APP_BASE_URL)}/viewer`,
});
