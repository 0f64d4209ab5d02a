/*
 * Gathers small helpers for records, lists, text, colours and page elements in one object, next to
 * exports of other modules. The helpers written out here keep no data between calls, but several
 * call one another through `utils`, so replacing a member there also changes those that use it.
 * Some write into an argument and return it, such as `filterInPlace` and `apply`, while
 * `shallowClone` and `applyIf2` build a new record.
 */
import { getBinary, getJSON, getText } from './http';
import { IdMap } from './id-map';
import { IDPool } from './id-pool';
import { selection } from './selection';
import * as shapes from './shapes';

type AnyRecord = Record<string, any>;

export interface Bracket<T> {
  index1: number | null;
  index2: number | null;
  value1?: T | null;
  value2?: T | null;
}

const UUID_DIGITS = '0123456789ABCDEF';
const UUID_VARIANTS = '89AB';

/** What the engine's modules share. */
export const utils = {
  getText,
  getJSON,
  getBinary,
  Map: IdMap,
  IDPool,
  selection,
  shapes,

  createUUID(): string {
    const pick = (digits: string) => digits[Math.round((digits.length - 1) * Math.random())];
    // The pattern leaves the `4` alone; `y` becomes one of 8, 9, A and B, and `x` any hexadecimal
    // digit.
    return 'xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx'.replace(/[xy]/g, (kind) =>
      pick(kind === 'x' ? UUID_DIGITS : UUID_VARIANTS),
    );
  },

  /** The neighbours of a value in a sorted list. Beyond an end, one of them is null. */
  binarySearch<T>(
    list: ArrayLike<T>,
    value: T,
    compare: (a: T, b: T) => number = compareValues,
    result: Partial<Bracket<T>> = {},
  ): Bracket<T> | undefined {
    const last = list.length - 1;
    if (last < 0) return undefined;
    // Fills the caller's `result`, so one object can serve many searches.
    const bracket = (index1: number | null, index2: number | null) => {
      result.index1 = index1;
      result.index2 = index2;
      result.value1 = index1 === null ? null : list[index1];
      result.value2 = index2 === null ? null : list[index2];
      return result as Bracket<T>;
    };
    if (compare(list[0], value) > 0) return bracket(null, 0);
    if (compare(list[last], value) < 0) return bracket(last, null);
    let low = 0;
    let high = last;
    while (low <= high) {
      const middle = (low + high) >> 1;
      const isAbove = compare(list[middle], value) > 0;
      // In 1, 3, 5, 7 the value 5 stops at `middle` 1 with the neighbours 3 and 5. In a list of
      // one, `compare` gets `undefined` from past the end here, which a caller's own comparison
      // has to bear.
      if (!isAbove && compare(list[middle + 1], value) >= 0) return bracket(middle, middle + 1);
      if (isAbove) high = middle - 1;
      else low = middle + 1;
    }
    return undefined;
  },

  getStackTrace(): string | null {
    return new Error().stack ?? null;
  },

  /** Compressed sizes, or 0 where the page brings no deflater. */
  textGzipSize(text: string): number {
    return utils.binaryGzipSize(new TextEncoder().encode(text));
  },
  binaryGzipSize(bytes: ArrayBuffer | Uint8Array): number {
    const deflater = (globalThis as any).pako;
    return deflater ? deflater.deflate(new Uint8Array(bytes)).length : 0;
  },

  leftPad(text: string, pad: string, width: number): string {
    while (text.length < width) text = pad + text;
    return text;
  },

  toHexString(n: number): string {
    return n > 0 ? Math.floor(n).toString(16).toUpperCase() : '';
  },

  floatRGBToHexString(r: number, g: number, b: number): string {
    // 0.5 gives 127, thus `7F`; 0 gives an empty text that is padded to `00`. Values belong
    // between 0 and 1, since padding doesn't shorten a longer result.
    const toHex = (value: number) =>
      utils.leftPad(utils.toHexString(Math.floor(255 * value)), '0', 2);
    return `#${toHex(r)}${toHex(g)}${toHex(b)}`;
  },

  isArray(value: unknown): boolean {
    // Typed arrays count as arrays, a `DataView` doesn't.
    return Array.isArray(value) || (ArrayBuffer.isView(value) && !(value instanceof DataView));
  },
  isObject(value: unknown): value is AnyRecord {
    // The tag tells records from arrays, null and dates.
    return Object.prototype.toString.call(value) === '[object Object]';
  },
  isPrimitive(value: unknown): boolean {
    return value == null || ['string', 'number', 'boolean'].includes(typeof value);
  },
  isString(value: unknown): value is string {
    return typeof value === 'string' || value instanceof String;
  },

  filterInPlace<T>(list: T[], predicate: (item: T) => unknown): T[] {
    let length = 0;
    // Writing never overtakes reading, so no unread item is lost.
    for (const item of list) if (predicate(item)) list[length++] = item;
    list.length = length;
    return list;
  },

  extend(child: any, parent: any): void {
    Object.setPrototypeOf(child.prototype, parent.prototype);
  },

  apply<T extends AnyRecord>(from: AnyRecord, to: T): T {
    return Object.assign(to, from);
  },
  applyIf<T extends AnyRecord>(from: AnyRecord, to: T): T {
    // A target member that is null counts as absent; 0 and false stay.
    for (const key of Object.keys(from)) (to as AnyRecord)[key] ??= from[key];
    return to;
  },
  /** The defaults, with those values that are given. */
  applyIf2(values: AnyRecord | undefined, defaults: AnyRecord): AnyRecord {
    // Only names from `defaults` come out. Null counts as given, undefined doesn't.
    return Object.fromEntries(
      Object.entries(defaults).map(([key, value]) => [
        key,
        values?.[key] === undefined ? value : values[key],
      ]),
    );
  },

  shallowClone<T extends AnyRecord>(record: T): T {
    return { ...record };
  },
  deepClone<T>(value: T): T {
    if (utils.isPrimitive(value)) return value;
    if (Array.isArray(value)) return value.map((item) => utils.deepClone(item)) as T;
    const copy: AnyRecord = {};
    // Typed arrays and dates lose their type here and become plain records of their enumerable
    // members. The value must not contain itself, or the recursion has no end.
    for (const key in value) copy[key] = utils.deepClone(value[key]);
    return copy as T;
  },

  isEmpty(record: AnyRecord | null | undefined): boolean {
    return !record || !Object.keys(record).length;
  },
  getKeys(record: AnyRecord): string[] {
    return Object.keys(record);
  },

  getDir(path: string): string {
    const end = path.lastIndexOf('/');
    // A slash at the very start gives no folder, just like none at all.
    return end > 0 ? path.slice(0, end + 1) : '';
  },

  async(fn: () => void): void {
    setTimeout(fn, 0);
  },
  noop(): void {},

  /** Text from UTF-8. */
  atos(bytes: ArrayBuffer, offset = 0, length = bytes.byteLength): string {
    // `offset` and `length` count bytes, not characters.
    return new TextDecoder().decode(new Uint8Array(bytes, offset, length));
  },
  atoj(bytes: ArrayBuffer, offset?: number, length?: number): any {
    return JSON.parse(utils.atos(bytes, offset, length));
  },

  elementVisible(element: HTMLElement): boolean {
    // Client rectangles catch boxes without width or height; `display: none` leaves an element
    // without any.
    return !!(element.offsetWidth || element.offsetHeight || element.getClientRects().length);
  },
  removeElement(element: Element): void {
    element.remove();
  },
  loadScript(url: string, onLoad?: () => void): void {
    const script = document.createElement('script');
    script.src = url;
    if (onLoad) script.onload = onLoad;
    document.head.append(script);
  },
};

function compareValues(a: unknown, b: unknown): number {
  // Values that can't be ordered, such as `undefined` against a number, count as equal;
  // `binarySearch` relies on this for a list of one.
  if ((a as number) < (b as number)) return -1;
  return (a as number) > (b as number) ? 1 : 0;
}
