import { DestroyRef, inject } from '@angular/core';

const LONGEST_TAP = 500; // ms, also from one tap of a double tap to the next
const TAP_DISTANCE = 10; // px
const FIELDS = 'input, select, textarea, [contenteditable]';

interface Spot {
  x: number;
  y: number;
  time: number;
}
interface Press extends Spot {
  /** Other fingers were on the screen, too. */
  isShared: boolean;
  /** The field that somebody was writing in. */
  field?: HTMLElement | null;
}

/**
 * Browsers make clicks only of a finger that is alone on the screen. Before a large one stand several people: one turns
 * the model while another taps on a button. On the model itself, several fingers belong together.
 */
export function clickForEachFinger(model: string): void {
  const presses = new Map<number, Press>();
  let lastTap: Spot | null = null;
  let isClicked = false;

  const onDown = (event: PointerEvent) => {
    const { pointerId, pointerType, isPrimary, clientX: x, clientY: y, timeStamp: time } = event;
    if (pointerType !== 'touch' || !event.isTrusted) return;
    if (isPrimary) presses.clear(); // The last end was never told.
    for (const press of presses.values()) press.isShared = true;
    // The first finger may lie on the page around this frame.
    const field = document.activeElement?.closest<HTMLElement>(FIELDS);
    presses.set(pointerId, { x, y, time, isShared: !isPrimary, field });
  };
  const onUp = ({ pointerId, clientX, clientY, timeStamp, target }: PointerEvent) => {
    const press = presses.get(pointerId);
    presses.delete(pointerId);
    const end = { x: clientX, y: clientY, time: timeStamp };
    const element = target as HTMLElement;
    isClicked = !!press?.isShared && isNear(press, end) && !element.closest(model);
    if (!isClicked || element.closest(':disabled')) return;
    const detail = lastTap && isNear(lastTap, press!) ? 2 : 1;
    lastTap = press!;
    moveFocus(element, press!);
    const init = { bubbles: true, cancelable: true, composed: true, detail, clientX, clientY };
    element.dispatchEvent(new MouseEvent('click', init));
    if (element instanceof HTMLSelectElement) showList(element);
  };
  const onCancel = ({ pointerId }: PointerEvent) => void presses.delete(pointerId);
  /** Should this browser make a click of it after all, there would be two. */
  const onTouchEnd = (event: TouchEvent) => {
    if (isClicked && event.cancelable) event.preventDefault();
  };

  const listen = (change: 'addEventListener' | 'removeEventListener') => {
    document[change]('pointerdown', onDown as EventListener, true);
    document[change]('pointerup', onUp as EventListener, true);
    document[change]('pointercancel', onCancel as EventListener, true);
    document[change]('touchend', onTouchEnd as EventListener, { capture: true, passive: false });
  };
  listen('addEventListener');
  inject(DestroyRef).onDestroy(() => listen('removeEventListener'));
}

/** A screen keyboard comes and goes with the focus. */
function moveFocus(pressed: Element, { field: left }: Press): void {
  const field = pressed.closest<HTMLElement>(FIELDS);
  if (field) field.focus();
  else left?.blur(); // What has been opened since then keeps it.
}

/** Not every browser can, and none does in a frame on another site's page. There, the list only has the focus. */
function showList(select: HTMLSelectElement): void {
  try {
    select.showPicker();
  } catch {}
}

function isNear(one: Spot, next: Spot): boolean {
  const distance = Math.hypot(next.x - one.x, next.y - one.y);
  return next.time - one.time < LONGEST_TAP && distance < TAP_DISTANCE;
}
