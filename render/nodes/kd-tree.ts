import { KD_TREE_MAX_DEPTH, KD_TREE_MIN_TRIANGLES } from '../core/flags';

/** A box around some triangles: a leaf lists them, any other node divides them between two children. */
export interface TriangleKdNode {
  bb: { min: Float32Array; max: Float32Array };
  triangles: number[] | null;
  left: TriangleKdNode | null;
  right: TriangleKdNode | null;
}

/** Positions with the matrix that decodes them, if they are quantized. */
export interface PositionSet {
  positions: ArrayLike<number>;
  positionDecodeMat?: ArrayLike<number> | null;
}

type Indices = ArrayLike<number> | null | undefined;
type IsLeft = (lowest: number, middle: number) => boolean;

/** A triangle lies left when any of its corners does. */
export function buildGeometryTree(set: PositionSet, indices: Indices): TriangleKdNode {
  return buildTree([set], indices, (lowest, middle) => lowest <= middle);
}

/** Holds for every blend of two targets. A triangle lies right when all its corners do in all targets. */
export function buildMorphTree(targets: PositionSet[], indices: Indices): TriangleKdNode {
  return buildTree(targets, indices, (lowest, middle) => lowest < middle);
}

function buildTree(sets: PositionSet[], indices: Indices, isLeft: IsLeft): TriangleKdNode {
  const [{ positions }] = sets;
  const count = Math.floor(indices ? indices.length / 3 : positions.length / 9);
  const triangles = Array.from({ length: count }, (_, triangle) => triangle);
  return new KdNode({ ...measureTriangles(sets, indices, count), isLeft }, triangles, 0);
}

interface Triangles {
  /** Three coordinates of each, over all sets. */
  lowest: Float32Array;
  highest: Float32Array;
  isLeft: IsLeft;
}

/** Divided once somebody looks into it: a ray passes by most of them. */
class KdNode implements TriangleKdNode {
  readonly bb: TriangleKdNode['bb'];
  private children: [KdNode, KdNode] | null | undefined;

  constructor(
    private readonly mesh: Triangles,
    private listed: number[] | null,
    private readonly depth: number,
  ) {
    this.bb = getBounds(mesh, listed!);
  }

  get triangles(): number[] | null {
    if (this.children === undefined) this.divide();
    return this.listed;
  }

  get left(): KdNode | null {
    return this.triangles ? null : this.children![0];
  }

  get right(): KdNode | null {
    return this.triangles ? null : this.children![1];
  }

  private divide(): void {
    this.children = null;
    const { bb, depth, mesh } = this;
    if (depth > KD_TREE_MAX_DEPTH) return;
    const axis = depth % 3;
    const middle = (bb.min[axis] + bb.max[axis]) / 2;
    const left: number[] = [];
    const right: number[] = [];
    for (const triangle of this.listed!) {
      (mesh.isLeft(mesh.lowest[3 * triangle + axis], middle) ? left : right).push(triangle);
    }
    if (Math.min(left.length, right.length) < KD_TREE_MIN_TRIANGLES) return;
    this.listed = null;
    this.children = [new KdNode(mesh, left, depth + 1), new KdNode(mesh, right, depth + 1)];
  }
}

function measureTriangles(sets: PositionSet[], indices: Indices, count: number) {
  const lowest = new Float32Array(3 * count).fill(Infinity);
  const highest = new Float32Array(3 * count).fill(-Infinity);
  for (const { positions, positionDecodeMat: decode } of sets) {
    for (let axis = 0; axis < 3; axis++) {
      const scale = decode ? decode[5 * axis] : 1;
      const shift = decode ? decode[12 + axis] : 0;
      for (let corner = 0; corner < 3 * count; corner++) {
        const value = positions[3 * (indices ? indices[corner] : corner) + axis] * scale + shift;
        const place = 3 * Math.floor(corner / 3) + axis;
        if (value < lowest[place]) lowest[place] = value;
        if (value > highest[place]) highest[place] = value;
      }
    }
  }
  return { lowest, highest };
}

function getBounds({ lowest, highest }: Triangles, triangles: number[]) {
  const min = new Float32Array(3).fill(Infinity);
  const max = new Float32Array(3).fill(-Infinity);
  for (const triangle of triangles) {
    for (let axis = 0; axis < 3; axis++) {
      const place = 3 * triangle + axis;
      if (lowest[place] < min[axis]) min[axis] = lowest[place];
      if (highest[place] > max[axis]) max[axis] = highest[place];
    }
  }
  return { min, max };
}
