import { slopeAt, type Shape } from '../shapes';
import type { Mesh } from '../formats/quantize';

/** Cells on a side of a block: a block without surface is skipped as a whole. */
const BLOCK = 5;
/** Distance functions aren't exact everywhere. */
const DISTRUST = 1.8;

const CORNERS = [0, 1, 2, 3, 4, 5, 6, 7].map((i) => [i & 1, (i >> 1) & 1, (i >> 2) & 1]);
const EDGES = CORNERS.flatMap((_, a) =>
  [1, 2, 4].filter((bit) => !(a & bit)).map((bit) => [a, a | bit]),
);

/** The triangles of a solid's surface, and their corners. */
export interface Net {
  points: Float64Array;
  indices: Uint32Array;
}

/** Nets a solid: one point for each cell that the surface passes through, joined to its neighbours. */
export function netSurface(shape: Shape, cell: number): Net {
  const origin = shape.box.min.map((value) => value - 1.5 * cell);
  const size = shape.box.max.map((value, axis) => Math.ceil((value - origin[axis]) / cell) + 2);
  const strides = [1, size[0], size[0] * size[1]];
  const values = new Float32Array(size[0] * size[1] * size[2]).fill(NaN);
  const pointOfCell = new Int32Array(values.length).fill(-1);
  const sample = (i: number, j: number, k: number) => {
    const index = i + strides[1] * j + strides[2] * k;
    if (Number.isNaN(values[index])) {
      values[index] = shape.at(origin[0] + i * cell, origin[1] + j * cell, origin[2] + k * cell);
    }
    return values[index];
  };

  const points: number[] = [];
  const crossed: number[] = [];
  const distances = new Float64Array(8);
  const sum = new Float64Array(3);
  forEachNearCell(shape, origin, size, cell, (i, j, k) => {
    let inside = 0;
    for (let corner = 0; corner < 8; corner++) {
      const offset = CORNERS[corner];
      distances[corner] = sample(i + offset[0], j + offset[1], k + offset[2]);
      if (distances[corner] < 0) inside++;
    }
    if (inside === 0 || inside === 8) return;
    sum.fill(0);
    let count = 0;
    for (const [a, b] of EDGES) {
      if (distances[a] < 0 === distances[b] < 0) continue;
      const t = distances[a] / (distances[a] - distances[b]);
      for (let axis = 0; axis < 3; axis++) {
        sum[axis] += CORNERS[a][axis] + t * (CORNERS[b][axis] - CORNERS[a][axis]);
      }
      count++;
    }
    const index = i + strides[1] * j + strides[2] * k;
    pointOfCell[index] = points.length / 3;
    crossed.push(index);
    points.push(
      origin[0] + (i + sum[0] / count) * cell,
      origin[1] + (j + sum[1] / count) * cell,
      origin[2] + (k + sum[2] / count) * cell,
    );
  });
  return {
    points: new Float64Array(points),
    indices: join(values, pointOfCell, crossed, strides),
  };
}

/** Calls back for each cell of the blocks that the surface may pass through. */
function forEachNearCell(
  shape: Shape,
  origin: number[],
  size: number[],
  cell: number,
  visit: (i: number, j: number, k: number) => void,
): void {
  const reach = DISTRUST * 0.5 * Math.sqrt(3) * BLOCK * cell;
  const counts = size.map((nodes) => Math.ceil((nodes - 1) / BLOCK));
  const middle = (block: number, axis: number) => origin[axis] + (block + 0.5) * BLOCK * cell;
  for (let c = 0; c < counts[2]; c++) {
    for (let b = 0; b < counts[1]; b++) {
      for (let a = 0; a < counts[0]; a++) {
        if (Math.abs(shape.at(middle(a, 0), middle(b, 1), middle(c, 2))) > reach) continue;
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

/** Two triangles for each edge that the surface crosses, through the points of the four cells around it. */
function join(
  values: Float32Array,
  pointOfCell: Int32Array,
  crossed: number[],
  strides: number[],
): Uint32Array {
  const indices: number[] = [];
  for (const index of crossed) {
    const isInside = values[index] < 0;
    for (let axis = 0; axis < 3; axis++) {
      if (isInside === values[index + strides[axis]] < 0) continue;
      const [u, v] = [strides[(axis + 1) % 3], strides[(axis + 2) % 3]];
      const a = pointOfCell[index];
      const b = pointOfCell[index - u];
      const c = pointOfCell[index - u - v];
      const d = pointOfCell[index - v];
      if (b < 0 || c < 0 || d < 0) continue;
      if (isInside) indices.push(a, b, c, a, c, d);
      else indices.push(a, c, b, a, d, c);
    }
  }
  return new Uint32Array(indices);
}

/** Moves the points onto the surface and asks it where it faces. */
export function settle({ points, indices }: Net, shape: Shape, cell: number): Mesh {
  const positions = new Float32Array(points.length);
  const normals = new Float32Array(points.length);
  const most = 0.5 * cell;
  for (let i = 0; i < points.length; i += 3) {
    let [x, y, z] = [points[i], points[i + 1], points[i + 2]];
    let slope = slopeAt(shape, [x, y, z], 0.25 * cell);
    for (let round = 0; round < 2; round++) {
      const way = Math.min(Math.max(shape.at(x, y, z), -most), most);
      x -= way * slope[0];
      y -= way * slope[1];
      z -= way * slope[2];
    }
    slope = slopeAt(shape, [x, y, z], 0.25 * cell);
    positions.set([x, y, z], i);
    normals.set(slope, i);
  }
  return { positions, normals, indices };
}
