import { findCells, joinCells } from '../mesh/surface';
import { body } from './body';

it('makes every bone in one piece', () => {
  const bones = body.filter(({ material }) => material === 'Bone');
  const broken = bones.filter(({ shape, cell }) => {
    const { points, indices } = joinCells([findCells(shape, cell)], shape, cell);
    return countPieces(points.length / 3, indices) > 1;
  });
  expect(bones.length).toBeGreaterThan(100);
  expect(broken.map(({ name }) => name)).toEqual([]);
});

function countPieces(corners: number, indices: Uint32Array): number {
  const next = Array.from({ length: corners }, (_, corner) => corner);
  const findLast = (corner: number): number => {
    while (next[corner] !== corner) corner = next[corner] = next[next[corner]];
    return corner;
  };
  let pieces = corners;
  indices.forEach((corner, i) => {
    const [a, b] = [findLast(corner), findLast(indices[i - (i % 3)])];
    if (a === b) return;
    next[a] = b;
    pieces--;
  });
  return pieces;
}
