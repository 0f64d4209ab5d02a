import type { Marker } from './label-follower';

/** How fast the middle follows its spot, as a share of the way in each frame. A beat is over too soon to take it along. */
const PACE = 1 / 64;

/** In the world. Below this, nobody sees a spot move, and most never do. */
const STILL = 0.001;

/** How far the heart has moved a spot from the middle of its way to and fro. Hot. */
export class Beat {
  private marker: Marker | null = null;
  private readonly middle = new Float32Array(3);
  private readonly canvasPos = new Float32Array(2);

  /** In pixels down the canvas. */
  measure(marker: Marker): number {
    if (!marker.built) return 0;
    const { middle, canvasPos } = this;
    const { pos } = marker;
    if (marker !== this.marker) middle.set(pos);
    this.marker = marker;
    let way = 0;
    for (let axis = 0; axis < 3; axis++) {
      const step = pos[axis] - middle[axis];
      middle[axis] += step * PACE;
      way += Math.abs(step);
    }
    if (way < STILL) return 0;
    return marker.canvasPos[1] - Orvex.renderer.worldPositionToCanvas(middle, canvasPos)[1];
  }
}
