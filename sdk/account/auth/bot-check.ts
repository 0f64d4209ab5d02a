import { defer, Observable } from 'rxjs';
import { environment } from '../../shell/environment/environment';
import { loadVendorScript } from './vendor-script';

/** What the vendor puts on the page. */
interface BotCheckClient {
  ready(callback: () => void): void;
  execute(siteKey: string, options: { action: string }): PromiseLike<string>;
  reset?(siteKey: string): void;
}
declare const grecaptcha: BotCheckClient;

const SCRIPT = 'https://www.google.com/recaptcha/api.js?render=';

/** A token that tells the back end how the visitor behaves. Without a key there is no check, and no token. */
export function requestBotToken(action: string, reset: boolean): Observable<string> {
  return defer(async () => {
    const { recaptchaKey } = environment;
    if (!recaptchaKey) throw new Error('The bot check has no key');
    if (typeof grecaptcha === 'undefined') {
      await loadVendorScript(SCRIPT + encodeURIComponent(recaptchaKey));
    }
    await new Promise<void>((resolve) => grecaptcha.ready(resolve));
    if (reset) grecaptcha.reset?.(recaptchaKey);
    return grecaptcha.execute(recaptchaKey, { action });
  });
}
