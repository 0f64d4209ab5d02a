import { log } from './log';

/** Takes out of a value what nobody could read. False when nothing of it is of use. */
export type Shape = (value: unknown, place: string) => boolean;

type AnyRecord = Record<string, unknown>;

// What the parts of a record from outside have to be. Wrong ones are left out, and the log says so.

export function text(value: unknown): boolean {
  return typeof value === 'string';
}

/** Of use as a whole, or not at all. */
export function numbers(value: unknown): boolean {
  return Array.isArray(value) && value.every(Number.isFinite);
}

/** Members without a shape may be anything. A record that lacks one that it needs is of no use. */
export function record(members: Record<string, Shape> = {}, needed: string[] = []): Shape {
  return (value, place) => {
    if (!isRecord(value)) return false;
    for (const [name, shape] of Object.entries(members)) keepUseful(value, name, shape, place);
    return needed.every((name) => value[name] !== undefined);
  };
}

export function map(shape: Shape): Shape {
  return (value, place) => {
    if (!isRecord(value)) return false;
    for (const key of Object.keys(value)) keepUseful(value, key, shape, place);
    return true;
  };
}

export function list(shape: Shape): Shape {
  return (value, place) => {
    if (!Array.isArray(value)) return false;
    const useful = value.filter((entry, index) => isUseful(entry, shape, `${place}[${index}]`));
    if (useful.length < value.length) value.splice(0, value.length, ...useful);
    return true;
  };
}

/** Some back ends write an empty list for an empty record. */
function isRecord(value: unknown): value is AnyRecord {
  return typeof value === 'object' && !!value && (!Array.isArray(value) || !value.length);
}

/** What is null counts as absent. */
function keepUseful(holder: AnyRecord, name: string, shape: Shape, place: string): void {
  const value = holder[name];
  if (value === undefined) return;
  if (value === null || !isUseful(value, shape, `${place}.${name}`)) delete holder[name];
}

function isUseful(value: unknown, shape: Shape, place: string): boolean {
  if (shape(value, place)) return true;
  log.error('Orvex.utils.shapes', `Left out ${place}, which can't be ${JSON.stringify(value)}`);
  return false;
}
