import type { Structure } from '../structure';
import { heart } from './heart';
import { limbs } from './limbs';
import { muscles } from './muscles';
import { organs } from './organs';
import { skin } from './skin';
import { head } from './skull';
import { spine } from './spine';
import { thorax } from './thorax';
import { vessels } from './vessels';

/** The whole body, in centimetres: x to its right, y up from the floor, z to its back. */
export const body: Structure[] = [
  ...head,
  ...spine,
  ...thorax,
  ...limbs,
  ...heart,
  ...vessels,
  ...organs,
  ...muscles,
  ...skin,
];
