import { quat, vec3 } from 'gl-matrix';
import { addBoundary, clearBoundary, createBoundary } from '../core/boundary';
import { events } from '../core/events';
import { log } from '../core/log';
import { math } from '../core/math';
import { properties } from '../core/properties';
import { init } from '../init';
import { particles } from '../particles/particles';
import { scene } from '../scene/scene';
import type { CameraRecord, Plane, Point } from '../types';
import { canvas } from './canvas';
import { groundShadow } from './effects/ground-shadow';
import { getViewDirection } from './flight';
import { createPlanes, fillFrustum } from './frustum';
import { getPointScale } from './point-scale';
import { postprocess } from './postprocess';
import { renderer, type PerspectiveProjection } from './renderer';

/** A new pose. Points that are left out stay as they are. */
export interface LookAt extends Partial<CameraRecord> {
  /** Leaves the rotation centre where it is; otherwise it moves to a new look point. */
  preserveCenter?: boolean;
}

const ZOOM_SPEED = 24;
const SMALLEST_MIN_ZOOM = 0.01;
const SMALLEST_NEAR = 0.1;
/** Puts the near plane a little before the scene: rounding could cut a flat face that looks at the camera. */
const NEAR_MARGIN = 0.999;

const START: CameraRecord = {
  eye: { x: 0, y: 0, z: -80 },
  look: { x: 0, y: 0, z: 0 },
  up: { x: 0, y: 1, z: 0 },
};

// Filled anew at each use, so that a moving camera leaves no garbage behind. What turns the pose is in double precision:
// a model that turns for days would drift away.
const pose: Record<'eye' | 'look' | 'up', vec3> = {
  eye: [0, 0, 0],
  look: [0, 0, 0],
  up: [0, 0, 0],
};
const axis = vec3.create();
const offset = vec3.create();
const rotation: quat = [0, 0, 0, 1];
const forward = vec3.create();
const drawnBox = createBoundary();
const boxMin = vec3.create();
const boxMax = vec3.create();
const cameraEvent = { ...START, dist: 0 };
const projection: PerspectiveProjection = {
  type: 'perspective',
  fov: 0,
  aspect: 0,
  near: 0,
  far: 0,
  pointScale: 0,
  pan: { x: 0, y: 0, z: 0 },
};

/**
 * The engine's one camera. It orbits a rotation centre, and what changed reaches the scene once a frame.
 * Its points are replaced, never changed in place: listeners may keep them.
 */
