/*
 * Gives new particles their first numbers, such as place, speed, lifetime and color. A constructor
 * reads the config entry once; create then calls init for the indices from first up to but not
 * including last, and init writes that particle's slot in the shared attribute arrays. Values that
 * vary come from the random helpers. The table at the end maps the type named in an entry to its
 * class.
 */
import { mat3, vec3 } from 'gl-matrix';
import { math } from '../core/math';
import type {
  ComponentEntry,
  Creator,
  ParticleAttributes,
  ParticleSystemParams,
} from './particle-types';
import { drawDirection, random, spread, spreadUpwards } from './random';
import { writeVector } from './vectors';

/**
 * Reused from one init call to the next, so nothing may rely on it once a call has returned.
 */
const point = vec3.create(); // scratch

/** Writes the same kind of number for each new particle. */
abstract class EachCreator implements Creator {
  create(first: number, last: number, attributes: ParticleAttributes): void {
    for (let index = first; index < last; index++) this.init(index, attributes);
  }
  protected abstract init(index: number, attributes: ParticleAttributes): void;
}

/** Has an average, from which the particles differ by up to a variance. */
abstract class SpreadCreator extends EachCreator {
  average: number;
  variance: number;

  constructor({ average, variance = 0 }: ComponentEntry) {
    super();
    this.average = average;
    this.variance = variance;
  }

  protected drawValue(): number {
    return spreadUpwards(this.average, this.variance);
  }
}

class DirectionalVelocity extends EachCreator {
  directionAverage: vec3;
  directionVariance: number;
  forceAverage: number;
  forceVariance: number;

  constructor(entry: ComponentEntry) {
    super();
    // Just the direction counts, so (0, 0, 2) with a force of 3 gives the velocity (0, 0, 3).
    this.directionAverage = vec3.normalize(vec3.create(), entry['directionAverage']);
    this.directionVariance = entry['directionVariance'] ?? 0;
    this.forceAverage = entry['forceAverage'];
    this.forceVariance = entry['forceVariance'] ?? 0;
  }

  protected override init(index: number, { velocities }: ParticleAttributes): void {
    const { directionAverage, directionVariance } = this;
    for (let i = 0; i < 3; i++) point[i] = spread(directionAverage[i], directionVariance);
    // Varying the three parts one by one changes the length, which would otherwise leak into the
    // speed.
    vec3.normalize(point, point);
    vec3.scale(point, point, spread(this.forceAverage, this.forceVariance));
    writeVector(velocities, index, point);
  }
}

class RandomVelocity extends EachCreator {
  forceAverage: number;
  forceVariance: number;

  constructor(entry: ComponentEntry) {
    super();
    this.forceAverage = entry['forceAverage'];
    this.forceVariance = entry['forceVariance'] ?? 0;
  }

  protected override init(index: number, { velocities }: ParticleAttributes): void {
    const force = spreadUpwards(this.forceAverage, this.forceVariance);
    writeVector(velocities, index, vec3.scale(point, drawDirection(point), force));
  }
}

class PointPosition extends EachCreator {
  position: vec3;

  constructor(entry: ComponentEntry) {
    super();
    // A copy, so that later changes to the config don't move the place.
    this.position = vec3.clone(entry['position']);
  }

  protected override init(index: number, { positions }: ParticleAttributes): void {
    writeVector(positions, index, this.position);
  }
}

/** A place in a solid, which is turned, scaled and moved. */
abstract class VolumePosition extends EachCreator {
  translate: vec3 | null;
  xform: mat3 | null;

  constructor(entry: ComponentEntry) {
    super();
    const { translate, rotate, scale } = entry as Record<string, any>;
    this.translate = translate ? vec3.clone(translate) : null;
    this.xform = rotate || scale ? math.buildRotationScaleMat3(mat3.create(), rotate, scale) : null;
  }

  protected override init(index: number, { positions }: ParticleAttributes): void {
    this.drawPoint(point);
    // Turning and scaling work around the origin, so they must come before the move; after it they
    // would change the offset as well.
    if (this.xform) vec3.transformMat3(point, point, this.xform);
    if (this.translate) vec3.add(point, point, this.translate);
    writeVector(positions, index, point);
  }

  protected abstract drawPoint(out: vec3): void;
}

