/*
 * Tries the particle components on small hand-made attribute arrays. Creators and updaters run
 * from tables: createParticle fills the arrays, fixChance pins the random draws, the component is
 * built from its config entry and run over an index range, and read fetches the arrays that the
 * expected values name. Paths and constraints are built directly, and some run in sequences where
 * earlier steps leave state behind, such as trap bits or the place on the path.
 */
import { Orvex } from '../orvex';
import type { ComponentEntry, ParticleAttributes } from './particle-types';
import { Path } from './path';
import { random } from './random';

const { constraints, creators, shapes, updaters } = Orvex.particles;

/**
 * From frame 0 to 15 there are fifteen steps, so an animation of 1 second is expected to give 1 /
 * 15 = 0.067 seconds a frame.
 */
const SHEET = { spriteRows: 4, spriteCols: 4, spriteStartFrame: 0, spriteEndFrame: 15 };

type Values = Partial<Record<keyof ParticleAttributes, number[]>>;

/** One particle, with every number there is. */
function createParticle(values: Values = {}): ParticleAttributes {
  const particle: ParticleAttributes = {
    stopped: new Uint8Array(1),
    dead: new Uint8Array(1),
    positions: new Float32Array(3),
    velocities: new Float32Array(3),
    colors: new Uint8Array(4),
    lifetimes: new Float32Array(1),
    ages: new Float32Array(1),
    paths: new Uint8Array(1),
    traps: new Uint32Array(1),
    scaleRotations: new Float32Array(2),
    rotationSpeeds: new Float32Array(1),
    uvTranslates: new Float32Array(2),
    spriteFrameDuration: new Float32Array(1),
    spriteFrameCounter: new Uint8Array(1),
    spriteCurrentTime: new Float32Array(1),
  };
  for (const [name, list] of Object.entries(values)) {
    // A list shorter than its array leaves the rest at zero; a longer one makes set throw.
    particle[name as keyof ParticleAttributes]!.set(list);
  }
  return particle;
}

/** What the particle now has of the numbers named. */
function read(particle: ParticleAttributes, values: Values): Values {
  const names = Object.keys(values) as (keyof ParticleAttributes)[];
  // Hides float32 noise beyond three decimals. The + 0 turns -0 into 0, which toEqual would tell
  // apart.
  const round = (value: number) => +value.toFixed(3) + 0;
  return Object.fromEntries(names.map((name) => [name, Array.from(particle[name]!, round)]));
}

/** Chance gives these numbers in turn, and the last one for ever. */
function fixChance(...draws: number[]): void {
  // The last number stays in the list, so a test need not know how many draws a component makes.
  vi.spyOn(random, 'draw').mockImplementation(() => (draws.length > 1 ? draws.shift()! : draws[0]));
}

afterEach(() => vi.restoreAllMocks());

