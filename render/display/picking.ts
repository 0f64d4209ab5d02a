import { mat4, vec3, vec4 } from 'gl-matrix';
import type { Plexora_Canvas } from '../core/canvas';
import { PROPERTY_FLAGS } from '../core/flags';
import { Plexora_math_rayPlaneIntersect } from '../core/math';
import { Framebuffer } from '../gl/framebuffer';
import type { RegionDataEntry } from '../nodes/region-map';
import type { GL, PickParams, PickResult, PixelEntry } from '../types';
import { findOnFace } from './cut-solids';
import type { Plexora_Display } from './display';
import { drawPass, type PassOptions } from './frame-passes';
import type { Plexora_Object } from './object';
import { PickBeam } from './pick-beam';

/** How far a region's colour may be from the picked one. */
const COLOR_TOLERANCE = 0.01;

const UP: vec3 = [0, 1, 0];
const UP_OF_VERTICAL: vec3 = [0, 0, 1];

// Scratch. The way back from the canvas to the model needs more digits than the GPU's matrices have.
const toCanvas = new Float64Array(16) as unknown as mat4;
const toModel = new Float64Array(16) as unknown as mat4;
const near = new Float64Array(4) as unknown as vec4;
const far = new Float64Array(4) as unknown as vec4;
const billboard = new Float64Array(16) as unknown as mat4;
const rayTarget = vec3.create();
const rayOrigin = new Float32Array(3);
const rayDirection = new Float32Array(3);
const corners = [new Float32Array(3), new Float32Array(3), new Float32Array(3)] as const;

/** What the display keeps for picking. */
export class PickState {
  framebuffer: Framebuffer | null = null;
  pixelsFramebuffer: Framebuffer | null = null;
  readonly view = mat4.create() as Float32Array;
  readonly projection = mat4.create() as Float32Array;
  readonly beam = new PickBeam();
  /** What the last pick has found, until the picture changes: most clicks go to where the mouse has rested. */
  latest: { x: number; y: number; throughFaded: boolean; object: Plexora_Object | null } | null =
    null;
  /** Positions in the display's lists, opaque objects first, by pick index. */
  private readonly lookup: number[] = [];

  startLookup(): void {
    this.lookup.length = 0;
  }

  addToLookup(position: number): void {
    this.lookup.push(position);
  }

  /** Pick indices count from 1: the background is 0. */
  getPosition(pickIndex: number): number | undefined {
    return this.lookup[pickIndex - 1];
  }

  webglRestored(gl: GL): void {
    this.framebuffer?.webglRestored(gl);
    this.pixelsFramebuffer?.webglRestored(gl);
  }

  destroy(): void {
    this.framebuffer?.destroy();
    this.pixelsFramebuffer?.destroy();
  }
}

/**
 * Finds what lies under a place of the canvas, or along a ray: draws the objects in colours that stand for them, and
 * reads one pixel. Regions and triangles take a pass of their own.
 */
