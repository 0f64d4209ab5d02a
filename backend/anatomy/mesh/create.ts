import type { Mesh } from '../formats/quantize';
import type { Structure } from '../structure';
import { layFibres } from './fibres';
import { simplify } from './simplify';
import { findCells, joinCells, settle, type SurfaceCells } from './surface';

/** Makes the mesh of a structure. What is known of its surface already, it need not search again. */
export function createMesh(
  { shape, cell, tolerance = cell / 10, fibres }: Structure,
  cells?: SurfaceCells[],
): Mesh {
  const net = joinCells(cells ?? [findCells(shape, cell)], shape, cell);
  const mesh = settle(simplify(net, tolerance), shape, cell);
  return fibres ? layFibres(mesh, fibres) : mesh;
}
