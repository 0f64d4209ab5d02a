import type { Mesh } from '../formats/quantize';
import type { Structure } from '../structure';
import { layFibres } from './fibres';
import { simplify } from './simplify';
import { trim } from './trim';
import { findCells, joinCells, settle, type SurfaceCells } from './surface';

/** Makes the mesh of a structure. What is known of its surface already, it need not search again. */
export function createMesh(
  { shape, within, cell, tolerance = cell / 10, fibres }: Structure,
  cells?: SurfaceCells[],
): Mesh {
  const net = joinCells(cells ?? [findCells(shape, cell)], shape, cell);
  const whole = settle(simplify(net, tolerance), shape, cell);
  const mesh = within ? trim(whole, within) : whole;
  return fibres ? layFibres(mesh, fibres) : mesh;
}
