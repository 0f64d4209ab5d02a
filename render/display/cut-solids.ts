import { mat4, vec3, vec4 } from 'gl-matrix';
import { PROPERTY_FLAGS } from '../core/flags';
import { library } from '../core/library';
import type { Plexora_GeometryCore } from '../nodes/geometry-core';
import { UNIFORMS } from '../shaders/names';
import type { PickResult, RenderMode } from '../types';
import type { FrameContext } from './frame-context';
import { drawObjectChunks } from './frame-passes';
import type { Plexora_Object } from './object';

// The far side of a solid stands in for the face of its cut. What lies in the solid would show before it, so it is drawn
// where the plane is; but only where that runs through the solid, and not through its rooms. All faces lie in one plane,
// so depths can't order them: the first one drawn stays. Of solids that lie within one another, that is the smallest.
//
// One may look in through several planes, each an opening with faces of its own. The other planes could cut away the far
// sides behind it. So they are turned meanwhile, around the lines where they meet the opening, until the eye lies in them:
// there, they only bound what one sees through it.

/** The stencil where a face is. Below, it counts how many more far sides than near ones are left of a solid. */
const FACE = 128;
/** In the smallest steps of depth: how far the faces lie behind the plane, so that it can be shown, too. */
const FACE_DEPTH = 400;
/** How far openings reach beyond their bounds, so that no line of sight slips between two of them. */
const OVERLAP = 0.002;
/** How fast the distance from a bound grows. What shaders take off a solid's skin at a cut is nothing there. */
const BOUND_SLOPE = 10000;
/** A share of the surface. What seems to be less is rounding. */
const SMALLEST_HOLE = 0.0001;

interface Opening {
  /** Projects on to the plane. */
  projection: mat4;
  /** All planes of the scene, of which the others are turned. */
  bounds: vec4[];
}

/** Reused by every pass, which may need fewer. */
const openings: Opening[] = [];
let numOpenings = 0;
/** Of the planes, in all programs. */
const names: string[] = [];

/** The surface of each mesh, or 0 if it has holes. */
const surfaces = new WeakMap<Plexora_GeometryCore, number>();

// Scratch
const toView = mat4.create();
const plane = vec4.create();
const otherPlane = vec4.create();
const sum = vec3.create();
const corners = [new Float32Array(3), new Float32Array(3), new Float32Array(3)] as const;

/** Finds the planes through which one looks at what is cut. */
export function findOpenings({ clips, viewMatrix, projectionMatrix }: FrameContext): void {
  const planes = clips.clips;
  numOpenings = 0;
  if (!library.WEBGL_INFO.STENCIL_BITS) return;
  // Without perspective, the eye is no place but a direction.
  const eye = projectionMatrix[15] ? 2 : 3;
  mat4.invert(toView, viewMatrix as mat4);
  mat4.transpose(toView, toView);
  for (let n = 0; n < planes.length; n++) {
    names[n] ??= UNIFORMS.clipNormalAndDist(n);
    vec4.transformMat4(plane, planes[n].normalAndDist as vec4, toView);
    if (planes[n].fade || plane[eye] <= 0) continue;
    const opening = (openings[numOpenings++] ??= { projection: mat4.create(), bounds: [] });
    const { projection, bounds } = opening;
    mat4.copy(projection, projectionMatrix as mat4);
    const slope = projection[4 * eye + 2] / plane[eye];
    for (let i = 0; i < 4; i++) projection[4 * i + 2] -= slope * plane[i];
    for (let other = 0; other < planes.length; other++) {
      const bound = (bounds[other] ??= vec4.create());
      vec4.copy(bound, planes[other].normalAndDist as vec4);
      if (other === n || planes[other].fade) continue;
      vec4.transformMat4(otherPlane, bound, toView);
      turn(bound, otherPlane[eye], planes[n].normalAndDist as vec4, plane[eye]);
    }
  }
}

/** Turns a plane around the line where it meets the opening. The distances are those of the eye. */
function turn(bound: vec4, distance: number, opening: vec4, openingDistance: number): void {
  vec4.scale(bound, bound, openingDistance);
  vec4.scaleAndAdd(bound, bound, opening, -distance);
  const length = Math.hypot(bound[0], bound[1], bound[2]) || 1;
  vec4.scale(bound, bound, BOUND_SLOPE / length);
  bound[3] -= BOUND_SLOPE * OVERLAP;
}

