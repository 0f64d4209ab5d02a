import type { Mesh } from '../formats/quantize';
import type { Shape } from '../shapes';
import type { Structure } from '../structure';
import { layFibres } from './fibres';
import { simplify } from './simplify';
import { trim } from './trim';
import { findCells, joinCells, settle, type SurfaceCells } from './surface';
import { addWall } from './wall';

/**
 * Makes the mesh of a shape, and cuts from it those of the structures that share it. What is known of its surface already,
 * it need not search again.
 */
export function createMeshes(structures: Structure[], cells?: SurfaceCells[]): Mesh[] {
  const { shape, cell, tolerance = cell / 10 } = structures[0];
  const net = joinCells(cells ?? [findCells(shape, cell)], shape, cell);
  const whole = settle(simplify(net, tolerance), shape, cell);
  return structures.map((structure) => finish(whole, structure));
}

function finish(whole: Mesh, structure: Structure): Mesh {
  const { within, wall, lumen, fibres } = structure;
  const part = within ? trim(whole, within) : whole;
  const mesh = wall ? addWall(part, structure, wall) : part;
  if (lumen) startInside(mesh, lumen);
  return fibres ? layFibres(mesh, fibres) : mesh;
}

/** Puts the faces around a lumen first: a wall that fades is drawn over what one sees through it. */
function startInside({ positions, indices }: Mesh, lumen: Shape): void {
  const [inner, outer]: number[][] = [[], []];
  for (let t = 0; t < indices.length; t += 3) {
    const corner = 3 * indices[t];
    const isInner = lumen.at(positions[corner], positions[corner + 1], positions[corner + 2]) < 0;
    (isInner ? inner : outer).push(...indices.subarray(t, t + 3));
  }
  indices.set([...inner, ...outer]);
}
