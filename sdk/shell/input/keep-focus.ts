import { InteractivityChecker } from '@angular/cdk/a11y';
import { afterEveryRender, DestroyRef, inject } from '@angular/core';

/** Whoever takes a control away may hand the focus on by themselves, also after a panel has moved out. In ms. */
const PATIENCE = 400;
const CONTROLS = 'a, button, input, select, textarea, [tabindex]';

interface Place {
  control: HTMLElement;
  ancestors: HTMLElement[];
  x: number;
  y: number;
}

/**
 * When the control that has the focus goes, or can't be used any more, the nearest one of its group gets it. Otherwise
 * whoever uses the keyboard would have to start over at the top of the page.
 */
export function keepFocus(): void {
  const checker = inject(InteractivityChecker);
  let place: Place | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const remember = () => {
    const { activeElement } = document;
    if (activeElement instanceof HTMLElement && activeElement !== document.body) {
      place = findPlace(activeElement);
    }
  };
  /** A press beside all controls lets go on purpose. */
  const forget = () => (place = null);

  const isUsable = (control: HTMLElement) =>
    checker.isVisible(control) && !control.matches(':disabled') && !control.closest('[inert]');
  const handOn = () => {
    timer = undefined;
    const isNowhere = document.hasFocus() && document.activeElement === document.body;
    // Who has left a control that is still there went on to what surrounds the page.
    if (!place || !isNowhere || isUsable(place.control)) return;
    for (const ancestor of place.ancestors) {
      const controls = [...ancestor.querySelectorAll<HTMLElement>(CONTROLS)].filter(
        (control) => isUsable(control) && checker.isTabbable(control),
      );
      if (controls.length) return findNearest(controls, place).focus({ preventScroll: true });
    }
  };

  document.addEventListener('focusin', remember);
  document.addEventListener('keydown', remember, true);
  document.addEventListener('pointerdown', forget, true);
  afterEveryRender(() => (timer ??= setTimeout(handOn, PATIENCE)));
  inject(DestroyRef).onDestroy(() => {
    clearTimeout(timer);
    document.removeEventListener('focusin', remember);
    document.removeEventListener('keydown', remember, true);
    document.removeEventListener('pointerdown', forget, true);
  });
}

function findPlace(control: HTMLElement): Place {
  const ancestors = [];
  for (let box = control.parentElement; box; box = box.parentElement) ancestors.push(box);
  return { control, ancestors, ...findMiddle(control) };
}

function findMiddle(control: HTMLElement): { x: number; y: number } {
  const { left, top, width, height } = control.getBoundingClientRect();
  return { x: left + width / 2, y: top + height / 2 };
}

function findNearest(controls: HTMLElement[], place: Place): HTMLElement {
  const distance = (control: HTMLElement) => {
    const { x, y } = findMiddle(control);
    return Math.hypot(x - place.x, y - place.y);
  };
  return controls.reduce((one, other) => (distance(other) < distance(one) ? other : one));
}
