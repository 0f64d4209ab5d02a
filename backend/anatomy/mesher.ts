/*
 * Turns a solid, given as a signed distance function, into triangles, with one cell size or with
 * regions of their own fineness. Blocks far from the surface are skipped; elsewhere a cell whose
 * corners differ in sign gets one point, and a grid edge that the surface crosses joins the points
 * of the four cells around it. The points are then moved towards the surface and given normals.
 * With regions this runs once for each part, triangles on the cuts are dropped by asking the whole
 * shape, and the remains become one mesh.
 */
import { common, complement, grow, type Shape } from './shapes';

export interface Mesh {
  positions: Float32Array;
  normals: Float32Array;
  indices: Uint32Array;
}

/** How far parts of a mesh reach into each other, so that no gap shows. */
const OVERLAP = 1.3;

/** Cells on a side of a block: a block without surface is skipped as a whole. */
const BLOCK = 6;
/** Distance functions aren't exact everywhere. */
const DISTRUST = 1.7;

/**
 * The bits of a corner's number are its steps along x, y and z: corner 5 is [1, 0, 1].
 */
const CORNERS = [0, 1, 2, 3, 4, 5, 6, 7].map((i) => [i & 1, (i >> 1) & 1, (i >> 2) & 1]);
const EDGES = CORNERS.flatMap((_, a) =>
  [1, 2, 4].filter((bit) => !(a & bit)).map((bit) => [a, a | bit]),
);

/** Nets a solid: one point for each cell that the surface passes through, joined to its neighbours. */
export function createMesh(shape: Shape, cell: number): Mesh {
  // The margin keeps a surface within the box off the rim of the grid, where edges lack some of
  // their four cells. A side from 0 to 10 with cells of 1 starts at -1.5 and gets ceil(11.5) + 2 =
  // 14 nodes, the last at 11.5.
  const origin = shape.box.min.map((value) => value - 1.5 * cell);
  const size = shape.box.max.map((value, axis) => Math.ceil((value - origin[axis]) / cell) + 2);
  const [nx, ny] = size;
  // NaN stands for a node not asked yet. Cells share their nodes, so this saves calls and makes
  // neighbours agree on the sign.
  const values = new Float32Array(size[0] * size[1] * size[2]).fill(NaN);
  const nodeIndex = (i: number, j: number, k: number) => i + nx * (j + ny * k);
  const sample = (i: number, j: number, k: number) => {
    const index = nodeIndex(i, j, k);
    if (Number.isNaN(values[index])) {
      values[index] = shape.at(origin[0] + i * cell, origin[1] + j * cell, origin[2] + k * cell);
    }
    return values[index];
  };

  const points: number[] = [];
  const pointOfCell = new Map<number, number>();
  const crossings: [i: number, j: number, k: number][] = [];
  const distances = new Float64Array(8);
  forEachNearBlock(shape, origin, size, cell, (i, j, k) => {
    let inside = 0;
    for (let corner = 0; corner < 8; corner++) {
      const [a, b, c] = CORNERS[corner];
      distances[corner] = sample(i + a, j + b, k + c);
      if (distances[corner] < 0) inside++;
    }
    if (inside === 0 || inside === 8) return;
    const sum = [0, 0, 0];
    let count = 0;
    for (const [a, b] of EDGES) {
      if (distances[a] < 0 === distances[b] < 0) continue;
      // The signs differ here, so the divisor can't be zero.
      const t = distances[a] / (distances[a] - distances[b]);
      for (let axis = 0; axis < 3; axis++) {
        sum[axis] += CORNERS[a][axis] + t * (CORNERS[b][axis] - CORNERS[a][axis]);
      }
      count++;
    }
    // Has to come before the push, while the length still gives the index of the new point.
    pointOfCell.set(nodeIndex(i, j, k), points.length / 3);
    points.push(
      origin[0] + (i + sum[0] / count) * cell,
      origin[1] + (j + sum[1] / count) * cell,
      origin[2] + (k + sum[2] / count) * cell,
    );
    crossings.push([i, j, k]);
  });

  const indices: number[] = [];
  for (const [i, j, k] of crossings) {
    const here = sample(i, j, k) < 0;
    for (let axis = 0; axis < 3; axis++) {
      const step = [0, 0, 0];
      step[axis] = 1;
      // Only the three edges from the cell's first node count here. The other nine start at nodes
      // of neighbouring cells, so no edge is joined twice.
      if (here === sample(i + step[0], j + step[1], k + step[2]) < 0) continue;
      // The four cells around this edge.
      const [u, v] = [(axis + 1) % 3, (axis + 2) % 3].map((other) => {
        const back = [0, 0, 0];
        back[other] = 1;
        return back;
      });
      const around = [
        [0, 0],
        [1, 0],
        [1, 1],
        [0, 1],
      ].map(([a, b]) =>
        pointOfCell.get(
          nodeIndex(i - a * u[0] - b * v[0], j - a * u[1] - b * v[1], k - a * u[2] - b * v[2]),
        ),
      );
      if (around.some((point) => point === undefined)) continue;
      // If this node is outside, the solid lies towards the next one, and the order is reversed so
      // that the triangles still face outwards.
      const [a, b, c, d] = (here ? around : around.reverse()) as number[];
      indices.push(a, b, c, a, c, d);
    }
  }
  return finish(shape, points, indices, cell);
}

