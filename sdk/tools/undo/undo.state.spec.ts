/*
 * Checks the undo history against a small slice that records its own changes. Painting stores a
 * step, and undoing or redoing sends patches back to that slice, so most tests compare the picture
 * with the count and the two flags. Steps made by hand serve where the order of the patches
 * matters or where an entry lacks one direction. Before each test the store is built anew with
 * chapter c1 selected, and steps are filed under the chapter selected at that moment.
 */
import { Injectable } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Action, Actions, ofActionDispatched, State, StateContext, Store } from '@ngxs/store';
import { applyPatches } from 'immer';
import * as EngineNodesActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { recordChange, storeUndoStep } from '../../shell/store/record-change';
import { provideTestStore } from '../../shell/testing/test-store';
import * as UndoActions from '../../shell/undo/undo.actions';
import { PatchEntry, StatePatch } from '../../shell/undo/undo.model';
import { canRedo, canUndo, getUndoCount } from '../../shell/undo/undo.selectors';
import { UndoState } from './undo.state';

type Picture = Record<string, string>;

class Paint {
  static readonly type = 'paint';
  constructor(readonly colors: Picture) {}
}
/**
 * The history builds its replay as a plain object with type and patches, so this type string and
 * this field name are what let the slice receive it.
 */
class PatchPicture {
  static readonly type = 'patch picture';
  constructor(readonly patches: StatePatch[]) {}
}

/** Does what every slice with undoable changes does. */
@State<Picture>({ name: 'picture', defaults: {} })
@Injectable()
class PictureState {
  @Action(Paint)
  paint(ctx: StateContext<Picture>, { colors }: Paint) {
    // The change carries the new state along with patches for both directions. Assigning equal
    // colours changes nothing in the draft.
    const change = recordChange(ctx.getState(), (draft) => Object.assign(draft, colors));
    ctx.setState(change.state);
    // Here the patch action is a class. The entries made by hand below name theirs by string, so
    // both forms are covered.
    return storeUndoStep(ctx, [{ ...change, patchAction: PatchPicture }]);
  }
  @Action(PatchPicture)
  patch(ctx: StateContext<Picture>, { patches }: PatchPicture) {
    // Applies whatever it is given, forward or inverse, and records no new step. Otherwise an undo
    // would itself become undoable.
    ctx.setState(applyPatches(ctx.getState(), patches));
  }
}

const patch = (value: string): StatePatch => ({ op: 'replace', path: ['a'], value });
/**
 * Turns plain values into patches, so that a test can tell from the values which entry was
 * replayed and in which direction.
 */
const entry = (patchAction: string, forward: string[], inverse: string[]): PatchEntry => ({
  patchAction,
  forward: forward.map(patch),
  inverse: inverse.map(patch),
});

