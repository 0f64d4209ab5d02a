import type { Mesh } from '../formats/quantize';
import { add, dot, scale, subtract, type Shape, type Vec } from '../shapes';
import type { Structure } from '../structure';
import { simplify } from './simplify';
import { findCells, joinCells, settle } from './surface';
import { trim } from './trim';

/** Cells of the structure across one of the wall. */
const CELLS = 3;
/** From the wall to either structure, in centimetres, seam and all: whichever is in front is drawn in front. */
const GAP = 0.001;

/** Closes a part that was cut off from a shape. What lies behind the wall is closed by the same faces. */
export function addWall(part: Mesh, { shape, cell, within }: Structure, wall: Shape): Mesh {
  const { positions, normals, indices } = createWall(wall, shape, CELLS * cell);
  const side = wall === within ? 1 : -1;
  const faces: Mesh = {
    positions: positions.map((value, i) => value - side * GAP * normals[i]),
    normals: normals.map((value) => side * value),
    indices: side > 0 ? indices : indices.toReversed(),
  };
  // Each corner of the part takes the place of one of the wall, or the wall would cut it off.
  sew(
    part,
    findSeam(faces).map(([corner]) => [corner, corner]),
  );
  sew(faces, findSeam(part));
  const count = part.positions.length / 3;
  return {
    positions: new Float32Array([...part.positions, ...faces.positions]),
    normals: new Float32Array([...part.normals, ...faces.normals]),
    indices: new Uint32Array([...part.indices, ...faces.indices.map((corner) => corner + count)]),
  };
}

/** The surface of the wall, as far as it lies within the shape. */
function createWall(wall: Shape, shape: Shape, cell: number): Mesh {
  const solid = { ...wall, box: shape.box };
  const whole = settle(joinCells([findCells(solid, cell)], solid, cell), solid, cell);
  const { positions, indices } = trim(whole, shape);
  const edges = new Set(findEdges(indices).flat());
  const net = simplify({ points: Float64Array.from(positions), indices }, cell / 10, edges);
  return settle(net, solid, cell);
}

const cornerAt = ({ positions }: Mesh, corner: number) =>
  [...positions.subarray(3 * corner, 3 * corner + 3)] as unknown as Vec;

/** Both ends of each open edge. */
const findSeam = (mesh: Mesh) =>
  findEdges(mesh.indices).map((edge) => edge.map((corner) => cornerAt(mesh, corner)));

/** Moves the corners along the open edges of a mesh to the nearest places of a seam. */
function sew(mesh: Mesh, seam: Vec[][]): void {
  for (const corner of new Set(findEdges(mesh.indices).flat())) {
    const point = cornerAt(mesh, corner);
    let least = Infinity;
    for (const [from, to] of seam) {
      const way = subtract(to, from);
      const share = dot(subtract(point, from), way) / (dot(way, way) || 1);
      const place = add(from, scale(way, Math.min(Math.max(share, 0), 1)));
      const gap = Math.hypot(...subtract(place, point));
      if (gap >= least) continue;
      least = gap;
      mesh.positions.set(place, 3 * corner);
    }
  }
}

/** The edges that only one triangle has. */
function findEdges(indices: Uint32Array): number[][] {
  const edges = new Map<string, number[]>();
  indices.forEach((from, i) => {
    const to = indices[i % 3 === 2 ? i - 2 : i + 1];
    if (!edges.delete(`${to} ${from}`)) edges.set(`${from} ${to}`, [from, to]);
  });
  return [...edges.values()];
}