/** Draws an object, and the faces of its cuts. */
export function drawSolid(frameCtx: FrameContext, object: Plexora_Object, mode: RenderMode): void {
  if (!isCutOpen(object)) {
    drawObjectChunks(frameCtx, object, mode);
    return;
  }
  const { gl } = frameCtx;
  // They leave more of the solid than is to be seen, so its near sides are drawn before, and then only counted.
  const hasBounds = frameCtx.clips.clips.length > 1;
  gl.enable(gl.CULL_FACE);
  frameCtx.backfaces = true;
  gl.enable(gl.STENCIL_TEST);
  if (hasBounds) {
    gl.stencilFunc(gl.EQUAL, 0, FACE);
    gl.stencilOp(gl.KEEP, gl.KEEP, gl.KEEP);
    drawSide(frameCtx, object, mode, gl.BACK);
  }
  for (let n = 0; n < numOpenings; n++) {
    if (hasBounds) sendPlanes(frameCtx, openings[n].bounds);
    // Where more far sides than near ones are left, the plane runs through the solid.
    gl.stencilFunc(gl.EQUAL, 0, FACE);
    gl.stencilOp(gl.KEEP, gl.INCR, gl.INCR);
    gl.depthRange(1, 1);
    drawSide(frameCtx, object, mode, gl.FRONT);
    if (!hasBounds) gl.depthRange(0, 1);
    gl.stencilOp(gl.KEEP, gl.DECR, gl.DECR);
    drawSide(frameCtx, object, mode, gl.BACK);
    gl.depthRange(0, 1);
    gl.stencilFunc(gl.NOTEQUAL, FACE, FACE - 1);
    gl.stencilOp(gl.KEEP, gl.REPLACE, gl.REPLACE);
    gl.enable(gl.POLYGON_OFFSET_FILL);
    gl.polygonOffset(1, FACE_DEPTH);
    frameCtx.program!.setUniform(UNIFORMS.projectionMatrix, openings[n].projection);
    drawSide(frameCtx, object, mode, gl.FRONT);
    frameCtx.program!.setUniform(UNIFORMS.projectionMatrix, frameCtx.projectionMatrix);
    gl.disable(gl.POLYGON_OFFSET_FILL);
  }
  if (hasBounds) sendPlanes(frameCtx);
  gl.disable(gl.STENCIL_TEST);
  gl.cullFace(gl.BACK);
  frameCtx.backfaces = false;
  frameCtx.pickIndex++;
}

/** Draws all of a picked object that one may see, and the far sides behind the faces of its cuts. */
export function drawPicked(frameCtx: FrameContext, object: Plexora_Object, mode: RenderMode): void {
  drawObjectChunks(frameCtx, object, mode);
  if (!isCutOpen(object)) return;
  for (let n = 0; n < numOpenings; n++) {
    sendPlanes(frameCtx, openings[n].bounds);
    drawObjectChunks(frameCtx, object, mode);
  }
}

/** Draws an object without one of its sides. All of them are picked as one. */
function drawSide(
  frameCtx: FrameContext,
  object: Plexora_Object,
  mode: RenderMode,
  hidden: number,
): void {
  const { gl, pickIndex } = frameCtx;
  gl.cullFace(hidden);
  drawObjectChunks(frameCtx, object, mode);
  frameCtx.pickIndex = pickIndex;
}

/** Gives the program in use the planes of the scene, or those of an opening. */
function sendPlanes({ program, clips }: FrameContext, bounds?: vec4[]): void {
  for (let n = 0; n < clips.clips.length; n++) {
    program!.setUniform(names[n], bounds ? bounds[n] : clips.clips[n].normalAndDist);
  }
}

/** Whether it is an opaque solid without holes that is cut open. */
function isCutOpen(object: Plexora_Object): boolean {
  if (!numOpenings || !object.properties.getFlag(PROPERTY_FLAGS.CLIPPING)) return false;
  return object.backfaces && !object.isTranslucent() && getSurface(object) > 0;
}

/** Where one sees the face of a solid's cut, if what a ray of the object's own space has hit is the far side behind it. */
export function findOnFace(
  { clips }: FrameContext,
  object: Plexora_Object,
  { primitiveIndex, position, worldPos }: PickResult,
  matrix: mat4,
  ray: Float32Array,
): Float32Array | undefined {
  if (!isCutOpen(object)) return undefined;
  const spot = worldPos as vec3;
  const toEye = vec3.subtract(vec3.create(), position as vec3, ray as vec3);
  vec3.subtract(toEye, vec3.transformMat4(toEye, toEye, matrix), spot);
  const [a, b, c] = corners as unknown as vec3[];
  object.getTrianglePositionOnSurface(primitiveIndex!, ...corners);
  for (const corner of [a, b, c]) vec3.transformMat4(corner, corner, matrix);
  vec3.cross(a, vec3.subtract(b, b, a), vec3.subtract(c, c, a));
  const isFront = vec3.dot(a, toEye) > 0 === object.properties.getFlag(PROPERTY_FLAGS.CCW);
  if (isFront) return undefined;
  const distances = clips.clips.map(({ normalAndDist: [x, y, z, d], fade }) => {
    const approach = vec3.dot([x, y, z], toEye);
    return fade || approach <= 0 ? Infinity : -(vec3.dot([x, y, z], spot) + d) / approach;
  });
  const distance = Math.min(...distances);
  if (distance === Infinity) return undefined;
  return vec3.scaleAndAdd(vec3.create(), spot, toEye, distance) as Float32Array;
}

/** For the order in which what is cut is drawn. */
export function compareSurface(a: Plexora_Object, b: Plexora_Object): number {
  return getSurface(a) - getSurface(b);
}

/** That of a solid without holes, else 0. */
function getSurface(object: Plexora_Object): number {
  const { properties, geometry } = object;
  if (!properties.getFlag(PROPERTY_FLAGS.SOLID)) return 0;
  if (!surfaces.has(geometry)) surfaces.set(geometry, measureSurface(object));
  return surfaces.get(geometry)!;
}

function measureSurface(object: Plexora_Object): number {
  const [a, b, c] = corners as unknown as vec3[];
  const count = (object.getPositions() && object.getIndices()?.length) ?? 0;
  let surface = 0;
  vec3.zero(sum);
  for (let triangle = 0; triangle < count; triangle += 3) {
    object.getTrianglePositionOnSurface(triangle, ...corners);
    vec3.cross(a, vec3.subtract(b, b, a), vec3.subtract(c, c, a));
    vec3.add(sum, sum, a);
    surface += vec3.length(a);
  }
  // Where there are no holes, the triangles face all ways alike.
  return vec3.length(sum) < SMALLEST_HOLE * surface ? surface : 0;
}
