/*
 * Enters, leaves and watches fullscreen under whichever names the browser knows. The lookups of
 * methods and properties go through `read`, which tries the standard name before the prefixed
 * ones. Entering and leaving first check for support, and a refusal by the browser is swallowed,
 * so callers learn of the outcome from `onFullscreenChange` or `isFullscreen`.
 */
import { fromEvent, merge, Observable } from 'rxjs';

/** Older browsers have the same under names of their own. */
const PREFIXES = ['', 'webkit', 'moz', 'ms'];
const CHANGE_EVENTS = [
  'mozfullscreenchange',
  'webkitfullscreenchange',
  'MSFullscreenChange',
  'fullscreenchange',
];

/** The page's fullscreen mode. Pages without one let all of this do nothing. */
export const FullscreenUtils = {
  // The document must allow fullscreen and elements must have the method; either alone isn't
  // enough.
  canFullscreen(): boolean {
    const isEnabled = read(document, 'fullscreenEnabled', 'fullScreenEnabled');
    return !!isEnabled && !!read(document.body, 'requestFullscreen', 'requestFullScreen');
  },

  checkFullscreenSupport(): boolean {
    const isSupported = FullscreenUtils.canFullscreen();
    if (!isSupported) console.warn('Fullscreen is not enabled');
    return isSupported;
  },

  requestFullscreen(element: Element = document.body): void {
    if (!FullscreenUtils.checkFullscreenSupport()) return;
    // `read` returns the bare function, which browsers reject without its element as `this`.
    ignoreRefusal(read(element, 'requestFullscreen', 'requestFullScreen').call(element));
  },

  exitFullscreen(): void {
    if (!FullscreenUtils.checkFullscreenSupport()) return;
    ignoreRefusal(read(document, 'exitFullscreen', 'cancelFullScreen')?.call(document));
  },

  getFullscreenElement(): Element | null {
    return read(document, 'fullscreenElement', 'fullScreenElement') ?? null;
  },

  isFullscreen(): boolean {
    return !!FullscreenUtils.getFullscreenElement();
  },

  toggleFullscreen(element?: Element): void {
    if (FullscreenUtils.isFullscreen()) FullscreenUtils.exitFullscreen();
    else FullscreenUtils.requestFullscreen(element);
  },

  onFullscreenChange(): Observable<Event> {
    return merge(...CHANGE_EVENTS.map((type) => fromEvent(document.body, type)));
  },
};

/**
 * Takes the first truthy value. For `requestFullscreen` it tries that name, then
 * `webkitRequestFullscreen` and so on. A false or null property counts as absent and ends as
 * undefined, which is why `getFullscreenElement` adds `?? null`.
 */
function read(target: any, ...names: string[]): any {
  for (const prefix of PREFIXES) {
    for (const name of names) {
      const full = prefix ? prefix + name[0].toUpperCase() + name.slice(1) : name;
      if (target[full]) return target[full];
    }
  }
  return undefined;
}

/** The browser may refuse what no user has asked for. */
function ignoreRefusal(request: unknown): void {
  // Older browsers return nothing here instead of a promise.
  if (request instanceof Promise) request.catch(() => {});
}
