import { OverlayKeyboardDispatcher, OverlayRef } from '@angular/cdk/overlay';
import { ApplicationRef, DestroyRef, inject, Injectable } from '@angular/core';
import { Subject } from 'rxjs';
import { CLOSING_MENU, isWithin } from '../../shell/input/key-owner';

/**
 * Gives keys to what one sees. A menu that closes stays on top until its motion ends, and would swallow them, as would a
 * tooltip that is hidden for want of room.
 */
@Injectable()
export class OverlayKeys extends OverlayKeyboardDispatcher {
  constructor() {
    super();
    const app = inject(ApplicationRef);
    const { body } = this._document;
    // Only when drawn does a menu show whether it opens or closes, and some overlays leave the page.
    const draw = () => {
      if (this._attachedOverlays.length) app.tick();
    };
    body.addEventListener('keydown', draw);
    inject(DestroyRef).onDestroy(() => body.removeEventListener('keydown', draw));
  }

  protected override canReceiveEvent<T>(
    overlay: OverlayRef,
    event: Event,
    stream: Subject<T>,
  ): boolean {
    const { overlayElement } = overlay;
    const isClosing = overlayElement.querySelector(CLOSING_MENU);
    const isSeen = getComputedStyle(overlayElement).visibility !== 'hidden';
    // Who presses Escape in a dialog wants to leave that, not the hint at its button.
    const isHint = !!overlayElement.querySelector('mat-tooltip-component');
    const isForDialog = isHint && isWithin(event, '[role$="dialog"]');
    return !isClosing && isSeen && !isForDialog && super.canReceiveEvent(overlay, event, stream);
  }
}
