import { mat4, vec2, vec3 } from 'gl-matrix';
import { isEmptyBoundary } from '../core/boundary';
import { events } from '../core/events';
import { log } from '../core/log';
import { math } from '../core/math';
import { camera } from '../renderer/camera';
import { canvas } from '../renderer/canvas';
import { clip } from '../renderer/clip';
import { renderer } from '../renderer/renderer';
import { intersections, type Sight } from './intersections';
import type { SceneItem } from './placed-object';
import type { Renderable } from './renderable';
import { scene } from './scene';
import type { SceneObject } from './scene-object';

export interface MarkerConfig {
  id?: string;
  /** What the marker rides on: at `pos`, on a triangle, or else at its centre. */
  objectId?: string;
  pos?: ArrayLike<number>;
  /** Where the marked spot faces. */
  dir?: ArrayLike<number>;
  /** Place of the triangle's first corner in the list of indices. */
  primitiveIndex?: number | null;
  renderableIndex?: number | null;
  barycentric?: ArrayLike<number> | null;
}

const CENTER_OF_TRIANGLE = [0.33, 0.33, 0.33];
const DEGREES = 57.2957795;
/** How far before a marker a surface must lie to hide it: a share of the distance, and a length. */
const TOLERANCE = 0.1;
const LARGEST_TOLERANCE = 0.5;
/** Looking for what hides a marker takes long. Where there are more than these, they take turns. */
const LOOKS_PER_FRAME = 10;

const waiting = new Map<string, Marker[]>();
let defaultIdCount = 0;
let frame = 0;
let placedCount = 0;

// Scratch
const inverse = mat4.create();
const eye = vec3.create();
const direction = vec3.create();
const sight: Sight = {
  origin: eye,
  dir: direction,
  reach: 0,
  objectFilter: isDrawn,
  renderableFilter: hidesMarkers,
};

/** A point that labels hang on. It moves with its object. Where it is now is worked out once somebody asks. */
export class Marker {
  readonly id: string;
  /** Where the marked spot faces. */
  readonly dir: vec3;
  /** Whether it has found its place. */
  built = false;
  /** Off the canvas, or behind an object. */
  occluded = false;
  /** What was last seen to hide it. */
  obstacle: SceneObject | null = null;
  object: SceneItem | undefined;
  readonly objectCentered: boolean;
  readonly renderableIndex: number;
  readonly primitiveIndex: number;
  readonly barycentric: ArrayLike<number> | null;

  private readonly modelPos = vec3.create();
  /** The vertices from which `modelPos` was read. */
  private vertices: ArrayLike<number> | null = null;
  private readonly latestPos: vec3;
  private readonly latestViewPos = vec3.create();
  private readonly latestCanvasPos = vec2.create();
  private latestFrame = -1;

  constructor({ id, objectId, pos, dir, ...place }: MarkerConfig) {
    const { primitiveIndex, renderableIndex, barycentric } = place;
    this.id = id ?? `marker_${defaultIdCount++}`;
    this.object = objectId ? scene.objects[objectId] : undefined;
    this.latestPos = toVector(pos);
    this.dir = toVector(dir);
    vec3.normalize(this.dir, this.dir);
    const isOnTriangle = !!this.object && primitiveIndex != null;
    this.objectCentered = !!this.object && !isOnTriangle && !pos;
    this.renderableIndex = isOnTriangle ? (renderableIndex ?? 0) : -1;
    this.primitiveIndex = isOnTriangle ? primitiveIndex : -1;
    this.barycentric = isOnTriangle ? (barycentric ?? CENTER_OF_TRIANGLE) : null;
  }

  /** In the world. */
  get pos(): vec3 {
    this.update();
    return this.latestPos;
  }

  /** As seen from the camera. */
  get viewPos(): vec3 {
    this.update();
    return this.latestViewPos;
  }

  /** Pixels from the top left. */
  get canvasPos(): vec2 {
    this.update();
    return this.latestCanvasPos;
  }

