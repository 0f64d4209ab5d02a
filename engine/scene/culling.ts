import { vec3 } from 'gl-matrix';
import { addBoundary, clearBoundary, createBoundary } from '../core/boundary';
import { camera } from '../renderer/camera';
import { clip } from '../renderer/clip';
import { renderer } from '../renderer/renderer';
import type { Plane } from '../types';
import { intersections } from './intersections';
import type { SceneObject } from './scene-object';

const DEEPEST_SPLIT = 10;
const LOW_SIDES = ['xmin', 'ymin', 'zmin'] as const;

// Scratch
const box = createBoundary();
const min = vec3.create();
const max = vec3.create();
const frustumResults: (number | null)[] = [0, 0, 0, 0, 0, 0];
const clipResults: (number | null)[] = [0, 0, 0, 0, 0, 0];

// What the last pass went by. While it stays, another would change nothing.
let passedTree: ObjectTree | null = null;
let passedPlaneCount = 0;
const PLANE_SIZE = 5;
const passedPlanes = new Float64Array(PLANE_SIZE * 12);

/**
 * A part of the shown leaves. Inner nodes, too, hold all that lies below them. They are only split when someone asks for
 * a half: while the whole model is in view, nobody does.
 */
export class ObjectTree {
  readonly bb = { min: vec3.create(), max: vec3.create() };
  /** None below a leaf. */
  private halves: ObjectTree[] | null = null;

  constructor(
    readonly objects: SceneObject[],
    private readonly depth = 0,
  ) {
    if (!objects.length) return;
    clearBoundary(box);
    for (const { boundary } of objects) addBoundary(box, boundary);
    vec3.set(this.bb.min, box.xmin, box.ymin, box.zmin);
    vec3.set(this.bb.max, box.xmax, box.ymax, box.zmax);
  }

  get left(): ObjectTree | null {
    return (this.halves ??= this.split())[0] ?? null;
  }
  get right(): ObjectTree | null {
    return (this.halves ??= this.split())[1] ?? null;
  }

  private split(): ObjectTree[] {
    if (this.depth > DEEPEST_SPLIT) return [];
    const axis = this.depth % 3;
    const middle = (this.bb.min[axis] + this.bb.max[axis]) / 2;
    const left: SceneObject[] = [];
    const right: SceneObject[] = [];
    for (const object of this.objects) {
      (object.boundary[LOW_SIDES[axis]] <= middle ? left : right).push(object);
    }
    if (!left.length || !right.length) return [];
    return [left, right].map((objects) => new ObjectTree(objects, this.depth + 1));
  }
}

/**
 * Tells every shown leaf whether the view or a clipping plane removes it. `inView` and `inClips` tell whether a box lies
 * inside the planes (1), across one (0) or outside (-1). A set of planes is null where everything lies inside. Hot: runs
 * every frame.
 */
function cullTree(node: ObjectTree, frustum: Plane[] | null, clips: Plane[] | null): void {
  const inView = frustum ? intersections.planesAabb(frustum, node.bb.min, node.bb.max) : 1;
  const inClips = clips ? intersections.planesAabb(clips, node.bb.min, node.bb.max) : 1;
  if (inClips === -1) {
    for (const object of node.objects) {
      if (object.clippable) object.clipCull(true);
      else cullObject(object, frustum, null);
    }
  } else if (inView === -1 && inClips === 1) {
    // Whoever asks what a plane has removed also means what the camera doesn't see.
    for (const object of node.objects) {
      object.frustumCull(true);
      object.clipCull(false);
    }
  } else if (inView === 1 && inClips === 1) {
    for (const object of node.objects) {
      object.frustumCull(false);
      object.clipCull(false);
      object.clipFade(false);
      object.setVisiblyClipped(false);
    }
  } else {
    const frustumBelow = inView === 1 ? null : frustum;
    const clipsBelow = inClips === 1 ? null : clips;
    if (node.left) {
      cullTree(node.left, frustumBelow, clipsBelow);
      cullTree(node.right!, frustumBelow, clipsBelow);
    } else {
      for (const object of node.objects) cullObject(object, frustumBelow, clipsBelow);
    }
  }
}

export function cullScene(tree: ObjectTree): void {
  const frustum = camera.getFrustum();
  const clips = clip.getActiveClips();
  const planeCount = frustum.length + clips.length;
  let hasChanged = tree !== passedTree || planeCount !== passedPlaneCount;
  for (let i = 0; i < frustum.length; i++) hasChanged = notePlane(frustum[i], i) || hasChanged;
  for (let i = 0; i < clips.length; i++) {
    hasChanged = notePlane(clips[i], frustum.length + i) || hasChanged;
  }
  if (!hasChanged) return;
  passedTree = tree;
  passedPlaneCount = planeCount;
  cullTree(tree, frustum, clips);
  if (passedTree || !renderer.canIRender()) return;
  // Some objects are new. Now that they are cut open, they would be hollow for a frame.
  renderer.getScene().compile();
  passedTree = tree;
  cullTree(tree, frustum, clips);
}

/** Returns whether the plane differs from the one that was there. */
function notePlane({ n, d, fade, fadeDistance = 0 }: Plane, index: number): boolean {
  const start = PLANE_SIZE * index;
  const softness = fade ? fadeDistance : -1;
  let differs = false;
  for (let i = 0; i < PLANE_SIZE; i++) {
    const value = i < 3 ? n[i] : i === 3 ? d : softness;
    differs ||= passedPlanes[start + i] !== value;
    passedPlanes[start + i] = value;
  }
  return differs;
}

function cullObject(object: SceneObject, frustum: Plane[] | null, clips: Plane[] | null): void {
  readBox(object);
  const inView = frustum ? intersections.planesAabb(frustum, min, max, frustumResults) : 1;
  const isCuttable = clips && object.clippable;
  const inClips = isCuttable ? intersections.planesAabb(clips, min, max, clipResults) : 1;
  object.frustumCull(inView === -1);
  object.clipCull(inClips === -1);
  if (inView === -1 || inClips === -1) return;

  let fades = false;
  if (inClips === 0) {
    const planes = clip.getActiveClips();
    for (let i = 0; i < planes.length; i++) fades ||= planes[i].fade && clipResults[i] === 0;
  }
  const isAtEye = inView === 0 && frustumResults[camera.FRUSTUM_NEAR] === 0;
  const isClipped = isAtEye || inClips === 0;
  object.clipFade(fades);
  object.setVisiblyClipped(isClipped);
  // Before it has been compiled, the object doesn't take it: the next pass tries again.
  if (object.visiblyClipped !== isClipped) passedTree = null;
}

function readBox({ boundary }: SceneObject): void {
  vec3.set(min, boundary.xmin, boundary.ymin, boundary.zmin);
  vec3.set(max, boundary.xmax, boundary.ymax, boundary.zmax);
}
