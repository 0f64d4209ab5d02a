/*
 * Checks that time becomes the right factor and that a morph follows the timeline of its model.
 * The first test uses the animation alone; the others start the engine, parse a small file and
 * move the leaf timeline by hand.
 */
import { Orvex } from '../orvex';
import { startEngine } from '../start-for-tests';
import { files } from './test-files';

const { morphs } = Orvex.assets;

describe('morph animation', () => {
  // Each row maps a time to its factor. In a loop 25 comes to 5, while -2 stays -2, because a
  // remainder keeps the sign; without one, 13 and -2 are held at the ends, 10 and 0.
  it.each([
    { loop: undefined, factors: { 10: 10, 13: 3, 25: 5, [-2]: -2 } },
    { loop: false, factors: { 10: 10, 13: 10, [-2]: 0 } },
  ])('turns time into a blend of shapes with loop $loop', ({ loop, factors }) => {
    const animation = new morphs.Animation({ loop });
    const update = vi.fn();
    animation.addMorph(0, 10, update);
    animation.calculateTimeFrame();
    expect([animation.firstTime, animation.lastTime]).toEqual([0, 10]);
    for (const [time, factor] of Object.entries(factors)) {
      animation.update({}, Number(time));
      expect(update).toHaveBeenLastCalledWith(factor);
    }
  });

  it('moves a morph with its model, as long as it is there', () => {
    startEngine();
    vi.spyOn(Orvex.log, 'warn').mockImplementation(() => {});
    morphs.parseAsset('m/beat', files.plainMorph(), () => {});
    const { morphGeometry } = morphs.findMorph('m/beat')!;
    const setFactor = vi.spyOn(morphGeometry, 'setFactor');
    // Parsing "m/beat" has made this timeline, named after the part before the slash.
    const leaf = Orvex.timeline.leafTimelines['m'];
    leaf.update(true, 4);
    expect(setFactor).toHaveBeenCalledExactlyOnceWith(4);

    const again = vi.fn();
    morphs.parseAsset('m/beat', files.plainMorph(), again);
    expect(again).toHaveBeenCalledWith(morphs.findMorph('m/beat'));
    expect(morphs.findMorph('m/beat')!.morphGeometry).toBe(morphGeometry);

    morphs.destroyAsset('m/beat');
    leaf.update(true, 5);
    expect(setFactor).toHaveBeenCalledOnce();
    expect(morphs.findMorph('m/beat')).toBe(null);
  });

  it('shows the present shape of a morph that comes while time stands', () => {
    startEngine();
    const leaf = new Orvex.timeline.LeafTimeline('late');
    // Time reaches 4 before the morph exists and does not move again, so its factor can only come
    // from the update made on loading.
    leaf.update(true, 4);
    morphs.parseAsset('late/beat', files.plainMorph(), () => {});
    const { morphGeometry } = morphs.findMorph('late/beat')!;
    const object = Orvex.scene.createObject({ objectId: 'late', ...{ morphId: 'late/beat' } });
    const [mesh] = (object as any).renderables;
    mesh.attachAsset('morph', morphs.findMorph('late/beat'));
    mesh.compileMorph();
    expect(morphGeometry.getCurrentFrame()).toMatchObject({ key1: 0, factor: 0.4 });
  });
});
