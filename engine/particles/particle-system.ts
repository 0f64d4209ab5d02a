/*
 * Steps the particles of one system in typed arrays that are allocated once, and hands the filled
 * part of them to a geometry node. Slots below activeParticlesBegin hold stopped particles, those
 * from there up to numParticles hold active ones, and the rest are free. An update emits into free
 * slots, runs the updaters, moves and ages the active particles, runs the constraints, then
 * retires whatever carries a dead or stopped flag and uploads the result. Flags are acted on only
 * after the components have run, so that retiring doesn't shift slots beneath them.
 */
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

/**
 * Whichever typed array an attribute may be, without the null of those left out.
 */
type Buffer = Exclude<ParticleAttributes[keyof ParticleAttributes], null>;

interface SlotBuffer {
  values: Buffer;
  /** How many of them belong to a particle. */
  width: number;
}

/** Slow frames slow the particles down: they never jump farther than in this time, in seconds. */
const LONGEST_STEP = 0.04;

/**
 * Particles in a fixed number of slots: first those that have stopped, then the active ones, then free slots. Nothing is
 * allocated while they move.
 */
export class ParticleSystem {
  numParticles = 0;
  /**
   * The order 0 <= activeParticlesBegin <= numParticles <= maxNumParticles must hold: each loop
   * over particles takes its range from these two counts.
   */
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
  /**
   * By id. Without a prototype, an id such as "constructor" finds nothing until it is really
   * added.
   */
  components: Record<string, Creator | Updater | Constraint> = Object.create(null);
  /**
   * Null until the first update that runs, which makes that first step zero seconds long.
   */
  previousTime: number | null = null;

  /** What moves with a particle from slot to slot. */
  private readonly buffers: SlotBuffer[];
  /** The flags of four particles at a time: most go on. */
  private readonly deadFours: Uint32Array;
  private readonly stoppedFours: Uint32Array;
  /** Whether some component gives particles sizes or rotations of their own. */
  private readonly hasScaleRotations: boolean;

  constructor(
    readonly maxNumParticles: number,
    params: ParticleSystemParams,
  ) {
    this.spriteRows = params.spriteRows ?? 0;
    this.spriteCols = params.spriteCols ?? 0;
    this.spriteStartFrame = params.spriteStartFrame ?? 0;
    this.spriteEndFrame = params.spriteEndFrame ?? 0;
    this.attributes = createAttributes(maxNumParticles, params);
    this.hasScaleRotations = !!params.scaleRotations;
    const { stopped, dead } = this.attributes;
    // These views share memory with the byte flags, so one nonzero number tells that at least one
    // of four neighbours is flagged.
    this.deadFours = new Uint32Array(dead.buffer);
    this.stoppedFours = new Uint32Array(stopped.buffer);
    // The width follows from the length: positions hold 3 numbers per slot, scaleRotations 2. The
    // two flag arrays are left out because kill and stop treat them in their own way.
    this.buffers = Object.values(this.attributes)
      .filter((values): values is Buffer => !!values && values !== stopped && values !== dead)
      .map((values) => ({ values, width: values.length / maxNumParticles }));

    // The layer and addBlend are meant for the geometry node, and depthMask is passed on only as
    // noDepthMask when it is false. What remains goes to the properties node.
    const { layer = 0, addBlend = false, depthMask, ...properties } = params.properties ?? {};
    if (depthMask === false) properties['noDepthMask'] = true;
    this.properties = renderer.getScene().addNode({
      type: 'properties',
      properties: { ...properties, enabled: false, picking: false },
    }) as Properties;
    this.rootNode = this.properties;
    // Each node is added beneath the one before: properties, then the material if there is one,
    // then the textures one inside the other, and the geometry at the bottom. Destroying or
    // disabling the top node therefore addresses the whole chain.
    let parent: Node = this.properties;
    if (params.material) {
      this.material = parent.addNode({ ...params.material, type: 'material' })!;
      parent = this.material;
    }
    for (const texture of params.textures ?? []) parent = parent.addNode(texture as NodeConfig)!;
    const { positions, colors, scaleRotations, uvTranslates } = this.attributes;
    // A sprite sheet needs both counts. With 4 columns and 2 rows, a point shows 0.25 by 0.5 of
    // the texture, and uvTranslates picks which cell.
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
    // A disabled system freezes: its box, its particles and previousTime all stay as they were.
    if (!this.enabled) return;
    clearBoundary(this.boundary);
    this.previousTime ||= time;
    // A clock that goes back gives a step of 0. After a long pause the difference is cut as well:
    // 3 seconds off still count as 0.04.
    const dt = Math.max(Math.min(time - this.previousTime, LONGEST_STEP), 0);
    this.previousTime = time;

    const { attributes } = this;
    // Comes first, so that new particles are updated, moved and constrained in the same frame in
    // which they appear.
    this.emit(dt);
    for (const updater of this.updaters) {
      updater.update(this.activeParticlesBegin, this.numParticles, attributes, dt);
    }
    this.move(dt);
    for (const constraint of this.constraints) {
      constraint.constrain(this.activeParticlesBegin, this.numParticles, attributes);
    }
    // Must follow the constraints, or flags that they raise would wait a frame, and precede the
    // upload, which sends everything below numParticles.
    this.retire();
    this.upload();
    this.properties.setEnabled(this.numParticles > 0);
  }

