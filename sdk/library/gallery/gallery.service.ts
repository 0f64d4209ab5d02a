/*
 * Owns the overlay that holds the filter drawer. Opening attaches a new drawer component and
 * closing detaches it, while the overlay itself stays for the next time. A click on the backdrop
 * goes through the store instead of closing directly, so the flag in the state changes too.
 */
import {
  createBlockScrollStrategy,
  createGlobalPositionStrategy,
  createOverlayRef,
  OverlayRef,
} from '@angular/cdk/overlay';
import { ComponentPortal } from '@angular/cdk/portal';
import { inject, Injectable, Injector } from '@angular/core';
import { Store } from '@ngxs/store';
import { GalleryDrawerComponent } from './gallery-drawer.component';
import { ShowFilters } from './gallery.actions';

/** Lays the filters over the page. */
@Injectable({ providedIn: 'root' })
export class GalleryService {
  private readonly injector = inject(Injector);
  /** Made once, and used again. */
  private overlay?: OverlayRef;

  openDrawer(): void {
    this.overlay ??= this.createOverlay();
    // An overlay takes one portal at a time and throws on a second attach.
    if (!this.overlay.hasAttached())
      this.overlay.attach(new ComponentPortal(GalleryDrawerComponent));
  }
  closeDrawer(): void {
    this.overlay?.detach();
  }

  private createOverlay(): OverlayRef {
    const { injector } = this;
    const overlay = createOverlayRef(injector, {
      hasBackdrop: true,
      positionStrategy: createGlobalPositionStrategy(injector),
      scrollStrategy: createBlockScrollStrategy(injector),
    });
    overlay.backdropClick().subscribe(() => {
      injector.get(Store).dispatch(new ShowFilters(false, true));
    });
    return overlay;
  }
}
