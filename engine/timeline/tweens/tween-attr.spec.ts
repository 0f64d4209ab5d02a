/*
 * Checks how TweenAttr moves numbers between keys and how Switch steps between targets. The
 * TweenAttr cases mostly go through move, which builds a tween and returns a function from a time
 * to the values found there. The Switch cases use a mock control and look at what it was given and
 * how often it was called.
 */
import '../../orvex';
import { Switch } from './switch';
import { TweenAttr, type TweenValue } from './tween-attr';

describe('TweenAttr', () => {
  type Targets = Record<string, TweenValue>;

  function move(targets: Record<number, Targets>, options = {}) {
    const attr: Record<string, number> = {};
    const tween = new TweenAttr(attr, options);
    for (const [key, values] of Object.entries(targets)) tween.addTarget(+key, values);
    return (time: number) => {
      tween.update(null, time);
      // A copy, because the tween goes on writing into the same attr.
      return { ...attr };
    };
  }

  it.each([
    [{ 0: { x: 0 }, 10: { x: 100 } }, {}, { '-1': 0, 0: 0, 2.5: 25, 10: 100, 12: 100 }],
    [{ 2: { x: 0 }, 6: { x: 40 } }, { loop: true }, { 7: 30 }],
    [{ 0: { x: 0 }, 2: { x: 20 }, 4: { x: 0 } }, {}, { 3: 10, 1: 10, 2: 20, 4: 0 }],
    [{ 0: { x: 0 }, 2: { x: 20 } }, { timeOffset: 5 }, { 5: 0, 6: 10 }],
  ])('moves through %j with %j', (targets, options, expected) => {
    const at = move(targets, options);
    // Object.keys puts whole numbers first, in ascending order, so the first row asks for 0, 10,
    // 12, -1 and 2.5 and thereby also goes back in time.
    const found = Object.keys(expected).map((time) => [time, at(+time)['x']]);
    expect(Object.fromEntries(found)).toEqual(expected);
  });

  it('eases along a curve', () => {
    const controlPoints = { x: [3, 7] as [number, number], y: [0, 100] as [number, number] };
    const at = move({ 0: { x: 0 }, 10: { x: { value: 100, controlPoints } } });
    expect(at(5)['x']).toBeCloseTo(50, 0);
    // A straight line would give 10 here; the curve starts more slowly.
    expect(at(1)['x']).toBeLessThan(5);
    expect(at(10)['x']).toBe(100);
  });

  it('fills the gaps of a number that some keys leave out', () => {
    const at = move({ 0: { x: 0, y: 0 }, 1: { x: 1 }, 2: { x: 2, y: 8 }, 3: { x: 3 } });
    // Key 1 has no y and takes the 8 of key 2, so y is 4 at 0.5 and already 8 at 1. After key 2 it
    // stays at 8.
    expect([0.5, 1, 2, 3].map((time) => at(time)['y'])).toEqual([4, 8, 8, 8]);
  });

  it('refuses a number that the first key doesn’t name', () => {
    expect(() => move({ 0: { x: 0 }, 1: { x: 1, y: 1 } })).toThrow(
      'First target in tween must contain a value for each animated attribute on target',
    );
  });
});

it('leaves out what content gives no value', () => {
  const attr = new TweenAttr({});
  expect(() => attr.addTarget(0, { x: null as any })).toThrow();
  const control = { attr: {}, update: vi.fn() };
  const step = new Switch({ keys: [0, 5], targets: [null, {}], control });
  // Time 1 falls to the null target of key 0, so the control must not be called.
  step.update({ cameraEnabled: true }, 1);
  expect(control.update).not.toHaveBeenCalled();
});

describe('Switch', () => {
  it('changes just after its keys, in both directions', () => {
    const control = { attr: { at: 'nothing' }, update: vi.fn() };
    const targets = [{ at: 'a' }, { at: 'b' }, { at: 'c' }];
    const step = new Switch({ keys: [0, 5, 9], targets, control });
    // The jump to 99 and back to 9 and 2 tests the backward search; 5 and 9 still show the target
    // before them.
    const found = [-1, 0, 5, 5.1, 99, 9, 2].map((time) => {
      step.update({ cameraEnabled: true }, time);
      return control.attr.at;
    });
    expect(found).toEqual(['nothing', 'a', 'a', 'b', 'c', 'b', 'a']);
    // Seven times are tried, and -1 lies before the first key.
    expect(control.update).toHaveBeenCalledTimes(6);
  });
});
