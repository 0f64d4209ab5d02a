import type { Marker } from './label-follower';
import type { Offset } from './label-geometry';

/** How fast the middle follows its spot, as a share of the way in each frame. A beat is over too soon to take it along. */
const PACE = 1 / 64;

/** In the world. Below this, nobody sees a spot move, and most never do. */
const STILL = 0.001;

/** Of a spot that stays where it is. */
export const NO_BEAT: Offset = [0, 0];

/** How far the heart has moved a spot from the middle of its way to and fro. Hot. */
export class Beat {
  private marker: Marker | null = null;
  private readonly middle = new Float32Array(3);
  private readonly canvasPos = new Float32Array(2);

  /** In pixels of the canvas. */
  measure(marker: Marker): Offset {
    if (!marker.built) return NO_BEAT;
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
    if (way < STILL) return NO_BEAT;
    const [x, y] = Orvex.renderer.worldPositionToCanvas(middle, canvasPos);
    return [marker.canvasPos[0] - x, marker.canvasPos[1] - y];
  }
}
