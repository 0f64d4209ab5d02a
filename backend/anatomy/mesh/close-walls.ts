/*
 * Fills the gap between paired loops of open edges with flat rings of triangles. The edges lead
 * from each corner to the next; they are followed into loops, each loop is paired with the nearest
 * one left, and the two are joined by a strip. Corners and triangles are extended in place, while
 * the map of edges is left as it was.
 */
import { add, cross, normalize, subtract, type Vec } from '../shapes';

/** Position and normal. */
type Corner = number[];

/** Lays a flat ring between the outer and the inner edge of each vessel that is cut through. */
export function closeWalls(
  corners: Corner[],
  triangles: number[],
  edges: Map<number, number>,
): void {
  const loops = findLoops(edges);
  // Each round uses up two loops, so a single one left over gets no ring.
  while (loops.length > 1) {
    const loop = loops.pop()!;
    // Measured from just one corner of the loop, to all corners of the other.
    const gaps = loops.map((other) => getGap(corners, loop[0], other));
    const [other] = loops.splice(gaps.indexOf(Math.min(...gaps)), 1);
    addRing(corners, triangles, loop, other);
  }
}

function findLoops(edges: Map<number, number>): number[][] {
  const loops: number[][] = [];
  const left = new Map(edges);
  for (const start of edges.keys()) {
    const loop: number[] = [];
    for (let at: number | undefined = start; at !== undefined && left.has(at);) {
      loop.push(at);
      const next = left.get(at);
      left.delete(at);
      at = next;
    }
    // Starts that an earlier loop has already used give empty loops, which are dropped here too.
    if (loop.length > 2) loops.push(loop);
  }
  return loops;
}

function getGap(corners: Corner[], from: number, loop: number[]): number {
  return Math.min(...loop.map((to) => getDistance(corners, from, to)));
}

function getDistance(corners: Corner[], a: number, b: number): number {
  return Math.hypot(...subtract(corners[a], corners[b]));
}

/** Walks along both edges at once, which run in opposite directions, and always takes the shorter way across. */
function addRing(corners: Corner[], triangles: number[], one: number[], other: number[]): void {
  const gaps = other.map((corner) => getDistance(corners, one[0], corner));
  const start = gaps.indexOf(Math.min(...gaps));
  const a = [...one, one[0]];
  // Both lists end with the corner they began with. If other is [p, q, r] and q is nearest, b is
  // [q, p, r, q].
  const b = [...other.slice(start), ...other.slice(0, start + 1)].reverse();
  const ring: number[] = [];
  for (let i = 0, j = 0; i < one.length || j < other.length;) {
    // Once one edge is used up, only the other can advance.
    const isOneNext =
      j === other.length ||
      (i < one.length &&
        getDistance(corners, a[i + 1], b[j]) < getDistance(corners, a[i], b[j + 1]));
    if (isOneNext) ring.push(a[i], a[++i], b[j]);
    else ring.push(a[i], b[j + 1], b[j++]);
  }
  const normal = findNormal(corners, ring);
  const copies = new Map<number, number>();
  for (const corner of ring) {
    if (!copies.has(corner)) {
      // Ring corners are copies, so that the flat normal leaves the shading of the walls alone.
      // Triangles of the ring share them.
      copies.set(corner, corners.push([...corners[corner].slice(0, 3), ...normal]) - 1);
    }
    triangles.push(copies.get(corner)!);
  }
}

function findNormal(corners: Corner[], triangles: number[]): Vec {
  let sum: Vec = [0, 0, 0];
  for (let t = 0; t < triangles.length; t += 3) {
    const [a, b, c] = triangles.slice(t, t + 3).map((corner) => corners[corner]);
    // The cross product grows with the triangle's area, so slivers hardly sway the normal.
    sum = add(sum, cross(subtract(b, a), subtract(c, a)));
  }
  return normalize(sum);
}
