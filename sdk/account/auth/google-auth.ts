import { catchError, concat, defer, from, Observable, of, timeout } from 'rxjs';
import { environment } from '../../shell/environment/environment';
import { loadVendorScript } from './vendor-script';

export type GoogleAuthStatus = 'waiting' | 'loading' | 'ready' | 'error';

/** The vendor's sign-in object. The app only hands it on. */
export type GoogleAuth = PromiseLike<unknown>;

interface GoogleLoader {
  load(library: string, config: Record<string, unknown>): void;
  auth2: { init(config: { client_id: string; scope: string }): GoogleAuth };
}
declare const gapi: GoogleLoader;

const SCRIPT = 'https://apis.google.com/js/platform.js';
const TIMEOUT = 5000; // ms

/** Loads the vendor's library, and tells how far it is. Nothing is loaded without a key. */
export function loadGoogleAuth(onAuth: (auth2: GoogleAuth) => void): Observable<GoogleAuthStatus> {
  const load = async (): Promise<GoogleAuthStatus> => {
    if (!environment.googleAuthKey) throw new Error('Google sign-in has no key');
    if (typeof gapi === 'undefined') await loadVendorScript(SCRIPT);
    await new Promise((callback, onerror) => {
      gapi.load('auth2', { callback, onerror, timeout: TIMEOUT, ontimeout: onerror });
    });
    const auth2 = gapi.auth2.init({ client_id: environment.googleAuthKey, scope: 'profile' });
    onAuth(auth2);
    // It answers with itself: whoever waited for the answer would wait for ever.
    await new Promise<void>((resolve, reject) => void auth2.then(() => resolve(), reject));
    return 'ready';
  };
  const outcome = defer(() => from(load())).pipe(
    timeout(2 * TIMEOUT),
    catchError(() => of<GoogleAuthStatus>('error')),
  );
  return concat(of<GoogleAuthStatus>('loading'), outcome);
}
