import { vec3 } from 'gl-matrix';
import { math } from '../core/math';
import type { CameraRecord, Plane, Point } from '../types';

interface View extends CameraRecord {
  fovy: number;
  aspect: number;
  near: number;
  far: number;
  /** How far the picture is shifted, in halves of the canvas. */
  _screenPan: Point;
}

// Scratch
const eye = vec3.create();
const forward = vec3.create();
const right = vec3.create();
const up = vec3.create();
const edge = vec3.create();
const point = vec3.create();

export function createPlanes(): Plane[] {
  return Array.from({ length: 6 }, () => ({ n: vec3.create(), d: 0 }));
}

/**
 * Fills six planes, in the order top, bottom, left, right, near, far, around a part of the view. Its edges are given
 * from -1 to 1. What lies outside is on the positive side of a plane.
 */
export function fillFrustum(
  planes: Plane[],
  view: View,
  left: number,
  rightEdge: number,
  bottom: number,
  top: number,
): Plane[] {
  const halfHeight = Math.tan((view.fovy * math.TO_RADIANS) / 2);
  const halfWidth = halfHeight * view.aspect;
  math.vec3ObjToArray(view.eye, eye);
  vec3.normalize(forward, vec3.subtract(forward, math.vec3ObjToArray(view.look, forward), eye));
  vec3.normalize(right, vec3.cross(right, forward, math.vec3ObjToArray(view.up, up)));
  vec3.cross(up, right, forward);

  const [topPlane, bottomPlane, leftPlane, rightPlane, near, far] = planes;
  const { x, y } = view._screenPan;
  setSide(topPlane, up, (top - y) * halfHeight, right, 1);
  setSide(bottomPlane, up, (bottom - y) * halfHeight, right, -1);
  setSide(leftPlane, right, (left - x) * halfWidth, up, 1);
  setSide(rightPlane, right, (rightEdge - x) * halfWidth, up, -1);
  setPlane(near, vec3.negate(near.n, forward), vec3.scaleAndAdd(point, eye, forward, view.near));
  setPlane(far, vec3.copy(far.n, forward), vec3.scaleAndAdd(point, eye, forward, view.far));
  return planes;
}

/** The plane through the eye and an edge of the view. */
function setSide(plane: Plane, across: vec3, offset: number, along: vec3, sign: number): void {
  vec3.scaleAndAdd(edge, forward, across, offset);
  vec3.cross(plane.n, along, edge);
  vec3.normalize(plane.n, vec3.scale(plane.n, plane.n, sign));
  plane.d = -vec3.dot(plane.n, eye);
}

function setPlane(plane: Plane, normal: vec3, through: vec3): void {
  plane.d = -vec3.dot(normal, through);
}
