/*
 * Checks how values and subscriptions of the shared `properties` object work together: what a
 * subscriber hears at once, what it hears on each set, and what moving or ending a subscription
 * changes. Properties, subscriptions and used ids live on from test to test, so the tests use
 * different property names. The log's errors and warnings are mocked, since refusals are told
 * there and not thrown.
 */
import { Orvex } from '../orvex';

const { log, properties } = Orvex;

beforeEach(() => {
  vi.spyOn(log, 'error').mockReturnValue();
  vi.spyOn(log, 'warn').mockReturnValue();
});
afterEach(() => vi.restoreAllMocks());

// A truthy given value wins. Otherwise a truthy stored one stays, and failing that the given value
// is taken, with {} for null and undefined but not for false.
it.each([
  { stored: 40, given: undefined, value: 40 },
  { stored: 40, given: 60, value: 60 },
  { stored: 40, given: false, value: 40 },
  { stored: undefined, given: undefined, value: {} },
  { stored: 0, given: null, value: {} },
  { stored: '', given: false, value: false },
])('starts with $value when $stored is stored and $given given', ({ stored, given, value }) => {
  const callback = vi.fn();
  properties.set({ start: stored });
  properties.subscribe({ propId: 'start', callback, value: given });
  expect(callback).toHaveBeenCalledExactlyOnceWith(value);
  expect(properties.properties['start']).toEqual(value);
});

it('tells subscribers in their order, property by property, also of the same value again', () => {
  const heard: string[] = [];
  const subscribe = (name: string, propId: string) =>
    properties.subscribe({ propId, callback: (value) => heard.push(`${name} ${value}`), value: 1 });
  subscribe('a', 'second');
  subscribe('b', 'first');
  subscribe('c', 'first');
  // Drops the calls made on subscribing.
  heard.length = 0;
  properties.set({ first: 1, second: 0 });
  // The outer order is that of the keys passed to `set`, not of the subscriptions.
  expect(heard).toEqual(['b 1', 'c 1', 'a 0']);
});

it('lets callbacks subscribe and unsubscribe while a value is told', () => {
  const heard: string[] = [];
  const hear = (name: string) => () => void heard.push(name);
  properties.subscribe({
    propId: 'changes',
    callback: (value) => {
      // Subscribing calls back at once with {}, which must not set off the changes.
      if (value !== 'go') return;
      properties.unsubscribe('leaving');
      properties.subscribe({ propId: 'changes', callback: hear('new') });
    },
  });
  properties.subscribe({ propId: 'changes', callback: hear('leaving'), subId: 'leaving' });
  properties.subscribe({ propId: 'changes', callback: hear('staying') });
  heard.length = 0;
  properties.set({ changes: 'go' });
  // `new` hears only the call on subscribing, as the round under way goes through a copy of the
  // subscribers. `leaving` is gone before its turn.
  expect(heard).toEqual(['new', 'staying']);
});

it('moves a live subscription to a property that has a value', () => {
  const callback = vi.fn();
  properties.set({ from: 1, to: 2, empty: 0 });
  const subId = properties.subscribe({ propId: 'from', callback })!;
  // 0 counts as no value here, so the subscription stays on `from`.
  properties.resubscribe(subId, 'empty');
  properties.resubscribe(subId, 'to');
  properties.set({ from: 3, to: 4 });
  expect(callback.mock.calls).toEqual([[1], [2], [4]]);

  properties.unsubscribe(subId);
  // An ended subscription is ignored without a warning, unlike an id that never existed.
  properties.resubscribe(subId, 'from');
  properties.set({ from: 5, to: 6 });
  expect(callback).toHaveBeenCalledTimes(3);
  expect(log.warn).not.toHaveBeenCalled();
  properties.resubscribe('nobody', 'to');
  expect(log.warn).toHaveBeenCalledWith(
    'Orvex.properties.resubscribe',
    "Subscription not found: 'nobody'",
  );
});

it('refuses incomplete subscriptions, and ids that were ever used', () => {
  const callback = vi.fn();
  const own = { propId: 'own', callback, subId: 'own' };
  expect(properties.subscribe(own)).toBe('own');
  properties.unsubscribe('own');
  callback.mockClear();
  expect(properties.subscribe(own)).toBeNull();
  expect(properties.subscribe({ callback } as any)).toBeNull();
  expect(properties.subscribe({ propId: 'own' } as any)).toBeNull();
  expect(callback).not.toHaveBeenCalled();
  const tag = 'Orvex.properties.subscribe';
  expect(vi.mocked(log.error).mock.calls).toEqual([
    [tag, 'Subscription already exists with this ID: own'],
    [tag, 'Param expected: propId'],
    [tag, 'Param expected: callback'],
  ]);
});

it('has defaults, which only count once they are applied', () => {
  expect(Object.keys(properties.getDefaults())).toHaveLength(24);
  // The defaults have no prototype, so inherited names are not found.
  expect(properties.getDefaults('constructor')).toBeUndefined();
  properties.setDefaults({ 'camera.optics.far': 9 });
  expect(properties.properties['camera.optics.far']).toBeUndefined();
  properties.applyDefaults();
  expect(properties.properties['camera.optics.far']).toBe(9);
  expect(properties.getDefaults('camera.zoomLimits')).toEqual({ max: 300, min: 0.01 });
  expect(Object.keys(properties.query('^fog\\.'))).toHaveLength(8);
  // Without a pattern the live object itself comes back, not a copy.
  expect(properties.query()).toBe(properties.properties);
});