export const camera = {
  eye: START.eye,
  look: START.look,
  up: START.up,
  _startcamera: START,
  rotationCenter: vec3.create(),
  lookDistance: 80,
  _screenPan: { x: 0, y: 0, z: 0 },

  /** Held by flights. Stops whatever moves the camera step by step, but not `setLookAt`. */
  lock: false,

  aspect: 1,
  /** Vertical field of view in degrees. */
  fovy: 55,
  near: 0.1,
  far: 5000,
  autoSetNearFar: true,
  /** Set by whatever changes the extent of the scene. */
  nearFarDirty: false,
  /** Limits of the distance from eye to look point. */
  minZoom: 0.01,
  maxZoom: 150,

  changed: true,
  projectionChanged: true,
  rested: false,

  FRUSTUM_TOP: 0,
  FRUSTUM_BOTTOM: 1,
  FRUSTUM_LEFT: 2,
  FRUSTUM_RIGHT: 3,
  FRUSTUM_NEAR: 4,
  FRUSTUM_FAR: 5,
  frustum: createPlanes(),
  frustumStale: true,

  load(): void {
    properties.subscribe({ propId: 'camera.optics.fov', value: 55, callback: setFieldOfView });
    properties.subscribe({
      propId: 'camera.zoomLimits',
      value: { min: 0.01, max: 150 },
      callback: setZoomLimits,
    });
  },

  /** A point that is none would blank the picture, whatever moves the camera later: the pose is refused. */
  setLookAt({ eye, look, up, preserveCenter }: LookAt): void {
    const isPose = isPoint(eye) && isPoint(look) && isPoint(up);
    if (!isPose) return refuse('pose', { eye, look, up });
    camera.eye = eye ?? camera.eye;
    camera.look = look ?? camera.look;
    camera.up = up ?? camera.up;
    readPose();
    camera.lookDistance = vec3.distance(pose.eye, pose.look);
    if (look && !preserveCenter) vec3.copy(camera.rotationCenter, pose.look);
    camera.changed = true;
  },

  getLookAt(): CameraRecord {
    return { eye: camera.eye, look: camera.look, up: camera.up };
  },

  getLookDir(out: vec3): vec3 {
    readPose();
    return vec3.normalize(out, vec3.subtract(out, pose.look, pose.eye));
  },

  setRotationCenter(x: number, y: number, z: number): void {
    if (!isPoint({ x, y, z })) return refuse('rotation centre', { x, y, z });
    vec3.set(camera.rotationCenter, x, y, z);
  },

  /** Shifts the picture on the canvas; 1 is half the canvas. */
  setScreenPan({ x = 0, y = 0, z = 0 }: Partial<Point>): void {
    if (!isPoint({ x, y, z })) return refuse('screen pan', { x, y, z });
    camera._screenPan = { x, y, z };
    camera.projectionChanged = true;
  },

  getScreenPan(): Point {
    return camera._screenPan;
  },

  setAspect(aspect: number): void {
    camera.aspect = aspect;
    camera.projectionChanged = true;
  },

  /** A canvas that the page hides has no shape: the camera keeps the last one. */
  updateCanvas(): void {
    if (canvas.width && canvas.height) camera.setAspect(canvas.width / canvas.height);
  },

  /** Orbits about the vertical. An upside-down camera turns the other way, so that the picture follows the hand. */
  rotateY(degrees: number): void {
    if (camera.lock) return;
    readPose();
    orbit(math.Y_AXIS, pose.up[1] < 0 ? -degrees : degrees);
  },

  /** Orbits about the horizontal of the screen. */
  rotateX(degrees: number): void {
    if (camera.lock) return;
    camera.getLookDir(forward);
    readPose();
    vec3.cross(axis, pose.up, forward);
    orbit(vec3.normalize(axis, axis), degrees);
  },

  /** Moves eye and look point: x to the left of the screen, y along up, z away from the origin of the world. */
  pan({ x = 0, y = 0, z = 0 }: Partial<Point>): void {
    if (camera.lock) return;
    readPose();
    vec3.subtract(axis, pose.eye, pose.look);
    vec3.normalize(axis, vec3.cross(axis, axis, pose.up));
    vec3.scale(offset, axis, x);
    vec3.scaleAndAdd(offset, offset, vec3.normalize(axis, pose.up), y);
    vec3.scaleAndAdd(offset, offset, vec3.normalize(axis, pose.eye), z);
    vec3.add(pose.eye, pose.eye, offset);
    vec3.add(pose.look, pose.look, offset);
    camera.setLookAt({
      eye: math.vec3ArrayToObj(pose.eye),
      look: math.vec3ArrayToObj(pose.look),
      preserveCenter: true,
    });
  },

  /** Moves the eye away from the look point, or nearer with a negative step: slower the nearer it is. */
  zoom(step: number): void {
    const { lookDistance, minZoom, maxZoom } = camera;
    if (minZoom && maxZoom) {
      const distance = Math.abs(lookDistance + (ZOOM_SPEED * step * lookDistance) / maxZoom);
      setLookDistance(math.clamp(distance, minZoom, maxZoom));
    } else {
      setLookDistance(Math.abs(lookDistance + step));
    }
  },

  /** From 0, the farthest distance allowed, to 1, the closest. */
  setZoom(zoom: number): void {
    setLookDistance(camera.minZoom + (1 - zoom) * (camera.maxZoom - camera.minZoom));
  },

  getZoom(): number {
    return 1 - (camera.lookDistance - camera.minZoom) / (camera.maxZoom - camera.minZoom);
  },

  setZoomPercent(percent: number): void {
    camera.setZoom(percent / 100);
  },

  getZoomPercent(): number {
    return camera.getZoom() * 100;
  },

  viewRight(): void {
    viewFrom((height, depth) => ({ x: -depth, y: height, z: 0 }));
  },
  viewLeft(): void {
    viewFrom((height, depth) => ({ x: depth, y: height, z: 0 }));
  },
  viewPosterior(): void {
    viewFrom((height, depth) => ({ x: 0, y: height, z: -depth }));
  },
  viewAnterior(): void {
    viewFrom((height, depth) => ({ x: 0, y: height, z: depth }));
  },
  viewSuperior(): void {
    viewFrom((height, depth) => ({ x: 0, y: height - depth, z: 0 }), { x: 0, y: 0, z: 1 });
  },
  viewInferior(): void {
    viewFrom((height, depth) => ({ x: 0, y: height + depth, z: 0 }), { x: 0, y: 0, z: -1 });
  },

  /** Brings back the first rotation centre. The pose stays. */
  reset(): void {
    math.vec3ObjToArray(camera._startcamera.look, camera.rotationCenter);
    camera.changed = true;
  },

  /** The six planes around what the canvas shows, as of the last frame: always the same list. */
  getFrustum(): Plane[] {
    if (camera.frustumStale) {
      fillFrustum(camera.frustum, camera, -1, 1, -1, 1);
      camera.frustumStale = false;
    }
    return camera.frustum;
  },

  /** The planes around what a rectangle of the canvas shows, in a new list. Sizes are in pixels, y from the top. */
  getSubRegionFrustum(x: number, y: number, width: number, height: number): Plane[] {
    const left = (2 * x) / canvas.width - 1;
    const top = 1 - (2 * y) / canvas.height;
    const right = left + (2 * width) / canvas.width;
    const bottom = top - (2 * height) / canvas.height;
    return fillFrustum(createPlanes(), camera, left, right, bottom, top);
  },

  onFrame(): void {
    if (camera.changed) {
      camera.changed = false;
      camera.rested = false;
      camera.frustumStale = true;
      camera.nearFarDirty = true;
      readPose();
      renderer.getScene().setCamera(pose);
      announce('camera.updated');
    } else if (!camera.rested) {
      camera.rested = true;
      announce('camera.rested');
    }

    if (camera.autoSetNearFar && camera.nearFarDirty) fitNearAndFar();

    if (camera.projectionChanged) {
      camera.projectionChanged = false;
      camera.frustumStale = true;
      projection.fov = camera.fovy;
      projection.aspect = camera.aspect;
      projection.near = camera.near;
      projection.far = camera.far;
      projection.pointScale = getPointScale(camera.fovy);
      projection.pan = camera._screenPan;
      renderer.getScene().setProjection(projection);
      postprocess.updateProjection();
    }
  },
};

