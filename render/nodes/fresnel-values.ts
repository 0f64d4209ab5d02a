/**
 * Holds fresnel parameters for colours and for plain numbers, with a comparison and a type guard
 * for each kind. Both share the constructor and the comparison of biases and power; only centre
 * and edge are compared differently, colours component by component.
 */
type Color = ArrayLike<number>;

type Members<Value> = [
  center: Value,
  edge: Value,
  centerBias: number,
  edgeBias: number,
  power: number,
];

/** A value that changes from where a surface faces the viewer to where it is seen edge-on. */
class FresnelValue<Value> {
  center: Value;
  edge: Value;
  centerBias: number;
  edgeBias: number;
  power: number;

  /** Takes the five members, or one list of them. */
  constructor(...members: Members<Value> | [list: Members<Value>]) {
    // A single argument is taken for the list, so the members come either all together or all
    // apart.
    [this.center, this.edge, this.centerBias, this.edgeBias, this.power] =
      members.length === 1 ? members[0] : members;
  }
}

export class ColorFresnel extends FresnelValue<Color> {
  readonly isColorFresnel = true;

  static isEqual(a: ColorFresnel, b: ColorFresnel): boolean {
    // The first colour sets how many components are compared, so both need the same length.
    const isSame = (one: Color, other: Color) => Array.from(one).every((v, i) => v === other[i]);
    return isSame(a.center, b.center) && isSame(a.edge, b.edge) && hasEqualShape(a, b);
  }
}

export class ScalarFresnel extends FresnelValue<number> {
  readonly isScalarFresnel = true;

  static isEqual(a: ScalarFresnel, b: ScalarFresnel): boolean {
    return a.center === b.center && a.edge === b.edge && hasEqualShape(a, b);
  }
}

function hasEqualShape(a: FresnelValue<unknown>, b: FresnelValue<unknown>): boolean {
  return a.centerBias === b.centerBias && a.edgeBias === b.edgeBias && a.power === b.power;
}

/**
 * Goes by the flag, not by the class, and gives false for null and undefined.
 */
export function isScalarFresnel(value: any): value is ScalarFresnel {
  return !!value?.isScalarFresnel;
}

export function isColorFresnel(value: any): value is ColorFresnel {
  return !!value?.isColorFresnel;
}
