import { vec3 } from 'gl-matrix';
import { Boundary } from '../../engine-bridge/engine-types';
import { findShownBoundary } from '../../engine-bridge/shown-boundary';
import type { Marker } from './label-follower';
import { findSurfaceSpot } from '../../engine-bridge/camera/surface-spot';

/**
 * The spot of a context label, and how far up and down the canvas the structure reaches that it names. Both stand still
 * while the structure beats, or nobody could press what the label holds. When the camera moves, they come along.
 */
export class SteadySpot {
  /** Pixels from the canvas's upper edge. */
  top = 0;
  bottom = 0;
  private marker: Marker | null = null;
  private canvas: object | null = null;
  private readonly pos = new Float32Array(3);
  /** To a place on the structure from its middle, which bent ones pass by. */
  private readonly way = new Float32Array(3);
  private readonly canvasPos = new Float32Array(2);
  private readonly corner = new Float32Array(3);
  private readonly canvasCorner = new Float32Array(2);

  /** Pixels from the canvas's upper left corner. */
  find(marker: Marker, canvas: object): ArrayLike<number> {
    if (!marker.built) return marker.canvasPos;
    const { math, renderer } = Orvex;
    const isStill = marker === this.marker && canvas === this.canvas && renderer.camera.rested;
    if (isStill) {
      renderer.worldPositionToCanvas(this.pos, this.canvasPos);
      return this.canvasPos;
    }
    const box = marker.object && findShownBoundary(marker.object.objectId);
    if (box && marker.objectCentered) {
      const middle = math.getBoundaryCenter(box);
      if (marker !== this.marker) {
        const spot = findSurfaceSpot(marker.object!.objectId, middle);
        vec3.subtract(this.way, spot, middle);
      }
      vec3.add(this.pos, middle, this.way);
    } else this.pos.set(marker.pos);
    renderer.worldPositionToCanvas(this.pos, this.canvasPos);
    this.findReach(box);
    this.marker = marker;
    this.canvas = canvas;
    return this.canvasPos;
  }

  private findReach(box?: Boundary): void {
    this.top = this.bottom = this.canvasPos[1];
    if (!box) return;
    const { xmin, xmax, ymin, ymax, zmin, zmax } = box;
    for (let index = 0; index < 8; index++) {
      this.corner[0] = index & 1 ? xmin : xmax;
      this.corner[1] = index & 2 ? ymin : ymax;
      this.corner[2] = index & 4 ? zmin : zmax;
      const y = Orvex.renderer.worldPositionToCanvas(this.corner, this.canvasCorner)[1];
      this.top = Math.min(this.top, y);
      this.bottom = Math.max(this.bottom, y);
    }
  }
}
