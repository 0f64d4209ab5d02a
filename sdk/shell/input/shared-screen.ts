import { DestroyRef, inject } from '@angular/core';

const LONGEST_TAP = 500; // ms, also from one tap of a double tap to the next
const TAP_DISTANCE = 10; // px
const FIELDS = 'input, select, textarea';

interface Spot {
  x: number;
  y: number;
  time: number;
}
interface Press extends Spot {
  /** Other fingers were on the screen, too. */
  isShared: boolean;
}

/**
 * Browsers make clicks only of a finger that is alone on the screen. Before a large one stand several people: one turns
 * the model while another taps on a button. On the model itself, several fingers belong together.
 */
export function clickForEachFinger(model: string): void {
  const presses = new Map<number, Press>();
  let lastTap: Spot | null = null;

  const onStart = ({ touches, changedTouches, timeStamp: time }: TouchEvent) => {
    const isShared = touches.length > 1;
    if (!isShared) presses.clear(); // The last end was never told.
    for (const press of presses.values()) press.isShared = true;
    for (const { identifier, clientX: x, clientY: y } of changedTouches) {
      presses.set(identifier, { x, y, time, isShared });
    }
  };
  const onEnd = (event: TouchEvent) => {
    for (const { identifier, clientX, clientY, target } of event.changedTouches) {
      const press = presses.get(identifier);
      presses.delete(identifier);
      const end = { x: clientX, y: clientY, time: event.timeStamp };
      const element = target as HTMLElement;
      if (!press?.isShared || !isNear(press, end) || element.closest(model)) continue;
      // Should this browser make a click of it after all, there would be two.
      if (event.cancelable) event.preventDefault();
      if (element.closest(':disabled')) continue;
      const detail = lastTap && isNear(lastTap, press) ? 2 : 1;
      lastTap = press;
      if (element.matches(FIELDS)) element.focus();
      const init = { bubbles: true, cancelable: true, composed: true, detail, clientX, clientY };
      element.dispatchEvent(new MouseEvent('click', init));
    }
  };
  const onCancel = ({ changedTouches }: TouchEvent) => {
    for (const { identifier } of changedTouches) presses.delete(identifier);
  };

  const listen = (change: 'addEventListener' | 'removeEventListener') => {
    document[change]('touchstart', onStart as EventListener, { capture: true, passive: true });
    document[change]('touchend', onEnd as EventListener, { capture: true, passive: false });
    document[change]('touchcancel', onCancel as EventListener, true);
  };
  listen('addEventListener');
  inject(DestroyRef).onDestroy(() => listen('removeEventListener'));
}

function isNear(one: Spot, next: Spot): boolean {
  const distance = Math.hypot(next.x - one.x, next.y - one.y);
  return next.time - one.time < LONGEST_TAP && distance < TAP_DISTANCE;
}
