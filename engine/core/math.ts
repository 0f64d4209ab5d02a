/*
 * Offers clamping, interpolation, angles, decoding of quantized vertices, easing and box geometry
 * as one object of plain functions. Where `out` is optional, a new vector is made without it.
 * Interpolation between vectors takes a position x between x0 and x1, turns it into a fraction and
 * does not clamp it; x0 and x1 must differ. Angles are in radians, but for the rotation that
 * `buildRotationScaleMat3` takes.
 */
import { mat3, quat, vec3 } from 'gl-matrix';
import type { Boundary, Point } from '../types';
import { Bezier } from './bezier';

type Numbers = ArrayLike<number>;

const TO_RADIANS = Math.PI / 180;

// Scratch
const edge1 = vec3.create();
const edge2 = vec3.create();

/** The engine's small numeric functions. Results go into `out` where it is given. */
export const math = {
  X_AXIS: vec3.fromValues(1, 0, 0),
  Y_AXIS: vec3.fromValues(0, 1, 0),
  Z_AXIS: vec3.fromValues(0, 0, 1),
  VEC3_ZEROS: vec3.create(),
  VEC3_ONES: vec3.fromValues(1, 1, 1),
  TO_RADIANS,
  bezier: Bezier,

  clamp(value: number, low: number, high: number): number {
    if (value < low) return low;
    return value > high ? high : value;
  },
  // The smallest power not below the value: log2 of 1000 is about 9.97, rounded up to 10, which
  // gives 1024. 0 gives 0, and a negative value NaN.
  nextPowerOf2(value: number): number {
    return 2 ** Math.ceil(Math.log2(value));
  },
  sign(value: number): number {
    return Math.sign(value);
  },

  /** Goes on beyond both ends. */
  lerpScalar(x: number, x0: number, x1: number, y0: number, y1: number): number {
    return y0 + ((x - x0) / (x1 - x0)) * (y1 - y0);
  },
  lerpVec3(x: number, x0: number, x1: number, a: vec3, b: vec3, out = vec3.create()): vec3 {
    return vec3.lerp(out, a, b, (x - x0) / (x1 - x0));
  },

  // The normal points to the side from which a, b and c run counter-clockwise. `out` may be one of
  // the points, since both edges are taken before it is written. Points in one line give a zero
  // vector.
  triangleNormal(a: vec3, b: vec3, c: vec3, out = vec3.create()): vec3 {
    vec3.subtract(edge1, b, a);
    vec3.subtract(edge2, c, a);
    return vec3.normalize(out, vec3.cross(out, edge1, edge2));
  },

  /** The shortest turn between two angles. */
  getShortRotation(from: number, to: number): number {
    const sign = to > from ? 1 : -1;
    // The distance is made positive first, since `%` keeps the sign of its left side. From 3 to -3
    // it is 6: (6 + π) % 2π - π is about -0.283, and the sign -1 turns that into 0.283.
    const turn = (((to - from) * sign + Math.PI) % (2 * Math.PI)) - Math.PI;
    return turn * sign;
  },
  lerpRadian(f: number, from: number, to: number): number {
    return from + f * math.getShortRotation(from, to);
  },
  /** Between points given as radius, angle and height. */
  lerpVec3Cylindrical(
    x: number,
    x0: number,
    x1: number,
    a: vec3,
    b: vec3,
    out = vec3.create(),
  ): vec3 {
    const f = (x - x0) / (x1 - x0);
    const angle = math.lerpRadian(f, a[1], b[1]);
    return vec3.set(out, a[0] + f * (b[0] - a[0]), angle, a[2] + f * (b[2] - a[2]));
  },
  /** The angle is measured from z towards x. */
  cartesianToCylindrical([x, y, z]: vec3, out = vec3.create()): vec3 {
    return vec3.set(out, Math.hypot(x, z), Math.atan2(x, z), y);
  },
  cylindricalToCartesian([radius, angle, height]: vec3, out = vec3.create()): vec3 {
    return vec3.set(out, radius * Math.sin(angle), height, radius * Math.cos(angle));
  },

  // Does what the 4x4 matrix `m` would do, provided that it only scales and moves: just the
  // diagonal and the translation at 12 to 14 are read.
  decompressPosition(out: vec3, q: Numbers, m: Numbers): vec3 {
    return vec3.set(out, q[0] * m[0] + m[12], q[1] * m[5] + m[13], q[2] * m[10] + m[14]);
  },
  decompressUV(out: number[] | Float32Array, q: Numbers, m: Numbers) {
    out[0] = q[0] * m[0] + m[6];
    out[1] = q[1] * m[4] + m[7];
    return out;
  },

  vec3ObjToArray(point: Partial<Point>, out = vec3.create()): vec3 {
    return vec3.set(out, point.x ?? 0, point.y ?? 0, point.z ?? 0);
  },
  vec3ArrayToObj(point: Numbers): Point {
    return { x: point[0], y: point[1], z: point[2] };
  },

  AxisBox3(min: Numbers, max: Numbers): { verts: vec3[] } {
    const corner = (x: Numbers, y: Numbers, z: Numbers) => vec3.fromValues(x[0], y[1], z[2]);
    // Goes around the four corners at one z, so corner i of `verts` faces corner i + 4 across the
    // box.
    const face = (z: Numbers) => [
      corner(min, min, z),
      corner(max, min, z),
      corner(max, max, z),
      corner(min, max, z),
    ];
    return { verts: [...face(min), ...face(max)] };
  },

  // Runs from b at t = 0 to b + c at t = 1, fast at first: at t = 0.5, 0.9375 of c is covered.
  easeOut(t: number, b: number, c: number): number {
    return b + c * (1 - (1 - t) ** 4);
  },
  easeIn(t: number, b: number, c: number): number {
    return 1 - math.easeOut(1 - t, b, c);
  },
  easeInOut(t: number, b: number, c: number): number {
    return t < 0.5 ? math.easeIn(2 * t, b, c) / 2 : 0.5 * math.easeOut(2 * t - 1, b, c) + 0.5;
  },

  getBoundaryCenter(box: Boundary, out = vec3.create()): vec3 {
    const { xmin, ymin, zmin, xmax, ymax, zmax } = box;
    return vec3.set(out, (xmin + xmax) / 2, (ymin + ymax) / 2, (zmin + zmax) / 2);
  },
  getBoundaryDiag({ xmin, ymin, zmin, xmax, ymax, zmax }: Boundary): number {
    return Math.hypot(xmax - xmin, ymax - ymin, zmax - zmin);
  },

  /** Scales, then turns about the x, y and z axes, by degrees. */
  buildRotationScaleMat3(out: mat3, rotation?: Numbers | null, scale?: Numbers | null): mat3 {
    const [x, y, z] = Array.from(rotation ?? [0, 0, 0]);
    const [scaleX, scaleY, scaleZ] = Array.from(scale ?? [1, 1, 1]);
    mat3.fromQuat(out, quat.fromEuler(quat.create(), x, y, z, 'zyx'));
    // Each factor multiplies a whole column, which scales before the turn. Multiplying rows would
    // scale the turned result.
    for (let i = 0; i < 3; i++) {
      out[i] *= scaleX;
      out[3 + i] *= scaleY;
      out[6 + i] *= scaleZ;
    }
    return out;
  },
};
