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
type IsLeft = (triangle: number, axis: number, middle: number) => boolean;

/** A triangle lies left when any of its corners does. */
export function buildGeometryTree(set: PositionSet, indices: Indices): TriangleKdNode {
  const isLeft: IsLeft = (triangle, axis, middle) => {
    for (let corner = 3 * triangle; corner < 3 * triangle + 3; corner++) {
      if (getCoordinate(set, indices, corner, axis) <= middle) return true;
    }
    return false;
  };
  return buildNode([set], indices, isLeft, listTriangles(set, indices), 0, 0);
}

/** Holds for every blend of two targets. A triangle lies right when all its corners do in all targets. */
export function buildMorphTree(targets: PositionSet[], indices: Indices): TriangleKdNode {
  const isLeft: IsLeft = (triangle, axis, middle) =>
    targets.some((target) => {
      for (let corner = 3 * triangle; corner < 3 * triangle + 3; corner++) {
        if (getCoordinate(target, indices, corner, axis) < middle) return true;
      }
      return false;
    });
  return buildNode(targets, indices, isLeft, listTriangles(targets[0], indices), 0, 0);
}

function listTriangles({ positions }: PositionSet, indices: Indices): number[] {
  const count = Math.floor(indices ? indices.length / 3 : positions.length / 9);
  return Array.from({ length: count }, (_, triangle) => triangle);
}

function buildNode(
  sets: PositionSet[],
  indices: Indices,
  isLeft: IsLeft,
  triangles: number[],
  axis: number,
  depth: number,
): TriangleKdNode {
  const bb = getBounds(sets, indices, triangles);
  const leaf = { bb, triangles, left: null, right: null };
  if (depth > KD_TREE_MAX_DEPTH) return leaf;

  const middle = (bb.min[axis] + bb.max[axis]) / 2;
  const leftOnes: number[] = [];
  const rightOnes: number[] = [];
  for (const triangle of triangles) {
    (isLeft(triangle, axis, middle) ? leftOnes : rightOnes).push(triangle);
  }
  if (Math.min(leftOnes.length, rightOnes.length) < KD_TREE_MIN_TRIANGLES) return leaf;

  const nextAxis = (axis + 1) % 3;
  return {
    bb,
    triangles: null,
    left: buildNode(sets, indices, isLeft, leftOnes, nextAxis, depth + 1),
    right: buildNode(sets, indices, isLeft, rightOnes, nextAxis, depth + 1),
  };
}

function getBounds(sets: PositionSet[], indices: Indices, triangles: number[]) {
  const min = new Float32Array(3).fill(Infinity);
  const max = new Float32Array(3).fill(-Infinity);
  for (const set of sets) {
    for (const triangle of triangles) {
      for (let corner = 3 * triangle; corner < 3 * triangle + 3; corner++) {
        for (let axis = 0; axis < 3; axis++) {
          const value = getCoordinate(set, indices, corner, axis);
          if (value < min[axis]) min[axis] = value;
          if (value > max[axis]) max[axis] = value;
        }
      }
    }
  }
  return { min, max };
}

function getCoordinate(set: PositionSet, indices: Indices, corner: number, axis: number): number {
  const { positions, positionDecodeMat: decode } = set;
  const value = positions[3 * (indices ? indices[corner] : corner) + axis];
  return decode ? value * decode[5 * axis] + decode[12 + axis] : value;
}
