import { Point } from '../../engine-bridge/engine-types';

/** A list of numbers as pages know points. */
export const toPoint = ([x, y, z]: ArrayLike<number> & Iterable<number>): Point => ({ x, y, z });

/** Pages send points as records or as lists. What is no point counts as not given. */
export function toList(point: Point | number[] | null | undefined): number[] | undefined {
  if (!point) return undefined;
  const list = Array.isArray(point) ? point : [point.x, point.y, point.z];
  return list.length === 3 && list.every(Number.isFinite) ? list : undefined;
}
