/*
 * Describes four places for a popup around its origin, each joining a point of the origin to the
 * facing point of the popup. Their order is the order of preference: above, below, left, right.
 */
import { ConnectedPosition } from '@angular/cdk/overlay';

export enum PopupPosition {
  Above = 'above',
  Below = 'below',
  Left = 'left',
  Right = 'right',
}

/**
 * Negative offsets move the popup up or left, positive ones down or right, so each leads away from
 * the origin.
 */
const DISTANCE = 12; // px

/** Beside the element that the popup belongs to. The first that has room is taken. */
export const POPUP_POSITIONS: Record<PopupPosition, ConnectedPosition> = {
  [PopupPosition.Above]: {
    originX: 'center',
    originY: 'top',
    overlayX: 'center',
    overlayY: 'bottom',
    offsetY: -DISTANCE,
  },
  [PopupPosition.Below]: {
    originX: 'center',
    originY: 'bottom',
    overlayX: 'center',
    overlayY: 'top',
    offsetY: DISTANCE,
  },
  [PopupPosition.Left]: {
    originX: 'start',
    originY: 'center',
    overlayX: 'end',
    overlayY: 'center',
    offsetX: -DISTANCE,
  },
  [PopupPosition.Right]: {
    originX: 'end',
    originY: 'center',
    overlayX: 'start',
    overlayY: 'center',
    offsetX: DISTANCE,
  },
};
