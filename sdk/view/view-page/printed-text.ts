const SMALLEST = 50; // %
const STEP = 5; // %
/** Of upright A4, between its margins and those of what stands on it. */
export const PAPER_WIDTH = 680; // px

/**
 * A frame on a printed page has no next one: a text that is too long for it gets smaller. Firefox prints a copy of the page,
 * which may be narrower by as much as the paper is narrower than the window. The styles find out there.
 */
export function fitPrintedText(): void {
  const { clientWidth: width, style } = document.documentElement;
  const copyWidth = width * Math.min(1, PAPER_WIDTH / outerWidth);
  const zoom = findZoom();
  style.setProperty('--page-width', `${copyWidth}px`);
  const copyZoom = findZoom();
  style.removeProperty('--page-width');
  const share = `clamp(0, tan(atan2(100vw - ${copyWidth}px, ${width - copyWidth}px)), 1)`;
  style.setProperty('--text-zoom', `calc(${copyZoom} + ${zoom - copyZoom} * ${share})`);
}

function findZoom(): number {
  const { body, documentElement: page } = document;
  let size = 100;
  for (; size > SMALLEST; size -= STEP) {
    page.style.setProperty('--text-zoom', `${size / 100}`);
    // In Safari, the root counts nothing below the frame.
    if (body.scrollHeight <= body.clientHeight) break;
  }
  return size / 100;
}
