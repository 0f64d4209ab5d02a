/*
 * Checks how chapter time becomes model time in `TimelineMap`, and what `LeafTimeline` does with
 * the animations it holds. The animations are fakes with spies, so the specs see which calls reach
 * them; the camera specs put real tweens inside, as the leaf asks those for values. Leaves and
 * tweens come from the shared `timeline` of `Orvex`, where a new leaf registers itself under its
 * id.
 */
import { Orvex } from '../orvex';
import type { TimelineMapRecord } from './chapter-record';

const { timeline } = Orvex;
const { LeafTimeline, TimelineMap } = timeline;
const { CameraControl } = timeline;

describe('TimelineMap', () => {
  type Placement = [start: number, end: number, data: Omit<TimelineMapRecord['data'], 'timeline'>];
  const place = ([start, end, data]: Placement) =>
    new TimelineMap({ start, end, data: { timeline: 'm', ...data } }, new LeafTimeline('m'));

  // The keys are chapter times, the values model times. Stretching 0 to 8 over 2 to 6 runs at
  // double speed, so 4 gives (4 - 2) * 2 = 4. Looping 1 to 5 begins again after 4 seconds, so 5
  // gives 2. The map from 3 to 3 has no length, where a plain division would give no finite
  // number.
  it.each<[string, Placement, Record<number, number | undefined>]>([
    ['stretches', [2, 6, { start: 0, end: 8, fit: true }], { 2: 0, 4: 4, 6: 8 }],
    ['holds the end', [2, 12, { start: 0, end: 4, onEnd: 'freeze' }], { 5: 3, 6: 4, 11: 4 }],
    ['repeats', [0, 20, { start: 1, end: 5, onEnd: 'loop' }], { 2: 3, 4: 1, 5: 2 }],
    ['stays finite', [3, 3, { start: 1, end: 5, fit: true }], { 3: 1 }],
    ['leaves alone', [0, 9, { start: 1, end: 5 }], { 2: undefined }],
  ])('%s the animations of a model', (_does, placement, times) => {
    const map = place(placement);
    // Object keys are strings, hence the plus sign before the time.
    const found = Object.keys(times).map((time) => [time, map.calcChildTime(+time)]);
    expect(Object.fromEntries(found)).toEqual(times);
  });

  it('turns from stretching to what follows the end', () => {
    const map = place([0, 10, { start: 0, end: 5, fit: true, onEnd: 'freeze' }]);
    // Ten seconds show five at half speed, so 4 gives 2; without the fit, 4 lies within the five
    // and stays 4.
    expect(map.calcChildTime(4)).toBe(2);
    map.setFit(false);
    expect(map.calcChildTime(4)).toBe(4);
  });
});

describe('LeafTimeline', () => {
  const animate = (members = {}) => ({
    firstTime: 1,
    lastTime: 4,
    update: vi.fn(),
    destroy: vi.fn(),
    ...members,
  });

  it('moves what depends on its time, and replaces an animation of the same id', () => {
    const leaf = new LeafTimeline('m');
    const [old, current, free] = [
      animate(),
      animate({ lastTime: 9 }),
      animate({ timeline: false }),
    ];
    leaf.addAnimation('a', old);
    leaf.addAnimation('a', current);
    leaf.addAnimation('free', free);
    leaf.update(false, 3);

    expect(old.destroy).toHaveBeenCalledOnce();
    expect(current.update).toHaveBeenCalledExactlyOnceWith({ cameraEnabled: false }, 3);
    expect(free.update).not.toHaveBeenCalled();
    expect(leaf.getTimeFrame()).toEqual({ firstTime: 1, lastTime: 9 });
  });

  it('drops its tweens and keeps its morphs', () => {
    const leaf = new LeafTimeline('m');
    const [tween, morph] = [animate({ _tweens: [] }), animate()];
    // `unload` takes an animation off the leaf and leaves the rest to `timeline.removeAnimation`,
    // so both must know it.
    for (const [id, animation] of Object.entries({ 'm/tween': tween, 'm/morph': morph })) {
      timeline.addAnimation(id, animation);
      leaf.addAnimation(id, animation);
    }
    leaf.unload('tweens');
    expect(Object.keys(leaf.animations)).toEqual(['m/morph']);
    expect(tween.destroy).toHaveBeenCalledOnce();
    expect(timeline.animations['m/tween']).toBeUndefined();
    leaf.unload('morphs');
    expect(morph.destroy).toHaveBeenCalledOnce();
  });

  it('knows where its first camera animation has the camera', () => {
    const leaf = new LeafTimeline('m');
    const film = (x: number) => {
      const control = new CameraControl();
      const tween = new timeline.Tween({
        keys: [0, 10],
        targets: [{ eye: { x: 0 } }, { eye: { x } }],
        control,
      });
      return animate({ _tweens: [tween] });
    };
    // At 5 the first film is halfway to 10; the second would give 500.
    leaf.addAnimation('first', film(10));
    leaf.addAnimation('second', film(1000));
    expect(leaf.getCamera(5)?.eye).toEqual({ x: 5, y: 0, z: 0 });
  });

  it('leaves the camera what a step doesn’t name', () => {
    const leaf = new LeafTimeline('m');
    const eye = { x: 5, y: 0, z: 0 };
    const step = new timeline.Switch({
      keys: [0, 10],
      targets: [{ eye }, {}],
      control: new CameraControl(),
    });
    leaf.addAnimation('step', animate({ _tweens: [step] }));
    // No target names `look` or `up`, so they must equal those of the live camera.
    expect(leaf.getCamera(5)).toEqual({ ...Orvex.renderer.camera.getLookAt(), eye });
  });
});