  /** Degrees between `dir` and the way to the eye. */
  get viewAngle(): number {
    if (this.objectCentered || !this.built) return 0;
    math.vec3ObjToArray(camera.eye, eye);
    vec3.normalize(direction, vec3.subtract(direction, eye, this.pos));
    return Math.acos(math.clamp(vec3.dot(direction, this.dir), -1, 1)) * DEGREES;
  }

  /** The object may have been made anew. */
  findObject(): void {
    if (this.object) this.object = scene.objects[this.object.objectId] ?? this.object;
  }

  /** Rides on its object from now on, at the place where that is. False if the object has no places yet. */
  settle(): boolean {
    const { object, latestPos } = this;
    if (object && this.primitiveIndex < 0) {
      if (this.objectCentered) vec3.copy(latestPos, object.center);
      // An object of size 0 has no places yet, and an empty one no centre.
      const isEmpty = this.objectCentered && isEmptyBoundary(object.boundary);
      if (isEmpty || !mat4.invert(inverse, object.worldMatrix)) return false;
      vec3.transformMat4(this.modelPos, latestPos, inverse);
    }
    this.built = true;
    return true;
  }

  private update(): void {
    if (!this.built || this.latestFrame === frame) return;
    this.latestFrame = frame;
    this.findObject();
    const { object, latestPos, latestViewPos } = this;
    if (object) {
      if (this.primitiveIndex >= 0) this.updateModelPosition(object as SceneObject);
      vec3.transformMat4(latestPos, this.modelPos, object.worldMatrix);
    }
    vec3.transformMat4(latestViewPos, latestPos, renderer.getViewMat());
    renderer.viewPositionToCanvas(latestViewPos, this.latestCanvasPos);
  }

  /** A triangle only moves within its mesh where that morphs. */
  private updateModelPosition(leaf: SceneObject): void {
    const { renderableIndex, primitiveIndex, barycentric } = this;
    const mesh = leaf.renderables[renderableIndex]?.getRenderObject();
    if (!mesh) this.latestFrame = -1; // It may be there before the next frame.
    const vertices = mesh?.getMorphFactor() === null ? mesh.getPositions() : null;
    if (vertices && vertices === this.vertices) return;
    this.vertices = vertices;
    leaf.barycentricToModelSpace(renderableIndex, primitiveIndex, barycentric, this.modelPos);
  }
}

/** Points that labels hang on. They move with their objects, and know where they are on the canvas. */
export const markers = {
  // Without a prototype: pages choose the ids.
  markers: Object.create(null) as Record<string, Marker>,
  /** How much may hide them: grows with each object that comes back, and with each cut that closes. */
  extent: 0,

  create(config: MarkerConfig): Marker {
    const marker = new Marker(config);
    const { id, object } = marker;
    markers.markers[id] = marker;
    if (!object && !config.pos) {
      log.error(
        'Orvex.scene.marker',
        "marker configuration requires 'objectId' or 'pos' parameter.",
      );
      events.fire('scene.markers.added', { id });
      return marker;
    }
    const isReady = !object || object.isRenderable();
    if (isReady) place(marker);
    else wait(marker);
    events.fire('scene.markers.added', { id });
    if (marker.built) events.fire('scene.markers.built', { id: [id] });
    return marker;
  },

  delete(id: string): void {
    const marker = markers.markers[id];
    delete markers.markers[id];
    const objectId = marker?.object?.objectId;
    const others = waiting.get(objectId ?? '')?.filter((other) => other !== marker);
    if (others?.length) waiting.set(objectId!, others);
    else waiting.delete(objectId ?? '');
    events.fire('scene.markers.deleted', { id });
  },

  /** Places the markers that wait for the object. */
  buildByObjectId(objectId: string): void {
    events.fire('scene.markers.built', { id: placeWaiting(objectId) });
  },

  /** Hot: runs every frame. What hides a marker is looked for in every second one, and at once where much has changed. */
  onFrame(): void {
    frame++;
    if (waiting.size) {
      for (const objectId of [...waiting.keys()]) {
        if (scene.objects[objectId]?.isVisible()) placeWaiting(objectId);
      }
    }
    const hasChanged = updateExtent();
    const isLookedFor = hasChanged || frame % 2 === 0;
    const turns = Math.max(1, Math.ceil(placedCount / LOOKS_PER_FRAME));
    const turn = (frame / 2) % turns;
    placedCount = 0;
    for (const id in markers.markers) {
      const marker = markers.markers[id];
      if (!marker.built) continue;
      if (isLookedFor) updateOcclusion(marker, hasChanged || placedCount % turns === turn);
      placedCount++;
    }
    if (placedCount) events.fire('scene.markers.updated');
  },
};

