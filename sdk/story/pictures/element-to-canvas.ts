import { defer, Observable } from 'rxjs';

/** A picture of a page element as it looks now, one pixel for each of the page's, on white unless `transparent`. */
export function elementToCanvas(
  element: HTMLElement,
  transparent = false,
): Observable<HTMLCanvasElement> {
  return defer(async () => {
    const { domToCanvas } = await import('modern-screenshot');
    return domToCanvas(element, { scale: 1, backgroundColor: transparent ? null : '#fff' });
  });
}
