import type { vec3 } from 'gl-matrix';

export interface Point {
  x: number;
  y: number;
  z: number;
}

/** An axis-aligned box. */
export interface Boundary {
  xmin: number;
  ymin: number;
  zmin: number;
  xmax: number;
  ymax: number;
  zmax: number;
}

/** Cuts away what lies at n·x + d > 0. */
export interface Plane {
  n: vec3;
  d: number;
  /** What it cuts away fades out over a distance, rather than at once. */
  fade?: boolean;
  fadeDistance?: number;
}

export interface CameraRecord {
  eye: Point;
  look: Point;
  up: Point;
}

/** Where a ray meets a triangle: at origin + t · direction. */
export interface RayHit {
  t: number;
  /** Weights of the triangle's second, third and first corner. */
  u: number;
  v: number;
  w: number;
  triangleIndex: number;
  objectId?: string;
}
