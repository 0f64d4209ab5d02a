import { inject, Injectable } from '@angular/core';
import { vec3 } from 'gl-matrix';
import { Observable } from 'rxjs';
import { Boundary, CameraRecord, PickResult, Point } from '../engine-types';
import { NumberService } from '../numbers/number.service';
import { findShownBoundary } from '../shown-boundary';
import { projectBox } from './canvas-projection';
import { measureCover } from './measure-cover';
import { GestureMotionScale } from './motion-constants';
import { DISTANCE_TOLERANCE, getPoseAhead, readAhead, replacePoseAhead } from './pose-ahead';
import { Vec3Converter } from './vec3-converter';
import { getSlope } from './view-angle';

/** Below this, a velocity counts as rest. */
const EPSILON = 0.001;
const ZOOM_SPEED = 0.03;
/** The engine's flights end as far from a box as this many of its diagonals. They take 27.5 as radians, too. */
const FLIGHT_DISTANCE = Math.abs(2.5 / 1.8 / Math.tan(27.5));
/** How far one sees up at a distance of 1, where that distance shows a box in its usual size: with an angle of 55 degrees. */
const COMPOSED_SLOPE = getSlope(55);
/** What hides a structure is seen as large as if its depth were so many times itself: people know where they are. */
const COVER_IN_VIEW = 3;
/** What shows less of its box, or takes less of the view, is easily missed. */
const NOTICED_SHARE = 0.25;
/** The undo bar lies over so much of the view's upper edge, in px. For a very low view, flights leave a part of that. */
const UNDO_BAR = 64;
const MOST_FOR_BAR = 0.25;

/** Moves the engine's camera, at once or frame by frame. */
@Injectable({ providedIn: 'root' })
export class CameraService {
  private readonly numberService = inject(NumberService);
  private readonly rotation = { vx: 0, vy: 0 };
  private readonly pan = { x: 0, y: 0, z: 0 };
  private zoom = 0;
  /** For so many frames the zoom fades. One that stays has none. */
  private fadingFrames = 0;
  /** How long the last frame was, counted in those of a display that draws 60 a second. */
  private frames = 1;
  /** The last structure that a view was found for. */
  private framed?: { boundary: Boundary; cover: number; view: CameraRecord };
  /** The engine's own step, once it has been replaced. */
  private initCamera?: typeof Orvex.timeline.BranchTimeline.prototype.initCamera;

  // The engine's camera. Records are its own, and live.

  getEye(): Point {
    return Orvex.renderer.camera.eye;
  }
  setEye(eye: Point): void {
    Orvex.renderer.camera.setLookAt({ eye });
  }
  getCamera(): CameraRecord {
    return Orvex.renderer.camera.getLookAt();
  }
  setCamera(camera: Parameters<typeof Orvex.renderer.camera.setLookAt>[0]): void {
    Orvex.renderer.camera.setLookAt(camera);
  }
  getLookDirection(): vec3 {
    const { eye, look } = this.getCamera();
    return getDirectionBetween(Vec3Converter.toArray(eye), Vec3Converter.toArray(look));
  }
  /** From the hit to the eye. */
  getDirection({ worldPos }: PickResult): vec3 {
    return getDirectionBetween(worldPos!, Vec3Converter.toArray(this.getEye()));
  }
  getCameraZoom(): number {
    return Orvex.renderer.camera.getZoom();
  }
  captureCamera(): { lookAt: CameraRecord; zoom: number } {
    return { lookAt: this.getCamera(), zoom: this.getCameraZoom() };
  }
  /** Flights make some people sick. */
  canFly(): boolean {
    return !matchMedia('(prefers-reduced-motion: reduce)').matches;
  }
  /** Back to the chapter's view. Emits once the flight has ended. */
  resetCamera(): Observable<void> {
    return new Observable((subscriber) => {
      Orvex.init.resetCamera(
        () => {
          subscriber.next();
          subscriber.complete();
        },
        this.canFly() ? 'flyTo' : 'jumpTo',
      );
    });
  }

  /** By degrees about the rotation centre. */
  rotateCameraStatic(x: number, y: number): void {
    Orvex.renderer.camera.rotateX(x);
    Orvex.renderer.camera.rotateY(y);
  }
  panCameraStatic(x: number, y: number, z: number): void {
    Orvex.renderer.camera.pan({ x, y, z });
  }
  setOrvexZoom(amount: number): void {
    Orvex.renderer.camera.zoom(amount);
  }
  setOrvexZoomFactor(factor: number): void {
    Orvex.renderer.camera.setZoom(factor);
  }
  getCameraRotationCenter(): Point {
    return Vec3Converter.fromArray(Orvex.renderer.camera.rotationCenter);
  }
  setCameraRotationCenter({ x, y, z }: Point): void {
    Orvex.renderer.camera.setRotationCenter(x, y, z);
  }

