/** A muscle by its heads: each a strand from origin to insertion. */
export interface Muscle {
  name: string;
  latin: string;
  fma: number;
  strands: (readonly number[])[][];
  /** Flat, and lying on the body like a cloth. */
  isSheet?: boolean;
  /** Goes on without a gap on the other side of the body. */
  crosses?: boolean;
  /** Lies inside the belly's wall, close to vessels, and fills no more room than its strands do. */
  isInner?: boolean;
  cell?: number;
  relief?: (x: number, y: number, z: number) => number;
}
