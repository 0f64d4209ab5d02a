import { DestroyRef, inject } from '@angular/core';
import { isTyping } from './key-owner';

/**
 * Browsers click again and again while Enter is held, and tell of its release wherever the focus has gone on to. Here, Enter
 * and the space bar press what they were pressed on, and that once.
 */
export function pressOnce(): void {
  /** Where the key went down that is held. */
  let start: EventTarget | null = null;
  const isPress = ({ key }: KeyboardEvent) => key === 'Enter' || key === ' ';
  const press = (event: KeyboardEvent) => {
    if (!isPress(event)) return;
    if (!event.repeat) start = event.target;
    // The space bar clicks when it comes up, and scrolls while it is held.
    else if (event.key === 'Enter' && !isTyping(event)) event.preventDefault();
  };
  const release = (event: KeyboardEvent) => {
    if (!isPress(event)) return;
    if (start && event.target !== start) event.stopPropagation();
    start = null;
  };
  window.addEventListener('keydown', press, true);
  window.addEventListener('keyup', release, true);
  inject(DestroyRef).onDestroy(() => {
    window.removeEventListener('keydown', press, true);
    window.removeEventListener('keyup', release, true);
  });
}
