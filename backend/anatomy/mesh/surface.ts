import type { Mesh } from '../formats/quantize';
import { slopeAt, type Shape } from '../shapes';

/** Cells on a side of the largest blocks. */
const BLOCK = 8;
/** Distance functions aren't exact everywhere. */
const DISTRUST = 1.8;

const CORNERS = [0, 1, 2, 3, 4, 5, 6, 7].map((i) => [i & 1, (i >> 1) & 1, (i >> 2) & 1]);
const EDGES = CORNERS.flatMap((_, a) =>
  [1, 2, 4].filter((bit) => !(a & bit)).map((bit) => [a, a | bit]),
);
/** Marks a cell whose first corner is inside. The lower bits tell which edges from there the surface crosses. */
const INSIDE = 8;

/** The triangles of a solid's surface, and their corners. */
export interface Net {
  points: Float64Array;
  indices: Uint32Array;
}

/** The cells that a surface passes through: their places in the grid, a point of the surface, and what it crosses. */
export interface SurfaceCells {
  places: Int32Array;
  points: Float64Array;
  crossings: Uint8Array;
}

function createGrid({ box }: Shape, cell: number) {
  const origin = box.min.map((value) => value - 1.5 * cell);
  const size = box.max.map((value, axis) => Math.ceil((value - origin[axis]) / cell) + 2);
  return { origin, size, strides: [1, size[0], size[0] * size[1]] };
}

/** A large solid can be searched in slices, from the bottom up. */
export function findCells(shape: Shape, cell: number, slice = 0, slices = 1): SurfaceCells {
  const { origin, size, strides } = createGrid(shape, cell);
  const values = new Float32Array(size[0] * size[1] * size[2]).fill(NaN);
  const sample = (i: number, j: number, k: number) => {
    const index = i + strides[1] * j + strides[2] * k;
    if (Number.isNaN(values[index])) {
      values[index] = shape.at(origin[0] + i * cell, origin[1] + j * cell, origin[2] + k * cell);
    }
    return values[index];
  };

  const places: number[] = [];
  const points: number[] = [];
  const crossings: number[] = [];
  const distances = new Float64Array(8);
  const sum = new Float64Array(3);
  const visitCell = (i: number, j: number, k: number) => {
    let inside = 0;
    for (let corner = 0; corner < 8; corner++) {
      const offset = CORNERS[corner];
      distances[corner] = sample(i + offset[0], j + offset[1], k + offset[2]);
      if (distances[corner] < 0) inside++;
    }
    if (inside === 0 || inside === 8) return;
    sum.fill(0);
    let count = 0;
    let crossed = distances[0] < 0 ? INSIDE : 0;
    for (const [a, b] of EDGES) {
      if (distances[a] < 0 === distances[b] < 0) continue;
      const t = distances[a] / (distances[a] - distances[b]);
      for (let axis = 0; axis < 3; axis++) {
        sum[axis] += CORNERS[a][axis] + t * (CORNERS[b][axis] - CORNERS[a][axis]);
      }
      count++;
      if (a === 0) crossed |= b;
    }
    places.push(i + strides[1] * j + strides[2] * k);
    crossings.push(crossed);
    points.push(
      origin[0] + (i + sum[0] / count) * cell,
      origin[1] + (j + sum[1] / count) * cell,
      origin[2] + (k + sum[2] / count) * cell,
    );
  };

  /** Blocks that the surface is far from are left out as a whole. */
  const visitBlock = (i: number, j: number, k: number, width: number): void => {
    if (i >= size[0] - 1 || j >= size[1] - 1 || k >= size[2] - 1) return;
    if (width === 1) return visitCell(i, j, k);
    const half = width / 2;
    const distance = shape.at(
      origin[0] + (i + half) * cell,
      origin[1] + (j + half) * cell,
      origin[2] + (k + half) * cell,
    );
    if (Math.abs(distance) > DISTRUST * Math.sqrt(3) * half * cell) return;
    for (const [a, b, c] of CORNERS) visitBlock(i + a * half, j + b * half, k + c * half, half);
  };
  const layers = Math.ceil(size[1] / BLOCK);
  const [first, end] = [slice, slice + 1].map((share) => Math.floor((share / slices) * layers));
  for (let layer = first; layer < end; layer++) {
    for (let k = 0; k < size[2]; k += BLOCK) {
      for (let i = 0; i < size[0]; i += BLOCK) visitBlock(i, layer * BLOCK, k, BLOCK);
    }
  }
  return {
    places: new Int32Array(places),
    points: new Float64Array(points),
    crossings: new Uint8Array(crossings),
  };
}

/** Two triangles for each edge that the surface crosses, through the points of the four cells around it. */
export function joinCells(slices: SurfaceCells[], shape: Shape, cell: number): Net {
  const { size, strides } = createGrid(shape, cell);
  const pointAt = new Int32Array(size[0] * size[1] * size[2]).fill(-1);
  const points = new Float64Array(slices.reduce((sum, slice) => sum + slice.points.length, 0));
  let count = 0;
  for (const slice of slices) {
    points.set(slice.points, 3 * count);
    for (const place of slice.places) pointAt[place] = count++;
  }
  const indices: number[] = [];
  for (const { places, crossings } of slices) {
    places.forEach((place, i) => {
      for (let axis = 0; axis < 3; axis++) {
        if (!(crossings[i] & (1 << axis))) continue;
        const [u, v] = [strides[(axis + 1) % 3], strides[(axis + 2) % 3]];
        const a = pointAt[place];
        const b = pointAt[place - u];
        const c = pointAt[place - u - v];
        const d = pointAt[place - v];
        if (b < 0 || c < 0 || d < 0) continue;
        if (crossings[i] & INSIDE) indices.push(a, b, c, a, c, d);
        else indices.push(a, c, b, a, d, c);
      }
    });
  }
  return { points, indices: new Uint32Array(indices) };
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
