import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { fromEvent } from 'rxjs';
import { createListener } from '../../shell/store/create-listener';
import { getInputEnabled } from '../../shell/view/view.selectors';

/**
 * While the page around the viewer has switched off input, people can press nothing: no button by keyboard, and no menu
 * that was open before.
 */
export function refusePresses(): void {
  const isInputEnabled = inject(Store).selectSignal(getInputEnabled);
  const listener = createListener();
  const refuse = (event: Event) => {
    // The viewer's own clicks save files.
    if (isInputEnabled() || !event.isTrusted) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  listener.follow(fromEvent(window, 'click', { capture: true }), refuse);
  listener.follow(fromEvent<KeyboardEvent>(window, 'keydown', { capture: true }), (event) => {
    if (event.key === 'Enter' || event.key === ' ') refuse(event);
  });
}
