import { Point } from '../../engine-bridge/engine-types';

/** A list of numbers as pages know points. */
export const toPoint = ([x, y, z]: ArrayLike<number> & Iterable<number>): Point => ({ x, y, z });
