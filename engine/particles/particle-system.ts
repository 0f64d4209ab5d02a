import type { Geometry, Node, NodeConfig, Properties } from '../../render/types';
import { addPoint, clearBoundary, createBoundary } from '../core/boundary';
import { renderer } from '../renderer/renderer';
import type { Boundary } from '../types';
import type {
  Constraint,
  Creator,
  ParticleAttributes,
  ParticleSystemParams,
  Updater,
} from './particle-types';
import { random, spread } from './random';
import { writeSpriteCell } from './sprites';

type Buffer = Exclude<ParticleAttributes[keyof ParticleAttributes], null>;

/** Slow frames slow the particles down: they never jump farther than in this time, in seconds. */
const LONGEST_STEP = 0.04;

/**
 * Particles in a fixed number of slots: first those that have stopped, then the active ones, then free slots. Nothing is
 * allocated while they move.
 */
export class ParticleSystem {
  numParticles = 0;
  activeParticlesBegin = 0;
  /** In units a second; 0 for no limit. */
  maxSpeed = 0;
  /** Particles a second. */
  emissionAverage = 0;
  emissionVariance = 0;
  spriteRows: number;
  spriteCols: number;
  spriteStartFrame: number;
  spriteEndFrame: number;
  attributes: ParticleAttributes;
  boundary: Boundary = createBoundary();
  rootNode: Properties;
  properties: Properties;
  material: Node | null = null;
  geometry: Geometry;
  enabled = false;
  creators: Creator[] = [];
  updaters: Updater[] = [];
  constraints: Constraint[] = [];
  components: Record<string, Creator | Updater | Constraint> = {};
  previousTime: number | null = null;

  /** What moves with a particle from slot to slot. */
  private readonly buffers: { values: Buffer; width: number }[];

  constructor(
    readonly maxNumParticles: number,
    params: ParticleSystemParams,
  ) {
    this.spriteRows = params.spriteRows ?? 0;
    this.spriteCols = params.spriteCols ?? 0;
    this.spriteStartFrame = params.spriteStartFrame ?? 0;
    this.spriteEndFrame = params.spriteEndFrame ?? 0;
    this.attributes = createAttributes(maxNumParticles, params);
    const { stopped, dead } = this.attributes;
    this.buffers = Object.values(this.attributes)
      .filter((values): values is Buffer => !!values && values !== stopped && values !== dead)
      .map((values) => ({ values, width: values.length / maxNumParticles }));

    const { depthMask, layer = 0, addBlend = false, ...properties } = params.properties ?? {};
    if (depthMask === false) properties['noDepthMask'] = true;
    this.properties = renderer.getScene().addNode({
      type: 'properties',
      properties: { ...properties, enabled: false, picking: false },
    }) as Properties;
    this.rootNode = this.properties;
    let parent: Node = this.properties;
    if (params.material) {
      this.material = parent.addNode({ ...params.material, type: 'material' })!;
      parent = this.material;
    }
    for (const texture of params.textures ?? []) parent = parent.addNode(texture as NodeConfig)!;
    const { positions, colors, scaleRotations, uvTranslates } = this.attributes;
    const hasSprites = this.spriteCols > 0 && this.spriteRows > 0;
    this.geometry = parent.addNode({
      type: 'geometry',
      primitive: 'points',
      positions,
      colors: colors ?? undefined,
      pointScaleRotations: scaleRotations,
      pointUVTranslates: uvTranslates ?? undefined,
      pointUVScale: hasSprites
        ? new Float32Array([1 / this.spriteCols, 1 / this.spriteRows])
        : undefined,
      layer,
      addBlend,
    }) as Geometry;
  }

  /** Takes the time of the free clock, in seconds. Hot: runs every frame. */
  update(time: number): void {
    if (!this.enabled) return;
    clearBoundary(this.boundary);
    this.previousTime ||= time;
    const dt = Math.max(Math.min(time - this.previousTime, LONGEST_STEP), 0);
    this.previousTime = time;

    const { attributes } = this;
    this.emit(dt);
    for (const updater of this.updaters) {
      updater.update(this.activeParticlesBegin, this.numParticles, attributes, dt);
    }
    this.move(dt);
    for (const constraint of this.constraints) {
      constraint.constrain(this.activeParticlesBegin, this.numParticles, attributes);
    }
    this.retire();
    this.upload();
    this.properties.setEnabled(this.numParticles > 0);
  }

  private emit(dt: number): void {
    if (this.numParticles >= this.maxNumParticles) return;
    let count = Math.max(spread(this.emissionAverage * dt, this.emissionVariance * dt), 0);
    count = count >= 1 ? Math.floor(count) : +(random.draw() < count);
    const end = Math.min(this.numParticles + count, this.maxNumParticles);
    if (end === this.numParticles) return;
    for (let index = this.numParticles; index < end; index++) this.clearSlot(index);
    for (const creator of this.creators) creator.create(this.numParticles, end, this.attributes);
    this.numParticles = end;
  }

