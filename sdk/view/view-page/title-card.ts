import { effect, ElementRef, inject, Signal } from '@angular/core';
import { TagPlaces } from '../labels/tag-places';

/** From the edges of the view, and to the tags. */
const MARGIN = 8; // px

/** Lets the tags on the model keep clear of the card that holds a title alone. */
export function watchTitleCard(card: Signal<ElementRef<HTMLElement> | undefined>): void {
  const { titleCard } = inject(TagPlaces);
  effect((onCleanup) => {
    const element = card()?.nativeElement;
    if (!element) return;
    const observer = new ResizeObserver(() => {
      const { offsetWidth, offsetHeight } = element;
      titleCard.set({ width: offsetWidth + 2 * MARGIN, height: offsetHeight + 2 * MARGIN });
    });
    observer.observe(element);
    onCleanup(() => {
      observer.disconnect();
      titleCard.set(undefined);
    });
  });
}
