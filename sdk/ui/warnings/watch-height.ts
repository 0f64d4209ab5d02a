import { DestroyRef, ElementRef, inject, Signal, signal } from '@angular/core';

/** How much the component takes at the top of the page, in px: so much must the view leave free. */
export function watchHeight(): Signal<number> {
  const host: HTMLElement = inject(ElementRef).nativeElement;
  const height = signal(0);
  const observer = new ResizeObserver(() => height.set(host.offsetHeight));
  observer.observe(host);
  inject(DestroyRef).onDestroy(() => observer.disconnect());
  return height;
}
