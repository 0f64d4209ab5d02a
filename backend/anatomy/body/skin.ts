/*
 * Builds the single skin entry at load time, by passing the muscle relief to createSkin as its
 * filling.
 */
import type { Structure } from '../structure';
import { muscleRelief } from './muscles';
import { createSkin } from './outline';

export const skin: Structure[] = [
  {
    key: 'Skin',
    name: 'Skin',
    latin: 'Cutis',
    fma: 7163,
    group: 'Integument',
    material: 'Skin',
    shape: createSkin(muscleRelief),
    cell: 0.33,
    layout: 'draco',
    layer: 3,
  },
];
