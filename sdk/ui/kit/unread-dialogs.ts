import { DestroyRef, inject } from '@angular/core';
import { MatDialog } from '@angular/material/dialog';

/** How long nobody can have read and judged what a dialog shows, or uncovers. */
const READING_TIME = 500; // ms
/** Others write, or move the model. */
const ANSWERS = ['Enter', ' ', 'Escape'];

/**
 * People press a key again that doesn't seem to answer. Meanwhile its dialog may have come, with the focus on a button:
 * the second press is still meant for what opened it, and neither answers nor closes what nobody has read. Nor does one
 * that was meant for a dialog press the button that had opened it.
 */
export function keepUnreadDialogs(): void {
  /** When a dialog last came or went. */
  let changed = 0;
  let last: KeyboardEvent | undefined;
  inject(MatDialog).afterOpened.subscribe((dialog) => {
    changed = performance.now();
    dialog.afterClosed().subscribe(() => {
      // Escape goes on with what lies behind.
      if (last?.key !== 'Escape') changed = performance.now();
    });
  });
  const check = (event: KeyboardEvent) => {
    const isUnread = event.timeStamp - changed < READING_TIME;
    const isAgain = last && last.timeStamp < changed && last.key === event.key;
    if (isAgain && isUnread && ANSWERS.includes(event.key)) {
      changed = event.timeStamp; // Whoever presses on and on doesn't read meanwhile.
      event.preventDefault();
      event.stopPropagation();
    } else {
      last = event;
    }
  };
  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };
  document.addEventListener('mousedown', () => (last = undefined), options);
  document.addEventListener('keydown', check, options);
  document.addEventListener('keyup', check, options);
  inject(DestroyRef).onDestroy(() => listening.abort());
}