  private clearSlot(index: number): void {
    const { stopped, dead, colors, lifetimes, ages, scaleRotations, uvTranslates } =
      this.attributes;
    stopped[index] = 0;
    dead[index] = 0;
    for (const { values, width } of this.buffers) {
      if (values === colors || values === lifetimes || values === ages) continue;
      values.fill(0, index * width, (index + 1) * width);
    }
    scaleRotations[2 * index] = 1;
    const { spriteFrameCounter } = this.attributes;
    if (spriteFrameCounter) spriteFrameCounter[index] = this.spriteStartFrame;
    if (uvTranslates && this.spriteRows && this.spriteCols) {
      const { spriteStartFrame, spriteRows, spriteCols } = this;
      writeSpriteCell(uvTranslates, index, spriteStartFrame, spriteRows, spriteCols);
    }
  }

  private move(dt: number): void {
    const { positions, velocities, ages, lifetimes, rotationSpeeds, scaleRotations } =
      this.attributes;
    const limit = this.maxSpeed;
    for (let index = this.activeParticlesBegin; index < this.numParticles; index++) {
      const at = 3 * index;
      if (limit > 0) {
        const speed = Math.hypot(velocities[at], velocities[at + 1], velocities[at + 2]);
        if (speed > limit) for (let i = at; i < at + 3; i++) velocities[i] *= limit / speed;
      }
      for (let i = at; i < at + 3; i++) positions[i] += velocities[i] * dt;
      if (rotationSpeeds) scaleRotations[2 * index + 1] += rotationSpeeds[index] * dt;
      if (ages && ages[index] < lifetimes![index]) {
        ages[index] = Math.min(ages[index] + dt, lifetimes![index]);
      }
    }
    for (let at = 0; at < 3 * this.numParticles; at += 3) {
      addPoint(this.boundary, positions[at], positions[at + 1], positions[at + 2]);
    }
  }

  private retire(): void {
    const { dead, stopped } = this.attributes;
    let index = this.activeParticlesBegin;
    while (index < this.numParticles) {
      // Another particle then lies in this slot.
      if (dead[index]) this.kill(index);
      else {
        if (stopped[index]) this.stop(index);
        index++;
      }
    }
  }

  private upload(): void {
    const { geometry, numParticles: count } = this;
    const { positions, scaleRotations, colors, uvTranslates } = this.attributes;
    geometry.setPositions(positions.subarray(0, 3 * count));
    geometry.setPointScaleRotations(scaleRotations.subarray(0, 2 * count));
    if (colors) geometry.setColors(colors.subarray(0, 4 * count));
    if (uvTranslates) geometry.setPointUVTranslates(uvTranslates.subarray(0, 2 * count));
  }

  /** Removes an active particle: the last one takes its slot. */
  kill(index: number): void {
    const last = --this.numParticles;
    const { stopped, dead } = this.attributes;
    stopped[index] = stopped[last];
    dead[index] = dead[last];
    for (const { values, width } of this.buffers) {
      values.copyWithin(index * width, last * width, (last + 1) * width);
    }
  }

  /** Leaves an active particle where it is, for good: it changes places with the first active one. */
  stop(index: number): void {
    const begin = this.activeParticlesBegin++;
    for (const { values, width } of this.buffers) {
      for (let i = 0; i < width; i++) {
        const value = values[index * width + i];
        values[index * width + i] = values[begin * width + i];
        values[begin * width + i] = value;
      }
    }
    this.attributes.stopped[index] = 0;
  }

  reset(): void {
    this.numParticles = 0;
    this.activeParticlesBegin = 0;
  }

  enable(): void {
    this.setEnabled(true);
  }
  disable(): void {
    this.setEnabled(false);
  }
  private setEnabled(enabled: boolean): void {
    this.enabled = enabled;
    this.properties.setEnabled(enabled);
  }

  destroy(): void {
    this.rootNode.destroy();
  }

  pointSize(pixels: number): void {
    this.geometry.setPointSize(pixels);
  }

  getBoundary(): Boundary {
    return this.boundary;
  }
}

function createAttributes(count: number, params: ParticleSystemParams): ParticleAttributes {
  return {
    stopped: new Uint8Array(count),
    dead: new Uint8Array(count),
    positions: new Float32Array(3 * count),
    velocities: new Float32Array(3 * count),
    colors: params.colors ? new Uint8Array(4 * count) : null,
    lifetimes: params.lifetimes ? new Float32Array(count) : null,
    ages: params.lifetimes ? new Float32Array(count) : null,
    paths: params.paths ? new Uint8Array(count) : null,
    traps: params.traps ? new Uint32Array(count) : null,
    scaleRotations: new Float32Array(2 * count),
    rotationSpeeds: params.rotationSpeeds ? new Float32Array(count) : null,
    uvTranslates: params.uvTranslates ? new Float32Array(2 * count) : null,
    spriteFrameDuration: params.spriteFrameDuration ? new Float32Array(count) : null,
    spriteFrameCounter: params.spriteFrameCounter ? new Uint8Array(count) : null,
    spriteCurrentTime: params.spriteCurrentTime ? new Float32Array(count) : null,
  };
}
