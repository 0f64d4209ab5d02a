import { DestroyRef, inject } from '@angular/core';
import { DOUBLE_CLICK_DISTANCE, DOUBLE_TAP_DISTANCE } from './gestures';
import { Point } from './pointer-track';

const CONTROLS = 'a, button, label';
/** A second click on the button itself would take back what the first has done. */
const TOGGLES = '[aria-expanded], [aria-pressed]';
const MENU = '[role=menu]';
/** Nobody sees something new, judges it and presses it sooner. */
const JUDGING_TIME = 500; // ms
/** Who presses again later no longer waits for what the first press does. */
const PATIENCE = 3000; // ms
/** Looking what lies there takes long, so not in every frame. */
const LOOK_INTERVAL = 50; // ms

interface Press extends Point {
  control: Element;
  time: number;
  /** When something else came to lie there, or nobody waited for it any more. */
  changed: number;
}

/**
 * Many press twice where once is enough, or again what doesn't seem to answer. When what they press has gone meanwhile,
 * or is covered, the second press is still meant for it: it does nothing to what lies there now.
 */
export function ignoreHastyPresses(): void {
  let last: Press | undefined;
  /** The press under way, if it does nothing. */
  let hasty: PointerEvent | undefined;
  /** One of the clicks in a row has been heard. While a page has switched off input, none is. */
  let isClicked = false;
  let nextLook: ReturnType<typeof setTimeout> | undefined;
  const awaitChange = (press: Press) => {
    nextLook = setTimeout(() => {
      const now = performance.now();
      if (isThere(press) && now - press.time < PATIENCE) awaitChange(press);
      else press.changed = now;
    }, LOOK_INTERVAL);
  };
  const allow = () => {
    const press = hasty;
    hasty = undefined;
    press?.target!.dispatchEvent(new PointerEvent(press.type, press));
  };
  /** Whoever drags or pinches sees what lies there. */
  const allowDrag = ({ buttons, pointerId, clientX, clientY }: PointerEvent) => {
    if (!buttons || pointerId !== hasty?.pointerId || isNear(hasty, clientX, clientY)) return;
    allow();
  };
  const judge = (event: PointerEvent) => {
    if (!event.isTrusted) return;
    if (!event.isPrimary) return allow();
    hasty = last && isMeantFor(last, event) ? event : undefined;
    if (hasty) return event.stopPropagation();
    const { clientX: x, clientY: y, timeStamp: time } = event;
    last = { control: findControl(event.target as Element), x, y, time, changed: Infinity };
    clearTimeout(nextLook);
    awaitChange(last);
  };
  const ignore = (event: MouseEvent) => {
    const { type, detail, target } = event;
    if (type === 'mousedown' && detail === 1) isClicked = false;
    const isFromKey = type === 'click' && !detail;
    const isSecond = detail > 1 && isClicked && !!(target as Element).closest(TOGGLES);
    if (type === 'click') isClicked = true;
    if (isFromKey || !(hasty || isSecond)) return;
    event.preventDefault(); // The focus stays, too.
    event.stopPropagation();
  };

  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };
  window.addEventListener('pointerdown', judge, options);
  window.addEventListener('pointermove', allowDrag, options);
  for (const type of ['mousedown', 'click', 'dblclick'] as const) {
    window.addEventListener(type, ignore, options);
  }
  // Who has typed since then knows what is there now.
  for (const type of ['keydown', 'input']) {
    window.addEventListener(type, () => (last = undefined), options);
  }
  inject(DestroyRef).onDestroy(() => {
    clearTimeout(nextLook);
    listening.abort();
  });
}

function isMeantFor(last: Press, event: PointerEvent): boolean {
  const { target, pointerType, clientX, clientY, timeStamp } = event;
  const isSoon = timeStamp - last.changed < JUDGING_TIME;
  const element = target as Element;
  // A finger seldom comes down twice at one place. But people know their menus, which begin right beside the button.
  const isLoose = pointerType === 'touch' && !element.closest(MENU);
  return (
    isNear(last, clientX, clientY, isLoose ? DOUBLE_TAP_DISTANCE : DOUBLE_CLICK_DISTANCE) &&
    isSoon &&
    !isSame(last.control, element) &&
    !isThere(last)
  );
}

function isNear(
  { x, y }: Point,
  clientX: number,
  clientY: number,
  distance = DOUBLE_CLICK_DISTANCE,
) {
  return Math.hypot(clientX - x, clientY - y) < distance;
}

function isThere({ control, x, y }: Press): boolean {
  const element = document.elementFromPoint(x, y);
  return !!element && isSame(control, element);
}

/** "Next" may have been drawn anew. */
function isSame(control: Element, element: Element): boolean {
  const other = findControl(element);
  if (control === other) return true;
  const name = getName(control);
  return !!name && name === getName(other);
}

/** What is no control is meant itself, as the model is. */
function findControl(element: Element): Element {
  return element.closest(CONTROLS) ?? element;
}

function getName({ ariaLabel, textContent }: Element): string {
  return ariaLabel ?? textContent.trim();
}
