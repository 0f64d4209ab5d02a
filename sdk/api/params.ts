import { CameraRecord, Point } from '../engine-bridge/engine-types';
import { toPoint } from './records/points';

/** Reads a value as pages send it. Undefined when it makes no sense. */
type Reader<T> = (value: unknown) => T | undefined;
type Readers = Record<string, Reader<unknown>>;
type Members<R extends Readers> = {
  [Name in keyof R]?: Exclude<ReturnType<R[Name]>, undefined>;
};

/** The members of a record that have a reader. What makes no sense counts as not given, and is left out. */
export function readMembers<R extends Readers>(record: unknown, readers: R): Members<R> {
  const members = Object.entries(readers).map(([name, read]) => [name, read(Object(record)[name])]);
  return Object.fromEntries(members.filter(([, value]) => value !== undefined));
}

/** For procedures that take a record. */
export const taking =
  <R extends Readers, Result>(readers: R, action: (params: Members<R>) => Result) =>
  (params: unknown): Result =>
    action(readMembers(params, readers));

/** Input fields give numbers as texts. */
export const toNumber: Reader<number> = (value) => {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : undefined;
};

export const toText: Reader<string> = (value) =>
  ['string', 'number'].includes(typeof value) ? `${value}` : undefined;

export const toId: Reader<string> = (value) => toText(value) || undefined;

export const toFlag: Reader<boolean> = (value) => (typeof value === 'boolean' ? value : undefined);

/** By the ids of whatever is switched on or off. */
export function toFlags(value: unknown): Record<string, boolean> {
  const entries = Object.entries<boolean>(Object(value));
  return Object.fromEntries(entries.filter(([, flag]) => typeof flag === 'boolean'));
}

/** One of a list, or of an enumeration's values. */
export const toOneOf =
  <T>(values: Record<string, T> | readonly T[]): Reader<T> =>
  (value) =>
    Object.values(values).find((known) => known === value);

export const toNumbers =
  <T extends number[]>(length: T['length']): Reader<T> =>
  (value) => {
    const numbers = Array.isArray(value) ? value.slice(0, length).map(toNumber) : [];
    return numbers.length === length && !numbers.includes(undefined) ? (numbers as T) : undefined;
  };

/** The engine counts in single precision. */
const toCoordinate: Reader<number> = (value) => {
  const number = toNumber(value);
  return Number.isFinite(Math.fround(number ?? NaN)) ? number : undefined;
};

/** The coordinates that are given, in a record or a list. */
export function toCoordinates(value: unknown): Partial<Point> {
  const [x, y, z] = Array.isArray(value) ? value : [];
  const point = Array.isArray(value) ? { x, y, z } : value;
  return readMembers(point, { x: toCoordinate, y: toCoordinate, z: toCoordinate });
}

/** A whole point, as the engine's lists. */
export const toPosition: Reader<number[]> = (value) => {
  const { x, y, z } = toCoordinates(value);
  return toNumbers(3)([x, y, z]);
};

/** Up is up, unless it says otherwise. */
export const toCamera: Reader<CameraRecord> = (value) => {
  const parts = readMembers(value, { eye: toPosition, look: toPosition, up: toPosition });
  const { eye, look, up = [0, 1, 0] } = parts;
  return eye && look && { eye: toPoint(eye), look: toPoint(look), up: toPoint(up) };
};

export const toRecord: Reader<object> = (value) =>
  value && typeof value === 'object' ? value : undefined;

/** Leaves out what makes no sense. */
export const toListOf =
  <T>(read: Reader<T>): Reader<T[]> =>
  (value) =>
    Array.isArray(value)
      ? value.map(read).filter((entry): entry is T => entry !== undefined)
      : undefined;

export const toGradientType = toOneOf(['radial', 'linear'] as const);
