import { vec3 } from 'gl-matrix';

/** Every chance in a particle system comes from here. */
export const random = {
  /** From 0 up to, but not including, 1. */
  draw: (): number => Math.random(),
};

export function spread(average: number, variance: number): number {
  return variance ? average + (2 * random.draw() - 1) * variance : average;
}

/** A negative variance counts as none. */
export function spreadUpwards(average: number, variance: number): number {
  return variance > 0 ? spread(average, variance) : average;
}

/** Leans towards the diagonals of the axes. */
export function drawDirection(out: vec3): vec3 {
  vec3.set(out, spread(0, 1), spread(0, 1), spread(0, 1));
  return vec3.normalize(out, out);
}
