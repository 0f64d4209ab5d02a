import type { Boundary } from '../types';

/** A box without content: the union with any other is that other. */
export function createBoundary(): Boundary {
  return clearBoundary({} as Boundary);
}

export function clearBoundary(box: Boundary): Boundary {
  box.xmin = Infinity;
  box.ymin = Infinity;
  box.zmin = Infinity;
  box.xmax = -Infinity;
  box.ymax = -Infinity;
  box.zmax = -Infinity;
  return box;
}

export function isEmptyBoundary({ xmin, xmax }: Boundary): boolean {
  return !(xmin <= xmax);
}

/** Leaves out what is no number. */
export function addPoint(box: Boundary, x: number, y: number, z: number): void {
  if (x < box.xmin) box.xmin = x;
  if (y < box.ymin) box.ymin = y;
  if (z < box.zmin) box.zmin = z;
  if (x > box.xmax) box.xmax = x;
  if (y > box.ymax) box.ymax = y;
  if (z > box.zmax) box.zmax = z;
}

/** Not by the other's corners: those of an empty box would make this one endless. */
export function addBoundary(box: Boundary, other: Boundary): void {
  box.xmin = Math.min(box.xmin, other.xmin);
  box.ymin = Math.min(box.ymin, other.ymin);
  box.zmin = Math.min(box.zmin, other.zmin);
  box.xmax = Math.max(box.xmax, other.xmax);
  box.ymax = Math.max(box.ymax, other.ymax);
  box.zmax = Math.max(box.zmax, other.zmax);
}