/** Missing coordinates count as 0. */
function isPoint(point: Partial<Point> | undefined): boolean {
  if (!point) return true;
  const { x, y, z } = point;
  // As the GPU would have them.
  return Number.isFinite(Math.fround((x ?? 0) + (y ?? 0) + (z ?? 0)));
}

function refuse(what: string, value: object): void {
  log.warn('Orvex.renderer.camera', `Not a ${what}: ${JSON.stringify(value)}`);
}

function setFieldOfView(degrees: number): void {
  camera.fovy = degrees;
  camera.projectionChanged = true;
}

function setZoomLimits({ min, max }: { min: number; max: number }): void {
  if (min < SMALLEST_MIN_ZOOM) {
    log.error(
      'Orvex.renderer.camera',
      "Property 'camera.zoomLimits.min' too small - should be >= 0.01",
    );
  } else if (!(min < max)) {
    log.error(
      'Orvex.renderer.camera',
      "Property 'camera.zoomLimits.min' should be less than camera.zoomLimits.max",
    );
  } else {
    camera.minZoom = min;
    camera.maxZoom = max;
    camera.changed = true;
  }
}

/** Copies the camera's points into `pose`. */
function readPose(): void {
  math.vec3ObjToArray(camera.eye, pose.eye);
  math.vec3ObjToArray(camera.look, pose.look);
  math.vec3ObjToArray(camera.up, pose.up);
}

