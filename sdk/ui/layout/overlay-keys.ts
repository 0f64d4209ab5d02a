import { OverlayKeyboardDispatcher, OverlayRef } from '@angular/cdk/overlay';
import { ApplicationRef, inject, Injectable } from '@angular/core';
import { Subject } from 'rxjs';

/**
 * Gives keys to what one sees. A menu that closes stays on top until its motion ends, and would swallow them, as would a
 * tooltip that is hidden for want of room.
 */
@Injectable()
export class OverlayKeys extends OverlayKeyboardDispatcher {
  private readonly app = inject(ApplicationRef);

  protected override canReceiveEvent<T>(
    overlay: OverlayRef,
    event: Event,
    stream: Subject<T>,
  ): boolean {
    this.app.tick(); // Only when drawn does a menu show whether it opens or closes.
    const { overlayElement } = overlay;
    const isClosing = overlayElement.querySelector('.mat-menu-panel-exit-animation');
    const isSeen = getComputedStyle(overlayElement).visibility !== 'hidden';
    return !isClosing && isSeen && super.canReceiveEvent(overlay, event, stream);
  }
}