  private emit(dt: number): void {
    const first = this.numParticles;
    // Stopped particles keep their slots, so they count towards the limit too.
    if (first >= this.maxNumParticles) return;
    let count = Math.max(spread(this.emissionAverage * dt, this.emissionVariance * dt), 0);
    // Less than one particle becomes a chance: a count of 0.6 emits one when the draw is below
    // 0.6, so that low rates still emit at short steps. From 1 upwards the fraction is dropped,
    // and 2.7 gives 2.
    count = count >= 1 ? Math.floor(count) : +(random.draw() < count);
    const end = Math.min(first + count, this.maxNumParticles);
    if (end === first) return;
    // The slots may hold leftovers of particles killed earlier, flags included. Clearing has to
    // come before the creators, whose values it would otherwise wipe out.
    this.clearSlots(first, end);
    // The creators get the range as arguments because numParticles doesn't include the new slots
    // yet.
    for (const creator of this.creators) creator.create(first, end, this.attributes);
    this.numParticles = end;
  }

  /** Colours, lifetimes and ages are left to the components that need them. */
  private clearSlots(first: number, end: number): void {
    const { attributes, spriteStartFrame, spriteRows, spriteCols } = this;
    const { scaleRotations, uvTranslates } = attributes;
    attributes.stopped.fill(0, first, end);
    attributes.dead.fill(0, first, end);
    attributes.positions.fill(0, 3 * first, 3 * end);
    attributes.velocities.fill(0, 3 * first, 3 * end);
    attributes.paths?.fill(0, first, end);
    attributes.traps?.fill(0, first, end);
    attributes.rotationSpeeds?.fill(0, first, end);
    attributes.spriteFrameDuration?.fill(0, first, end);
    // Counts from the start frame, to match the cell that is written below.
    attributes.spriteFrameCounter?.fill(spriteStartFrame, first, end);
    attributes.spriteCurrentTime?.fill(0, first, end);
    for (let index = first; index < end; index++) {
      // Size 1 and no rotation, in case no creator sets them.
      scaleRotations[2 * index] = 1;
      scaleRotations[2 * index + 1] = 0;
      if (!uvTranslates || !spriteRows || !spriteCols) continue;
      writeSpriteCell(uvTranslates, index, spriteStartFrame, spriteRows, spriteCols);
    }
  }

  private move(dt: number): void {
    const { activeParticlesBegin: first, numParticles: last, attributes, boundary } = this;
    const { positions, velocities, ages, lifetimes, rotationSpeeds, scaleRotations } = attributes;
    // The product is 0 both when there is no limit and when no time has passed, and the pass over
    // the velocities is then skipped.
    if (this.maxSpeed * dt > 0) limitSpeeds(velocities, first, last, this.maxSpeed);
    addSteps(positions, velocities, first, last, dt, boundary);
    // Stopped particles no longer move but are still drawn, so the box has to take them in.
    // addSteps only covers the active ones.
    for (let at = 0; at < 3 * first; at += 3) {
      addPoint(boundary, positions[at], positions[at + 1], positions[at + 2]);
    }
    if (rotationSpeeds) turn(scaleRotations, rotationSpeeds, first, last, dt);
    if (ages && lifetimes) grow(ages, lifetimes, first, last, dt);
  }

