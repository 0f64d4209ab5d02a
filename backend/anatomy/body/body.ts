import type { Structure } from '../structure';
import { abdomen } from './abdomen';
import { arm } from './arm';
import { breathing } from './breathing';
import { head } from './head';
import { heart } from './heart';
import { leg } from './leg';
import { muscles } from './muscles';
import { nerves } from './nerves';
import { skin } from './skin';
import { spine } from './spine';
import { thorax } from './thorax';
import { vessels } from './vessels';

/** So many mesh cells at least lie along each bone: isolated, the small ones fill the screen, too. */
const FEWEST_CELLS = 48;

/** The whole body, in centimetres: x to its right, y up from the floor, z to its back. */
export const body: Structure[] = [
  ...head,
  ...spine,
  ...thorax,
  ...[...arm, ...leg].map(refineSmall),
  ...muscles,
  // Isolated, the circulatory system is whole.
  ...heart.map((part) => ({ ...part, group: `Circulatory system/${part.group}` })),
  ...vessels,
  ...nerves,
  ...breathing,
  ...abdomen,
  ...skin,
];

function refineSmall(structure: Structure): Structure {
  const { min, max } = structure.shape.box;
  const longest = Math.max(...max.map((end, axis) => end - min[axis]));
  return { ...structure, cell: Math.min(structure.cell, longest / FEWEST_CELLS) };
}