  // Velocities, which act in the next frame

  /** A horizontal drag turns about the vertical axis, the other way. */
  setCameraRotation(x: number, y: number): void {
    Object.assign(this.rotation, { vx: y, vy: -x });
  }
  setCameraPan(x: number, y: number): void {
    Object.assign(this.pan, { x, y });
  }
  setCameraZoom(velocity: number): void {
    this.zoom = ZOOM_SPEED * velocity;
    this.fadingFrames = 0;
  }
  /** Zooms on for a while, as far on a slow display as on a fast one. */
  setCameraZoomWithVelocity(v: number): void {
    this.setCameraZoom(v);
    const { Friction } = GestureMotionScale;
    this.fadingFrames = Math.max(Math.ceil(-Math.log(Math.abs(v)) / Math.log(Friction)), 1);
    requestAnimationFrame(() => {
      const next = v * Friction ** this.frames;
      if (Math.abs(next) > 1) this.setCameraZoomWithVelocity(next);
    });
  }

  tickCameraRotation(): { vx: number; vy: number } {
    return this.stopSlow(this.rotation);
  }
  tickCameraPan(): Point {
    return this.stopSlow(this.pan);
  }
  /** The velocity for a frame that is so long. */
  tickCameraZoom(frames = 1): number {
    this.frames = frames;
    this.zoom = this.checkEpsilon(this.zoom);
    if (!this.fadingFrames) return this.zoom;
    const { Friction } = GestureMotionScale;
    const way = (1 - Friction ** Math.min(frames, this.fadingFrames)) / (1 - Friction);
    return (this.zoom * way) / frames;
  }

  checkEpsilon(velocity: number): number {
    return Math.abs(velocity) < EPSILON ? 0 : velocity;
  }

  private stopSlow<T extends Record<string, number>>(velocity: T): T {
    for (const axis in velocity)
      velocity[axis] = this.checkEpsilon(velocity[axis]) as T[typeof axis];
    return velocity;
  }

  // Camera records

  areCamerasEqual(a: CameraRecord, b: CameraRecord): boolean {
    return (['eye', 'look', 'up'] as const).every((part) => this.compareXYZ(a[part], b[part]));
  }
  compareXYZ(a: Point, b: Point): boolean {
    return a.x === b.x && a.y === b.y && a.z === b.z;
  }
  roundCamera({ eye, look, up }: CameraRecord, digits: number): CameraRecord {
    const round = (point: Point) => this.numberService.roundModel(point, digits);
    return { eye: round(eye), look: round(look), up: round(up) };
  }

  /** Where a flight to the box ends. */
  cameraAfterFlyTo(boundary: Boundary): CameraRecord {
    return this.frame(boundary);
  }

  /**
   * From where one sees a structure, or at least what covers it, and the others with it. Null for one that isn't there yet.
   */
  findView(objectId: string, others: string[] = []): CameraRecord | null {
    const { math, scene } = Orvex;
    const shownLeaves = [objectId, ...others].flatMap((id) => scene.getEnabledLeaves(id));
    const boundary = findShownBoundary(objectId, shownLeaves);
    const size = boundary ? math.getBoundaryDiag(boundary) : 0;
    if (!boundary || !size || !Number.isFinite(size)) return null;
    const center = math.getBoundaryCenter(boundary);
    const cover = measureCover(objectId, center, this.getBackwards());
    return this.frame(boundary, COVER_IN_VIEW * cover);
  }

  /** Whether one sees enough of a structure to notice it, once a flight is over. */
  isInView(objectId: string): boolean {
    const boundary = findShownBoundary(objectId);
    if (!boundary) return false;
    const { left, right, top, bottom } = readAhead(() => projectBox(boundary));
    const { width, height } = Orvex.renderer.canvas;
    return getShareIn(width, left, right) * getShareIn(height, top, bottom) > NOTICED_SHARE;
  }

