type Color = ArrayLike<number>;

/** A colour that changes from where a surface faces the viewer to where it is seen edge-on. */
export class ColorFresnel {
  readonly isColorFresnel = true;

  constructor(
    public center: Color,
    public edge: Color,
    public centerBias: number,
    public edgeBias: number,
    public power: number,
  ) {}

  static isEqual(a: ColorFresnel, b: ColorFresnel): boolean {
    const isSame = (one: Color, other: Color) => Array.from(one).every((v, i) => v === other[i]);
    return isSame(a.center, b.center) && isSame(a.edge, b.edge) && hasEqualShape(a, b);
  }
}

/** The same for a single number. */
export class ScalarFresnel {
  readonly isScalarFresnel = true;

  constructor(
    public center: number,
    public edge: number,
    public centerBias: number,
    public edgeBias: number,
    public power: number,
  ) {}

  static isEqual(a: ScalarFresnel, b: ScalarFresnel): boolean {
    return a.center === b.center && a.edge === b.edge && hasEqualShape(a, b);
  }
}

type Shape = Pick<ScalarFresnel, 'centerBias' | 'edgeBias' | 'power'>;

function hasEqualShape(a: Shape, b: Shape): boolean {
  return a.centerBias === b.centerBias && a.edgeBias === b.edgeBias && a.power === b.power;
}

export function isScalarFresnel(value: any): value is ScalarFresnel {
  return !!value?.isScalarFresnel;
}

export function isColorFresnel(value: any): value is ColorFresnel {
  return !!value?.isColorFresnel;
}
