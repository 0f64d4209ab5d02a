import { DestroyRef, inject } from '@angular/core';
import { MatDialog } from '@angular/material/dialog';

/** How long nobody can have read and judged a dialog. */
const READING_TIME = 500; // ms
/** Others write, or move the model. */
const ANSWERS = ['Enter', ' ', 'Escape'];

/**
 * People press a key again that doesn't seem to answer. Meanwhile its dialog may have come, with the focus on a button:
 * the second press is still meant for what opened it, and neither answers nor closes what nobody has read.
 */
export function keepUnreadDialogs(): void {
  let opened = 0;
  let last: KeyboardEvent | undefined;
  inject(MatDialog).afterOpened.subscribe(() => (opened = performance.now()));
  const check = (event: KeyboardEvent) => {
    const isUnread = event.timeStamp - opened < READING_TIME;
    const isAgain = last && last.timeStamp < opened && last.key === event.key;
    if (isAgain && isUnread && ANSWERS.includes(event.key)) {
      opened = event.timeStamp; // Whoever presses on and on doesn't read meanwhile.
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
