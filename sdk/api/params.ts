import { CameraRecord, Point } from '../engine-bridge/engine-types';
import { toPoint } from './records/points';

/** Reads a value as pages send it. Undefined when it makes no sense. */
export interface Reader<T> {
  (value: unknown): T | undefined;
  /** What it reads, as pages are told. */
  wanted?: string;
  isRequired?: true;
  /** Of a record: each in its own right. */
  members?: Readers;
}
type Readers = Record<string, Reader<unknown>>;
type Wanted = Reader<unknown> | Readers;
type Value<R extends Reader<unknown>> = Exclude<ReturnType<R>, undefined>;
type Members<R extends Readers> = { [Name in keyof R]?: Value<R[Name]> };

/** Tells the page's author on the console why a call does less than it says. */
export type Warn = (message: string) => void;

/** What a procedure does with its parameters, and what it wants them to be. */
export interface Action<W extends Wanted = Wanted, Result = unknown> {
  (params: any, warn: Warn): Result;
  wanted?: W;
  isAboutNextStory?: boolean;
  keepsStory?: boolean;
}

/** The members of a record that have a reader. What makes no sense counts as not given, and is left out. */
export function readMembers<R extends Readers>(record: unknown, readers: R): Members<R> {
  const members = Object.entries(readers).map(([name, read]) => [name, read(Object(record)[name])]);
  return Object.fromEntries(members.filter(([, value]) => value !== undefined));
}

/** For procedures that take a single value, or a record. */
export function taking<R extends Reader<unknown>, Result>(
  wanted: R,
  act: (value: Value<R> | undefined, warn: Warn) => Result,
): Action<R, Result>;
export function taking<R extends Readers, Result>(
  wanted: R,
  act: (members: Members<R>, warn: Warn) => Result,
): Action<R, Result>;
export function taking(wanted: Wanted, act: (given: any, warn: Warn) => unknown): Action {
  const read =
    typeof wanted === 'function' ? wanted : (params: unknown) => readMembers(params, wanted);
  return Object.assign((params: unknown, warn: Warn) => act(read(params), warn), { wanted });
}

/** Names what a reader wants. The page that describes the calls takes the name from its type. */
export const wanting = <Wanted extends string, T>(
  wanted: Wanted,
  read: (value: unknown) => T | undefined,
): Reader<T> & { wanted: Wanted } => Object.assign((value: unknown) => read(value), { wanted });

/** Marks what a call can't do without. */
export const required = <R extends Reader<unknown>>(read: R): R & { isRequired: true } =>
  Object.assign((value: unknown) => read(value), { ...read, isRequired: true }) as never;

/** Input fields give numbers as texts. */
export const toNumber = wanting('number', (value) => {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : undefined;
});

export const toText = wanting('string', (value) =>
  ['string', 'number'].includes(typeof value) ? `${value}` : undefined,
);

export const toId = wanting('id', (value) => toText(value) || undefined);

export const toFlag = wanting('boolean', (value) =>
  typeof value === 'boolean' ? value : undefined,
);

/** By the ids of whatever is switched on or off. */
export const toFlags = wanting('{ [id]: boolean }', (value) => {
  const entries = Object.entries<boolean>(Object(value));
  const flags = entries.filter(([, flag]) => typeof flag === 'boolean');
  return flags.length ? Object.fromEntries(flags) : undefined;
});

/** As far as it goes. Whoever counts in percent hears of it. */
export function toShare(value: number, warn: Warn): number {
  const share = Math.min(Math.max(value, 0), 1);
  if (share !== value) warn(`It goes from 0 to 1, not to ${value}`);
  return share;
}

/** One of a list, or of an enumeration's values. */
export const toOneOf = <T>(values: Record<string, T> | readonly T[]) => {
  const known = Object.values(values);
  return wanting(known.map((value) => `'${value}'`).join(' | '), (value) =>
    known.find((other) => other === value),
  );
};

export const toNumbers = <T extends number[]>(length: T['length']) =>
  wanting(`[${Array(length).fill('number').join(', ')}]`, (value) => {
    const numbers = Array.isArray(value) ? value.slice(0, length).map(toNumber) : [];
    return numbers.length === length && !numbers.includes(undefined) ? (numbers as T) : undefined;
  });

/** The engine counts in single precision. */
const toCoordinate: Reader<number> = (value) => {
  const number = toNumber(value);
  return Number.isFinite(Math.fround(number ?? NaN)) ? number : undefined;
};

/** The coordinates that are given, in a record or a list. */
export const toCoordinates = wanting('{ x, y, z }', (value): Partial<Point> | undefined => {
  const [x, y, z] = Array.isArray(value) ? value : [];
  const point = Array.isArray(value) ? { x, y, z } : value;
  const read = readMembers(point, { x: toCoordinate, y: toCoordinate, z: toCoordinate });
  return Object.keys(read).length ? read : undefined;
});

/** A whole point, as the engine's lists. */
export const toPosition = wanting('{ x, y, z }', (value): number[] | undefined => {
  const { x, y, z } = toCoordinates(value) ?? {};
  return toNumbers(3)([x, y, z]);
});

/** Up is up, unless it says otherwise. */
export const toCamera = wanting('{ eye, look, up }', (value): CameraRecord | undefined => {
  const parts = readMembers(value, { eye: toPosition, look: toPosition, up: toPosition });
  const { eye, look, up = [0, 1, 0] } = parts;
  return eye && look && { eye: toPoint(eye), look: toPoint(look), up: toPoint(up) };
});

export const toRecord: Reader<object> = (value) =>
  value && typeof value === 'object' ? value : undefined;

/** Leaves out what makes no sense. */
export const toListOf = <T>(read: Reader<T>) =>
  wanting(`[${read.wanted}]`, (value) =>
    Array.isArray(value)
      ? value.map(read).filter((entry): entry is T => entry !== undefined)
      : undefined,
  );

export const toMembers = <R extends Readers>(readers: R) =>
  Object.assign(
    wanting(describe(readers), (value) => toRecord(value) && readMembers(value, readers)),
    { members: readers },
  );

export const toGradientType = toOneOf(['radial', 'linear'] as const);

/** The parameters as the console shows them, and the page that describes the calls. */
export function describe(wanted: Wanted): string {
  if (typeof wanted === 'function') return wanted.wanted ?? 'something else';
  const members = Object.entries(wanted).map(
    ([name, read]) => `${name}${read.isRequired ? '' : '?'}: ${describe(read)}`,
  );
  return `{ ${members.join(', ')} }`;
}

/** Calls without parameters arrive with an empty record, and so do those with 0 or null. */
export const isNothing = (params: unknown) => JSON.stringify(params) === '{}';

/** What isn't given makes sense unless it is required. */
export function makesSense(params: unknown, wanted: Wanted): boolean {
  const given = isNothing(params) ? undefined : params;
  const accepts = (value: unknown, read: Reader<unknown>) => {
    if (value == null) return !read.isRequired;
    return read.members ? makesSense(value, read.members) : read(value) !== undefined;
  };
  if (typeof wanted === 'function') return accepts(given, wanted);
  if (given !== undefined && !toRecord(given)) return false;
  const record = Object(given);
  return Object.keys({ ...wanted, ...record }).every(
    (name) => Object.hasOwn(wanted, name) && accepts(record[name], wanted[name]),
  );
}