describe('creators', () => {
  // Scaling comes before moving: the sphere's draws give (0.5, 0, 0), doubling x makes (1, 0, 0),
  // and the shift makes (1, 1, 0).
  const volume = { translate: [0, 1, 0], scale: [2, 1, 1] };

  // Rows hold the entry, the draws in the order in which they are asked for, and the numbers
  // expected. A draw of 0 takes an average to its lower end, 2 - 0.5 = 1.5, and 0.75 goes half of
  // the way up, 2 + 0.5 · 1 = 2.5.
  it.each<[ComponentEntry, number[], Values]>([
    [
      { type: 'DirectionalVelocity', directionAverage: [0, 0, 2], forceAverage: 3 },
      [0],
      { velocities: [0, 0, 3] },
    ],
    [{ type: 'RandomVelocity', forceAverage: 3 ** 0.5 }, [0.75], { velocities: [1, 1, 1] }],
    [{ type: 'PointPosition', position: [1, 2, 3] }, [0], { positions: [1, 2, 3] }],
    [{ type: 'SpherePosition', ...volume }, [0.5, 0.25, 0.5], { positions: [1, 1, 0] }],
    [{ type: 'CubePosition', ...volume }, [0], { positions: [-1, 0.5, -0.5] }],
    [{ type: 'CylinderPosition', ...volume }, [0, 0.5, 0.75], { positions: [1, 1.5, 0] }],
    [{ type: 'Lifetime', average: 2, variance: 0.5 }, [0], { lifetimes: [1.5], ages: [0] }],
    [{ type: 'RandomScale', average: 2, variance: 1 }, [0.75], { scaleRotations: [2.5, 0] }],
    [{ type: 'RandomRotation', average: 90 }, [0], { scaleRotations: [0, 1.571] }],
    [{ type: 'RandomRotationSpeed', average: 180 }, [0], { rotationSpeeds: [3.142] }],
    [{ type: 'SpriteAnimationDuration', average: 1 }, [0], { spriteFrameDuration: [0.067] }],
    [{ type: 'SolidColor', color: [9, 8, 7, 6] }, [0], { colors: [9, 8, 7, 6] }],
  ])('%j', (entry, draws, expected) => {
    fixChance(...draws);
    const particle = createParticle();
    new creators[entry.type](entry, SHEET).create(0, 1, particle);
    expect(read(particle, expected)).toEqual(expected);
  });
});

