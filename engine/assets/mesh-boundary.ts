import type { Boundary } from '../types';

/** Nothing of a body is so far from its middle. */
const FARTHEST = 100_000;

/**
 * The box around the vertices of a mesh; null when there are none, or when one is no place in the world: it would take
 * the view of everything else along. Hot: reads every mesh whole.
 */
export function findBoundary(
  positions: ArrayLike<number> = [],
  decodeMatrix?: ArrayLike<number> | null,
): Boundary | null {
  const min = [FARTHEST, FARTHEST, FARTHEST];
  const max = [-FARTHEST, -FARTHEST, -FARTHEST];
  const count = 3 * Math.floor(positions.length / 3);
  for (let i = 0; i < count; i++) {
    const axis = i % 3;
    const m = decodeMatrix;
    const value = m ? positions[i] * m[5 * axis] + m[12 + axis] : positions[i];
    if (!(Math.abs(value) <= FARTHEST)) return null;
    if (value < min[axis]) min[axis] = value;
    if (value > max[axis]) max[axis] = value;
  }
  const [xmin, ymin, zmin] = min;
  const [xmax, ymax, zmax] = max;
  return count ? { xmin, ymin, zmin, xmax, ymax, zmax } : null;
}
