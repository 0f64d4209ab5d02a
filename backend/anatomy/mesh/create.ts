import type { Structure } from '../structure';
import { layFibres } from './fibres';
import type { Mesh } from '../formats/quantize';
import { simplify } from './simplify';
import { netSurface, settle } from './surface';

/** How far a simpler surface may lie from the first, in cells. */
const TOLERANCE = 0.1;

export function createMesh({ shape, cell, fibres }: Structure): Mesh {
  const mesh = settle(simplify(netSurface(shape, cell), TOLERANCE * cell), shape, cell);
  return fibres ? layFibres(mesh, fibres) : mesh;
}
