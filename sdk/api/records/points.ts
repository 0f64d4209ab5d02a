import { Point } from '../../engine-bridge/engine-types';

/** A list of numbers as pages know points. */
export const toPoint = ([x, y, z]: ArrayLike<number> & Iterable<number>): Point => ({ x, y, z });

/** Pages send points as records or as lists. */
export function toList(point: Point | number[] | null | undefined): number[] | undefined {
  if (!point) return undefined;
  return Array.isArray(point) ? point : [point.x, point.y, point.z];
}
