import { Accessors } from './graph-utils';

/** How the nodes of a chapter begin, before the chapter says anything of them. */
export const NodeStateDefaults = (colorRecipeNames: readonly string[]): Accessors => ({
  shown: () => false,
  selected: () => false,
  pickable: () => true,
  ...Object.fromEntries(colorRecipeNames.map((name) => [name, () => false])),
});
