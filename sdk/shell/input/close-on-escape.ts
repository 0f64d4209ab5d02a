import { DOCUMENT, effect, inject, Injectable, Signal } from '@angular/core';
import { isTyping } from './key-owner';

/** Closes what the component has opened when Escape is pressed and nothing was opened later. */
export function closeOnEscape(isOpen: Signal<boolean>, close: () => void): void {
  const escapeKey = inject(EscapeKey);
  effect((onCleanup) => {
    if (isOpen()) onCleanup(escapeKey.push(close));
  });
}

/** One press closes one thing: the innermost. */
@Injectable({ providedIn: 'root' })
class EscapeKey {
  /** How to close what is open, the innermost last. */
  private readonly opened: (() => void)[] = [];
  private lastPress?: KeyboardEvent;

  constructor() {
    const page = inject(DOCUMENT).defaultView!;
    page.addEventListener('keydown', (event) => {
      if (event.key === 'Escape') this.closeInnermost(event);
    });
    page.addEventListener(
      'keydown',
      (event) => {
        // Held, it would close menus and dialogs, too, one after the other.
        if (event.key === 'Escape' && event.repeat) event.stopImmediatePropagation();
        else this.lastPress = event;
      },
      true,
    );
    // Some listen to the release of the key: one that has closed something is over.
    page.addEventListener(
      'keyup',
      (event) => {
        const isUsed = event.key === 'Escape' && this.lastPress?.defaultPrevented;
        if (isUsed) event.stopImmediatePropagation();
      },
      true,
    );
  }

  push(close: () => void): () => void {
    this.opened.push(close);
    return () => this.opened.splice(this.opened.indexOf(close), 1);
  }

  private closeInnermost(event: KeyboardEvent): void {
    const close = this.opened.at(-1);
    // Dialogs and menus have lain over the page since they opened, also those that stay.
    const isBelow = !(event.target as Element).closest?.('.cdk-overlay-container');
    if (!close || event.defaultPrevented || isTyping(event) || !isBelow) return;
    event.preventDefault();
    close();
  }
}