export function pick(display: Plexora_Display, params: PickParams): PickResult | undefined {
  const { canvas, picking } = display;
  const { width, height } = canvas.canvas!;
  if (!width || !height) return undefined;

  const { canvasPos, origin = [0, 0, 0], direction = [0, 0, 1], throughFaded = false } = params;
  const view: PassOptions = { beam: picking.beam, throughFaded };
  const place = new Float32Array(2);
  if (canvasPos) {
    place[0] = canvasPos[0] * canvas.resolutionScaling;
    place[1] = canvasPos[1] * canvas.resolutionScaling;
  } else {
    place[0] = width / 2;
    place[1] = height / 2;
    vec3.add(rayTarget, origin as vec3, direction as vec3);
    const up = direction[0] || direction[2] ? UP : UP_OF_VERTICAL;
    view.pickView = mat4.lookAt(picking.view, origin as vec3, rayTarget, up) as Float32Array;
    view.pickProjection = projectRay(picking.projection, width, height);
  }

  const { pickView = display.viewMatrix, pickProjection = display.projectionMatrix } = view;
  picking.beam.aim(pickView as mat4, pickProjection as mat4, place, width, height);

  display.prepareScene();
  display.render({});
  const framebuffer = (picking.framebuffer ??= new Framebuffer({ canvas }));
  framebuffer.bind();
  const [x, y] = place;
  let { latest } = picking;
  const isKnown = latest?.x === x && latest.y === y && latest.throughFaded === throughFaded;
  if (!canvasPos || !latest || !isKnown) {
    framebuffer.clear();
    drawPass(display, { ...view, pickObject: true });
    latest = { x, y, throughFaded, object: getObject(display, framebuffer.read(x, y)) };
    picking.latest = canvasPos ? latest : null;
  }
  const { object } = latest;

  let result: PickResult | undefined;
  const startResult = (): PickResult => (canvasPos ? { canvasPos: place } : {});
  if (object) {
    result = startResult();
    result.objectId = object.id;
    result.name = object.properties.name;
  }

  if (params.pickRegion) {
    framebuffer.clear();
    drawPass(display, { ...view, pickRegion: true, object });
    const pixel = framebuffer.read(place[0], place[1]);
    if (pixel.some((byte) => byte !== 0)) {
      result ??= startResult();
      const [r, g, b, a] = Array.from(pixel, (byte) => byte / 255);
      result.color = { r, g, b, a };
      // What has no map has no regions, whatever was drawn before it.
      const { regionData } = object?.regionMap ?? display._frameCtx;
      result.regionData = findRegionData(regionData, result.color);
    }
  }

  if (params.pickTriangle && object) {
    framebuffer.clear();
    drawPass(display, { ...view, pickTriangle: true, object });
    result!.primitiveIndex = 3 * decodeNumber(framebuffer.read(place[0], place[1]));
    if (object.geometry.primitiveName === 'triangles') {
      const matrix = getDrawnMatrix(object, (view.pickView ?? display.viewMatrix) as mat4);
      if (canvasPos) canvasPosToModelRay(canvas, object, matrix, place, rayOrigin, rayDirection);
      else worldRayToModelRay(matrix, origin, direction, rayOrigin, rayDirection);
      addSurfacePoint(result!, object, matrix);
      const facePos = findOnFace(display._frameCtx, object, result!, matrix, rayDirection);
      if (facePos) result!.facePos = facePos;
    }
  }
  framebuffer.unbind();
  return result;
}

/** The values are those of the finished frame, stages and all. */
export function readPixels(
  display: Plexora_Display,
  entries: PixelEntry[],
  count: number,
  opaqueOnly?: boolean,
): void {
  const { canvas, picking } = display;
  const { width, height } = canvas.canvas!;
  if (!width || !height) return;
  const framebuffer = (picking.pixelsFramebuffer ??= new Framebuffer({ canvas }));
  framebuffer.bind();
  framebuffer.clear();
  display.prepareScene();
  const { imageDirty } = display;
  display.render({ force: true, opaqueOnly });
  // The canvas itself may still show an older frame.
  display.imageDirty = imageDirty;
  for (let index = 0; index < count; index++) {
    const entry = (entries[index] ??= {} as PixelEntry);
    [entry.r, entry.g, entry.b, entry.a] = framebuffer.read(entry.x, entry.y);
  }
  framebuffer.unbind();
}

/** From the object's own space to where it is drawn in the world: a billboard turns with the view. */
function getDrawnMatrix({ properties, modelTransform }: Plexora_Object, view: mat4): mat4 {
  const matrix = modelTransform.matrix as mat4;
  if (!properties.getFlag(PROPERTY_FLAGS.BILLBOARD)) return matrix;
  const center = mat4.getTranslation(vec3.create(), matrix);
  vec3.transformMat4(center, center, view);
  return mat4.translate(billboard, mat4.invert(billboard, view)!, center);
}

