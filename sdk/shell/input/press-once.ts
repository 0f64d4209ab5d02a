import { DestroyRef, inject } from '@angular/core';
import { ignoreHastyPresses } from './hasty-presses';
import { isTyping } from './key-owner';

const TYPING_KEYS = /^(.|Enter)$/u;

/**
 * Browsers click again and again while Enter is held. Wherever the focus has gone on to, held keys write, and are released.
 * Here, keys stay with what they were pressed on, and Enter and the space bar press that once.
 */
export function pressOnce(): void {
  /** Where each key went down that is held. */
  const starts = new Map<string, EventTarget | null>();
  const press = (event: KeyboardEvent) => {
    const { code, key, repeat, target } = event;
    if (!repeat) {
      starts.set(code, target);
      return;
    }
    const writesElsewhere = TYPING_KEYS.test(key) && target !== starts.get(code);
    // The space bar clicks when it comes up, and scrolls while it is held.
    const clicksAgain = key === 'Enter';
    if (isTyping(event) ? writesElsewhere : clicksAgain) event.preventDefault();
  };
  const release = (event: KeyboardEvent) => {
    const { code, key, target } = event;
    const start = starts.get(code);
    starts.delete(code);
    const isPress = key === 'Enter' || key === ' ';
    if (isPress && start && target !== start) event.stopPropagation();
  };
  window.addEventListener('keydown', press, true);
  window.addEventListener('keyup', release, true);
  ignoreHastyPresses();
  inject(DestroyRef).onDestroy(() => {
    window.removeEventListener('keydown', press, true);
    window.removeEventListener('keyup', release, true);
  });
}