describe('UndoState', () => {
  let store: Store;
  const picture = () => store.snapshot().picture;
  // In this order: the number of steps, whether undo is possible, whether redo is.
  const can = () => [
    store.selectSnapshot(getUndoCount),
    store.selectSnapshot(canUndo),
    store.selectSnapshot(canRedo),
  ];
  // Resets the store with a copy in which just the chapter slice differs, so the picture and the
  // histories survive the switch.
  const selectChapter = (selectedChapter: string | null) =>
    store.reset({ ...store.snapshot(), storyChapters: { chapters: [], selectedChapter } });

  beforeEach(() => {
    const slices = { storyChapters: { chapters: [], selectedChapter: 'c1' } };
    TestBed.configureTestingModule({
      providers: [provideTestStore([UndoState, PictureState], slices)],
    });
    store = TestBed.inject(Store);
  });

  it('undoes and redoes a chapter’s steps, until something new is done', () => {
    store.dispatch([new Paint({ a: 'red' }), new Paint({ a: 'blue', b: 'blue' })]);
    store.dispatch(new Paint({ a: 'blue' })); // changes nothing
    // Three paints but two steps, as the last one left the picture as it was.
    expect(can()).toEqual([2, true, false]);

    store.dispatch(new UndoActions.Undo('c1'));
    expect(picture()).toEqual({ a: 'red' });
    // The picture is red already, so no step is stored and the undone blue one can still be redone
    // below.
    store.dispatch(new Paint({ a: 'red' })); // leaves the way forward open
    store.dispatch(new UndoActions.Redo('c1'));
    expect(picture()).toEqual({ a: 'blue', b: 'blue' });

    // Both steps are taken back, the newer one first, which leaves the picture as empty as it
    // began.
    store.dispatch([new UndoActions.Undo('c1'), new UndoActions.Undo('c1')]);
    expect(picture()).toEqual({});
    expect(can()).toEqual([0, false, true]);
    // The undo finds no step and does nothing. The new paint then empties the redo stack, so the
    // redo after it has nothing to bring back, and one step remains.
    store.dispatch([new UndoActions.Undo('c1'), new Paint({ a: 'green' })]);
    store.dispatch(new UndoActions.Redo('c1'));
    expect(picture()).toEqual({ a: 'green' });
    expect(can()).toEqual([1, true, false]);
  });

  it('takes all steps back at once, and redoes them from the oldest on', () => {
    for (const a of ['red', 'green', 'blue']) store.dispatch(new Paint({ a }));
    // Leaves red and green to undo and blue to redo, so that the next line has to join both
    // stacks.
    store.dispatch(new UndoActions.Undo('c1'));
    // The second call finds nothing to undo. It must keep the redo stack of the first, not replace
    // it with an empty one.
    store.dispatch([new UndoActions.UndoAll('c1'), new UndoActions.UndoAll('c1')]);
    expect(picture()).toEqual({});
    expect(can()).toEqual([0, false, true]);
    const colors = [1, 2, 3].map(() => {
      store.dispatch(new UndoActions.Redo('c1'));
      return picture().a;
    });
    // The redo stack was blue, green, red, and redo takes from its end. So red comes first, and
    // blue, which had been undone separately, comes last.
    expect(colors).toEqual(['red', 'green', 'blue']);
  });

  it('replays each slice’s part of a step in turn, and all of a slice’s steps together', () => {
    const replayed: [string, string[]][] = [];
    // No slice in this store handles these two types. The test watches only what is dispatched,
    // with its patches in order.
    TestBed.inject(Actions)
      .pipe(ofActionDispatched({ type: 'nodes' }, { type: 'camera' }))
      .subscribe(({ type, patches }: any) => {
        replayed.push([type, patches.map(({ value }: StatePatch) => value)]);
      });
    // One step with two entries. The two inverse values of the first show that patches inside an
    // entry keep their order.
    const isolate = [entry('nodes', ['n1'], ['n0', 'm0']), entry('camera', ['c1'], ['c0'])];
    store.dispatch(new UndoActions.SavePatches(isolate));
    store.dispatch(new UndoActions.Undo('c1'));
    store.dispatch(new UndoActions.Redo('c1'));
    store.dispatch(new UndoActions.SavePatches([entry('camera', ['c2'], ['c1'])]));
    // Two steps are there to undo. The camera has entries in both, so its values come in one
    // action, c1 of the newer step before c0 of the older. The nodes follow with theirs.
    store.dispatch(new UndoActions.UndoAll('c1'));
    expect(replayed).toEqual([
      ['nodes', ['n0', 'm0']],
      ['camera', ['c0']],
      ['nodes', ['n1']],
      ['camera', ['c1']],
      ['camera', ['c1', 'c0']],
      ['nodes', ['n0', 'm0']],
    ]);
  });

  // A step is dropped if one of its entries has no way forward and one has no way back, even if
  // these are different entries. Lacking one direction alone is no reason to drop it.
  it.each<[string, PatchEntry[], number]>([
    ['no entries', [], 0],
    ['one entry without effect', [entry('x', [], [])], 0],
    [
      'an entry that can’t be redone and one that can’t be undone',
      [entry('x', [], ['a']), entry('y', ['a'], [])],
      0,
    ],
    ['a way back only', [entry('x', [], ['a'])], 1],
  ])('keeps a step with %s as it deserves', (_name, patches, count) => {
    store.dispatch(new UndoActions.SavePatches(patches));
    expect(can()[0]).toBe(count);
  });

  it('keeps the chapters apart, and forgets them all with the story', () => {
    store.dispatch(new Paint({ a: 'red' }));
    selectChapter('c2');
    expect(can()).toEqual([0, false, false]);
    // For a chapter without a history both do nothing. The red of the other chapter stays.
    store.dispatch([new UndoActions.UndoAll('c2'), new UndoActions.Redo('c2')]);
    expect(picture()).toEqual({ a: 'red' });
    selectChapter(null);
    // With no chapter selected, this step is not filed under c1, whose count is still 1
    // afterwards.
    store.dispatch(new Paint({ a: 'blue' }));
    selectChapter('c1');
    expect(can()).toEqual([1, true, false]);

    // Building the nodes anew clears the histories, though the chapter stays selected.
    store.dispatch(new EngineNodesActions.InitNodeState({}));
    expect(can()).toEqual([0, false, false]);
  });
});
