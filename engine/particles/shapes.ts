import { mat3, vec3 } from 'gl-matrix';
import { math } from '../core/math';
import type { Direction } from './particle-types';
import { readVector } from './vectors';

type Numbers = ArrayLike<number>;

export interface ShapeConfig {
  type: string;
  translate?: Numbers;
  /** In degrees. */
  rotate?: Numbers;
  scale?: Numbers;
  /** Which side of the shape its component acts on. */
  direction?: Direction;
}

/** A region of the world. A point on its surface counts as inside and as outside. */
export interface Shape {
  in(positions: Numbers, index: number): boolean;
  out(positions: Numbers, index: number): boolean;
  /** The place of the surface to which a particle is put, and the normal there. */
  surfaceProjection(positions: Numbers, index: number, point: vec3, normal: vec3): void;
  /** To be called when the shape's vectors have changed. */
  updateXform(): void;
}

const HALF = 0.5;

// Scratch
const local = vec3.create();
const world = vec3.create();

/** A solid around its own origin, turned, scaled and moved into place. */
abstract class Solid implements Shape {
  readonly translate: vec3 | null;
  readonly rotate: vec3 | null;
  readonly scale: vec3 | null;
  xform?: mat3;
  inverseXform?: mat3;
  normalXform?: mat3;

  constructor({ translate, rotate, scale }: ShapeConfig) {
    this.translate = toVector(translate);
    this.rotate = toVector(rotate);
    this.scale = toVector(scale);
    if (!rotate && !scale) return;
    this.xform = mat3.create();
    this.inverseXform = mat3.create();
    this.normalXform = mat3.create();
    this.updateXform();
  }

  updateXform(): void {
    const { xform, inverseXform, normalXform, rotate, scale } = this;
    if (!xform) return;
    math.buildRotationScaleMat3(xform, rotate, scale);
    mat3.invert(inverseXform!, xform);
    mat3.transpose(normalXform!, inverseXform!);
  }

  in(positions: Numbers, index: number): boolean {
    return this.holds(this.toLocal(positions, index));
  }
  out(positions: Numbers, index: number): boolean {
    return this.excludes(this.toLocal(positions, index));
  }

  surfaceProjection(positions: Numbers, index: number, point: vec3, normal: vec3): void {
    this.project(this.toLocal(positions, index), point, normal);
    if (this.xform) {
      vec3.transformMat3(point, point, this.xform);
      vec3.normalize(normal, vec3.transformMat3(normal, normal, this.normalXform!));
    }
    if (this.translate) vec3.add(point, point, this.translate);
  }

  private toLocal(positions: Numbers, index: number): vec3 {
    readVector(positions, index, local);
    if (this.translate) vec3.subtract(local, local, this.translate);
    if (this.inverseXform) vec3.transformMat3(local, local, this.inverseXform);
    return local;
  }

  protected abstract holds(p: vec3): boolean;
  protected abstract excludes(p: vec3): boolean;
  protected abstract project(p: vec3, point: vec3, normal: vec3): void;
}

/** Radius 1. */
class Sphere extends Solid {
  protected override holds(p: vec3): boolean {
    return vec3.squaredLength(p) <= 1;
  }
  protected override excludes(p: vec3): boolean {
    return vec3.squaredLength(p) >= 1;
  }
  protected override project(p: vec3, point: vec3, normal: vec3): void {
    vec3.normalize(point, p);
    vec3.copy(normal, point);
  }
}

/** Edges of length 1. */
class Cube extends Solid {
  protected override holds(p: vec3): boolean {
    return Math.max(Math.abs(p[0]), Math.abs(p[1]), Math.abs(p[2])) <= HALF;
  }
  protected override excludes(p: vec3): boolean {
    return Math.max(Math.abs(p[0]), Math.abs(p[1]), Math.abs(p[2])) >= HALF;
  }
  protected override project(p: vec3, point: vec3, normal: vec3): void {
    let nearest = Infinity;
    let face = 0;
    for (let i = 0; i < 6; i++) {
      const distance = Math.abs(p[i >> 1] - (i % 2 ? HALF : -HALF));
      if (distance > nearest) continue;
      nearest = distance;
      face = i;
    }
    const axis = face >> 1;
    const side = face % 2 ? 1 : -1;
    for (let i = 0; i < 3; i++) point[i] = math.clamp(p[i], -HALF, HALF);
    point[axis] = side * HALF;
    vec3.zero(normal);
    normal[axis] = side;
  }
}

/** Radius 1 around the y axis, from -1 to 1. */
class Cylinder extends Solid {
  protected override holds(p: vec3): boolean {
    return p[0] * p[0] + p[2] * p[2] <= 1 && Math.abs(p[1]) <= 1;
  }
  protected override excludes(p: vec3): boolean {
    return p[0] * p[0] + p[2] * p[2] >= 1 || Math.abs(p[1]) >= 1;
  }
  protected override project(p: vec3, point: vec3, normal: vec3): void {
    const { 0: x, 1: y, 2: z } = p;
    const radius = Math.sqrt(x * x + z * z);
    const isBeyondCap = y <= -1 || y > 1;
    const isNearSide = radius >= 1 || 1 - Math.abs(y) >= 1 - radius;
    if (!isBeyondCap && isNearSide && radius > 0) {
      vec3.set(point, x / radius, y, z / radius);
      vec3.set(normal, x / radius, 0, z / radius);
    } else {
      const cap = y < 0 ? -1 : 1;
      vec3.set(point, x, cap, z);
      vec3.set(normal, 0, cap, 0);
    }
  }
}

/** All that lies behind a plane, which looks up unless it is turned. */
class Plane implements Shape {
  readonly translate: vec3;
  readonly rotate: vec3;
  readonly normal = vec3.create();
  distance = 0;

  constructor({ translate, rotate }: ShapeConfig) {
    this.translate = toVector(translate) ?? vec3.create();
    this.rotate = toVector(rotate) ?? vec3.create();
    this.updateXform();
  }

  updateXform(): void {
    const rotation = math.buildRotationScaleMat3(mat3.create(), this.rotate);
    vec3.transformMat3(this.normal, math.Y_AXIS, rotation);
    this.distance = vec3.dot(this.translate, this.normal);
  }

  in(positions: Numbers, index: number): boolean {
    return this.getHeight(positions, index) <= 0;
  }
  out(positions: Numbers, index: number): boolean {
    return this.getHeight(positions, index) >= 0;
  }

  surfaceProjection(positions: Numbers, index: number, point: vec3, normal: vec3): void {
    const height = this.getHeight(positions, index);
    vec3.scaleAndAdd(point, world, this.normal, -height);
    vec3.copy(normal, this.normal);
  }

  private getHeight(positions: Numbers, index: number): number {
    return vec3.dot(readVector(positions, index, world), this.normal) - this.distance;
  }
}

export const shapes: Record<string, new (config: ShapeConfig) => Shape> = {
  Sphere,
  Cube,
  Cylinder,
  Plane,
};

function toVector(numbers: Numbers | undefined): vec3 | null {
  return numbers ? (new Float32Array(Array.from(numbers)) as vec3) : null;
}
