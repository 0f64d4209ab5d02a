import { vec3 } from 'gl-matrix';
import { Path } from './path';
import type {
  ComponentEntry,
  Direction,
  ParticleAttributes,
  ParticleSystemParams,
  Updater,
} from './particle-types';
import { drawDirection, random, spread } from './random';
import type { Shape } from './shapes';
import { writeSpriteCell } from './sprites';

// Scratch
const position = vec3.create();
const push = vec3.create();

/** Acts on each particle, or on those inside or outside a shape. */
export abstract class EachUpdater implements Updater {
  shape: Shape | null = null;
  shapeDirection: Direction = 'in';

  update(first: number, last: number, attributes: ParticleAttributes, dt: number): void {
    for (let index = first; index < last; index++) {
      const isMeant = !this.shape || this.shape[this.shapeDirection](attributes.positions, index);
      if (isMeant) this.act(index, attributes, dt);
    }
  }

  protected abstract act(index: number, attributes: ParticleAttributes, dt: number): void;
}

/** Pushes particles: by an average, from which each push differs by up to a variance. */
abstract class ForceUpdater extends EachUpdater {
  forceAverage: number;
  forceVariance: number;

  constructor(entry: ComponentEntry) {
    super();
    this.forceAverage = entry['forceAverage'];
    this.forceVariance = entry['forceVariance'] ?? 0;
  }

  protected push({ velocities }: ParticleAttributes, index: number, direction: vec3, dt: number) {
    const force = spread(this.forceAverage * dt, this.forceVariance * dt);
    for (let i = 0; i < 3; i++) velocities[3 * index + i] += force * direction[i];
  }
}

class BrownianMotion extends ForceUpdater {
  /** Pushes a second. */
  frequency: number;

  constructor(entry: ComponentEntry) {
    super(entry);
    this.frequency = entry['frequency'];
  }

  protected override act(index: number, attributes: ParticleAttributes, dt: number): void {
    if (random.draw() < this.frequency * dt) this.push(attributes, index, drawDirection(push), dt);
  }
}

class Friction extends EachUpdater {
  /** The share of the speed that is left after a second. */
  friction: number;

  constructor(entry: ComponentEntry) {
    super();
    this.friction = 1 - entry['friction'];
  }

  protected override act(index: number, { velocities }: ParticleAttributes, dt: number): void {
    const factor = this.friction ** dt;
    for (let i = 0; i < 3; i++) velocities[3 * index + i] *= factor;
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

  protected override act(index: number, attributes: ParticleAttributes, dt: number): void {
    const { directionAverage, directionVariance } = this;
    vec3.copy(push, directionAverage);
    if (directionVariance) {
      for (let i = 0; i < 3; i++) push[i] = spread(directionAverage[i], directionVariance);
      vec3.normalize(push, push);
    }
    this.push(attributes, index, push, dt);
  }
}

/** Away from a point, or towards it with a negative force. */
class RadialForce extends ForceUpdater {
  position: vec3;

  constructor(entry: ComponentEntry) {
    super(entry);
    this.position = vec3.clone(entry['position']);
  }

  protected override act(index: number, attributes: ParticleAttributes, dt: number): void {
    vec3.subtract(push, readPosition(attributes, index), this.position);
    this.push(attributes, index, vec3.normalize(push, push), dt);
  }
}

/** Weakens with the square of the distance; inside the radius it falls to nothing at the centre. */
class Gravity extends RadialForce {
  radius: number;

  constructor(entry: ComponentEntry) {
    super(entry);
    this.radius = entry['radius'];
  }

  protected override act(index: number, attributes: ParticleAttributes, dt: number): void {
    vec3.subtract(push, this.position, readPosition(attributes, index));
    const distance = Math.max(vec3.length(push), this.radius || 0);
    if (distance) this.push(attributes, index, vec3.scale(push, push, distance ** -3), dt);
  }
}

/** Away from a line. */
class AxisForce extends RadialForce {
  direction: vec3;

  constructor(entry: ComponentEntry) {
    super(entry);
    this.direction = vec3.normalize(vec3.create(), entry['direction']);
  }

  protected override act(index: number, attributes: ParticleAttributes, dt: number): void {
    vec3.subtract(push, readPosition(attributes, index), this.position);
    vec3.scaleAndAdd(push, push, this.direction, -vec3.dot(push, this.direction));
    this.push(attributes, index, vec3.normalize(push, push), dt);
  }
}

class AgeColorBlend extends EachUpdater {
  colors: Uint8Array[];

  constructor(entry: ComponentEntry) {
    super();
    this.colors = entry['colors'].map((color: number[]) => new Uint8Array(color));
  }

  protected override act(index: number, attributes: ParticleAttributes): void {
    const { ages, lifetimes, colors } = attributes;
    const last = this.colors.length - 1;
    const place = Math.min(ages![index] / lifetimes![index] || 0, 1) * last;
    const from = this.colors[Math.floor(place)];
    const to = this.colors[Math.min(Math.floor(place) + 1, last)];
    const share = place % 1;
    for (let i = 0; i < 4; i++) colors![4 * index + i] = from[i] * (1 - share) + to[i] * share;
  }
}

/** Runs through the cells of a sheet. No shape restricts it. */
class SpriteAnimation extends EachUpdater {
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

  protected override act(): void {}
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

function readPosition({ positions }: ParticleAttributes, index: number): vec3 {
  const [x, y, z] = [positions[3 * index], positions[3 * index + 1], positions[3 * index + 2]];
  return vec3.set(position, x, y, z);
}
