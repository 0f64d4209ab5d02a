import { mat4 } from 'gl-matrix';
import { PROPERTY_FLAGS } from '../core/flags';
import type { Box } from '../types';
import type { Plexora_Object } from './object';

/** Half the beam's width in pixels: which pixel is read depends on how the place is rounded. */
const MARGIN = 2;
const { BILLBOARD, SKYBOX } = PROPERTY_FLAGS;
const SURFACES = ['triangles', 'triangle-strip', 'triangle-fan'];

// Scratch
const toCanvas = new Float64Array(16) as unknown as mat4;
const reach = { middle: 0, spread: 0 };

/**
 * What one sees through a pixel. Of a body's thousands of objects only the few that this beam meets can be picked: the
 * others need no drawing.
 */
export class PickBeam {
  /** The planes through the eye that cross in the pixel; and that of the eye, by which the beam widens. */
  private readonly column = new Float64Array(4);
  private readonly row = new Float64Array(4);
  private readonly eye = new Float64Array(4);
  private columnMargin = 0;
  private rowMargin = 0;

  /** The place counts from the top left of the canvas. */
  aim(view: mat4, projection: mat4, place: Float32Array, width: number, height: number): void {
    mat4.multiply(toCanvas, projection, view);
    const x = (2 * place[0]) / width - 1;
    const y = 1 - (2 * place[1]) / height;
    for (let i = 0; i < 4; i++) {
      this.eye[i] = toCanvas[4 * i + 3];
      this.column[i] = toCanvas[4 * i] - x * this.eye[i];
      this.row[i] = toCanvas[4 * i + 1] - y * this.eye[i];
    }
    this.columnMargin = (2 * MARGIN) / width;
    this.rowMargin = (2 * MARGIN) / height;
  }

  /** Hot: called for every object that can be picked. */
  mayMeet({ properties, geometry, morphGeometry, modelTransform }: Plexora_Object): boolean {
    // Those are drawn elsewhere than their vertices lie, or wider.
    const isFixed = !(properties.flags & (BILLBOARD | SKYBOX)) && !morphGeometry.targets;
    if (!isFixed || !SURFACES.includes(geometry.primitiveName)) return true;
    const box = geometry.getBoundary();
    if (!box) return true;
    const { matrix } = modelTransform;
    measure(this.eye, matrix, box);
    const width = Math.abs(reach.middle) + reach.spread;
    measure(this.column, matrix, box);
    if (Math.abs(reach.middle) - reach.spread > this.columnMargin * width) return false;
    measure(this.row, matrix, box);
    return !(Math.abs(reach.middle) - reach.spread > this.rowMargin * width);
  }
}

/** How far the middle of a box lies from a plane of the world, and how far the box reaches from there. */
function measure(plane: Float64Array, m: ArrayLike<number>, box: Box): void {
  const { xmin, ymin, zmin, xmax, ymax, zmax } = box;
  const x = getSlope(plane, m, 0);
  const y = getSlope(plane, m, 4);
  const z = getSlope(plane, m, 8);
  const offset = getSlope(plane, m, 12);
  reach.middle = offset + (x * (xmin + xmax) + y * (ymin + ymax) + z * (zmin + zmax)) / 2;
  const size =
    Math.abs(x) * (xmax - xmin) + Math.abs(y) * (ymax - ymin) + Math.abs(z) * (zmax - zmin);
  reach.spread = size / 2;
}

function getSlope(plane: Float64Array, m: ArrayLike<number>, column: number): number {
  return (
    m[column] * plane[0] +
    m[column + 1] * plane[1] +
    m[column + 2] * plane[2] +
    m[column + 3] * plane[3]
  );
}
