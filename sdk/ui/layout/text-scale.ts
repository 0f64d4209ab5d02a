import { computed, DestroyRef, inject, Injectable, signal } from '@angular/core';

const USUAL_SIZE = 16; // px

/** How many times as large as usual people have their browser write. What is smaller keeps the usual room. */
export function getTextScale(): number {
  const { fontSize } = getComputedStyle(document.documentElement);
  return Math.max(parseFloat(fontSize) / USUAL_SIZE, 1);
}

let pixelText: HTMLElement | undefined;

/** How many times as large the browser writes what has its size in pixels. Some can enlarge that as well. */
export function getPixelTextScale(): number {
  if (!pixelText) {
    pixelText = document.createElement('span');
    pixelText.style.fontSize = `${USUAL_SIZE}px`;
    document.head.append(pixelText);
  }
  return Math.max(parseFloat(getComputedStyle(pixelText).fontSize) / USUAL_SIZE, 1);
}

/** What is laid out in pixels and holds text. People may change the text size of their browser at any time. */
@Injectable({ providedIn: 'root' })
export class TextRoom {
  readonly scale = signal(getTextScale());
  /** Of a row that holds two lines, in pixels. */
  readonly rowHeight = computed(() => Math.ceil(42 * this.scale()) + 22);

  constructor() {
    // No event tells of another text size: something must grow with it.
    const ruler = document.createElement('div');
    ruler.style.cssText = 'position: fixed; width: 1rem';
    document.body.append(ruler);
    const observer = new ResizeObserver(() => this.scale.set(getTextScale()));
    observer.observe(ruler);
    inject(DestroyRef).onDestroy(() => {
      observer.disconnect();
      ruler.remove();
    });
  }
}
