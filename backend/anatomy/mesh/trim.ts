/*
 * Clips a triangle mesh against a shape: the distances at the corners tell which are kept, and
 * triangles across the border are cut along it. Pieces that meet share their corners, so the
 * result stays joined.
 */
import type { Mesh } from '../formats/quantize';
import type { Shape } from '../shapes';

/** Cuts off what lies outside, and leaves the mesh open there. */
export function trim({ positions, normals, indices }: Mesh, within: Shape): Mesh {
  const corners: number[][] = [];
  const places = new Map<string, number>();
  const triangles: number[] = [];
  const distances = Array.from({ length: positions.length / 3 }, (_, corner) =>
    within.at(positions[3 * corner], positions[3 * corner + 1], positions[3 * corner + 2]),
  );
  /** A corner between two others, where the cut runs; or one of them. */
  const place = (a: number, b: number): number => {
    // The key ignores direction, so two triangles that share an edge get the same cut corner,
    // whichever way they run along it.
    const key = a < b ? `${a} ${b}` : `${b} ${a}`;
    const known = places.get(key);
    if (known !== undefined) return known;
    // Distances of -1 and 3 give -1 / (-1 - 3) = 0.25, a quarter of the way from a to b.
    const share = a === b ? 0 : distances[a] / (distances[a] - distances[b]);
    const between = (values: Float32Array) =>
      [0, 1, 2].map((i) => values[3 * a + i] + share * (values[3 * b + i] - values[3 * a + i]));
    places.set(key, corners.length);
    return corners.push([...between(positions), ...between(normals)]) - 1;
  };
  for (let t = 0; t < indices.length; t += 3) {
    const outline: number[] = [];
    for (let side = 0; side < 3; side++) {
      const [from, to] = [indices[t + side], indices[t + ((side + 1) % 3)]];
      if (distances[from] <= 0) outline.push(place(from, from));
      if (distances[from] <= 0 !== distances[to] <= 0) outline.push(place(from, to));
    }
    // The outline has no corners, three or four. Four make two triangles, which turn the same way
    // as the old one.
    for (let i = 2; i < outline.length; i++) triangles.push(outline[0], outline[i - 1], outline[i]);
  }
  return {
    positions: new Float32Array(corners.flatMap((corner) => corner.slice(0, 3))),
    normals: new Float32Array(corners.flatMap((corner) => corner.slice(3))),
    indices: new Uint32Array(triangles),
  };
}
