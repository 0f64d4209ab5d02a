import type { Shape } from './shapes';

/** One structure of the body, on its right side where it has two. */
export interface Structure {
  /** Names the object and its files. */
  key: string;
  name: string;
  latin: string;
  /** Its number in the foundational model of anatomy. */
  fma?: number;
  /** Path of groups, such as "Skeleton/Spine". */
  group: string;
  material: string;
  shape: Shape;
  /** Length of a mesh cell in centimetres: the smaller, the finer. */
  cell: number;
  /** Parts with a mesh of their own; where they end, the surface is open. */
  regions?: { inside: Shape; cell: number }[];
  /** Exists on both sides of the body. */
  paired?: boolean;
  hidden?: boolean;
  layout?: 'plain' | 'draco';
  /** The heart's beat, as a share by which the structure shrinks. */
  beats?: number;
}

/** Writes down structures that have much in common. */
export function describe(
  common: Pick<Structure, 'group' | 'material'> & Partial<Structure>,
  structures: (Partial<Structure> & Pick<Structure, 'key' | 'name' | 'latin' | 'shape' | 'cell'>)[],
): Structure[] {
  return structures.map((structure) => ({ ...common, ...structure }));
}