describe('updaters', () => {
  const force = { position: [0, 0, 0], forceAverage: 10 };
  const colors = [
    [255, 0, 0, 255],
    [0, 0, 255, 255],
  ];

  // Forces act for 0.1 seconds. Outside its radius Gravity falls with the square of the distance,
  // 10 / 4 · 0.1 = 0.25 at 2; inside it weakens towards the centre, 10 · 0.5 · 0.1 = 0.5 at 0.5.
  // Rows with the particle at the very centre guard against NaN from a direction without length.
  // Half of 255 is 127.5, which the byte array cuts to 127.
  it.each<[ComponentEntry, Values, Values]>([
    [
      { type: 'UniformForce', directionAverage: [0, -2, 0], forceAverage: 10 },
      { velocities: [1, 0, 0] },
      { velocities: [1, -1, 0] },
    ],
    [{ type: 'RadialForce', ...force }, { positions: [2, 0, 0] }, { velocities: [1, 0, 0] }],
    [{ type: 'RadialForce', ...force }, {}, { velocities: [0, 0, 0] }],
    [
      { type: 'Gravity', ...force, radius: 1 },
      { positions: [2, 0, 0] },
      { velocities: [-0.25, 0, 0] },
    ],
    [
      { type: 'Gravity', ...force, radius: 1 },
      { positions: [0.5, 0, 0] },
      { velocities: [-0.5, 0, 0] },
    ],
    [{ type: 'Gravity', ...force, radius: 1 }, {}, { velocities: [0, 0, 0] }],
    [
      { type: 'AxisForce', ...force, direction: [0, 5, 0] },
      { positions: [0, 7, 2] },
      { velocities: [0, 0, 1] },
    ],
    [
      { type: 'BrownianMotion', frequency: 6, forceAverage: 10 * 3 ** 0.5 },
      {},
      { velocities: [0, 0, 0] },
    ],
    [
      { type: 'AgeColorBlend', colors },
      { ages: [1], lifetimes: [2] },
      { colors: [127, 0, 127, 255] },
    ],
    [
      { type: 'AgeColorBlend', colors },
      { ages: [2], lifetimes: [2] },
      { colors: [0, 0, 255, 255] },
    ],
  ])('%j changes %j to %j in a tenth of a second', (entry, before, after) => {
    fixChance(0.5);
    const particle = createParticle(before);
    new updaters[entry.type](entry, SHEET).update(0, 1, particle, 0.1);
    expect(read(particle, after)).toEqual(after);
  });

  it.each([
    ['UniformForce', 1],
    ['RadialForce', 2],
  ])('%s of 1, with a variance of -1, pushes at most by %d', (type, most) => {
    // At a draw of 0 a negative variance raises the value, 1 - (-1) = 2. RadialForce is expected
    // to let that through, UniformForce to stay at 1.
    fixChance(0);
    const particle = createParticle({ positions: [5, 0, 0] });
    const places = { position: [0, 0, 0], directionAverage: [1, 0, 0] };
    const force = new updaters[type]({ type, ...places, forceAverage: 1, forceVariance: -1 }, {});
    force.update(0, 1, particle, 1);
    expect(particle.velocities[0]).toBe(most);
  });

  it('Friction takes its share in a second, whatever the steps', () => {
    const particle = createParticle({ velocities: [4, 0, 0] });
    const friction = new updaters['Friction']({ type: 'Friction', friction: 0.5 }, {});
    // Uneven steps that add up to one second must leave 4 · 0.5 = 2. Scaling by 1 - friction · dt
    // would give 4 · 0.95 · 0.8 · 0.75 = 2.28.
    for (const dt of [0.1, 0.4, 0.5]) friction.update(0, 1, particle, dt);
    expect(particle.velocities[0]).toBeCloseTo(2);
  });

  it('BrownianMotion kicks now and then', () => {
    const motion = { type: 'BrownianMotion', frequency: 5, forceAverage: 10 * 3 ** 0.5 };
    const particle = createParticle();
    // The first draw decides whether to kick, and 0.49 lies just under 5 · 0.1 = 0.5. The three
    // equal draws give a direction with equal parts, so the push of 10 · √3 · 0.1 adds 1 on each
    // axis.
    fixChance(0.49, 0.75, 0.75, 0.75, 0.5);
    new updaters['BrownianMotion'](motion, {}).update(0, 1, particle, 0.1);
    expect(read(particle, { velocities: [] })).toEqual({ velocities: [1, 1, 1] });
  });

  it('act on one side of a shape only', () => {
    const push = { type: 'UniformForce', directionAverage: [1, 0, 0], forceAverage: 10 };
    const updater = new updaters['UniformForce'](push, {});
    const shape = new shapes['Sphere']({ type: 'Sphere' });
    Object.assign(updater, { shape, shapeDirection: 'out' });
    // Those at 2, 3 and 4 lie outside the sphere, with two inside ones between them, so a mix-up
    // of indices would show. The sixth is beyond the range given to update.
    const places = [2, 0, 0.5, 3, 4, 0];
    const positions = new Float32Array(places.flatMap((x) => [x, 0, 0]));
    const velocities = new Float32Array(positions.length);
    updater.update(0, 5, { ...createParticle(), positions, velocities }, 0.1);
    expect([...velocities].filter((_, i) => i % 3 === 0)).toEqual([1, 0, 0, 1, 1, 0]);
  });

  it('SpriteAnimation runs through the whole sheet, row by row from the top', () => {
    const particle = createParticle({ spriteFrameDuration: [0.05] });
    const sprites = new updaters['SpriteAnimation']({ type: 'SpriteAnimation' }, SHEET);
    // Two steps of 0.04 pass the 0.05 of a frame once. The time must then start from zero, as
    // carrying over the 0.03 left would skip cells. The 34 steps make 17 frames, enough to see the
    // wrap from 15 to 0.
    const cells = Array.from({ length: 34 }, () => {
      sprites.update(0, 1, particle, 0.04);
      const [u, v] = particle.uvTranslates!;
      // Turns the offset back into a cell number. The top row has v = 0.75, so with u = 0.25 this
      // is 1 + 4 · (3 - 3) = 1.
      return 4 * u + 4 * (3 - 4 * v);
    });
    const shown = cells.filter((_, step) => step % 2);
    expect(shown).toEqual(shown.map((_, step) => (step + 1) % 16));
  });
});

