import { effect, ElementRef, inject, Signal } from '@angular/core';
import { TagPlaces } from '../labels/tag-places';

type Place = Signal<ElementRef<HTMLElement> | undefined>;

/** From the edges of the view, and to the tags. */
const MARGIN = 8; // px

/** Lets the tags on the model keep clear of the card that holds a title alone. */
export function watchTitleCard(card: Place): void {
  const { titleCard } = inject(TagPlaces);
  watchSize(card, (width, height) =>
    titleCard.set(width ? { width: width + 2 * MARGIN, height: height + 2 * MARGIN } : undefined),
  );
}

/** And of the undo bar, or of the words that take its place when keys have undone the last step. */
export function watchUndoBar(bar: Place): void {
  const { hasUndoBar } = inject(TagPlaces);
  watchSize(bar, (width) => hasUndoBar.set(width > 0));
}

/** Hands on no size for what isn't there. */
function watchSize(place: Place, apply: (width: number, height: number) => void): void {
  effect((onCleanup) => {
    const element = place()?.nativeElement;
    if (!element) return;
    const observer = new ResizeObserver(() => apply(element.offsetWidth, element.offsetHeight));
    observer.observe(element);
    onCleanup(() => {
      observer.disconnect();
      apply(0, 0);
    });
  });
}
