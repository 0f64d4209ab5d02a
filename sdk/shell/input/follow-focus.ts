import { DestroyRef, inject } from '@angular/core';

/** What has just been opened takes at most so long to move in. In ms. */
const ENTRANCE = 1000;
/** How people scroll, with the bar, too. */
const SCROLLING = ['wheel', 'touchmove', 'pointerdown'];

/**
 * Keeps in view what has the focus, until people scroll away from it. On an enlarged page, browsers see to that only
 * with Tab.
 */
export function followFocus(): void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const follow = () => {
    clearTimeout(timer);
    timer = setTimeout(showFocus, ENTRANCE);
  };
  /** What opens may move, as labels do. */
  const growth = new ResizeObserver(follow);
  const followNext = ({ target }: Event) => {
    follow();
    growth.disconnect();
    growth.observe(target as Element);
  };
  const letGo = () => {
    clearTimeout(timer);
    growth.disconnect();
  };

  const listening = new AbortController();
  const { signal } = listening;
  document.addEventListener('focusin', followNext, { signal });
  document.addEventListener('keydown', bringIn, { signal, capture: true });
  for (const type of SCROLLING) {
    document.addEventListener(type, letGo, { signal, capture: true, passive: true });
  }
  inject(DestroyRef).onDestroy(() => {
    letGo();
    listening.abort();
  });
}

/** Browsers scroll to where the next control is now, also the page around a frame. What still moves in is there at once. */
function bringIn({ key }: KeyboardEvent): void {
  if (key !== 'Tab') return;
  for (const animation of document.getAnimations()) {
    if (animation instanceof CSSTransition) animation.finish();
  }
}

function showFocus(): void {
  const { activeElement } = document;
  // From a frame, it would scroll the page around that, which is the one that people enlarge.
  const isInFrame = window.parent !== window;
  if (isInFrame || !activeElement || activeElement === document.body) return;
  const { left, top, right, bottom, width, height } = activeElement.getBoundingClientRect();
  const view = visualViewport!;
  const [start, end] = [view.offsetLeft, view.offsetLeft + view.width];
  const [upper, lower] = findRoom(activeElement);
  const isOutside = right < start || bottom < upper || left > end || top > lower;
  const isCutOff = left < start || top < upper || right > end || bottom > lower;
  // Who has pointed at it sees enough of it.
  const isToBeRead = view.scale > 1 && isCutOff && activeElement.matches(':focus-visible');
  if (!isOutside && !isToBeRead) return;
  activeElement.scrollIntoView({
    block: height > view.height ? 'start' : 'nearest',
    inline: width > view.width ? 'start' : 'nearest',
  });
}

/** From where to where the window shows the page, and the panels in it that scroll. */
function findRoom(element: Element): [upper: number, lower: number] {
  const view = visualViewport!;
  let [upper, lower] = [view.offsetTop, view.offsetTop + view.height];
  for (let box = element.parentElement; box; box = box.parentElement) {
    if (!/auto|scroll/.test(getComputedStyle(box).overflowY)) continue;
    const { top, bottom } = box.getBoundingClientRect();
    [upper, lower] = [Math.max(upper, top), Math.min(lower, bottom)];
  }
  return [upper, lower];
}