describe('a path', () => {
  const node = (...position: number[]) => ({ position, radius: 1, forceAverage: 10 });

  function createPath(): Path {
    const path = new Path();
    for (const place of [node(0, 0, 0), node(10, 0, 0), node(10, 10, 0)]) path.addNode(place);
    return path;
  }

  it('leads from node to node, and ends behind the last one', () => {
    const path = createPath();
    const particle = createParticle({ positions: [-3, 0, 0] });
    const steps = [
      [-3, 0, 0],
      [0.5, 0, 0],
      [10.5, 0, 0],
      [10, 10.5, 0],
    ].map((position) => {
      particle.positions.set(position);
      path.update(0, 1, particle, 0.1);
      return [particle.paths![0], ...particle.velocities];
    });
    // Columns are the index of the node aimed at and the velocity. A step adds 10 · 0.1 = 1; at
    // the bend the speed of 2 turns from x to y and grows to 3. Behind the last node the index
    // equals the node count, and nothing pushes further.
    expect(steps).toEqual([
      [0, 1, 0, 0],
      [1, 2, 0, 0],
      [2, 0, 3, 0],
      [3, 0, 3, 0],
    ]);
    new constraints.PathKill(path).constrain(0, 1, particle);
    new constraints.PathStop(path).constrain(0, 1, particle);
    expect([particle.dead[0], particle.stopped[0]]).toEqual([1, 1]);
  });

  it('keeps particles in its tube, also when a node has moved', () => {
    const path = createPath();
    const tube = new constraints.PathRadius(path);
    const particle = createParticle({ positions: [5, 3, 0], paths: [1] });
    tube.constrain(0, 1, particle);
    expect([...particle.positions]).toEqual([5, 1, 0]);
    // The tube shares the path's node array, so it need not be rebuilt. The stretch now runs along
    // y, so x is cut from 5 to the radius of 1.
    path.updateNode(1, { position: [0, 10, 0] });
    particle.positions.set([5, 3, 0]);
    tube.constrain(0, 1, particle);
    expect([...particle.positions]).toEqual([1, 3, 0]);
  });
});

describe('constraints', () => {
  it.each([
    [1, 2, 0],
    [2, 2, 1],
  ])('at the age of %d, with %d to live, end a life: %d', (age, lifetime, ends) => {
    const particle = createParticle({ ages: [age], lifetimes: [lifetime] });
    new constraints.LifetimeKill().constrain(0, 1, particle);
    new constraints.LifetimeStop().constrain(0, 1, particle);
    expect([particle.dead[0], particle.stopped[0]]).toEqual([ends, ends]);
  });

  it('spare in a trap what was born there, until it comes back', () => {
    const ball = new shapes['Sphere']({ type: 'Sphere' });
    const particle = createParticle();
    // Index 31 is the top bit of the mask, where signed arithmetic turns negative. Inside at 0 the
    // particle is spared, at 2 the trap is armed, and at 0.5 it kills.
    const kill = new constraints.ShapeKill(ball, 'in', 31);
    const dead = [0, 2, 0.5].map((x) => {
      particle.positions[0] = x;
      kill.constrain(0, 1, particle);
      return particle.dead[0];
    });
    expect(dead).toEqual([0, 0, 1]);
    const stop = new constraints.ShapeStop(ball, 'out', -1);
    stop.constrain(0, 1, particle);
    expect(particle.stopped[0]).toBe(0);
  });

  it('bounce off the floor', () => {
    const floor = new shapes['Plane']({ type: 'Plane' });
    const particle = createParticle({ positions: [1, -0.5, 0], velocities: [3, -2, 0] });
    // The depth of 0.5 is undone and the fall of 2 becomes a rise of 2, while the speed along the
    // floor stays 3.
    new constraints.ShapeBounce(floor, 'in', -1).constrain(0, 1, particle);
    expect(read(particle, { positions: [], velocities: [] })).toEqual({
      positions: [1, 0, 0],
      velocities: [3, 2, 0],
    });
  });
});
