import { ball, type Shape } from '../shapes';
import type { Structure } from '../structure';
import { createSkin } from './outline';

const none: Shape = ball([0, 100, 0], 1);
export const skin: Structure[] = [
  {
    key: 'Skin',
    name: 'Skin',
    latin: 'Cutis',
    fma: 7163,
    group: 'Integument',
    material: 'Skin',
    shape: createSkin(none),
    cell: 0.5,
  },
];
