import { vec3 } from 'gl-matrix';
import { log } from '../core/log';
import { math } from '../core/math';
import type { Boundary, Point } from '../types';
import { camera } from './camera';
import type { CurvePath } from './curve-path';
import { fly } from './fly';

export interface FlightOptions {
  animationDuration?: number;
  velocity?: number;
  easeIn?: boolean;
  easeOut?: boolean;
  constrainUp?: boolean;
}

export interface PoseTarget {
  eye?: Point;
  look?: Point;
  up?: Point;
}

interface BoxTarget {
  boundary: Boundary;
  /** Distance as a multiple of what fits. */
  dist?: number;
  offset?: vec3;
  up?: Point;
}

export interface FlightConfig extends FlightOptions {
  target?: BoxTarget | PoseTarget;
  /** From 0, straight, to 1, around the vertical axis. */
  arc?: number;
  scaleArc?: number;
  backOff?: number;
  cylindricalView?: boolean;
}

const FIT_DISTANCE = 2.5;
/** Half of the field of view that a box is fitted to. Taken as radians, which all flights are tuned to. */
const HALF_FOV = 27.5;
const UP: Point = { x: 0, y: 1, z: 0 };
/** Sine of the least angle between the view and what is up on the screen. */
const LEAST_SLANT = 1e-4;

const position = vec3.create(); // scratch
const arcPosition = vec3.create();
const upwards = vec3.create();

/** Moves the camera from where it is to its end, over a time that follows from the distance. */
abstract class Movement {
  private start: number | null = null;
  private isDone = false;
  protected duration = 0;
  private readonly easesIn: boolean;
  private readonly easesOut: boolean;
  protected readonly constrainUp: boolean;

  constructor(
    { easeIn, easeOut, constrainUp }: FlightOptions,
    private readonly onEnd: () => void,
  ) {
    this.easesIn = easeIn === true;
    this.easesOut = easeOut !== false;
    this.constrainUp = constrainUp ?? false;
  }

  /** Shows the moment `now`, in milliseconds. The first one begins the movement. */
  update(now: number): void {
    if (this.isDone) return;
    this.start ??= now;
    const isUnderWay = now <= this.start + this.duration;
    if (isUnderWay) return this.show(this.ease((now - this.start) / this.duration || 0));
    this.arrive();
    this.end();
  }

  protected end(): void {
    this.isDone = true;
    this.onEnd();
  }

  stop(): void {}

  protected abstract show(progress: number): void;
  abstract arrive(): void;

  private ease(progress: number): number {
    if (this.easesIn && this.easesOut) return math.easeInOut(progress, 0, 1);
    if (this.easesIn) return math.easeIn(progress, 0, 1);
    return this.easesOut ? math.easeOut(progress, 0, 1) : progress;
  }
}

function getDuration(distance: number, speed: number, seconds?: number): number {
  return seconds ? 1000 * seconds : 1000 * fly.flyTimeScale * (distance / (200 * speed) + 1);
}

/** How far away a box fits into the view. */
export function getFitDistance(boundary: Boundary, backOff = 0, halfFov = HALF_FOV): number {
  const closeness = 1 - math.clamp(backOff, 0, 1);
  return Math.abs(math.getBoundaryDiag(boundary) / (1 + 0.8 * closeness) / Math.tan(halfFov));
}

/** From what the camera looks at to the camera itself: from the front where the two are one. */
export function getViewDirection(eye: vec3, look: vec3): vec3 {
  const direction = vec3.subtract(vec3.create(), eye, look);
  if (!vec3.length(direction)) direction[2] = -1;
  return vec3.normalize(direction, direction);
}

/** What shall be up on the screen, or else something that the camera doesn't look along: that would show nothing. */
export function findUp(direction: vec3, wanted: Point): Point {
  const isUsable = (up: Point) => {
    vec3.normalize(upwards, math.vec3ObjToArray(up, upwards));
    return vec3.length(vec3.cross(upwards, upwards, direction)) > LEAST_SLANT;
  };
  const fromAbove = { x: 0, y: 0, z: Math.sign(direction[1]) };
  return [wanted, camera.up, UP].find(isUsable) ?? fromAbove;
}

/** A flight to a pose, or to where a box is in view. */
export class Animation extends Movement {
  private readonly look1 = math.vec3ObjToArray(camera.look);
  private readonly eye1 = math.vec3ObjToArray(camera.eye);
  private readonly up1 = math.vec3ObjToArray(camera.up);
  private readonly look2 = vec3.clone(this.look1);
  private readonly eye2 = vec3.clone(this.eye1);
  private readonly up2 = vec3.clone(this.up1);
  private arc: number;
  private readonly scaleArc: number;
  private readonly cylindrical1: vec3;
  private readonly cylindrical2: vec3;
  /** The place of the eye that was asked for. */
  private readonly wantedEye: vec3;

  constructor(config: FlightConfig, onEnd: () => void) {
    super(config, onEnd);
    const isCylindrical = config.cylindricalView ?? fly.cylindricalView;
    this.arc = isCylindrical ? (config.arc ?? 1) : 0;
    this.scaleArc = config.scaleArc ?? fly.cylindricalArcScale;
    const { target = {} } = config;
    if ('boundary' in target) this.aimAtBox(target, isCylindrical, config.backOff);
    else this.aimAtPose(target);

    this.cylindrical1 = math.cartesianToCylindrical(this.eye1);
    this.cylindrical2 = math.cartesianToCylindrical(this.eye2);
    this.wantedEye = vec3.clone(this.eye2);
    const speed = config.velocity || fly.velocity;
    this.duration = getDuration(this.getDistance(), speed, config.animationDuration);
    if (config.target) return;
    log.error('Orvex.renderer.camera.fly.Animation config missing: target');
    this.end();
  }

