import { ColorFresnel, ScalarFresnel } from '../../render/plexora';

/** A number, or one that changes with the angle of view. */
export type ScalarValue = number | ScalarFresnel;
export type ColorValue = ArrayLike<number> | ColorFresnel;
type Fresnel = ScalarFresnel | ColorFresnel;

const PACKED_LENGTH = 5;

export function isFresnel(value: unknown): value is Fresnel {
  return value instanceof ScalarFresnel || value instanceof ColorFresnel;
}

/** Values come from callers, who may go on changing them. Five of them stand for a value that changes with the view. */
export function readValue(value: any, FresnelClass: new (...members: any) => Fresnel): any {
  if (Array.isArray(value)) {
    return value.length === PACKED_LENGTH ? new FresnelClass(...value) : [...value];
  }
  if (isFresnel(value)) {
    return new (value.constructor as typeof FresnelClass)(...packFresnel(value));
  }
  return isStoredArray(value) ? Object.values(value) : value;
}

/** JSON makes records of arrays of floats, with the places as keys. */
function isStoredArray(value: any): boolean {
  return !!value && typeof value === 'object' && !ArrayBuffer.isView(value) && '0' in value;
}

export function packFresnel({ center, edge, centerBias, edgeBias, power }: Fresnel): unknown[] {
  return [center, edge, centerBias, edgeBias, power];
}

/** Values of different kinds are never equal: a list isn't an array of floats. */
export function isSameValue(a: any, b: any): boolean {
  if (a === b) return a != null;
  if (!a || !b || typeof a !== 'object' || a.constructor !== b.constructor) return false;
  if (a instanceof ScalarFresnel) return ScalarFresnel.isEqual(a, b);
  if (a instanceof ColorFresnel) return ColorFresnel.isEqual(a, b);
  if (!Array.isArray(a) && !(a instanceof Float32Array)) return false;
  return (a as number[]).every((element, index) => element === b[index]);
}
