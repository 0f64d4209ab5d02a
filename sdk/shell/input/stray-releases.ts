import { DestroyRef, inject } from '@angular/core';

/**
 * Who closes something with Enter or the space bar lets go of the key when the focus has gone on. Where it is then, nobody
 * has pressed anything.
 */
export function ignoreStrayReleases(): void {
  /** Where the key went down that is held. */
  let start: EventTarget | null = null;
  const isPress = ({ key }: KeyboardEvent) => key === 'Enter' || key === ' ';
  const press = (event: KeyboardEvent) => {
    if (isPress(event) && !event.repeat) start = event.target;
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
