import { computed, inject, Signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { Store } from '@ngxs/store';
import { fromEvent, map } from 'rxjs';
import { Application } from '../../shell/environment/enums';
import { environment } from '../../shell/environment/environment';
import { getSiteHeader } from '../../ui/layout/layout.selectors';
import { viewportHeightUnit } from '../../ui/layout/viewport-height-unit';

/** A hundredth of the view's height, as the style variable "--vh" holds it. Follows the window. */
export function watchViewHeight(): Signal<string> {
  const siteHeader = inject(Store).selectSignal(getSiteHeader);
  const heights = fromEvent(window, 'resize').pipe(map(() => window.innerHeight));
  const windowHeight = toSignal(heights, { initialValue: window.innerHeight });
  const hasHeader = environment.application !== Application.Viewer;
  // Reads no height by itself: by the time it is drawn, a phone may lie the other way again.
  return computed(() => `${viewportHeightUnit(siteHeader(), hasHeader, windowHeight())}px`);
}
