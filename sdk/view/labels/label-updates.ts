/** Where a label's spot lies on the canvas. */
export interface LabelPositionUpdate {
  id: string;
  /** In pixels from the top left corner. */
  canvasPos: { x: number; y: number };
  occluded: boolean;
}

export interface LabelDisplayUpdate {
  id: string;
  /** Its spot lies on the canvas. */
  inView: boolean;
  shown: boolean;
  /** Left out while the label has no object, or nothing is known of it. */
  objectShown?: boolean;
}

/** The same for pages that know labels by these names. */
export interface LabelMovedEvent {
  labelId: string;
  canvasPosition: [x: number, y: number];
  occluded: boolean;
}
