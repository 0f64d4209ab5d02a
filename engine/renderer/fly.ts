import { vec3 } from 'gl-matrix';
import { answerAll } from '../core/answer';
import { log } from '../core/log';
import { math } from '../core/math';
import { properties } from '../core/properties';
import { scene } from '../scene/scene';
import type { Boundary, Point } from '../types';
import { camera } from './camera';
import { CurvePath } from './curve-path';
import {
  Animation,
  CurvePathAnimation,
  findUp,
  getFitDistance,
  getViewDirection,
  type FlightConfig,
  type FlightOptions,
  type PoseTarget,
} from './flight';

/** Where to go: an object, a box or a pose, whichever comes first; or else the front of the body. */
export interface FlyToRequest extends Omit<FlightConfig, 'target' | 'constrainUp' | 'scaleArc'> {
  objectId?: string;
  boundary?: Boundary;
  eye?: Point;
  look?: Point;
  up?: Point;
  /** Field of view for a jump to a box. */
  stopFOV?: number;
}

interface CurvePoint {
  eye?: Point;
  position?: Point;
  look?: Point;
  target?: Point;
  up?: Point;
}

interface CurveRequest extends FlightOptions {
  points: CurvePoint[];
}

type Done = () => void;
type OnError = (message: string) => void;

const DEFAULT_POSE = {
  eye: { x: 0, y: 6, z: -70 },
  look: { x: 0, y: 0, z: 0 },
  up: { x: 0, y: 1, z: 0 },
};
const UP: Point = { x: 0, y: 1, z: 0 };
const JUMP_FOV = 55;

let running: Animation | CurvePathAnimation | null = null;
let pending: Done[] = [];

/** Moves the camera smoothly. While it flies, nobody else can. */
export const fly = {
  flyTimeScale: 1,
  velocity: 1,
  curveVelocity: 1,
  cylindricalArcScale: 1,
  cylindricalView: false,
  cylindricalOnly: false,
  cylindricalRotationLerpMin: Math.PI / 6,
  cylindricalRotationLerpMax: Math.PI / 2,
  cylindricalRadiusLerpMin: 0.2,
  cylindricalRadiusLerpMax: 1,

  load(): void {
    properties.subscribe({
      propId: 'camera.flyCurvePath',
      value: { velocity: 1 },
      callback: ({ velocity }: { velocity?: number }) => (fly.curveVelocity = velocity || 1),
    });
  },

  flyTo(request: FlyToRequest, done: Done = () => {}, onError = failWith(done)): void {
    const target = findTarget(request, onError);
    if (target === undefined) return;
    if (target === null) return done();
    // Pages hand in their requests as they are, and these are not theirs to choose.
    const config = { ...request, target, constrainUp: false, scaleArc: undefined };
    start(() => new Animation(config, finish), done);
  },

  jumpTo(request: FlyToRequest, done: Done = () => {}, onError = failWith(done)): void {
    const target = findTarget(request, onError);
    if (target === undefined) return;
    if (target) {
      if (running) finish();
      const isObject = !!request.objectId;
      const { backOff, stopFOV } = isObject ? {} : request;
      if ('boundary' in target) jumpToBox(target.boundary, backOff, stopFOV);
      else jumpToPose(target);
      // Whoever heard of the flight's end may have begun another one, which would undo the jump.
      if (running) finish();
    }
    done();
  },

  flyAlongCurvePath(
    request: CurveRequest | undefined,
    done: Done = () => {},
    onError = failWith(done, 'Orvex.renderer.camera.fly.flyAlongCurvePath'),
  ): void {
    if (!request) return onError('params must be defined');
    const { points, velocity = 1 } = request;
    if (!Array.isArray(points)) return onError('points must be a list');
    const isComplete = (point: CurvePoint | null) =>
      (point?.eye ?? point?.position) && (point?.look ?? point?.target);
    if (!points.every(isComplete)) return onError('each point needs an eye and a look');
    const eyes = points.map(({ eye, position }) => toPoint((eye ?? position)!));
    const looks = points.map(({ look, target }) => toPoint((look ?? target)!));
    const ups = points.map(({ up }, i) => findUpAt(eyes[i], looks[i], toPoint(up ?? UP)));
    // Not those of the flight that may be under way.
    const [eyePath, lookPath] = [new CurvePath(), new CurvePath()];
    eyePath.init(eyes);
    lookPath.init(looks);
    if (points.length < 2) return done();
    const options = { ...request, velocity };
    start(() => new CurvePathAnimation(eyePath, lookPath, ups, options, finish), done);
  },

  /** Called by the timeline in each of its frames. */
  onFrame(): void {
    running?.update(performance.now());
  },

  /** Has a flight to one of these poses end at another one, and no other flight. */
  redirect(from: (PoseTarget | undefined)[], to: PoseTarget): void {
    if (!(running instanceof Animation)) return;
    const flight = running;
    if (from.some((pose) => flight.leadsTo(pose?.eye))) flight.moveEnd(to);
  },

  /** Shows the end of a flight, until its next frame. */
  lookAhead(): void {
    running?.arrive();
  },

  /** Ends a flight where it is. */
  cancelAnimation(): void {
    if (running) finish();
  },

  cancel(): void {
    finish();
  },
};

