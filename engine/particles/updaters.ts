import { vec3 } from 'gl-matrix';
import type {
  ComponentEntry,
  ParticleAttributes,
  ParticleSystemParams,
  Updater,
} from './particle-types';
import { Path } from './path';
import { drawDirection, random, spread, spreadUpwards } from './random';
import { ShapedUpdater } from './shaped-updater';
import { writeSpriteCell } from './sprites';

/** Stands in for no distance at all, by which nothing can be divided. */
const TINY = 1e-6;

const direction = vec3.create(); // scratch

/** Pushes by an average, from which each push differs by up to a variance. */
abstract class ForceUpdater extends ShapedUpdater {
  forceAverage: number;
  forceVariance: number;

  constructor(entry: ComponentEntry) {
    super();
    this.forceAverage = entry['forceAverage'];
    this.forceVariance = entry['forceVariance'] ?? 0;
  }
}

class BrownianMotion extends ForceUpdater {
  /** Pushes a second. */
  frequency: number;

  constructor(entry: ComponentEntry) {
    super(entry);
    this.frequency = entry['frequency'];
  }

  protected act(first: number, last: number, { velocities }: ParticleAttributes, dt: number): void {
    const chance = this.frequency * dt;
    for (let at = 3 * first; at < 3 * last; at += 3) {
      if (random.draw() >= chance) continue;
      const force = spreadUpwards(this.forceAverage, this.forceVariance) * dt;
      push(velocities, at, drawDirection(direction), force);
    }
  }
}

class Friction extends ShapedUpdater {
  /** The share of the speed that is left after a second. */
  friction: number;

  constructor(entry: ComponentEntry) {
    super();
    this.friction = 1 - entry['friction'];
  }

  protected act(first: number, last: number, { velocities }: ParticleAttributes, dt: number): void {
    const factor = this.friction ** dt;
    for (let at = 3 * first; at < 3 * last; at += 3) {
      velocities[at] *= factor;
      velocities[at + 1] *= factor;
      velocities[at + 2] *= factor;
    }
  }
}

class UniformForce extends ForceUpdater {
  directionAverage: vec3;
  directionVariance: number;

  constructor(entry: ComponentEntry) {
    super(entry);
    this.directionAverage = vec3.normalize(vec3.create(), entry['directionAverage']);
    this.directionVariance = entry['directionVariance'] ?? 0;
  }

  protected act(first: number, last: number, { velocities }: ParticleAttributes, dt: number): void {
    const { directionAverage, directionVariance, forceAverage, forceVariance } = this;
    if (!directionVariance && !(forceVariance > 0)) {
      vec3.scale(direction, directionAverage, forceAverage * dt);
      return addToAll(velocities, first, last, direction);
    }
    for (let at = 3 * first; at < 3 * last; at += 3) {
      for (let i = 0; i < 3; i++) direction[i] = spread(directionAverage[i], directionVariance);
      vec3.normalize(direction, direction);
      push(velocities, at, direction, spreadUpwards(forceAverage, forceVariance) * dt);
    }
  }
}

/** Away from a point, or towards it with a negative force. */
class RadialForce extends ForceUpdater {
  position: vec3;

  constructor(entry: ComponentEntry) {
    super(entry);
    this.position = vec3.clone(entry['position']);
  }

  protected act(first: number, last: number, attributes: ParticleAttributes, dt: number): void {
    const { forceAverage, forceVariance } = this;
    if (!forceVariance) return this.pushAll(first, last, attributes, forceAverage * dt);
    for (let index = first; index < last; index++) {
      this.pushAll(index, index + 1, attributes, spread(forceAverage, forceVariance) * dt);
    }
  }

  /** Hot. */
  protected pushAll(
    first: number,
    last: number,
    { positions, velocities }: ParticleAttributes,
    force: number,
  ): void {
    const { 0: centerX, 1: centerY, 2: centerZ } = this.position;
    for (let at = 3 * first; at < 3 * last; at += 3) {
      const x = positions[at] - centerX;
      const y = positions[at + 1] - centerY;
      const z = positions[at + 2] - centerZ;
      const share = force / Math.max(Math.sqrt(x * x + y * y + z * z), TINY);
      velocities[at] += x * share;
      velocities[at + 1] += y * share;
      velocities[at + 2] += z * share;
    }
  }
}

/** Weakens with the square of the distance; inside the radius it falls to nothing at the centre. */
class Gravity extends RadialForce {
  radius: number;

  constructor(entry: ComponentEntry) {
    super(entry);
    this.radius = entry['radius'];
  }

  protected override pushAll(
    first: number,
    last: number,
    { positions, velocities }: ParticleAttributes,
    force: number,
  ): void {
    const { 0: centerX, 1: centerY, 2: centerZ } = this.position;
    const nearest = Math.max(this.radius || 0, TINY) ** 2;
    for (let at = 3 * first; at < 3 * last; at += 3) {
      const x = centerX - positions[at];
      const y = centerY - positions[at + 1];
      const z = centerZ - positions[at + 2];
      const square = Math.max(x * x + y * y + z * z, nearest);
      const share = force / (square * Math.sqrt(square));
      velocities[at] += x * share;
      velocities[at + 1] += y * share;
      velocities[at + 2] += z * share;
    }
  }
}

/** Away from a line. */
class AxisForce extends RadialForce {
  direction: vec3;

