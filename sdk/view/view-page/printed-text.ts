const SMALLEST = 50; // %
const STEP = 5; // %

/** A frame on a printed page has no next one: a text that is too long for it gets smaller. */
export function fitPrintedText(): void {
  const { body, documentElement: page } = document;
  for (let size = 100; size >= SMALLEST; size -= STEP) {
    page.style.setProperty('--text-zoom', `${size / 100}`);
    // In Safari, the root counts nothing below the frame.
    if (body.scrollHeight <= body.clientHeight) return;
  }
}
