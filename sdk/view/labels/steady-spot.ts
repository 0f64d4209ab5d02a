import { vec3 } from 'gl-matrix';
import type { SceneLeaf } from '../../engine-bridge/engine-types';
import { findShownBoundary } from '../../engine-bridge/shown-boundary';
import type { Marker } from './label-follower';
import {
  findShownPlaces,
  findSpotInView,
  findSurfaceSpot,
  isInView,
} from '../../engine-bridge/camera/surface-spot';

/** As many tell how far a structure reaches. The corners of a box around it would lie far outside. */
const PLACES = 256;

/**
 * The spot of a context label, and the frame on the canvas around the structure that it names. Both stand still while the
 * structure beats, or nobody could press what the label holds. When the camera moves, they come along. Where it comes to
 * rest with the spot of something chosen by name out of view, that goes on to what one sees of it now.
 */
export class SteadySpot {
  /** Pixels from the canvas's upper left corner. */
  left = 0;
  top = 0;
  right = 0;
  bottom = 0;
  private marker: Marker | null = null;
  private canvas: object | null = null;
  /** Since the camera came to rest. */
  private isSettled = false;
  private readonly pos = new Float32Array(3);
  /** To a place on the structure from its middle, which bent ones pass by. */
  private readonly way = new Float32Array(3);
  private readonly canvasPos = new Float32Array(2);

  /** `onNewSpot` also hears of it when the camera has left the old one behind. */
  constructor(
    private readonly onRest: () => void,
    private readonly onNewSpot: () => void,
  ) {}

  /** As if the camera had come to rest again, or once it has. */
  settleAnew(): void {
    this.isSettled = false;
  }

  /** Pixels from the canvas's upper left corner. */
  find(marker: Marker, canvas: object): ArrayLike<number> {
    if (!marker.built) return marker.canvasPos;
    const { math, renderer } = Orvex;
    const isStill = marker === this.marker && canvas === this.canvas && renderer.camera.rested;
    if (isStill) {
      if (!this.isSettled) {
        this.onRest();
        this.comeIntoView(marker);
      }
      this.isSettled = true;
      renderer.worldPositionToCanvas(this.pos, this.canvasPos);
      return this.canvasPos;
    }
    const isNew = marker !== this.marker;
    if (isNew) this.onNewSpot();
    const box = marker.object && findShownBoundary(marker.object.objectId);
    if (box && marker.objectCentered) {
      const middle = math.getBoundaryCenter(box);
      if (isNew) {
        const spot = findSurfaceSpot(marker.object!.objectId, middle);
        vec3.subtract(this.way, spot, middle);
      }
      vec3.add(this.pos, middle, this.way);
    } else this.pos.set(marker.pos);
    renderer.worldPositionToCanvas(this.pos, this.canvasPos);
    // Before its structure is drawn, nobody knows where that has its places.
    this.marker = this.findFrame(marker) ? marker : null;
    this.isSettled = false;
    this.canvas = canvas;
    return this.canvasPos;
  }

  private comeIntoView({ object, objectCentered }: Marker): void {
    if (!objectCentered || isInView(this.pos)) return;
    const spot = findSpotInView(object!.objectId);
    if (!spot) return;
    vec3.add(this.way, this.way, vec3.subtract(vec3.create(), spot, this.pos));
    vec3.copy(this.pos, spot);
    this.onNewSpot();
  }

  /** False while there is nothing to be framed. */
  private findFrame({ object }: Marker): boolean {
    this.left = this.right = this.canvasPos[0];
    this.top = this.bottom = this.canvasPos[1];
    if (!object) return true;
    const places = findDrawnPlaces(object.objectId);
    for (const { 0: x, 1: y } of places) {
      this.left = Math.min(this.left, x);
      this.right = Math.max(this.right, x);
      this.top = Math.min(this.top, y);
      this.bottom = Math.max(this.bottom, y);
    }
    return places.length > 0;
  }
}

/** Places on the canvas from all over a structure, or over all of the model that `isMeant`. */
export function findDrawnPlaces(
  objectId?: string,
  count = PLACES,
  isMeant?: (leaf: SceneLeaf) => boolean,
): ArrayLike<number>[] {
  const places = findShownPlaces(count, objectId, isMeant);
  return places.map((place) => Orvex.renderer.worldPositionToCanvas(place, place));
}
