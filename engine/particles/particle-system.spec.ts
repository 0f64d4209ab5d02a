/*
 * Runs whole particle systems, from config to pixels, with chance held at 0.5. The helper start
 * parses a config, enables the system and calls update at second 10, which sets the clock and
 * emits nothing. The helper fill goes on to 10.04, when the system is full, and lays the particles
 * out along x, so that their order can be read off. Since update takes a time and not a step, the
 * tests pass it later and later seconds.
 */
import { startEngine } from '../start-for-tests';
import { Orvex } from '../orvex';
import type { ParticleSystem } from './particle-system';
import type { ParticleSystemConfig } from './particle-types';
import { random } from './random';

const { log, particles, renderer } = Orvex;

describe('particle systems', () => {
  beforeAll(startEngine);
  // The void matters: the spy is a function, and Vitest would call a function returned from
  // beforeEach as its cleanup.
  beforeEach(() => void vi.spyOn(random, 'draw').mockReturnValue(0.5));
  afterEach(() => {
    vi.restoreAllMocks();
    particles.destroyAll();
  });

  function start(config: Partial<ParticleSystemConfig> = {}): ParticleSystem {
    particles.parse([{ id: 'dust', numParticles: 10, ...config }]);
    const system = particles.systems['dust'];
    system.enable();
    system.update(10);
    return system;
  }

  /** Ten particles at x = 0 to 9. */
  function fill(config: Partial<ParticleSystemConfig> = {}): ParticleSystem {
    const system = start({ emissionAverage: 1000, ...config });
    // 1000 a second for 0.04 seconds would be 40, more than the 10 there is room for.
    system.update(10.04);
    system.attributes.positions.forEach((_, at, all) => (all[at] = at % 3 ? 0 : at / 3));
    return system;
  }
  const places = ({ attributes, numParticles }: ParticleSystem) =>
    Array.from({ length: numParticles }, (_, index) => attributes.positions[3 * index]);

  it('names what has no name, and leaves out what it can’t build', () => {
    const error = vi.spyOn(log, 'error').mockReturnValue();
    const position = { type: 'PointPosition', position: [0, 0, 0] };
    // Four entries fail: a type that is merely a name inherited by plain objects, the second use
    // of both, an unknown shape, and PathKill without a path.
    const configs: ParticleSystemConfig[] = [
      {
        numParticles: 1,
        creators: [position, { ...position, id: 'both' }, position, { type: 'toString' }],
        updaters: [
          { type: 'Friction', friction: 0 },
          { type: 'Friction', friction: 0, id: 'both' },
          { type: 'Friction', friction: 0, shape: { type: 'Cone' } },
        ],
        constraints: [{ type: 'LifetimeKill' }, { type: 'PathKill' }],
      },
    ];
    const original = structuredClone(configs);
    const done = vi.fn();
    particles.parse(configs, done);
    particles.parse([], done);

    expect(done).toHaveBeenCalledTimes(2);
    expect(configs).toEqual(original);
    const [system] = Object.values(particles.systems);
    // Failed entries without an id use up a number, which is why 3 and 5 are missing; the one
    // named both does not.
    expect(Object.keys(system.components)).toEqual(['__CR1', 'both', '__CR2', '__UP4', '__CN6']);
    expect(error).toHaveBeenCalledTimes(4);
    expect(error).toHaveBeenCalledWith('Component both already exists. Skipping.');
  });

  it('forgets what was still loading when all were destroyed', () => {
    const load = vi.spyOn(Orvex.assets.textures, 'load').mockReturnValue();
    const done = vi.fn();
    particles.parse([{ id: 'dust', numParticles: 1 }], done);
    particles.destroyAll();
    // The second argument is the callback for the end of loading. Called after destroyAll, it must
    // report done without bringing the system back.
    load.mock.calls[0][1]();
    expect(done).toHaveBeenCalledOnce();
    expect(particles.systems).toEqual({});
  });

  // Rate times seconds decides: 0.495 gives none, 0.528 gives one, 1.485 also one, and 2000 stops
  // at the capacity of 10.
  it.each([
    [45, 0.033, 1],
    [15, 0.033, 0],
    [16, 0.033, 1],
    [1000, 2, 10],
  ])('emits of %d a second in %d seconds %d', (emissionAverage, seconds, count) => {
    const system = start({ emissionAverage });
    expect(system.numParticles).toBe(0);
    system.update(10 + seconds);
    expect(system.numParticles).toBe(count);
    // A time before the last one must not emit.
    system.update(5);
    expect(system.numParticles).toBe(count);
  });

  it('moves no faster than it may, and no farther than in a frame', () => {
    const velocity = {
      type: 'DirectionalVelocity',
      directionAverage: [1, 0, 0],
      forceAverage: 100,
    };
    const system = start({ emissionAverage: 1000, maxSpeed: 10, creators: [velocity] });
    system.update(12);
    // Two seconds have passed, but the step counts as 0.04 and the speed is cut to 10, so the way
    // is 10 · 0.04 = 0.4.
    expect(system.attributes.positions[0]).toBeCloseTo(0.4);
    expect(system.attributes.velocities[0]).toBeCloseTo(10);
    expect(system.getBoundary()).toMatchObject({ xmin: system.attributes.positions[0] });
  });

  it('knows the box around all of them, the stopped ones too', () => {
    const system = fill();
    system.emissionAverage = 0;
    const heights = [3, NaN, 1, 2, -4, 0, 5, -1, 0, 2];
    // The greatest height, 5, belongs to the particle that stops, and NaN must not spread into the
    // box.
    heights.forEach((y, index) => (system.attributes.positions[3 * index + 1] = y));
    system.attributes.stopped[6] = 1;
    system.update(10.08);
    system.update(10.12);
    expect(system.activeParticlesBegin).toBe(1);
    expect(system.getBoundary()).toEqual({ xmin: 0, xmax: 9, ymin: -4, ymax: 5, zmin: 0, zmax: 0 });
  });

  it('fills the places of the dead from the end', () => {
    const system = fill();
    for (const index of [2, 4, 9]) system.attributes.dead[index] = 1;
    system.emissionAverage = 0;
    system.update(10.08);
    // Slot 2 takes the last living one, 8, as 9 is dead itself; slot 4 then takes 7.
    expect(places(system)).toEqual([0, 1, 8, 3, 7, 5, 6]);
    expect(system.attributes.dead.slice(0, 7)).toEqual(new Uint8Array(7));
  });

  it('gathers the stopped in front, where nothing moves them', () => {
    const force = { type: 'UniformForce', directionAverage: [0, 1, 0], forceAverage: 100 };
    const system = fill({ updaters: [force] });
    system.emissionAverage = 0;
    for (const index of [3, 5]) system.attributes.stopped[index] = 1;
    system.update(10.08);
    // Particle 3 swaps places with 0, then 5 with 1, so the moving ones don't keep their order.
    expect(places(system)).toEqual([3, 5, 2, 0, 4, 1, 6, 7, 8, 9]);
    expect(system.activeParticlesBegin).toBe(2);
    const { positions } = system.attributes;
    const heights = () => [positions[1], positions[4], positions[7]];
    const [first, second, third] = heights();
    system.update(10.12);
    // Three steps of 100 · 0.04 = 4 make a speed of 12, so the third particle rises by 12 · 0.04 =
    // 0.48.
    expect(heights()).toEqual([first, second, expect.closeTo(third + 0.48, 1)]);
  });

  it('stands still while it is off, and begins anew after a reset', () => {
    const system = fill();
    system.disable();
    system.update(99);
    expect([system.previousTime, system.numParticles]).toEqual([10.04, 10]);
    system.reset();
    system.emissionAverage = 0;
    system.enable();
    system.update(99);
    expect(system.numParticles).toBe(0);
  });

  it('shows its particles', () => {
    const scene = renderer.getScene();
    const position = { type: 'PointPosition', position: [0, 0, 0] };
    const color = { type: 'SolidColor', color: [255, 0, 0, 255] };
    start({ emissionAverage: 1000, pointSize: 30, creators: [position, color] }).update(10.04);
    scene.setCamera({ eye: [0, 0, 10], look: [0, 0, 0], up: [0, 1, 0] });
    const entry = { x: 32, y: 32, r: 0, g: 0, b: 0, a: 0 };
    scene.readPixels([entry], 1);
    // A white or grey point would have as much green as red and fail here.
    expect(entry.r).toBeGreaterThan(entry.g + 50);
  });
});
