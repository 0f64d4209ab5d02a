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
  /** Only what lies in here is the structure's; another one carries the shape on, and no seam shows. */
  within?: Shape;
  /** Where that cuts it off, this solid's surface closes it, and the other one too: the two fit together. */
  wall?: Shape;
  /** What a hollow structure holds, with half of its wall. */
  lumen?: Shape;
  /** Length of a mesh cell in centimetres: the smaller, the finer. */
  cell: number;
  /** How far the mesh may lie from the shape; a tenth of a cell unless given. */
  tolerance?: number;
  /** Exists on both sides of the body. */
  paired?: boolean;
  /** Of its file; what beats can't be "draco", which loses the order of a mesh's corners. */
  layout?: 'plain' | 'draco';
  /** How its fibres run, where a picture shows them. */
  fibres?: Fibres;
  /** Moves with the heart's beat. */
  beats?: boolean;
  /** Where everything fades, lower ones are drawn first: they lie deeper. */
  layer?: number;
}

/** Fibres run along strands, which are given by their knots: places, and how thick it is there. */
export interface Fibres {
  strands: (readonly number[])[][];
  /** The strands lie side by side in a flat muscle. */
  isSheet?: boolean;
  /** Pictures by which the fibres wind around the strand on their way. */
  twist?: number;
}

type Common = Pick<Structure, 'group' | 'material' | 'cell'>;
type Own = Omit<Structure, keyof Common> & Partial<Common>;

/** Writes down structures that have much in common. */
export function describe(common: Common & Partial<Structure>, structures: Own[]): Structure[] {
  return structures.map((structure) => ({ ...common, ...structure }));
}
