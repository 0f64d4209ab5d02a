/**
 * One line of the table. Unless its name has a unit, what is measured says how many times as much something takes as what
 * runs beside it.
 */
export interface Figure {
  name: string;
  measured: number;
  /** The most that it may be. */
  bound: number;
}

/** By such a share, things that take the same time, or the same memory, may seem to differ. */
export const TIME_NOISE = 0.1;
export const MEMORY_NOISE = 0.01;

type Step = () => void;

const ROUNDS = 120;
const WARM_UP_ROUNDS = 40;
/** Steps that take less are repeated: clocks are coarse. In milliseconds. */
const SHORTEST_SAMPLE = 1;

/** How many times as long one step takes as another. They take turns, so that both meet the same moods of the machine. */
export async function compare(one: Step, other: Step, rounds = ROUNDS): Promise<number> {
  const times: number[][] = [[], []];
  for (let round = -WARM_UP_ROUNDS; round < rounds; round++) {
    for (const [index, step] of [one, other].entries()) {
      const time = clock(step);
      if (round >= 0) times[index].push(time);
      await nextFrame();
    }
  }
  return median(times[0]) / median(times[1]);
}

/** How many times as large the heap is after many steps, once the garbage is gone. */
export function compareHeap(step: Step, count: number): number {
  const repeat = (times: number) => {
    for (let i = 0; i < times; i++) step();
    gc();
    return (performance as any).memory.usedJSHeapSize as number;
  };
  repeat(WARM_UP_ROUNDS);
  const before = repeat(WARM_UP_ROUNDS);
  return repeat(count) / before;
}

/**
 * Leaves the painting of pixels out, but for one: in software it takes far longer than everything that is measured here.
 */
export function paintOnePixel(gl: WebGLRenderingContext | WebGL2RenderingContext): void {
  gl.enable(gl.SCISSOR_TEST);
  gl.scissor(0, 0, 1, 1);
}

export function median(values: number[]): number {
  const sorted = values.toSorted((a, b) => a - b);
  return sorted[sorted.length >> 1];
}

function clock(step: Step): number {
  const start = performance.now();
  let time = 0;
  let count = 0;
  while (time < SHORTEST_SAMPLE) {
    step();
    count++;
    time = performance.now() - start;
  }
  return time / count;
}

function nextFrame(): Promise<unknown> {
  return new Promise(requestAnimationFrame);
}

/** The browser offers it to measurements. */
declare const gc: () => void;
