import { DestroyRef, inject } from '@angular/core';
import { isTyping } from './key-owner';

const TYPING_KEYS = /^(.|Enter)$/u;
const CONTROLS = 'a, button, label';
/** People who see something new and want to press it take longer. */
const LONGEST_DOUBLE_PRESS = 350; // ms
const PRESS_DISTANCE = 20; // px

interface Press {
  control: Element | null;
  event: MouseEvent;
}

/**
 * Browsers click again and again while Enter is held. Wherever the focus has gone on to, held keys write, and are released.
 * Here, keys stay with what they were pressed on, and Enter and the space bar press that once.
 *
 * Many also tap twice where once is enough. The second tap presses nothing that the first has brought there.
 */
export function pressOnce(): void {
  /** Where each key went down that is held. */
  const starts = new Map<string, EventTarget | null>();
  const press = (event: KeyboardEvent) => {
    const { code, key, repeat, target } = event;
    if (!repeat) {
      starts.set(code, target);
      return;
    }
    const writesElsewhere = TYPING_KEYS.test(key) && target !== starts.get(code);
    // The space bar clicks when it comes up, and scrolls while it is held.
    const clicksAgain = key === 'Enter';
    if (isTyping(event) ? writesElsewhere : clicksAgain) event.preventDefault();
  };
  const release = (event: KeyboardEvent) => {
    const { code, key, target } = event;
    const start = starts.get(code);
    starts.delete(code);
    const isPress = key === 'Enter' || key === ' ';
    if (isPress && start && target !== start) event.stopPropagation();
  };
  let last: Press | null = null;
  const click = (event: MouseEvent) => {
    const next = { control: (event.target as Element).closest(CONTROLS), event };
    const isFromKey = !event.detail;
    if (!isFromKey && last && isStray(last, next)) {
      event.preventDefault();
      event.stopPropagation();
    } else {
      last = next;
    }
  };
  window.addEventListener('click', click, true);
  window.addEventListener('keydown', press, true);
  window.addEventListener('keyup', release, true);
  inject(DestroyRef).onDestroy(() => {
    window.removeEventListener('click', click, true);
    window.removeEventListener('keydown', press, true);
    window.removeEventListener('keyup', release, true);
  });
}

function isStray(last: Press, next: Press): boolean {
  const [from, to] = [last.event, next.event];
  const distance = Math.hypot(to.clientX - from.clientX, to.clientY - from.clientY);
  const isSecond =
    to.timeStamp - from.timeStamp < LONGEST_DOUBLE_PRESS && distance < PRESS_DISTANCE;
  return isSecond && !!last.control && !!next.control && !isSame(last.control, next.control);
}

/** "Next" may have been drawn anew. */
function isSame(one: Element, other: Element): boolean {
  return one === other || getName(one) === getName(other);
}

function getName({ ariaLabel, textContent }: Element): string {
  return ariaLabel ?? textContent!.trim();
}
