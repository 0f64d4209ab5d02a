/**
 * Small vector arithmetic for the shapes: the functions return new triples and leave their
 * arguments alone.
 */
export type Vec = readonly [x: number, y: number, z: number];

export function add(a: Vec, b: Vec): Vec {
  return [a[0] + b[0], a[1] + b[1], a[2] + b[2]];
}

export function subtract(a: readonly number[], b: readonly number[]): Vec {
  return [a[0] - b[0], a[1] - b[1], a[2] - b[2]];
}

export function scale([x, y, z]: Vec, factor: number): Vec {
  return [x * factor, y * factor, z * factor];
}

export function dot(a: readonly number[], b: readonly number[]): number {
  return a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
}

export function cross(a: Vec, b: Vec): Vec {
  return [a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]];
}

/**
 * A zero vector comes back as zero: its length gives way to 1, so no division by zero spreads NaN
 * into the distances.
 */
export function normalize(vector: Vec): Vec {
  return scale(vector, 1 / (Math.hypot(...vector) || 1));
}
