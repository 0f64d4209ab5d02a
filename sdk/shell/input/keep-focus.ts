import { InteractivityChecker } from '@angular/cdk/a11y';
import { afterEveryRender, DestroyRef, inject } from '@angular/core';
import { followFocus } from './follow-focus';

/** Whoever takes a control away may hand the focus on by themselves, also after a panel has moved out. In ms. */
const PATIENCE = 400;
/** Not links: they lead away. */
const CONTROLS = 'button, input, select, textarea, [tabindex]';
/** Whatever is opened over the page, and leads back to where that was. */
const DIALOGS =
  '[role=dialog], [role=alertdialog], [role=menu], [data-owns-keys], [data-leads-back]';

interface Place {
  control: HTMLElement;
  isLeft: boolean;
  /** The control, and all that it lies in. */
  boxes: HTMLElement[];
  /** The upper left corner: a cover leads to the beginning of what it covered. */
  x: number;
  y: number;
  dialog: HTMLElement | null;
}

/**
 * When the control that has the focus goes, or can't be used any more, the nearest one of its group gets it; when its
 * dialog goes, the one nearest to where that was opened. Otherwise whoever uses the keyboard would have to start over at
 * the top of the page. Wherever it goes, the view follows.
 */
export function keepFocus(): void {
  const checker = inject(InteractivityChecker);
  let place: Place | null = null;
  /** The control that somebody has pressed with mouse or finger, and not used by keyboard since. */
  let pointedAt: Element | null = null;
  /** Where each dialog was opened. Nowhere, if nothing had the focus. Tab may lead out of one and back. */
  const openers = new WeakMap<HTMLElement, Place | null>();
  let timer: ReturnType<typeof setTimeout> | undefined;

  const remember = () => {
    const { activeElement } = document;
    if (!(activeElement instanceof HTMLElement) || activeElement === document.body) return;
    const next = findPlace(activeElement);
    const { dialog } = next;
    if (dialog && !openers.has(dialog)) {
      // Tab may lead from behind into what stands in the page: that names the control it belongs to.
      const owner = document.getElementById(dialog.dataset['leadsBack'] ?? '');
      openers.set(dialog, place && owner ? findPlace(owner) : place);
    }
    place = next;
  };
  const arrive = ({ target }: Event) => {
    const control = target as Element;
    pointedAt = control.matches(':focus-visible') ? null : control;
    remember();
  };
  /** Who has only clicked a control, and then uses keys for the model, isn't led to the next one. */
  const useKey = ({ key }: KeyboardEvent) => {
    const isUsed = key === 'Enter' || key === ' ' || document.activeElement !== pointedAt;
    if (isUsed) pointedAt = null;
    if (isUsed || place?.dialog) remember();
    else place = null;
  };
  /** A press beside all controls lets go on purpose. One in a dialog still leads back to where that was opened. */
  const forget = ({ target }: Event) => {
    const kept = place?.dialog ?? place?.control;
    if (!kept?.contains(target as Node)) place = null;
  };

  const isUsable = (control: HTMLElement) =>
    checker.isVisible(control) && !control.matches(':disabled') && !control.closest('[inert]');
  const isNowhere = () => document.hasFocus() && document.activeElement === document.body;
  /** The last place, or where what it lay in was opened, if that has gone. */
  const findStart = () => {
    let start = place;
    while (start?.dialog && !isUsable(start.dialog)) start = openers.get(start.dialog) ?? null;
    return start;
  };
  const findHeir = (
    start: Place,
    isHeir = (control: HTMLElement) => checker.isTabbable(control),
  ) => {
    if (isUsable(start.control)) return start.control;
    for (const box of start.boxes) {
      const controls = [...box.querySelectorAll<HTMLElement>(CONTROLS)].filter(
        (control) => isUsable(control) && isHeir(control),
      );
      if (controls.length) return findNearest(controls, start);
    }
    return null;
  };
  /** Nobody need wait once what opened the last dialog is there, also in another panel of a turned tablet. */
  const leadBack = () => {
    if (!place?.dialog || !isNowhere()) return;
    const start = findStart();
    if (!start || start === place) return;
    const name = readName(start.control);
    findHeir(start, (control) => readName(control) === name)?.focus({ preventScroll: true });
  };
  const handOn = () => {
    timer = undefined;
    if (!place || !isNowhere()) return;
    if (isUsable(place.control)) {
      // Who has left it went on to what surrounds the page. Otherwise it was disabled for a moment.
      if (!place.isLeft) place.control.focus({ preventScroll: true });
      return;
    }
    const start = findStart();
    if (!start) {
      place = null;
      return beginAtTop();
    }
    findHeir(start)?.focus({ preventScroll: true });
  };

  const leave = () => {
    // The browser takes the focus from a disabled control; from others, only people do.
    if (place && isUsable(place.control)) place.isLeft = true;
    clearTimeout(timer);
    timer = setTimeout(handOn, PATIENCE);
    setTimeout(leadBack); // The browser lets go of what can't be used only after it has been drawn.
  };

  const listening = new AbortController();
  const { signal } = listening;
  document.addEventListener('focusin', arrive, { signal });
  document.addEventListener('focusout', leave, { signal });
  document.addEventListener('keydown', useKey, { signal, capture: true });
  document.addEventListener('pointerdown', forget, { signal, capture: true });
  afterEveryRender(() => {
    leadBack();
    timer ??= setTimeout(handOn, PATIENCE);
  });
  inject(DestroyRef).onDestroy(() => {
    clearTimeout(timer);
    listening.abort();
  });
  followFocus();
}

/** The next Tab leads to the first control, not from where the dialog was to what surrounds the viewer. */
function beginAtTop(): void {
  const { body } = document;
  body.tabIndex = -1;
  body.focus({ preventScroll: true });
  body.removeAttribute('tabindex');
}

function findPlace(control: HTMLElement): Place {
  const boxes = [];
  for (let box: HTMLElement | null = control; box; box = box.parentElement) boxes.push(box);
  const dialog = control.closest<HTMLElement>(DIALOGS);
  return { control, isLeft: false, boxes, ...findCorner(control), dialog };
}

function findCorner(control: HTMLElement): { x: number; y: number } {
  const { x, y } = control.getBoundingClientRect();
  return { x, y };
}

/** Or the same control anew, which may still be on its way in. */
function findNearest(controls: HTMLElement[], place: Place): HTMLElement {
  const name = readName(place.control);
  const same = controls.filter((control) => readName(control) === name);
  const distance = (control: HTMLElement) => {
    const { x, y } = findCorner(control);
    return Math.hypot(x - place.x, y - place.y);
  };
  return (same.length ? same : controls).reduce((one, other) =>
    distance(other) < distance(one) ? other : one,
  );
}

function readName(control: HTMLElement): string {
  return control.ariaLabel ?? control.textContent.trim();
}
