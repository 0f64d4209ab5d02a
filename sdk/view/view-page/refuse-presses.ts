import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { fromEvent, merge } from 'rxjs';
import { createListener } from '../../shell/store/create-listener';
import { getInputEnabled } from '../../shell/view/view.selectors';

/**
 * While the page around the viewer has switched off input, people can press and write nothing: no button by keyboard,
 * no menu that was open before, and no text that they have begun.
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
  const hear = (type: string) => fromEvent(window, type, { capture: true });
  listener.follow(merge(hear('click'), hear('beforeinput')), refuse);
  listener.follow(fromEvent<KeyboardEvent>(window, 'keydown', { capture: true }), (event) => {
    if (event.key === 'Enter' || event.key === ' ') refuse(event);
  });
}
