import type { Structure } from '../structure';
import { arm } from './arm';
import { head } from './head';
import { heart } from './heart';
import { leg } from './leg';
import { muscles } from './muscles';
import { nerves } from './nerves';
import { organs } from './organs';
import { skin } from './skin';
import { spine } from './spine';
import { thorax } from './thorax';
import { vessels } from './vessels';

/** The whole body, in centimetres: x to its right, y up from the floor, z to its back. */
export const body: Structure[] = [
  ...head,
  ...spine,
  ...thorax,
  ...arm,
  ...leg,
  ...muscles,
  ...heart,
  ...vessels,
  ...nerves,
  ...organs,
  ...skin,
];
