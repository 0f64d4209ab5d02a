import { findScrollBox } from '../../shell/input/scroll-box';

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