  /** Whoever has flown to a structure still sees it whole, and no smaller than need be, on a canvas of another shape. */
  reframe(): void {
    if (!this.framed) return;
    const { boundary, cover, view } = this.framed;
    const pose = getPoseAhead();
    const distance = getDistance(pose);
    const isLittle = (length: number) => Math.abs(length) < DISTANCE_TOLERANCE * distance;
    const isAsFar = (other: CameraRecord) => isLittle(getDistance(other) - distance);
    if (!isAsFar(view) || !isLittle(getDistance({ eye: pose.look, look: view.look }))) return;
    const target = { ...this.frame(boundary, cover), up: pose.up };
    if (!isAsFar(target)) replacePoseAhead(pose, target);
  }

  /** From the side where the camera is, as much of the model as in another view. Null from farther away. */
  findViewFromAsFar(view: CameraRecord): CameraRecord | null {
    const [now, wanted] = [getPoseAhead(), view].map(getDistance);
    if (now >= wanted) return null;
    const look = Vec3Converter.toArray(view.look);
    const eye = vec3.scaleAndAdd(vec3.create(), look, this.getBackwards(), wanted);
    return { ...view, eye: Vec3Converter.fromArray(eye) };
  }

  /**
   * Looks at the box the same way as now, or as a flight will once it is over, from as far as it needs, or else what covers
   * it.
   */
  private frame(boundary: Boundary, cover = 0): CameraRecord {
    const center = Orvex.math.getBoundaryCenter(boundary);
    const backwards = this.getBackwards();
    const size = Math.max(measureSize(boundary), cover);
    const distance = Math.max(FLIGHT_DISTANCE * size, fitInView(boundary, backwards));
    const eye = vec3.scaleAndAdd(vec3.create(), center, backwards, distance);
    const view = {
      eye: Vec3Converter.fromArray(eye),
      look: Vec3Converter.fromArray(center),
      up: { x: 0, y: 1, z: 0 },
    };
    this.framed = { boundary, cover, view };
    return view;
  }

  private getBackwards(): vec3 {
    const { eye, look } = getPoseAhead();
    return getDirectionBetween(Vec3Converter.toArray(look), Vec3Converter.toArray(eye));
  }

  /** Whether chapters place the camera when they start. */
  setChapterCameraEnabled(isEnabled: boolean): void {
    const { prototype } = Orvex.timeline.BranchTimeline;
    this.initCamera ??= prototype.initCamera;
    prototype.initCamera = isEnabled ? this.initCamera : () => {};
  }
}

/** An upright canvas shows more above and below than others: what stands high there needs less distance. */
function measureSize(boundary: Boundary): number {
  const { xmin, xmax, zmin, zmax } = boundary;
  const { aspect, fovy } = Orvex.renderer.camera;
  const share = Math.max(aspect, COMPOSED_SLOPE / getSlope(fovy));
  const girth = Math.hypot(xmax - xmin, zmax - zmin);
  return Math.max(Math.min(share, 1) * Orvex.math.getBoundaryDiag(boundary), girth);
}

/** How far from the box's centre the sides of an upright phone cut nothing off, and the undo bar covers nothing. */
function fitInView(boundary: Boundary, direction: vec3): number {
  const { xmin, xmax, ymin, ymax, zmin, zmax } = boundary;
  const { camera, canvas } = Orvex.renderer;
  const [x, , z] = Array.from(direction, Math.abs);
  const level = Math.hypot(x, z);
  const width = (z * (xmax - xmin) + x * (zmax - zmin)) / (level || 1);
  const height = level * (ymax - ymin);
  const depth = x * (xmax - xmin) + z * (zmax - zmin);
  const freeHeight = 1 - 2 * Math.min(UNDO_BAR / canvas.height, MOST_FOR_BAR);
  const size = Math.max(width / camera.aspect, height / freeHeight);
  return (size / getSlope(camera.fovy) + depth) / 2;
}

/** How much of a stretch lies between 0 and the size, or how much of that it takes. */
function getShareIn(size: number, start: number, end: number): number {
  return Math.max(Math.min(end, size) - Math.max(start, 0), 0) / Math.min(end - start, size);
}

function getDistance({ eye, look }: Pick<CameraRecord, 'eye' | 'look'>): number {
  return vec3.dist(Vec3Converter.toArray(eye), Vec3Converter.toArray(look));
}

function getDirectionBetween(from: ArrayLike<number>, to: ArrayLike<number>): vec3 {
  const direction = vec3.subtract(vec3.create(), to as vec3, from as vec3);
  return vec3.normalize(direction, direction);
}
