import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { filter, fromEvent, merge } from 'rxjs';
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
  // A press in vain isn't the first of a double one: the next, once input is on again, is meant for what lies there.
  const overlook = (event: Event) => {
    if (!isInputEnabled() && event.isTrusted) event.stopImmediatePropagation();
  };
  const hear = <T extends Event>(type: string) => fromEvent<T>(window, type, { capture: true });
  const pressed = hear<KeyboardEvent>('keydown').pipe(filter((event) => !isForBrowser(event)));
  // Others must come up: they may have moved the camera.
  const released = hear<KeyboardEvent>('keyup').pipe(filter(({ key }) => /^(Enter| )$/.test(key)));
  listener.follow(merge(hear('click'), hear('beforeinput'), pressed, released), refuse);
  listener.follow(hear('pointerdown'), overlook);
}

/** What moves the focus, closes something, scrolls the page around the viewer or is the browser's own. */
function isForBrowser({ key, target, ctrlKey, altKey, metaKey }: KeyboardEvent): boolean {
  const isOwn = ctrlKey || altKey || metaKey || /^(Tab|Escape|F\d+)$/.test(key);
  return isOwn || target === document.body;
}
