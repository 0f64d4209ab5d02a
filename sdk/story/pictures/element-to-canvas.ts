import { defer, Observable, timeout } from 'rxjs';

/** Whoever asked covers the view meanwhile, and what the picture needs may never come. */
export const LONGEST_WAIT = 15_000; // ms

/** A picture of a page element as it looks now, one pixel for each of the page's, on white unless `transparent`. */
export function elementToCanvas(
  element: HTMLElement,
  transparent = false,
): Observable<HTMLCanvasElement> {
  return defer(async () => {
    const { domToCanvas } = await import('modern-screenshot');
    return domToCanvas(element, { scale: 1, backgroundColor: transparent ? null : '#fff' });
  }).pipe(timeout(LONGEST_WAIT));
}
