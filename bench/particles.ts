/*
 * Sets the engine's particle update against a plain loop that moves the same points, then counts
 * the buffers that further updates allocate. One set of arrays serves both sides: the loop writes
 * into the positions that the engine's system holds, in turns with the engine's own updates. The
 * counting has to come after the timing, since it puts proxies in place of the window's
 * constructors and leaves them there.
 */
import { startEngine } from './engine-frame';
import { compare, type Figure } from './measure';

const PARTICLES = 20_000;
const TIME_STEP = 1 / 60;
const COUNTED_FRAMES = 100;
/** Measured in one go: after a pause, the first few take longer. */
const FRAMES_PER_SAMPLE = 60;
/** After so many, the browser has compiled them for good. */
const WARM_UP_FRAMES = 10_000;
const BUFFER_TYPES = ['ArrayBuffer', 'Float32Array', 'Uint8Array', 'Uint16Array', 'Uint32Array'];

const config = {
  id: 'bench',
  numParticles: PARTICLES,
  emissionAverage: 100 * PARTICLES,
  creators: [
    { type: 'SpherePosition', translate: [0, 0, 0], scale: [5, 5, 5] },
    { type: 'RandomVelocity', forceAverage: 1, forceVariance: 0.5 },
    { type: 'Lifetime', average: 10, variance: 5 },
    { type: 'SolidColor', color: [200, 20, 20, 255] },
  ],
  updaters: [
    { type: 'UniformForce', directionAverage: [0, -1, 0], forceAverage: 1 },
    { type: 'Friction', friction: 0.2 },
  ],
  constraints: [{ type: 'LifetimeKill' }],
};

export async function measure(): Promise<Figure[]> {
  const { Orvex, window } = await startEngine();
  const { particles, renderer } = Orvex;
  await new Promise<void>((resolve) => particles.parse([config], resolve));
  particles.enable(config.id);
  // Runs on through all phases, so that no update gets an earlier time than the one before: the
  // warm-up alone takes it from 1 to about 167.7.
  let time = 1;
  const update = () => particles.update(config.id, (time += TIME_STEP));
  repeat(update, WARM_UP_FRAMES);
  renderer.getScene().render();
  const move = () => movePoints(particles.systems[config.id].attributes);
  // Both sides run 60 steps in a sample, so the ratio is also that of a single step.
  const ratio = await compare(
    () => repeat(update, FRAMES_PER_SAMPLE),
    () => repeat(move, FRAMES_PER_SAMPLE),
  );
  return [
    {
      name: '20,000 particles, to a bare loop that moves the same points',
      measured: ratio,
      bound: 5,
    },
    {
      name: 'Buffers allocated while they move',
      measured: countBuffers(window, update),
      bound: 0,
    },
  ];
}

function repeat(step: () => void, times: number): void {
  for (let i = 0; i < times; i++) step();
}

/** Takes its arrays as the engine's loops do: of arrays that never change, the browser would make constants. */
function movePoints({ positions, velocities }: Record<'positions' | 'velocities', Float32Array>) {
  for (let at = 0; at < positions.length; at += 3) {
    positions[at] += velocities[at] * TIME_STEP;
    positions[at + 1] += velocities[at + 1] * TIME_STEP;
    positions[at + 2] += velocities[at + 2] * TIME_STEP;
  }
}

/** Counts buffers of the page and of the graphics card. */
function countBuffers(window: Window & typeof globalThis, step: () => void): number {
  let count = 0;
  // One handler serves both kinds of target: construct sees what is made with new, apply sees the
  // calls of bufferData.
  const onCall: ProxyHandler<any> = {
    apply(call, context, args) {
      count++;
      return Reflect.apply(call, context, args);
    },
    // A new Float32Array(30) adds one to the count, a new Float32Array(buffer) adds none.
    construct(Type, args) {
      // Another view of a buffer allocates none.
      if (!(args[0] instanceof window.ArrayBuffer)) count++;
      return Reflect.construct(Type, args);
    },
  };
  const page = window as any;
  for (const type of BUFFER_TYPES) page[type] = new Proxy(page[type], onCall);
  // On the prototype, the replacement also reaches contexts that exist already.
  const gl = page.WebGLRenderingContext.prototype;
  gl.bufferData = new Proxy(gl.bufferData, onCall);
  repeat(step, COUNTED_FRAMES);
  return count;
}
