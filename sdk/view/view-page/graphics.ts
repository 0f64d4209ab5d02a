import { DestroyRef, inject } from '@angular/core';

/** A browser that gives the graphics card back does so within moments. In ms. */
const PATIENCE = 10_000;

/** The model is gone when the graphics card doesn't come back. Then only a page that is loaded anew brings it. */
export function watchGraphics(): void {
  let waiting: ReturnType<typeof setTimeout> | undefined;
  let isLost = false;
  /** Many browsers wait for somebody to look at the page. */
  const wait = () => {
    clearTimeout(waiting);
    if (isLost && !document.hidden) waiting = setTimeout(() => location.reload(), PATIENCE);
  };
  const setLost = (lost: boolean) => () => {
    isLost = lost;
    wait();
  };
  const handles = [
    Plexora.bind('webglcontextlost', setLost(true)),
    Plexora.bind('webglcontextrestored', setLost(false)),
  ];
  document.addEventListener('visibilitychange', wait);
  inject(DestroyRef).onDestroy(() => {
    clearTimeout(waiting);
    document.removeEventListener('visibilitychange', wait);
    for (const handle of handles) Plexora.off(handle!);
  });
}
