/*
 * Answers each task sent to this process with one message: the cells of a slice, or the finished
 * meshes if no slice is named.
 */
import { body } from '../body/body';
import { createMeshes } from './create';
import type { MeshTask } from './mesh-workers';
import { findCells } from './surface';

process.on('message', ({ indices, slice, slices, cells }: MeshTask) => {
  const structures = indices.map((index) => body[index]);
  const [{ shape, cell }] = structures;
  // Slice 0 counts as a slice, hence the comparison with undefined.
  process.send!(
    slice === undefined ? createMeshes(structures, cells) : findCells(shape, cell, slice, slices),
  );
});
