/*
 * Tables run readers on single values as a page might give them, then makesSense on whole sets of
 * parameters. Readers answer undefined for what they can't use, and readMembers leaves such
 * members out. makesSense is stricter: one wrong member or unknown name fails the whole.
 */
import {
  makesSense,
  readMembers,
  required,
  toCamera,
  toCoordinates,
  toFlags,
  toId,
  toMembers,
  toNumber,
  toPosition,
} from './params';

const eye = { x: 1, y: 2, z: 3 };
/**
 * Expected where a record gives no up, as toCamera fills it in.
 */
const up = { x: 0, y: 1, z: 0 };

describe('what pages send', () => {
  // 1e300 is finite, but Math.fround turns it into Infinity, so toCoordinates drops z just like
  // the text in y.
  it.each<[reader: (value: unknown) => unknown, value: unknown, read: unknown]>([
    [toNumber, ' 1.5', 1.5],
    [toNumber, '', undefined],
    [toNumber, [1], undefined],
    [toId, 7, '7'],
    [toId, '', undefined],
    [toId, {}, undefined],
    [toCoordinates, { x: 1, y: 'a', z: 1e300 }, { x: 1 }],
    [toPosition, eye, [1, 2, 3]],
    [toPosition, [1, 2], undefined],
    [toCamera, { eye, look: [0, 0, 0] }, { eye, look: { x: 0, y: 0, z: 0 }, up }],
    [toCamera, { eye }, undefined],
    [toFlags, { a: true, b: 1, c: false }, { a: true, c: false }],
    [toFlags, null, undefined],
  ])('is read by %o from %j as %j', (read, value, expected) => {
    expect(read(value)).toEqual(expected);
  });

  it('counts as not given where it makes no sense', () => {
    const readers = { time: toNumber, chapterId: toId };
    expect(readMembers({ time: 'soon', chapterId: 'a', other: 1 }, readers)).toEqual({
      chapterId: 'a',
    });
    for (const nothing of [null, 'time', 5, []]) expect(readMembers(nothing, readers)).toEqual({});
  });

  // Names without a reader fail: { Time: 1 } by its spelling, ['time'] by its key 0. An empty
  // record counts as nothing given, which fails where something is required.
  it.each<[params: unknown, wanted: Parameters<typeof makesSense>[1], isSensible: boolean]>([
    [{}, { time: toNumber }, true],
    [{ time: null }, { time: toNumber }, true],
    [{ time: 'soon' }, { time: toNumber }, false],
    [{ Time: 1 }, { time: toNumber }, false],
    [['time'], { time: toNumber }, false],
    [{ when: { time: 1 } }, { when: toMembers({ time: toNumber }) }, true],
    [{ when: { Time: 1 } }, { when: toMembers({ time: toNumber }) }, false],
    ['time', { time: toNumber }, false],
    [{ time: 1 }, { time: toNumber, id: required(toId) }, false],
    [{}, toNumber, true],
    [{}, required(toId), false],
    [{ id: 'a' }, toId, false],
    ['a', required(toId), true],
  ])('makes sense: %j for %o: %j', (params, wanted, isSensible) => {
    expect(makesSense(params, wanted)).toBe(isSensible);
  });
});
