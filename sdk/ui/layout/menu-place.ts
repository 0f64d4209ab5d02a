import {
  FlexibleConnectedPositionStrategy,
  OverlayRef,
  ScrollStrategy,
} from '@angular/cdk/overlay';
import { ViewportRuler } from '@angular/cdk/scrolling';
import { inject } from '@angular/core';
import { fromEvent, merge, Subscription } from 'rxjs';

/**
 * Lets open menus choose their place anew whenever the page moves below them. By themselves they keep to their side,
 * and to the distance from their button that they once needed to stay on the screen.
 */
export function followPage(): () => ScrollStrategy {
  const ruler = inject(ViewportRuler);
  return () => {
    let overlay: OverlayRef;
    let moves = Subscription.EMPTY;
    const place = () => {
      const strategy = overlay.getConfig().positionStrategy as FlexibleConnectedPositionStrategy;
      strategy.withLockedPosition(false).apply();
      strategy.withLockedPosition();
    };
    return {
      attach: (ref: OverlayRef) => (overlay = ref),
      enable: () => (moves = merge(ruler.change(), fromEvent(document, 'scroll')).subscribe(place)),
      disable: () => moves.unsubscribe(),
    };
  };
}