function toVector(numbers?: ArrayLike<number>): vec3 {
  return numbers ? vec3.fromValues(numbers[0], numbers[1], numbers[2]) : vec3.create();
}

function wait(marker: Marker): void {
  const { objectId } = marker.object!;
  waiting.set(objectId, [...(waiting.get(objectId) ?? []), marker]);
}

function placeWaiting(objectId: string): string[] {
  const ready = waiting.get(objectId) ?? [];
  waiting.delete(objectId);
  for (const marker of ready) {
    marker.findObject();
    place(marker);
  }
  return ready.filter(({ built }) => built).map(({ id }) => id);
}

function place(marker: Marker): void {
  // Its object may have moved since the last frame.
  scene.onFrame();
  const { object } = marker;
  if (object && marker.primitiveIndex >= 0 && !object.isLeaf()) {
    return log.error('Orvex.scene.marker', `A group has no triangles: ${object.objectId}`);
  }
  if (marker.settle()) updateOcclusion(marker);
  else wait(marker);
}

function updateExtent(): boolean {
  scene.getKdTree(); // What is hidden leaves the list of the shown ones.
  const extent = scene.shownObjects.length - clip.getActiveClips().length;
  if (extent === markers.extent) return false;
  markers.extent = extent;
  // Until then, what was cut away counts as gone.
  scene.cull();
  return true;
}

function updateOcclusion(marker: Marker, looks = true): void {
  // What is hidden stays so until it is looked at, wherever it goes meanwhile.
  if (marker.obstacle && !looks) return;
  const x = marker.canvasPos[0];
  const y = marker.canvasPos[1];
  // Also false where a coordinate is no number.
  const isOnScreen = x >= 0 && x <= canvas.width && y >= 0 && y <= canvas.height;
  if (looks && isOnScreen && !marker.objectCentered) marker.obstacle = findObstacle(marker);
  marker.occluded = !isOnScreen || !!marker.obstacle;
}

function findObstacle({ pos, obstacle }: Marker): SceneObject | null {
  math.vec3ObjToArray(camera.eye, eye);
  const distance = vec3.distance(eye, pos);
  vec3.normalize(direction, vec3.subtract(direction, pos, eye));
  sight.reach = distance - Math.min(TOLERANCE * distance, LARGEST_TOLERANCE);
  sight.objectFilter = isDrawnWhole;
  const cut = clip.findCut(eye, direction);
  const beforeCut = cut > 0 ? intersections.findObstacle(sight, obstacle) : null;
  if (beforeCut) return beforeCut;
  vec3.scaleAndAdd(eye, eye, direction, cut);
  sight.reach -= cut;
  sight.objectFilter = isDrawn;
  return intersections.findObstacle(sight, obstacle);
}

function isDrawn({ shown, culledByFrustum, culledByClip }: SceneObject): boolean {
  return shown && !culledByFrustum && !culledByClip;
}

/** Planes cut it nowhere. */
function isDrawnWhole(object: SceneObject): boolean {
  return !object.clippable && isDrawn(object);
}

function hidesMarkers(renderable: Renderable): boolean {
  return renderable.occludesMarkers();
}
