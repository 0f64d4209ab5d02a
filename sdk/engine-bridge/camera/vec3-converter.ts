/*
 * Turns points with named coordinates into plain triples, and back again.
 */
import { Point } from '../engine-types';

export const Vec3Converter = {
  toArray: ({ x, y, z }: Point): [number, number, number] => [x, y, z],
  fromArray: ([x, y, z]: ArrayLike<number> & Iterable<number>): Point => ({ x, y, z }),
};