function announce(type: 'camera.updated' | 'camera.rested'): void {
  cameraEvent.eye = camera.eye;
  cameraEvent.look = camera.look;
  cameraEvent.up = camera.up;
  cameraEvent.dist = camera.lookDistance;
  events.fire(type, cameraEvent);
}

/** Turns the pose about a unit axis through the rotation centre. */
function orbit(unitAxis: vec3, degrees: number): void {
  quat.setAxisAngle(rotation, unitAxis, degrees * math.TO_RADIANS);
  turnAboutCenter(pose.eye);
  turnAboutCenter(pose.look);
  vec3.transformQuat(pose.up, pose.up, rotation);
  camera.setLookAt({
    eye: math.vec3ArrayToObj(pose.eye),
    look: math.vec3ArrayToObj(pose.look),
    up: math.vec3ArrayToObj(pose.up),
    preserveCenter: true,
  });
}

function turnAboutCenter(point: vec3): void {
  vec3.subtract(point, point, camera.rotationCenter);
  vec3.transformQuat(point, point, rotation);
  vec3.add(point, point, camera.rotationCenter);
}

/** Moves the eye along its line to the look point. */
function setLookDistance(distance: number): void {
  if (camera.lock) return;
  readPose();
  vec3.scaleAndAdd(pose.eye, pose.look, getViewDirection(pose.eye, pose.look), distance);
  camera.setLookAt({ eye: math.vec3ArrayToObj(pose.eye) });
}

/** Looks at the model from one of its sides, placed by the height (y) and depth (z) of the reset state's eye. */
function viewFrom(placeEye: (height: number, depth: number) => Point, up: Point = START.up): void {
  const resetEye = init.bookmark?.camera.eye;
  if (camera.lock || !resetEye) return;
  const { y: height = 0, z: depth = 0 } = resetEye;
  camera.setLookAt({ eye: placeEye(height, depth), look: { x: 0, y: height, z: 0 }, up });
}

/** Fits near and far to all that is drawn. While there is nothing to see, they stay. */
function fitNearAndFar(): void {
  clearBoundary(drawnBox);
  addBoundary(drawnBox, scene.getBoundary());
  addBoundary(drawnBox, particles.getBoundary());
  addBoundary(drawnBox, groundShadow.getBoundary());
  vec3.set(boxMin, drawnBox.xmin, drawnBox.ymin, drawnBox.zmin);
  vec3.set(boxMax, drawnBox.xmax, drawnBox.ymax, drawnBox.zmax);

  // The camera looks along -z of its own space: z of the box's nearest corner, one world axis after the other.
  const view = renderer.getScene().getViewMatrix();
  let nearestZ = view[14];
  for (let i = 0; i < 3; i++) {
    const zPerUnit = view[4 * i + 2];
    nearestZ += Math.max(zPerUnit * boxMin[i], zPerUnit * boxMax[i]);
  }
  if (!Number.isFinite(nearestZ)) return;

  camera.near = Math.max(-nearestZ * NEAR_MARGIN, SMALLEST_NEAR);
  // All that is drawn may be a single point.
  const depth = Math.max(vec3.distance(boxMin, boxMax), SMALLEST_NEAR);
  camera.far = Math.max(-nearestZ, SMALLEST_NEAR) + depth;
  camera.nearFarDirty = false;
  camera.projectionChanged = true;
}
