import { body } from '../body/body';
import { createMesh } from './create';
import type { MeshTask } from './mesh-workers';
import { findCells } from './surface';

process.on('message', ({ index, slice, slices, cells }: MeshTask) => {
  const structure = body[index];
  process.send!(
    slice === undefined
      ? createMesh(structure, cells)
      : findCells(structure.shape, structure.cell, slice, slices),
  );
});
