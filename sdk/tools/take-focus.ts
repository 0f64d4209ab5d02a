import { afterNextRender, DestroyRef, inject } from '@angular/core';
import { createSelector } from '@ngxs/store';
import { UIElement, UIStatus } from '../shell/elements/ui-elements';
import { createListener } from '../shell/store/create-listener';
import { getUI } from '../shell/view/view.selectors';

/** By then, the menu in which people may have asked has led them back. */
const DELAY = 200; // ms

/** Whoever asks for a bar goes on at its control, also who asks for it again. */
export function takeFocusWhenAsked(
  bar: UIElement.Media | UIElement.VisibilityLayers,
  getControl: () => HTMLElement | undefined,
): void {
  let timer: ReturnType<typeof setTimeout>;
  const takeFocus = () => {
    clearTimeout(timer);
    timer = setTimeout(() => getControl()?.focus(), DELAY);
  };
  const isAskedFor = createSelector([getUI], (ui) => ui[bar].status === UIStatus.Show);
  afterNextRender(takeFocus);
  createListener().select(isAskedFor, (isAsked) => isAsked && takeFocus());
  inject(DestroyRef).onDestroy(() => clearTimeout(timer));
}