  constructor(entry: ComponentEntry) {
    super(entry);
    this.direction = vec3.normalize(vec3.create(), entry['direction']);
  }

  protected override pushAll(
    first: number,
    last: number,
    { positions, velocities }: ParticleAttributes,
    force: number,
  ): void {
    const { position, direction: axis } = this;
    for (let at = 3 * first; at < 3 * last; at += 3) {
      let x = positions[at] - position[0];
      let y = positions[at + 1] - position[1];
      let z = positions[at + 2] - position[2];
      const along = x * axis[0] + y * axis[1] + z * axis[2];
      x -= along * axis[0];
      y -= along * axis[1];
      z -= along * axis[2];
      const share = force / Math.max(Math.sqrt(x * x + y * y + z * z), TINY);
      velocities[at] += x * share;
      velocities[at + 1] += y * share;
      velocities[at + 2] += z * share;
    }
  }
}

class AgeColorBlend extends ShapedUpdater {
  colors: Uint8Array[];
  /** The colours one after the other, and how far each is from the next. */
  private readonly starts: Float64Array;
  private readonly changes: Float64Array;

  constructor(entry: ComponentEntry) {
    super();
    this.colors = entry['colors'].map((color: number[]) => new Uint8Array(color));
    this.starts = new Float64Array(4 * this.colors.length);
    this.changes = new Float64Array(4 * this.colors.length);
  }

  protected act(first: number, last: number, attributes: ParticleAttributes): void {
    this.measure();
    const { starts, changes } = this;
    const ages = attributes.ages!;
    const lifetimes = attributes.lifetimes!;
    const colors = attributes.colors!;
    const lastColor = this.colors.length - 1;
    // Hot: most particles are between the same two colours as the one before, which are then at hand.
    let step = -1;
    let red = 0;
    let green = 0;
    let blue = 0;
    let alpha = 0;
    let toRed = 0;
    let toGreen = 0;
    let toBlue = 0;
    let toAlpha = 0;
    for (let index = first; index < last; index++) {
      const place = (ages[index] / lifetimes[index]) * lastColor;
      if ((place | 0) !== step) {
        step = place | 0;
        const from = 4 * step;
        red = starts[from];
        green = starts[from + 1];
        blue = starts[from + 2];
        alpha = starts[from + 3];
        toRed = changes[from];
        toGreen = changes[from + 1];
        toBlue = changes[from + 2];
        toAlpha = changes[from + 3];
      }
      const share = place - step;
      const at = 4 * index;
      colors[at] = red + toRed * share;
      colors[at + 1] = green + toGreen * share;
      colors[at + 2] = blue + toBlue * share;
      colors[at + 3] = alpha + toAlpha * share;
    }
  }

  private measure(): void {
    const { colors, starts, changes } = this;
    for (let i = 0; i < starts.length; i++) starts[i] = colors[i >> 2][i % 4];
    for (let i = 0; i < starts.length - 4; i++) changes[i] = starts[i + 4] - starts[i];
  }
}

/** Runs through the cells of a sheet. No shape restricts it. */
class SpriteAnimation extends ShapedUpdater {
  rows: number;
  cols: number;
  startFrame: number;
  endFrame: number;

  constructor(_entry: ComponentEntry, params: ParticleSystemParams) {
    super();
    this.rows = params.spriteRows ?? 0;
    this.cols = params.spriteCols ?? 0;
    this.startFrame = params.spriteStartFrame ?? 0;
    this.endFrame = params.spriteEndFrame ?? 0;
  }

  override update(first: number, last: number, attributes: ParticleAttributes, dt: number): void {
    this.act(first, last, attributes, dt);
  }

  protected act(first: number, last: number, attributes: ParticleAttributes, dt: number): void {
    const { spriteFrameDuration, spriteFrameCounter, spriteCurrentTime, uvTranslates } = attributes;
    if (!spriteFrameDuration || !this.rows || !this.cols) return;
    const lastFrame = Math.min(this.endFrame, this.rows * this.cols - 1);
    for (let index = first; index < last; index++) {
      spriteCurrentTime![index] += dt;
      if (spriteCurrentTime![index] >= spriteFrameDuration[index]) {
        spriteCurrentTime![index] = 0;
        const next = spriteFrameCounter![index] + 1;
        spriteFrameCounter![index] = next > lastFrame ? this.startFrame : next;
      }
      writeSpriteCell(uvTranslates!, index, spriteFrameCounter![index], this.rows, this.cols);
    }
  }
}

export const updaters: Record<
  string,
  new (entry: ComponentEntry, params: ParticleSystemParams) => Updater
> = {
  BrownianMotion,
  Friction,
  UniformForce,
  RadialForce,
  Gravity,
  AxisForce,
  AgeColorBlend,
  SpriteAnimation,
  Path,
};

/** Hot. Most forces go along an axis, and leave two numbers of three alone. */
function addToAll(velocities: Float32Array, first: number, last: number, change: vec3): void {
  for (let axis = 0; axis < 3; axis++) {
    if (change[axis]) addToAxis(velocities, 3 * first + axis, 3 * last, change[axis]);
  }
}
function addToAxis(velocities: Float32Array, first: number, end: number, step: number): void {
  for (let at = first; at < end; at += 3) velocities[at] += step;
}

function push(velocities: Float32Array, at: number, direction: vec3, force: number): void {
  velocities[at] += force * direction[0];
  velocities[at + 1] += force * direction[1];
  velocities[at + 2] += force * direction[2];
}
