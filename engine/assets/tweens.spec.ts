/*
 * Checks how a library's records become one animation, known to both the shared `timeline` and the
 * leaf timeline of its model, how that animation is replaced and released, and which records are
 * skipped with a logged message. The tests feed records through `parse` and then look at
 * `timeline`, at the returned tweens or at the spy on the log. Since `timeline` outlives a test,
 * the hooks clear its leaves and restore the spies each time.
 */
import { Orvex } from '../orvex';
import type { TweenRecord } from './tweens';

const { log, timeline } = Orvex;
const { tweens } = Orvex.assets;
const { Switch, Tween, TweenAnimation } = timeline;

/**
 * The valid record that the tests vary. Its two keys match its two targets, and 'heart' has no
 * dot, so in model 'm' it becomes 'm-heart'.
 */
const fade: TweenRecord = {
  type: 'lerp:objectAttr',
  objectId: 'heart',
  keys: [0, 2],
  targets: [{ o: { val: 1 } }, { o: { val: 0 } }],
};

/** Reads a library and returns its tweens. */
function parse(records: Record<string, unknown>, id = 'm/film') {
  const done = vi.fn();
  tweens.parseLibrary(id, { tweens: records as any }, undefined, done);
  // The callback has to come before `parseLibrary` returns, and just once, even if tweens were
  // skipped.
  expect(done).toHaveBeenCalledOnce();
  return timeline.animations[id]?._tweens ?? [];
}

beforeEach(() => void vi.spyOn(log, 'error').mockReturnValue());
afterEach(() => {
  // `parseLibrary` reuses a leaf that it finds under the model's name, so one left here would
  // carry over into the next test.
  for (const leaf of Object.values(timeline.leafTimelines)) leaf.destroy();
  vi.restoreAllMocks();
});

describe('tween libraries', () => {
  it('become one animation of the player and of their model', () => {
    // The later tween stands first, so the times 0 and 9 below come from comparing both tweens,
    // not from their order.
    parse({ late: { ...fade, keys: [1, 9] }, fade });
    const animation = timeline.animations['m/film'];
    expect(animation).toBeInstanceOf(TweenAnimation);
    expect(animation).toMatchObject({ firstTime: 0, lastTime: 9 });
    expect(timeline.leafTimelines['m'].animations).toEqual({ 'm/film': animation });
  });

  it('take the place of an earlier one, and go', () => {
    parse({ fade });
    // The spy sits on the first instance, because the second `parse` puts another under the same
    // id.
    const earlier = vi.spyOn(timeline.animations['m/film'], 'destroy');
    parse({ fade });
    expect(earlier).toHaveBeenCalled();
    const animation = timeline.animations['m/film'];
    expect(timeline.leafTimelines['m'].animations['m/film']).toBe(animation);
    tweens.unloadLibrary('m/film');
    // There is no leaf for 'nobody', and unloading from it must pass quietly.
    tweens.unloadLibrary('nobody/film');
    expect([timeline.animations, timeline.leafTimelines['m'].animations]).toEqual([{}, {}]);
  });

  it('leave the others of their model when they go', () => {
    parse({ fade }, 'm/earlier');
    parse({ fade });
    tweens.unloadLibrary('m/earlier');
    expect(Object.keys(timeline.animations)).toEqual(['m/film']);
    expect(timeline.leafTimelines['m'].animations).toEqual(timeline.animations);
  });

  // Each row gives the expected message and a record that causes it. 'toString' is a name that
  // plain objects inherit, so it shows that only a control's own entry counts.
  it.each<[string, unknown]>([
    ["Tween attribute missing: 'keys'", { ...fade, keys: undefined }],
    ["Tween attribute missing: 'targets'", { ...fade, targets: undefined }],
    [
      'tween has insufficient keys or targets - minimum of two required',
      { ...fade, keys: [0], targets: [{}] },
    ],
    ['tween has mismatching numbers of keys and targets', { ...fade, keys: [0, 1, 2] }],
    ["Tween attribute missing: 'type'", { ...fade, type: undefined }],
    ["Tween attribute invalid: 'type'", { ...fade, type: 'lerp' }],
    ["Tween attribute invalid: 'type'", { ...fade, type: ':camera' }],
    ['Unsupported tween type: jump:camera', { ...fade, type: 'jump:camera' }],
    ['Unsupported tween type: tween:toString', { ...fade, type: 'tween:toString' }],
    [
      'First target in tween must contain a value for each animated attribute on target',
      { ...fade, targets: [{ tnt: { r: 1 } }, { tnt: { g: 1 } }] },
    ],
  ])('skip a tween and say why: %s', (message, record) => {
    // Three records go in and one tween comes out: `broken` and `nothing` log one error each,
    // hence the two calls.
    expect(parse({ broken: record, nothing: null, fade })).toHaveLength(1);
    expect(log.error).toHaveBeenCalledTimes(2);
    expect(log.error).toHaveBeenCalledWith('Orvex.timeline.tweenAnimationLoader', message);
  });

  it('without a tween leave their model without an animation', () => {
    parse({});
    expect(timeline.animations).toEqual({});
    expect(log.error).toHaveBeenCalledWith(
      'LeafTimeline.addAnimation',
      'null or undefined animation object',
    );
  });

  it('name groups that may be wrapped, and reach nothing else', () => {
    const wrapped = { attr: { o: { val: 1 }, sat: { val: 0 } } };
    const own = { attr: { opacity: { value: 1, controlPoints: { x: [0, 2], y: [1, 1] } } } };
    // `JSON.parse` makes "__proto__" an ordinary key of the object, where a literal would set the
    // prototype instead.
    const alien = JSON.parse(
      '{ "__proto__": { "polluted": 1 }, "constructor": { "polluted": 1 } }',
    );
    const [a, b, c] = parse({
      a: { ...fade, targets: [wrapped, wrapped] },
      b: { ...fade, targets: [own, own] },
      c: { ...fade, targets: [alien, alien] },
    });
    // Time 1 lies between the keys 0 and 2, and both targets are equal, so the expected values
    // don't depend on the interpolation.
    expect(a.query({ cameraEnabled: true }, 1)).toMatchObject({ o: { val: 1 }, sat: { val: 0 } });
    expect(b.query({ cameraEnabled: true }, 1)).toMatchObject({ attr: { opacity: 1 } });
    c.query({ cameraEnabled: true }, 1);
    expect([({} as any).polluted, (Object as any).polluted]).toEqual([undefined, undefined]);
  });

  it('step or move', () => {
    const [step, move] = parse({ a: { ...fade, type: 'switch:camera' }, b: fade });
    expect([step.constructor, move.constructor]).toEqual([Switch, Tween]);
  });
});
