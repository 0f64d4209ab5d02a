/** Scrolls no further than it must. The browser's own way would also move the page around a frame. */
export function scrollIntoSight(element: Element, behavior?: ScrollBehavior): void {
  if (window.parent === window) return element.scrollIntoView({ behavior, block: 'nearest' });
  const box = findScrollBox(element.parentElement);
  if (!box) return;
  const { top, bottom } = element.getBoundingClientRect();
  const frame = box.getBoundingClientRect();
  const [above, below] = [top - frame.top, bottom - frame.bottom];
  // Otherwise it lies inside, or fills the box.
  if (above * below > 0) {
    box.scrollBy({ top: Math.abs(above) < Math.abs(below) ? above : below, behavior });
  }
}

/** The innermost one that has more to show, from the given one outwards. */
export function findScrollBox(start: Element | null): Element | null {
  let box = start;
  while (box && !canScroll(box)) box = box.parentElement;
  return box;
}

function canScroll(box: Element): boolean {
  return box.scrollHeight > box.clientHeight && /auto|scroll/.test(getComputedStyle(box).overflowY);
}
