import { inject } from '@angular/core';
import { MatDialog } from '@angular/material/dialog';

/** How long nobody can have read and judged a dialog. */
const READING_TIME = 1000; // ms
const PRESS_DISTANCE = 20; // px

type Press = MouseEvent | KeyboardEvent;

/**
 * People press again what doesn't seem to answer. Meanwhile its dialog may have come, with a button or the focus just
 * there: the second press is still meant for what opened it, and neither answers nor closes what nobody has read.
 */
export function keepUnreadDialogs(): void {
  let opened = 0;
  let last: Press | undefined;
  inject(MatDialog).afterOpened.subscribe(() => (opened = performance.now()));
  const check = (event: Press) => {
    const isFromKey = event.type === 'click' && !event.detail;
    if (isFromKey) return;
    const isUnread = event.timeStamp - opened < READING_TIME;
    if (last && last.timeStamp < opened && isUnread && isSame(last, event)) {
      event.preventDefault(); // The dialog keeps the focus, too.
      event.stopPropagation();
    } else {
      last = event;
    }
  };
  for (const type of ['mousedown', 'click', 'keydown', 'keyup'] as const) {
    document.addEventListener(type, check, true);
  }
}

/** The same key, or the same place. */
function isSame(one: Press, other: Press): boolean {
  if ('key' in one) return 'key' in other && other.key === one.key;
  if ('key' in other) return false;
  const distance = Math.hypot(other.clientX - one.clientX, other.clientY - one.clientY);
  return distance < PRESS_DISTANCE;
}
