import { normalize, scale, subtract, type Vec } from './vector';

/** Solids by their distance functions: negative inside. Lengths are in centimetres. */
export interface Shape {
  at(x: number, y: number, z: number): number;
  /** Holds all of the solid. */
  box: Box;
}

export interface Box {
  min: Vec;
  max: Vec;
}

/** Where a surface faces. */
export function slopeAt(shape: Shape, [x, y, z]: Vec, step: number): Vec {
  return normalize([
    shape.at(x + step, y, z) - shape.at(x - step, y, z),
    shape.at(x, y + step, z) - shape.at(x, y - step, z),
    shape.at(x, y, z + step) - shape.at(x, y, z - step),
  ]);
}

/** Moves a point to the surface, the shortest way or nearly so. */
export function moveTo(shape: Shape, start: Vec): Vec {
  let point = start;
  for (let round = 0; round < 10; round++) {
    point = subtract(point, scale(slopeAt(shape, point, 0.02), 0.8 * shape.at(...point)));
  }
  return point;
}

/** Moves a point into a solid, at least so deep. One that lies there already stays. */
export function moveInto(shape: Shape, point: Vec, depth: number): Vec {
  const room: Shape = { ...shape, at: (x, y, z) => shape.at(x, y, z) + depth };
  return room.at(...point) > 0 ? moveTo(room, point) : point;
}

export function boxAround([x, y, z]: Vec, [rx, ry, rz]: Vec): Box {
  return { min: [x - rx, y - ry, z - rz], max: [x + rx, y + ry, z + rz] };
}

export function joinBoxes(boxes: Box[], margin = 0): Box {
  const pick = (side: 'min' | 'max', choose: (...values: number[]) => number, sign: number) =>
    [0, 1, 2].map(
      (axis) => choose(...boxes.map((box) => box[side][axis])) + sign * margin,
    ) as unknown as Vec;
  return { min: pick('min', Math.min, -1), max: pick('max', Math.max, 1) };
}

export function boxesMeet(a: Box, b: Box): boolean {
  return [0, 1, 2].every((axis) => a.min[axis] < b.max[axis] && b.min[axis] < a.max[axis]);
}

/** At most the distance to what is inside the box. */
export function boxDistance({ min, max }: Box, x: number, y: number, z: number): number {
  const dx = x < min[0] ? min[0] - x : x - max[0];
  const dy = y < min[1] ? min[1] - y : y - max[1];
  const dz = z < min[2] ? min[2] - z : z - max[2];
  return dx > dy ? (dx > dz ? dx : dz) : dy > dz ? dy : dz;
}