  private retire(): void {
    const { deadFours, stoppedFours } = this;
    // The first group may begin with stopped slots and the last may reach into free ones;
    // retireSlots trims both. With activeParticlesBegin at 6, the search starts at group 1, which
    // is slots 4 to 7.
    for (let four = this.activeParticlesBegin >> 2; 4 * four < this.numParticles; four++) {
      if (deadFours[four] || stoppedFours[four]) this.retireSlots(4 * four, 4 * four + 4);
    }
  }
  private retireSlots(first: number, end: number): void {
    const { dead, stopped } = this.attributes;
    // Going upwards matters: the slots between activeParticlesBegin and index have been checked
    // and carry no flag, which stop relies on.
    let index = Math.max(first, this.activeParticlesBegin);
    // numParticles is read anew each time because kill lowers it. After a kill the index stays,
    // since the particle moved in from the end may be flagged itself. After a stop it advances:
    // the particle swapped in comes from a slot already checked. A particle with both flags is
    // killed.
    while (index < end && index < this.numParticles) {
      // Another particle then lies in this slot.
      if (dead[index]) this.kill(index);
      else if (stopped[index]) this.stop(index++);
      else index++;
    }
  }

  private upload(): void {
    const { geometry, numParticles: count } = this;
    const { positions, scaleRotations, colors, uvTranslates } = this.attributes;
    // Subarrays are views on the same memory, so no numbers are copied here. Free slots are cut
    // off: 10 particles pass on 30 coordinates.
    geometry.setPositions(positions.subarray(0, 3 * count));
    // Without such components each slot keeps the size 1 and rotation 0 that the geometry received
    // when it was created.
    if (this.hasScaleRotations) {
      geometry.setPointScaleRotations(scaleRotations.subarray(0, 2 * count));
    }
    if (colors) geometry.setColors(colors.subarray(0, 4 * count));
    if (uvTranslates) geometry.setPointUVTranslates(uvTranslates.subarray(0, 2 * count));
  }

  /** Removes an active particle: the last one takes its slot. */
  kill(index: number): void {
    // The index must lie in the active range; filling a stopped slot this way would put a moving
    // particle among the stopped ones. Killing the last particle copies it onto itself and merely
    // shortens the range.
    const last = --this.numParticles;
    const { stopped, dead } = this.attributes;
    // The flags travel along, so that a flagged last particle is still found in its new slot.
    stopped[index] = stopped[last];
    dead[index] = dead[last];
    for (const buffer of this.buffers) copySlot(buffer, last, index);
  }

  /** Leaves an active particle where it is, for good: it changes places with the first active one. */
  stop(index: number): void {
    // Growing the stopped range by one slot takes in the first active particle, which is why it
    // has to trade places with this one. If they are the same, the swap changes nothing.
    const begin = this.activeParticlesBegin++;
    for (const { values, width } of this.buffers) {
      for (let i = 0; i < width; i++) {
        const value = values[index * width + i];
        values[index * width + i] = values[begin * width + i];
        values[begin * width + i] = value;
      }
    }
    // This slot now holds the particle that was first, which is still active. The stopped one
    // needs no flag any more: lying below activeParticlesBegin is what marks it.
    this.attributes.stopped[index] = 0;
  }

  reset(): void {
    // The old numbers stay in the arrays and are cleared when their slots are emitted into again.
    // The system stays enabled if it was, and shows up again once an update has particles.
    this.numParticles = 0;
    this.activeParticlesBegin = 0;
    this.properties.setEnabled(false);
  }

  enable(): void {
    this.setEnabled(true);
  }
  disable(): void {
    this.setEnabled(false);
  }
  private setEnabled(enabled: boolean): void {
    this.enabled = enabled;
    // An empty system stays hidden; update shows it as soon as it has particles.
    this.properties.setEnabled(enabled && this.numParticles > 0);
  }

  destroy(): void {
    this.rootNode.destroy();
  }

  pointSize(pixels: number): void {
    this.geometry.setPointSize(pixels);
  }

  getBoundary(): Boundary {
    // The system's own record, which the next update clears and refills.
    return this.boundary;
  }
}

function copySlot({ values, width }: SlotBuffer, from: number, to: number): void {
  for (let i = 0; i < width; i++) values[to * width + i] = values[from * width + i];
}

function limitSpeeds(velocities: Float32Array, first: number, last: number, limit: number): void {
  for (let at = 3 * first; at < 3 * last; at += 3) {
    const x = velocities[at];
    const y = velocities[at + 1];
    const z = velocities[at + 2];
    const speed = Math.sqrt(x * x + y * y + z * z);
    // Also keeps a speed of 0 away from the division, as the limit is above 0 here.
    if (speed <= limit) continue;
    // Shortens the vector and keeps its direction: (3, 4, 0) has speed 5, and a limit of 2.5 turns
    // it into (1.5, 2, 0).
    velocities[at] = (x * limit) / speed;
    velocities[at + 1] = (y * limit) / speed;
    velocities[at + 2] = (z * limit) / speed;
  }
}