/** Calls back for each cell of the blocks that the surface may pass through. */
function forEachNearBlock(
  shape: Shape,
  origin: number[],
  size: number[],
  cell: number,
  visit: (i: number, j: number, k: number) => void,
): void {
  // Half the diagonal of a block, widened by the distrust: 1.7 * 0.5 * 1.732 * 6 is about 8.8
  // cells. A function that overstates distances by more than this allows for would leave holes.
  const reach = DISTRUST * 0.5 * Math.sqrt(3) * BLOCK * cell;
  const counts = size.map((nodes) => Math.ceil((nodes - 1) / BLOCK));
  const middle = (block: number, axis: number) => origin[axis] + (block + 0.5) * BLOCK * cell;
  for (let c = 0; c < counts[2]; c++) {
    for (let b = 0; b < counts[1]; b++) {
      for (let a = 0; a < counts[0]; a++) {
        if (Math.abs(shape.at(middle(a, 0), middle(b, 1), middle(c, 2))) > reach) continue;
        // A cell also samples its far corners, so the last node starts none. With 14 nodes there
        // are 13 cells, and the third block holds just cell 12.
        const end = [a, b, c].map((block, axis) => Math.min((block + 1) * BLOCK, size[axis] - 1));
        for (let k = c * BLOCK; k < end[2]; k++) {
          for (let j = b * BLOCK; j < end[1]; j++) {
            for (let i = a * BLOCK; i < end[0]; i++) visit(i, j, k);
          }
        }
      }
    }
  }
}

/** Moves the points onto the surface and asks it where it faces. */
function finish(shape: Shape, points: number[], indices: number[], cell: number): Mesh {
  const positions = new Float32Array(points);
  const normals = new Float32Array(points.length);
  const step = 0.2 * cell;
  for (let i = 0; i < positions.length; i += 3) {
    let [x, y, z] = [positions[i], positions[i + 1], positions[i + 2]];
    const slope = [
      shape.at(x + step, y, z) - shape.at(x - step, y, z),
      shape.at(x, y + step, z) - shape.at(x, y - step, z),
      shape.at(x, y, z + step) - shape.at(x, y, z - step),
    ];
    // Without a slope, dividing by 1 leaves the point where it is, with a zero normal.
    const length = Math.hypot(...slope) || 1;
    // A step of half a cell at most, so that a poor distance can't throw a point far from its
    // neighbours.
    const way = Math.min(Math.max(shape.at(x, y, z), -0.5 * cell), 0.5 * cell) / length;
    x -= way * slope[0];
    y -= way * slope[1];
    z -= way * slope[2];
    positions.set([x, y, z], i);
    normals.set(
      slope.map((part) => part / length),
      i,
    );
  }
  return { positions, normals, indices: new Uint32Array(indices) };
}

/** Nets a solid in parts, each as fine as it needs. The cuts between them stay open. */
export function createRegions(
  shape: Shape,
  cell: number,
  regions: { inside: Shape; cell: number }[],
): Mesh {
  const rest = regions.reduce(
    (left, { inside }) => common(0, left, complement(grow(inside, -OVERLAP))),
    shape,
  );
  const parts = [
    { part: rest, cell },
    ...regions.map((region) => ({ part: common(0, shape, region.inside), cell: region.cell })),
  ];
  const meshes = parts.map((region) =>
    dropCuts(createMesh(region.part, region.cell), shape, region.cell),
  );
  // Spread into plain arrays, because flatMap doesn't flatten typed ones.
  const positions = new Float32Array(meshes.flatMap((mesh) => [...mesh.positions]));
  const normals = new Float32Array(meshes.flatMap((mesh) => [...mesh.normals]));
  let firstVertex = 0;
  const indices = meshes.flatMap((mesh) => {
    const shifted = [...mesh.indices].map((index) => index + firstVertex);
    // Counts points that dropCuts left without triangles too, as they're still among the
    // positions.
    firstVertex += mesh.positions.length / 3;
    return shifted;
  });
  return { positions, normals, indices: new Uint32Array(indices) };
}

/** Leaves only the triangles that lie on the surface of the whole. */
function dropCuts({ positions, normals, indices }: Mesh, whole: Shape, cell: number): Mesh {
  const kept: number[] = [];
  for (let i = 0; i < indices.length; i += 3) {
    const corners = [...indices.subarray(i, i + 3)];
    const depths = corners.map((corner) => {
      const [x, y, z] = positions.subarray(3 * corner, 3 * corner + 3);
      return whole.at(x, y, z);
    });
    // Cuts run through the inside of the whole, where distances are well below zero. One deep
    // corner is enough to drop a triangle: with cells of 0.5 the limit is -0.15, so a corner at
    // -0.2 does it.
    if (Math.min(...depths) > -0.3 * cell) kept.push(...corners);
  }
  return { positions, normals, indices: new Uint32Array(kept) };
}
