import { OverlayKeyboardDispatcher, OverlayRef } from '@angular/cdk/overlay';
import { afterNextRender, inject, Injectable, Injector } from '@angular/core';
import { Subject } from 'rxjs';

/**
 * Gives keys to what one sees. A menu that closes stays on top until its motion ends, and would swallow them, as would a
 * tooltip that is hidden for want of room.
 */
@Injectable()
export class OverlayKeys extends OverlayKeyboardDispatcher {
  private readonly injector = inject(Injector);
  /** Until they are drawn, menus that open look like those that close. */
  private readonly opening = new Set<OverlayRef>();

  override add(overlay: OverlayRef): void {
    super.add(overlay);
    this.opening.add(overlay);
    afterNextRender(() => this.opening.delete(overlay), { injector: this.injector });
  }

  protected override canReceiveEvent<T>(
    overlay: OverlayRef,
    event: Event,
    stream: Subject<T>,
  ): boolean {
    const { overlayElement } = overlay;
    const closing = overlayElement.querySelector('.mat-menu-panel-exit-animation');
    const isOpen = !closing || this.opening.has(overlay);
    const isSeen = getComputedStyle(overlayElement).visibility !== 'hidden';
    return isOpen && isSeen && super.canReceiveEvent(overlay, event, stream);
  }
}
