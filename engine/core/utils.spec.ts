/*
 * Tests helpers of `utils` as the `Orvex` object offers them. Tables of cases cover the search and
 * the helpers that give a single value, while the longer tests look at whole lists and records.
 * Where a helper has to hand back the very object it was given, `toBe` checks the identity.
 */
import { Orvex } from '../orvex';

const { utils } = Orvex;

// A hit is the upper neighbour, as 5 at index 2, except for the first element: 1 is the lower one.
it.each([
  { value: 5, found: [1, 2, 3, 5] },
  { value: 0, found: [null, 0, null, 1] },
  { value: 9, found: [3, null, 7, null] },
  { value: 7, found: [2, 3, 5, 7] },
  { value: 1, found: [0, 1, 1, 3] },
])('finds the neighbours of $value', ({ value, found }) => {
  const result = {};
  expect(utils.binarySearch([1, 3, 5, 7], value, undefined, result)).toBe(result);
  const [index1, index2, value1, value2] = found;
  expect(result).toEqual({ index1, index2, value1, value2 });
});

it('finds nothing among nothing, and one that stands alone', () => {
  expect(utils.binarySearch([], 1)).toBeUndefined();
  // The second index lies past the end, hence the undefined value.
  expect(utils.binarySearch([4], 4)).toMatchObject({ index1: 0, index2: 1, value2: undefined });
});

it('makes ids that differ', () => {
  const ids = Array.from({ length: 200 }, () => utils.createUUID());
  expect(new Set(ids).size).toBe(200);
  const form = /^[0-9A-F]{8}-[0-9A-F]{4}-4[0-9A-F]{3}-[89AB][0-9A-F]{3}-[0-9A-F]{12}$/;
  // Comparing the misfits with an empty list shows them when the test fails.
  expect(ids.filter((id) => !form.test(id))).toEqual([]);
});

// The five bytes after `xx` hold four characters, since `ö` takes two. The size of 0 holds only
// while no global `pako` exists.
it.each([
  [utils.floatRGBToHexString(1, 0.5, 0), '#FF7F00'],
  [utils.toHexString(0), ''],
  [utils.getDir('a/b/c.json'), 'a/b/'],
  [utils.getDir('/c.json'), ''],
  [utils.getDir('c.json'), ''],
  [utils.atos(new TextEncoder().encode('xxHöhe').buffer, 2, 5), 'Höhe'],
  [utils.textGzipSize('text'), 0],
  [utils.isArray(new Float32Array()), true],
  [utils.isArray('text'), false],
  [utils.isObject(new Date()), false],
  [utils.isObject({}), true],
])('gives %j', (result, expected) => expect(result).toBe(expected));

it('copies and completes records', () => {
  const source = { a: [{ b: 1 }], n: null, typed: new Uint8Array([7]) };
  const copy = utils.deepClone(source);
  expect(copy).toEqual({ a: [{ b: 1 }], n: null, typed: { 0: 7 } });
  // Nested records have to be copies too, not shared.
  expect(copy.a[0]).not.toBe(source.a[0]);
  expect(utils.apply({ a: 1 }, { a: 0, b: 0 })).toEqual({ a: 1, b: 0 });
  expect(utils.applyIf({ a: 1, b: 1, c: 1 }, { a: 0, b: null })).toEqual({ a: 0, b: 1, c: 1 });
  expect(utils.applyIf2({ a: null, x: 1 }, { a: 2, b: 3 })).toEqual({ a: null, b: 3 });
  expect(utils.applyIf2(undefined, { b: 3 })).toEqual({ b: 3 });
  const list = [1, 2, 3, 4];
  expect(utils.filterInPlace(list, (n) => n % 2)).toBe(list);
  expect(list).toEqual([1, 3]);
});