/** The ray through a place of the canvas, in pixels of the drawing buffer, in the object's own space. */
function canvasPosToModelRay(
  { canvas }: Plexora_Canvas,
  { projectionMatrix, viewMatrix }: Plexora_Object,
  matrix: mat4,
  canvasPos: ArrayLike<number>,
  origin: Float32Array,
  direction: Float32Array,
): void {
  mat4.multiply(toCanvas, projectionMatrix as mat4, viewMatrix as mat4);
  mat4.multiply(toCanvas, toCanvas, matrix);
  mat4.invert(toModel, toCanvas);
  const halfWidth = canvas!.width / 2;
  const halfHeight = canvas!.height / 2;
  const x = (canvasPos[0] - halfWidth) / halfWidth;
  const y = -(canvasPos[1] - halfHeight) / halfHeight;
  vec4.transformMat4(near, vec4.set(near, x, y, -1, 1), toModel);
  vec4.transformMat4(far, vec4.set(far, x, y, 1, 1), toModel);
  vec4.scale(near, near, 1 / near[3]);
  vec4.scale(far, far, 1 / far[3]);
  vec3.copy(origin, near as unknown as vec3);
  vec4.subtract(far, far, near);
  vec3.normalize(direction, far as unknown as vec3);
}

function worldRayToModelRay(
  matrix: mat4,
  worldOrigin: ArrayLike<number>,
  worldDirection: ArrayLike<number>,
  origin: Float32Array,
  direction: Float32Array,
): void {
  mat4.invert(toModel, matrix);
  const [x, y, z] = Array.from(worldDirection);
  vec4.transformMat4(far, vec4.set(far, x, y, z, 0), toModel);
  vec3.copy(direction, far as unknown as vec3);
  vec3.transformMat4(origin, worldOrigin as vec3, toModel);
}

/** A wide view whose ray ahead goes through the middle of the pixel that is read, not between pixels. */
function projectRay(out: Float32Array, width: number, height: number): Float32Array {
  const x = (2 * Math.floor(width / 2) + 1) / width - 1;
  const y = (2 * Math.floor(height / 2) + 1) / height - 1;
  mat4.frustum(toCanvas, -1, 1, -1, 1, 0.1, 10000);
  mat4.fromTranslation(out, [x, y, 0]);
  return mat4.multiply(out, out, toCanvas) as Float32Array;
}

function getObject(display: Plexora_Display, pixel: Uint8Array): Plexora_Object | null {
  const position = display.picking.getPosition(decodeNumber(pixel));
  if (position === undefined) return null;
  const { opaqueObjects, transparentObjects } = display;
  const isOpaque = position < opaqueObjects.length;
  return isOpaque ? opaqueObjects[position] : transparentObjects[position - opaqueObjects.length];
}

function decodeNumber([red, green, blue, alpha]: Uint8Array): number {
  return red + 256 * green + 65536 * blue + 16777216 * alpha;
}

function findRegionData(entries: RegionDataEntry[], picked: Required<PickResult>['color']) {
  const isNear = (one: number, other: number) => Math.abs(one - other) < COLOR_TOLERANCE;
  const entry = entries.find(
    ({ color, data }) =>
      data &&
      isNear(color.r, picked.r) &&
      isNear(color.g, picked.g) &&
      isNear(color.b, picked.b) &&
      isNear(color.a ?? picked.a, picked.a),
  );
  return entry?.data ?? {};
}

/** Where the ray meets the picked triangle, and what the surface is like there. */
function addSurfacePoint(result: PickResult, object: Plexora_Object, matrix: mat4): void {
  const triangle = result.primitiveIndex!;
  const position = new Float32Array(3);
  const barycentric = new Float32Array(3);
  const normal = new Float32Array(3);
  const indices = new Uint32Array(3);
  const uvs: Float32Array[] = [];
  object.getTriangleIndices(triangle, indices);
  object.getTrianglePositionOnSurface(triangle, ...corners);
  Plexora_math_rayPlaneIntersect(rayOrigin, rayDirection, ...corners, position);
  object.cartesianToBarycentric(triangle, position, barycentric);
  object.normalFromBarycentric(triangle, barycentric, normal);
  const worldPos = vec3.transformMat4(vec3.create(), position as vec3, matrix);
  object.uvFromBarycentric(triangle, barycentric, uvs);
  result.primitive = 'triangle';
  Object.assign(result, { indices, position, barycentric, normal, worldPos, uvs });
  if (uvs.length > 0) result.uv = uvs[0];
}
