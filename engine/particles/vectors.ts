import { vec3 } from 'gl-matrix';

// Both are hot: the methods of typed arrays would cost more than what is done with the vector.

/** One particle's vector among those of all. */
export function readVector(values: ArrayLike<number>, index: number, out: vec3): vec3 {
  return vec3.set(out, values[3 * index], values[3 * index + 1], values[3 * index + 2]);
}

export function writeVector(values: Float32Array, index: number, vector: vec3): void {
  values[3 * index] = vector[0];
  values[3 * index + 1] = vector[1];
  values[3 * index + 2] = vector[2];
}
