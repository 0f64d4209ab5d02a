/*
 * Creates an overlay tied to an origin element, wraps it in a `PopupRef`, and draws a
 * `PopupComponent` in it. The caller and the content share that one reference, so either can close
 * the popup.
 */
import { Overlay } from '@angular/cdk/overlay';
import { ComponentPortal } from '@angular/cdk/portal';
import { inject, Injectable, Injector } from '@angular/core';
import { POPUP_POSITIONS } from './popup-position';
import { PopupContent, PopupRef } from './popup-ref';
import { PopupComponent } from './popup.component';

export interface PopupRequest {
  /** What the popup belongs to. */
  origin: HTMLElement;
  content: PopupContent;
  data?: unknown;
  width?: number | string;
  height?: number | string;
  /** Something that takes the clicks beside the popup, and closes it. */
  hasBackdrop?: boolean | null;
}

/** Opens small surfaces beside what they belong to. */
@Injectable({ providedIn: 'root' })
export class PopupService {
  private readonly injector = inject(Injector);
  private readonly overlay = inject(Overlay);

  open({ origin, content, data, width, height, hasBackdrop }: PopupRequest): PopupRef {
    // Both null and undefined give a backdrop; only false leaves it out. If none of the positions
    // fits, the push moves the popup into the window.
    const overlayRef = this.overlay.create({
      width,
      height,
      hasBackdrop: hasBackdrop ?? true,
      backdropClass: 'popup-scrim',
      positionStrategy: this.overlay
        .position()
        .flexibleConnectedTo(origin)
        .withPositions(Object.values(POPUP_POSITIONS))
        .withPush(true),
      scrollStrategy: this.overlay.scrollStrategies.reposition(),
    });
    // Must exist before the portal is attached, because `PopupComponent` injects it while it is
    // being created.
    const popupRef = new PopupRef(overlayRef, content, data);
    // Adds this popup's reference for its content alone; all else is looked up in the parent.
    const injector = Injector.create({
      parent: this.injector,
      providers: [{ provide: PopupRef, useValue: popupRef }],
    });
    overlayRef.attach(new ComponentPortal(PopupComponent, null, injector));
    return popupRef;
  }
}
