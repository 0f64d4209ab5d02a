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
  return buildNode(getBoxes(sets, indices, count), isLeft, triangles, 0, 0);
}

/** What each triangle takes up in all sets: three lowest coordinates, then three highest. */
function getBoxes(sets: PositionSet[], indices: Indices, count: number): Float64Array {
  const boxes = new Float64Array(6 * count);
  for (let i = 0; i < boxes.length; i++) boxes[i] = i % 6 < 3 ? Infinity : -Infinity;
  for (const { positions, positionDecodeMat: decode } of sets) {
    for (let axis = 0; axis < 3; axis++) {
      const scale = decode ? decode[5 * axis] : 1;
      const shift = decode ? decode[12 + axis] : 0;
      for (let corner = 0; corner < 3 * count; corner++) {
        const value = positions[3 * (indices ? indices[corner] : corner) + axis] * scale + shift;
        const low = 6 * Math.floor(corner / 3) + axis;
        if (value < boxes[low]) boxes[low] = value;
        if (value > boxes[low + 3]) boxes[low + 3] = value;
      }
    }
  }
  return boxes;
}

function buildNode(
  boxes: Float64Array,
  isLeft: IsLeft,
  triangles: number[],
  axis: number,
  depth: number,
): TriangleKdNode {
  const bb = getBounds(boxes, triangles);
  const leaf = { bb, triangles, left: null, right: null };
  if (depth > KD_TREE_MAX_DEPTH) return leaf;

  const middle = (bb.min[axis] + bb.max[axis]) / 2;
  const leftOnes: number[] = [];
  const rightOnes: number[] = [];
  for (const triangle of triangles) {
    (isLeft(boxes[6 * triangle + axis], middle) ? leftOnes : rightOnes).push(triangle);
  }
  if (Math.min(leftOnes.length, rightOnes.length) < KD_TREE_MIN_TRIANGLES) return leaf;

  const nextAxis = (axis + 1) % 3;
  return {
    bb,
    triangles: null,
    left: buildNode(boxes, isLeft, leftOnes, nextAxis, depth + 1),
    right: buildNode(boxes, isLeft, rightOnes, nextAxis, depth + 1),
  };
}

function getBounds(boxes: Float64Array, triangles: number[]) {
  const min = new Float32Array(3).fill(Infinity);
  const max = new Float32Array(3).fill(-Infinity);
  for (const triangle of triangles) {
    for (let axis = 0; axis < 3; axis++) {
      const low = 6 * triangle + axis;
      if (boxes[low] < min[axis]) min[axis] = boxes[low];
      if (boxes[low + 3] > max[axis]) max[axis] = boxes[low + 3];
    }
  }
  return { min, max };
}
