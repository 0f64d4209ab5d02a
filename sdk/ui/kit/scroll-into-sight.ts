/** Scrolls no further than it must. The browser's own way would also move the page around a frame. */
export function scrollIntoSight(element: Element, behavior?: ScrollBehavior): void {
  if (window.parent === window) return element.scrollIntoView({ behavior, block: 'nearest' });
  const box = findScrollBox(element);
  if (!box) return;
  const { top, bottom } = element.getBoundingClientRect();
  const frame = box.getBoundingClientRect();
  const [above, below] = [top - frame.top, bottom - frame.bottom];
  // Otherwise it lies inside, or fills the box.
  if (above * below > 0) {
    box.scrollBy({ top: Math.abs(above) < Math.abs(below) ? above : below, behavior });
  }
}

function findScrollBox(element: Element): Element | null {
  let box = element.parentElement;
  while (box && !canScroll(box)) box = box.parentElement;
  return box;
}

function canScroll(box: Element): boolean {
  return box.scrollHeight > box.clientHeight && /auto|scroll/.test(getComputedStyle(box).overflowY);
}