/** A flight that takes over from another also takes over those who wait for its end. */
function start(create: () => Animation | CurvePathAnimation, done: Done): void {
  camera.lock = true;
  pending.push(done);
  running = create();
  running.update(performance.now());
}

/** Whoever hears of the end may begin the next flight: that one keeps the camera. */
function finish(): void {
  const waiting = pending.reverse();
  running = null;
  pending = [];
  camera.lock = false;
  answerAll(waiting, undefined);
}

/** Pages may hand on what people have typed. */
function toPoint({ x = 0, y = 0, z = 0 }: Partial<Point>): Point {
  return { x: Number(x), y: Number(y), z: Number(z) };
}

function failWith(done: Done, tag = 'Orvex.renderer.camera.fly'): OnError {
  return (message) => {
    log.error(tag, message);
    done();
  };
}

/** Null when the box to fly to isn't there yet or is only a point, nothing when there is an error. */
function findTarget(
  { objectId, boundary, eye, look, up }: FlyToRequest,
  onError: OnError,
): { boundary: Boundary } | Partial<typeof DEFAULT_POSE> | null | undefined {
  if (objectId) {
    const object = scene.objects[objectId];
    if (!object) {
      onError(`No scene object found for the given ID: '${objectId}'`);
      return undefined;
    }
    boundary = object.getBoundary();
  }
  if (boundary) {
    const size = math.getBoundaryDiag(boundary);
    return size > 0 && Number.isFinite(size) ? { boundary } : null;
  }
  if (!eye && !look) return DEFAULT_POSE;
  return { eye: eye && toPoint(eye), look: look && toPoint(look), up: up && toPoint(up) };
}

function jumpToPose({ eye, look, up }: Partial<typeof DEFAULT_POSE>): void {
  const usableUp = findUpAt(eye ?? camera.eye, look ?? camera.look, up ?? camera.up);
  camera.setLookAt({ eye, look, up: usableUp });
}

function findUpAt(eye: Point, look: Point, wanted: Point): Point {
  const direction = getViewDirection(math.vec3ObjToArray(eye), math.vec3ObjToArray(look));
  return findUp(direction, wanted);
}

function jumpToBox(boundary: Boundary, backOff?: number, fov = JUMP_FOV): void {
  const direction = getViewDirection(
    math.vec3ObjToArray(camera.eye),
    math.vec3ObjToArray(camera.look),
  );
  const center = math.getBoundaryCenter(boundary);
  const distance = getFitDistance(boundary, backOff, fov / 2);
  const eye = vec3.scaleAndAdd(vec3.create(), center, direction, distance);
  camera.setLookAt({
    eye: math.vec3ArrayToObj(eye),
    look: math.vec3ArrayToObj(center),
    up: findUp(direction, UP),
  });
}