/** Widens the box by the new places. Most lie within half its size of its middle, which is quick to tell. */
function addSteps(
  positions: Float32Array,
  velocities: Float32Array,
  first: number,
  last: number,
  dt: number,
  box: Boundary,
): void {
  let middleX = 0;
  let middleY = 0;
  let middleZ = 0;
  // No distance is below -1, so the first particle is sure to reach addPoint and give the middle
  // and half sizes real values.
  let halfX = -1;
  let halfY = -1;
  let halfZ = -1;
  for (let at = 3 * first; at < 3 * last; at += 3) {
    const x = positions[at] + velocities[at] * dt;
    const y = positions[at + 1] + velocities[at + 1] * dt;
    const z = positions[at + 2] + velocities[at + 2] * dt;
    positions[at] = x;
    positions[at + 1] = y;
    positions[at + 2] = z;
    const isInside =
      Math.abs(x - middleX) < halfX &&
      Math.abs(y - middleY) < halfY &&
      Math.abs(z - middleZ) < halfZ;
    if (isInside) continue;
    // Reads the places back from the array, where they are rounded to 32 bits, so that the box
    // fits the stored numbers.
    addPoint(box, positions[at], positions[at + 1], positions[at + 2]);
    // Taken from the whole box, which also holds what was added before this particle.
    middleX = (box.xmin + box.xmax) / 2;
    middleY = (box.ymin + box.ymax) / 2;
    middleZ = (box.zmin + box.zmax) / 2;
    halfX = box.xmax - middleX;
    halfY = box.ymax - middleY;
    halfZ = box.zmax - middleZ;
  }
}

function turn(
  scaleRotations: Float32Array,
  speeds: Float32Array,
  first: number,
  last: number,
  dt: number,
): void {
  for (let index = first; index < last; index++) {
    scaleRotations[2 * index + 1] += speeds[index] * dt;
  }
}

function grow(
  ages: Float32Array,
  lifetimes: Float32Array,
  first: number,
  last: number,
  dt: number,
): void {
  // Never behind the array: the browser then need not check every place.
  const end = Math.min(last, ages.length);
  for (let index = first; index < end; index++) {
    // An age stops exactly at the lifetime: with a lifetime of 1, an age of 0.98 and a step of
    // 0.04 give 1, not 1.02. An age already at or past it is left alone, and an infinite lifetime
    // is never reached.
    const age = ages[index] + dt;
    if (age < lifetimes[index]) ages[index] = age;
    else if (ages[index] < lifetimes[index]) ages[index] = lifetimes[index];
  }
}

function createAttributes(count: number, params: ParticleSystemParams): ParticleAttributes {
  // Arrays that weren't asked for stay null, and the code above tests for that before using them.
  // The scaleRotations exist in any case and alternate between 1 and 0, which is size 1 and
  // rotation 0 for each slot.
  return {
    stopped: createFlags(count),
    dead: createFlags(count),
    positions: new Float32Array(3 * count),
    velocities: new Float32Array(3 * count),
    colors: params.colors ? new Uint8Array(4 * count) : null,
    // Unless a creator says otherwise, particles live for ever.
    lifetimes: params.lifetimes ? new Float32Array(count).fill(Infinity) : null,
    ages: params.lifetimes ? new Float32Array(count) : null,
    paths: params.paths ? new Uint8Array(count) : null,
    traps: params.traps ? new Uint32Array(count) : null,
    scaleRotations: Float32Array.from({ length: 2 * count }, (_, index) => 1 - (index % 2)),
    rotationSpeeds: params.rotationSpeeds ? new Float32Array(count) : null,
    uvTranslates: params.uvTranslates ? new Float32Array(2 * count) : null,
    spriteFrameDuration: params.spriteFrameDuration ? new Float32Array(count) : null,
    spriteFrameCounter: params.spriteFrameCounter ? new Uint8Array(count) : null,
    spriteCurrentTime: params.spriteCurrentTime ? new Float32Array(count) : null,
  };
}

/** Their buffer can also be read four flags at a time. */
function createFlags(count: number): Uint8Array {
  // A Uint32Array needs a buffer whose length divides by 4. For 5 particles the buffer has 8
  // bytes, of which this view shows 5.
  return new Uint8Array(new ArrayBuffer(4 * Math.ceil(count / 4)), 0, count);
}
