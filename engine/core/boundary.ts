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

export function addPoint(box: Boundary, x: number, y: number, z: number): void {
  box.xmin = Math.min(box.xmin, x);
  box.ymin = Math.min(box.ymin, y);
  box.zmin = Math.min(box.zmin, z);
  box.xmax = Math.max(box.xmax, x);
  box.ymax = Math.max(box.ymax, y);
  box.zmax = Math.max(box.zmax, z);
}

export function addBoundary(box: Boundary, other: Boundary): void {
  addPoint(box, other.xmin, other.ymin, other.zmin);
  addPoint(box, other.xmax, other.ymax, other.zmax);
}
