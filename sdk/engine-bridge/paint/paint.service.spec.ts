/*
 * Tries PaintService on a real group with two leaves in the global scene, whose setters are
 * replaced by spies. Each spy writes the object, the setter and the value into one list, so the
 * cases can check which calls came and in what order. The group has to exist before its leaves,
 * and the view graph is made after both.
 */
import { TestBed } from '@angular/core/testing';
import { provideTestStore } from '../../shell/testing/test-store';
import { GraphUtils } from '../graph/graph-utils';
import { PaintRecipe } from './paint-recipe';
import { PaintService } from './paint.service';

describe('PaintService', () => {
  let service: PaintService;
  let calls: unknown[];

  beforeEach(() => {
    Orvex.scene.createObject({ objectId: 'arm', group: true });
    calls = [];
    for (const objectId of ['hand', 'elbow']) {
      const leaf = Orvex.scene.createObject({ objectId, parentObjectId: 'arm' })!;
      for (const setter of ['setTintColor', 'setSaturation', 'setOpacity', 'setHighlight']) {
        // The spies only record and add no colour modifiers, so colorObject sees nothing new and
        // sets no later colour anew.
        vi.spyOn(leaf as any, setter).mockImplementation((value) =>
          calls.push([objectId, setter, value]),
        );
      }
    }
    const viewGraph = GraphUtils.createGraphFromSrc(Orvex.scene.rootObjects);
    TestBed.configureTestingModule({
      providers: [provideTestStore([], { engine: { viewGraph } })],
    });
    service = TestBed.inject(PaintService);
  });
  // The scene outlives a case, and the next one creates the same ids again.
  afterEach(() => Orvex.scene.destroyObject('arm'));

  it('paints all that is in a group, and leaves alone what the recipe leaves out', () => {
    service.paint('arm', new PaintRecipe({ tintColor: false, opacity: 40 }));
    service.paint('nowhere', new PaintRecipe({ opacity: 40 }));
    // Does nothing, because a group is not a leaf; only paint goes down to what is inside.
    service.colorObject('arm', { opacity: 1 });
    expect(calls).toEqual([
      ['hand', 'setTintColor', false],
      ['hand', 'setOpacity', 0.4],
      ['elbow', 'setTintColor', false],
      ['elbow', 'setOpacity', 0.4],
    ]);
  });

  it('takes their own colour from structures below the highlight, and gives it back with that', () => {
    const modifiers = new Map<string, unknown>();
    // Stands in for the object's modifiers: a value sets one by name, null removes it.
    vi.spyOn(Orvex.scene.objects['hand'] as any, 'setColorModifier').mockImplementation(
      (name, modifier) => {
        if (modifier) modifiers.set(name as string, modifier);
        else modifiers.delete(name as string);
      },
    );
    service.highlight('hand', true);
    expect([...modifiers.values()]).toContainEqual({
      applyTo: 'saturation',
      value: -1,
      covers: true,
    });
    service.highlight('hand', false);
    // Each name that was set must be cleared again, or the leaf would stay grey.
    expect(modifiers.size).toBe(0);
  });

  it('takes highlights away also while it may give none', () => {
    service.disableHighlight();
    service.highlightAll(['hand'], true);
    service.highlightAll(['hand'], false);
    service.enableHighlight();
    service.highlightAll(['hand'], true);
    // The first attempt leaves no trace, since it came while highlighting was off.
    expect(calls).toEqual([
      ['hand', 'setHighlight', false],
      ['hand', 'setHighlight', true],
    ]);
  });
});
