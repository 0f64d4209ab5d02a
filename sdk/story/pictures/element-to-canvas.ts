import { defer, Observable, timeout } from 'rxjs';

/** Whoever asked covers the view meanwhile, and what the picture needs may never come. */
export const LONGEST_WAIT = 15_000; // ms

/**
 * A picture of a page element as it looks now, on white unless `transparent`. `scale` is how many pixels it has for each
 * of the page's.
 */
export function elementToCanvas(
  element: HTMLElement,
  transparent = false,
  scale = 1,
): Observable<HTMLCanvasElement> {
  return defer(async () => {
    const { createContext, domToCanvas } = await import('modern-screenshot');
    const backgroundColor = transparent ? null : '#fff';
    const context = await createContext(element, { scale, backgroundColor, autoDestruct: true });
    // It compares styles with those in a frame of its own. A sandboxed page can't look into one: without a document in
    // the frame, all styles are written out.
    if (origin === 'null') context.sandbox = document.createElement('iframe');
    return domToCanvas(context);
  }).pipe(timeout(LONGEST_WAIT));
}