/** Gathers towards the centre and the y axis. */
class SpherePosition extends VolumePosition {
  protected override drawPoint(out: vec3): void {
    // Draws of 0.5, 0.25 and 0.5 give a quarter turn from the y axis, a quarter turn around it and
    // half the radius: the point (0.5, 0, 0).
    const polar = Math.PI * random.draw();
    const azimuth = 2 * Math.PI * random.draw();
    const radius = random.draw();
    const across = radius * Math.sin(polar);
    vec3.set(out, across * Math.sin(azimuth), radius * Math.cos(polar), across * Math.cos(azimuth));
  }
}

class CubePosition extends VolumePosition {
  protected override drawPoint(out: vec3): void {
    // The cube has sides of 1 around the origin, so scale gives its full width, while for the
    // sphere and the cylinder it gives the radius.
    vec3.set(out, random.draw() - 0.5, random.draw() - 0.5, random.draw() - 0.5);
  }
}

class CylinderPosition extends VolumePosition {
  protected override drawPoint(out: vec3): void {
    const angle = 2 * Math.PI * random.draw();
    const radius = random.draw();
    // Height runs from -1 to 1, so a scale of 1 makes the cylinder 2 high.
    vec3.set(out, radius * Math.cos(angle), 2 * random.draw() - 1, radius * Math.sin(angle));
  }
}

class Lifetime extends SpreadCreator {
  protected override init(index: number, { ages, lifetimes }: ParticleAttributes): void {
    // Needed because the slot may still hold the age of an earlier particle.
    ages![index] = 0;
    lifetimes![index] = this.drawValue();
  }
}

class RandomScale extends SpreadCreator {
  protected override init(index: number, { scaleRotations }: ParticleAttributes): void {
    // Slots are pairs: the scale comes first and the rotation behind it, which another creator
    // writes.
    scaleRotations[2 * index] = this.drawValue();
  }
}

/** Angles are given in degrees and kept in radians. */
abstract class RotationCreator extends SpreadCreator {
  constructor(entry: ComponentEntry) {
    super(entry);
    // SpreadCreator has already put 0 for a missing variance, so the product below can't become
    // NaN through it.
    this.average *= math.TO_RADIANS;
    this.variance *= math.TO_RADIANS;
  }
}

class RandomRotation extends RotationCreator {
  protected override init(index: number, { scaleRotations }: ParticleAttributes): void {
    scaleRotations[2 * index + 1] = this.drawValue();
  }
}

class RandomRotationSpeed extends RotationCreator {
  protected override init(index: number, { rotationSpeeds }: ParticleAttributes): void {
    rotationSpeeds![index] = this.drawValue();
  }
}

class SpriteAnimationDuration extends SpreadCreator {
  rows: number;
  cols: number;
  startFrame: number;
  endFrame: number;

  constructor(entry: ComponentEntry, params: ParticleSystemParams) {
    super(entry);
    this.rows = params.spriteRows ?? 0;
    this.cols = params.spriteCols ?? 0;
    this.startFrame = params.spriteStartFrame ?? 0;
    this.endFrame = params.spriteEndFrame ?? 0;
  }

  protected override init(index: number, { spriteFrameDuration }: ParticleAttributes): void {
    const frames = this.endFrame - this.startFrame;
    // The drawn time covers the steps between frames: 1 second from frame 0 to 15 gives 1 / 15 =
    // 0.067. Negative results become 0. With equal start and end, a positive time divided by 0
    // gives Infinity.
    spriteFrameDuration![index] = Math.max(this.drawValue() / frames, 0);
  }
}

/** Red, green, blue and alpha, from 0 to 255. */
class SolidColor extends EachCreator {
  color: Uint8Array;

  constructor(entry: ComponentEntry) {
    super();
    // Bytes wrap around, so 256 would become 0. Without a color the particle is opaque white.
    this.color = new Uint8Array(entry['color'] ?? [255, 255, 255, 255]);
  }

  protected override init(index: number, { colors }: ParticleAttributes): void {
    // The color needs four numbers; with fewer, the rest of the slot keeps its old bytes.
    colors!.set(this.color, 4 * index);
  }
}

/**
 * The keys are the type names used in configs, so renaming a class here changes what configs must
 * say.
 */
export const creators: Record<
  string,
  new (entry: ComponentEntry, params: ParticleSystemParams) => Creator
> = {
  DirectionalVelocity,
  Lifetime,
  PointPosition,
  RandomVelocity,
  SpherePosition,
  CubePosition,
  CylinderPosition,
  RandomScale,
  RandomRotation,
  RandomRotationSpeed,
  SpriteAnimationDuration,
  SolidColor,
};