  private aimAtPose({ eye, look, up }: PoseTarget): void {
    if (look) math.vec3ObjToArray(look, this.look2);
    if (eye) math.vec3ObjToArray(eye, this.eye2);
    if (this.constrainUp) return;
    const direction = getViewDirection(this.eye2, this.look2);
    math.vec3ObjToArray(findUp(direction, up ?? camera.up), this.up2);
  }

  leadsTo(eye: Point | undefined): boolean {
    return !!eye && vec3.exactEquals(this.wantedEye, math.vec3ObjToArray(eye, position));
  }

  /** What the flight leads to has moved. */
  moveEnd(target: PoseTarget): void {
    this.aimAtPose(target);
    math.cartesianToCylindrical(this.eye2, this.cylindrical2);
  }

  private aimAtBox(target: BoxTarget, isCylindrical: boolean, backOff?: number): void {
    const { boundary, dist = FIT_DISTANCE, offset, up } = target;
    const distance = dist * getFitDistance(boundary, backOff);
    const direction = getViewDirection(this.eye1, this.look1);
    math.getBoundaryCenter(boundary, this.look2);
    if (offset) vec3.add(this.look2, this.look2, offset);
    if (isCylindrical) {
      this.arc = 1;
      this.turnOutwards(direction, distance);
    }
    if (!this.constrainUp) math.vec3ObjToArray(findUp(direction, up ?? UP), this.up2);
    vec3.scaleAndAdd(this.eye2, this.look2, direction, distance);
  }

  /** Looks at the body from outside, the more so the farther to its side the target lies. */
  private turnOutwards(direction: vec3, distance: number): void {
    const from = math.cartesianToCylindrical(this.look1);
    const to = math.cartesianToCylindrical(this.look2);
    const outwards = math.cylindricalToCartesian([distance, to[1], 0]);
    if (fly.cylindricalOnly) {
      vec3.normalize(direction, outwards);
      return;
    }
    const share = (value: number, min: number, max: number) =>
      math.clamp((value - min) / (max - min), 0, 1);
    const turn = Math.abs(math.getShortRotation(from[1], to[1]));
    const amount = Math.min(
      share(turn, fly.cylindricalRotationLerpMin, fly.cylindricalRotationLerpMax),
      share(to[0], fly.cylindricalRadiusLerpMin, fly.cylindricalRadiusLerpMax),
    );
    vec3.scale(direction, direction, distance);
    vec3.normalize(direction, vec3.lerp(direction, direction, outwards, amount));
  }

  private getDistance(): number {
    let eyeDistance = vec3.distance(this.eye1, this.eye2);
    if (this.arc > 0) {
      const [c1, c2] = [this.cylindrical1, this.cylindrical2];
      const along = (c1[0] + c2[0]) * Math.abs(math.getShortRotation(c1[1], c2[1]));
      const arcDistance = Math.hypot(along, c2[2] - c1[2]);
      eyeDistance += this.arc * (arcDistance - eyeDistance);
    }
    return Math.max(vec3.distance(this.look1, this.look2), eyeDistance);
  }

  protected override show(progress: number): void {
    vec3.lerp(position, this.eye1, this.eye2, progress);
    if (this.arc > 0) {
      vec3.lerp(position, position, this.getArcPosition(progress), this.arc);
    }
    const eye = math.vec3ArrayToObj(position);
    const look = math.vec3ArrayToObj(vec3.lerp(position, this.look1, this.look2, progress));
    if (this.constrainUp) return camera.setLookAt({ eye, look });
    const up = math.vec3ArrayToObj(vec3.lerp(position, this.up1, this.up2, progress));
    camera.setLookAt({ eye, look, up });
  }

  /** The radius is scaled most in the middle. */
  private getArcPosition(progress: number): vec3 {
    math.lerpVec3Cylindrical(progress, 0, 1, this.cylindrical1, this.cylindrical2, arcPosition);
    const nearness = 1 - Math.abs(2 * progress - 1);
    arcPosition[0] *= 1 + nearness * (this.scaleArc - 1);
    return math.cylindricalToCartesian(arcPosition, arcPosition);
  }

  override arrive(): void {
    camera.setLookAt({
      eye: math.vec3ArrayToObj(this.eye2),
      look: math.vec3ArrayToObj(this.look2),
      up: math.vec3ArrayToObj(this.up2),
    });
  }
}

/** A flight along one curve for the eye and one for what it looks at. */
export class CurvePathAnimation extends Movement {
  constructor(
    private readonly eyePath: CurvePath,
    private readonly lookPath: CurvePath,
    private readonly ups: Point[],
    options: FlightOptions,
    onEnd: () => void,
  ) {
    super(options, onEnd);
    const distance = Math.max(eyePath.getPathLength(), lookPath.getPathLength());
    this.duration = getDuration(distance, options.velocity || fly.curveVelocity);
  }

  protected override show(progress: number): void {
    const eye = this.eyePath.getPosition(progress).position;
    const { position: look, i, t01 } = this.lookPath.getPosition(progress);
    if (this.constrainUp) return camera.setLookAt({ eye, look });
    const [from, to] = [this.ups[i], this.ups[i + 1]];
    const up = {
      x: from.x + t01 * (to.x - from.x),
      y: from.y + t01 * (to.y - from.y),
      z: from.z + t01 * (to.z - from.z),
    };
    camera.setLookAt({ eye, look, up });
  }

  override arrive(): void {
    this.show(1);
  }
}
