/*
 * Runs the engine nodes state in a real store, over a small tree of scene objects that is built
 * anew for each test. Tests dispatch actions and then look at three things: the records of the
 * active chapter, the patches published last, and the undo steps caught on their way to the undo
 * store. The chapter `first` is active at the start of each test. Undoing is played by hand, by
 * applying the inverse patches of a caught step.
 */
import { TestBed } from '@angular/core/testing';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import { provideTestStore } from '../../shell/testing/test-store';
import * as UndoActions from '../../shell/undo/undo.actions';
import { PatchEntry } from '../../shell/undo/undo.model';
import { GraphUtils } from '../graph/graph-utils';
import { FadeRecipe, OriginalRecipe } from '../paint/paint-presets';
import * as EngineNodesActions from './engine-nodes.actions';
import {
  getAllNodeState,
  getCheckedNodeIds,
  getNodePaint,
  getNodes,
  getPatches,
  getSelectedNode,
  getUncheckedNodeIds,
} from './engine-nodes.selectors';
import { EngineNodesState } from './engine-nodes.state';
import { buildInitialNodeState } from './initial-node-state';
import { NodeState } from './node-state';
import { produceNodesShownUpdate } from './node-updates';

/** Each object, and the group that it lies in. */
const PARENTS = { body: undefined, arm: 'body', hand: 'arm', elbow: 'arm', head: 'body' };

/**
 * `first` tests inheritance: `arm` passes its values down, while `elbow` and `hand` contradict it
 * in one point each. The paint entry of `hand` holds no paint, so it must not cut off what comes
 * from `arm`. `second` says nothing and shows the defaults.
 */
const CHAPTERS = [
  {
    id: 'first',
    showObjects: { arm: true, elbow: false },
    pickThroughObjects: { arm: true, hand: false },
    synchronization: { arm: { opacity: 0.4 }, hand: { shown: true } },
  },
  { id: 'second' },
];

describe('EngineNodesState', () => {
  let store: Store;
  let steps: PatchEntry[];

  const dispatch = (...actions: object[]) => actions.forEach((action) => store.dispatch(action));
  const nodes = () => store.selectSnapshot(getNodes);
  /** The objects of which a field is set. */
  const having = (field: keyof NodeState) =>
    Object.values(nodes())
      .filter((node) => node[field])
      .map(({ objectId }) => objectId);
  // Drops the leading `nodeState` of each path, which leaves chapter id, object id, field and
  // value.
  const patches = () =>
    store.selectSnapshot(getPatches).map(({ path, value }) => [...path.slice(1), value]);

  // `PARENTS` lists groups before what lies in them, so each parent exists when its children are
  // created. The graph is read from the scene and therefore has to come after them.
  beforeEach(() => {
    for (const [objectId, parentObjectId] of Object.entries(PARENTS)) {
      const group = objectId === 'body' || objectId === 'arm';
      Orvex.scene.createObject({ objectId, parentObjectId, group });
    }
    TestBed.configureTestingModule({ providers: [provideTestStore([EngineNodesState])] });
    store = TestBed.inject(Store);
    steps = [];
    // Subscribed before the first dispatch, because the action stream doesn't replay what has
    // passed. Keeps the first entry of each step, which is the change to the nodes.
    TestBed.inject(Actions)
      .pipe(ofActionDispatched(UndoActions.SavePatches))
      .subscribe(({ patches: [entry] }) => steps.push(entry));
    const graph = GraphUtils.createGraphFromSrc(Orvex.scene.rootObjects);
    dispatch(
      new EngineNodesActions.InitNodeState(buildInitialNodeState(graph, CHAPTERS)),
      new EngineNodesActions.SetActiveChapter('first'),
    );
  });

  // The scene is global and outlives the test module, so the tree has to go before the next test
  // creates the same ids.
  afterEach(() => Orvex.scene.destroyObject('body'));

  it('begins as the chapter says', () => {
    // `body` isn't named by the chapter, but shows because `arm` inside it does; `head` has no
    // such reason.
    expect(having('shown')).toEqual(['body', 'arm', 'hand']);
    // `arm` is picked through and `elbow` inherits that, while `hand` has its own `false`.
    expect(having('pickable')).toEqual(['body', 'hand', 'head']);
    const paints = Object.values(nodes()).map(({ paint }) => paint);
    const faint = { opacity: 40 };
    expect(paints).toEqual([OriginalRecipe, faint, faint, faint, OriginalRecipe]);
    dispatch(new EngineNodesActions.SetActiveChapter('second'));
    // Without any entries nothing shows, and everything can be picked.
    expect([having('shown'), having('pickable')]).toEqual([[], Object.keys(PARENTS)]);
  });

  // With index 1, the one layer before it is gone: `hand` is peeled, while `head` in layer 1
  // stays.
  it('begins without the layers before the one that the chapter names', () => {
    const graph = GraphUtils.createGraphFromSrc(Orvex.scene.rootObjects);
    const layers = [{ objectIds: ['hand'] }, { objectIds: ['head'] }];
    const visibilityLayers = { current: { layers, index: 1 } };
    const chapter = { id: 'layered', showObjects: { body: true }, visibilityLayers };
    dispatch(
      new EngineNodesActions.InitNodeState(buildInitialNodeState(graph, [chapter])),
      new EngineNodesActions.SetActiveChapter('layered'),
    );
    expect(having('shown')).toEqual(['body', 'arm', 'elbow', 'head']);
    expect(having('peeled')).toEqual(['hand']);
    // No update was dispatched: the patch comes from the history that `InitNodeState` prepares for
    // peeled objects.
    expect(patches()).toEqual([['layered', 'hand', 'shown', false]]);
  });

  it('shows and hides objects with what lies below them, and lets that be undone', () => {
    dispatch(new EngineNodesActions.UpdateNodesShown(false, ['arm']));
    expect(having('shown')).toEqual(['body']);
    // `elbow` lies below `arm` too, but was hidden already and so gets no patch.
    expect(patches()).toEqual([
      ['first', 'arm', 'shown', false],
      ['first', 'hand', 'shown', false],
    ]);
    expect(steps).toHaveLength(1);
    dispatch({ type: steps[0].patchAction, patches: steps[0].inverse });
    expect(having('shown')).toEqual(['body', 'arm', 'hand']);
    // Applying the inverse makes no step of its own, or an undo would itself have to be undone.
    expect(steps).toHaveLength(1);
  });

  it('changes everyone without ids, and exactly those that a patch names', () => {
    dispatch(new EngineNodesActions.UpdateNodesShown(true, null, null, false));
    expect(having('shown')).toEqual(Object.keys(PARENTS));
    // The patch hides `arm` without touching `hand` and `elbow` below it. `gone` has no record,
    // and neither has `constructor`, though a plain object would seem to have one by its
    // prototype; both must be passed over.
    const patch = { arm: false, gone: true, constructor: true } as Record<string, boolean>;
    dispatch(new EngineNodesActions.UpdateNodesShown(true, null, patch, false));
    expect(having('shown')).toEqual(['body', 'hand', 'elbow', 'head']);
    // An empty list means no object, unlike null, which means all of them.
    dispatch(new EngineNodesActions.UpdateNodesShown(true, [], null, false));
    expect(patches()).toEqual([]);
    expect(steps).toEqual([]);
  });

  it('remembers who has decided what shows', () => {
    // The last argument marks the timeline as the one who decides, for `body` and everything below
    // it.
    dispatch(new EngineNodesActions.UpdateNodesShown(true, ['body'], null, false, true));
    expect(having('shownSetByTween')).toEqual(Object.keys(PARENTS));
    dispatch(new EngineNodesActions.UpdateNodesShown(true, ['arm']));
    // The user's update takes the mark from `arm`, the object named, but not from `hand` and
    // `elbow`, which were shown already.
    expect(having('shownSetByTween')).toEqual(['body', 'hand', 'elbow', 'head']);
  });

  it('touches only the records that change when one structure is checked in place of others', () => {
    dispatch(new EngineNodesActions.UpdateNodesChecked(true, ['arm']));
    expect(store.selectSnapshot(getCheckedNodeIds)).toEqual(['arm', 'hand', 'elbow']);
    // Kept to compare identities: a record that doesn't change must stay the very same object.
    const before = nodes();
    dispatch(new EngineNodesActions.UpdateNodesChecked(false));
    expect(patches().map(([, id]) => id)).toEqual(['arm', 'hand', 'elbow']);
    dispatch(new EngineNodesActions.UpdateNodesChecked(true, ['head']));
    expect(store.selectSnapshot(getUncheckedNodeIds)).toEqual(['body', 'arm', 'hand', 'elbow']);
    expect(nodes()['body']).toBe(before['body']);
    dispatch(new EngineNodesActions.UpdateNodesChecked(true, ['hand'], null, true));
    // Two patches: `head` loses its check and `hand` gains one. The others had none to lose.
    expect(patches().map(([, id]) => id)).toEqual(['head', 'hand']);
    expect(store.selectSnapshot(getCheckedNodeIds)).toEqual(['hand']);
    // Checks can't be undone, so none of these updates made a step.
    expect(steps).toEqual([]);
  });

  it('has one object in focus at most', () => {
    dispatch(
      new EngineNodesActions.UpdateNodeSelected('arm'),
      new EngineNodesActions.UpdateNodeSelected('hand'),
    );
    expect(having('selected')).toEqual(['hand']);
    dispatch(new EngineNodesActions.UpdateNodeSelected());
    expect(store.selectSnapshot(getSelectedNode)).toBeUndefined();
    // Focus changes the records, but isn't published as a patch.
    expect(patches()).toEqual([]);
  });

  // First `hand` gets brightness 9 over its inherited opacity 40. Painting `arm` red then hands
  // the group's whole new paint down, so `hand` loses its brightness. The recipe beside a patch
  // isn't used, which is why `head` keeps the original paint.
  it('paints over the paint of a group, and gives all below it the same', () => {
    const paintOf = (id: string) => store.selectSnapshot(getNodePaint)(id);
    const red = { tintColor: [1, 0, 0] };
    dispatch(
      new EngineNodesActions.UpdateNodesPaint(FadeRecipe, null, { hand: { brightness: 9 } }, false),
      new EngineNodesActions.UpdateNodesPaint(red, ['arm']),
    );
    const faintRed = { opacity: 40, tintColor: [1, 0, 0] };
    expect(['arm', 'hand', 'elbow'].map(paintOf)).toEqual([faintRed, faintRed, faintRed]);
    expect(paintOf('head')).toBe(OriginalRecipe);
    // The first update asked not to be recorded, so the step belongs to the red paint, and undoing
    // it brings back the brightness.
    expect(steps).toHaveLength(1);
    dispatch(new EngineNodesActions.ApplyPatch(steps[0].inverse));
    expect(paintOf('hand')).toEqual({ opacity: 40, brightness: 9 });
  });

  // The history of a chapter holds unrecorded updates too: `head` is shown again although that
  // made no undo step. The check on `head` is left out.
  it('brings back all but the checks when the chapter comes again', () => {
    dispatch(
      new EngineNodesActions.UpdateNodesPickable(true, ['elbow']),
      new EngineNodesActions.UpdateNodesChecked(true, ['head']),
      new EngineNodesActions.UpdateNodesShown(true, ['head'], null, false),
      new EngineNodesActions.SetActiveChapter('second'),
    );
    expect(patches()).toEqual([]);
    const published = vi.fn();
    store.select(getPatches).subscribe(published);
    dispatch(
      new EngineNodesActions.SetActiveChapter('first'),
      new EngineNodesActions.SetActiveChapter('first'),
    );
    expect(patches()).toEqual([
      ['first', 'elbow', 'pickable', true],
      ['first', 'head', 'shown', true],
    ]);
    // Once on subscribing and once for each activation, also the second one, which changes nothing
    // but has to publish the history again.
    expect(published).toHaveBeenCalledTimes(3);
  });

  // The values alternate and the last index, 100000, is even, so `head` ends up shown. Of all
  // these changes to one field, a single patch with that last value may remain.
  it('brings back the outcome alone where visitors have changed the chapter for days', () => {
    const path = ['nodeState', 'first', 'head', 'shown'];
    const days = Array.from({ length: 100_001 }, (_, index) => index % 2 === 0);
    const changes = days.map((value) => ({ op: 'replace' as const, path, value }));
    dispatch(
      new EngineNodesActions.UpdateNodesPickable(true, ['elbow']),
      new EngineNodesActions.ApplyPatch(changes),
      new EngineNodesActions.SetActiveChapter('first'),
    );
    expect(patches()).toEqual([
      ['first', 'elbow', 'pickable', true],
      ['first', 'head', 'shown', true],
    ]);
  });

  it('gives a copied chapter records and a history of its own', () => {
    dispatch(
      new EngineNodesActions.UpdateNodesShown(true, ['head']),
      new EngineNodesActions.DuplicateNodeState('first', 'copy'),
      new EngineNodesActions.SetActiveChapter('copy'),
    );
    // The history came along, with its paths now naming the copy.
    expect(patches()).toEqual([['copy', 'head', 'shown', true]]);
    dispatch(new EngineNodesActions.UpdateNodesShown(false));
    expect(having('shown')).toEqual([]);
    dispatch(new EngineNodesActions.RestoreNodes());
    // `head` is hidden again: restoring goes back to how the original chapter began, not to how it
    // was when copied.
    expect(having('shown')).toEqual(['body', 'arm', 'hand']);
    dispatch(new EngineNodesActions.SetActiveChapter('first'));
    // The original still has its own change, untouched by what was done to the copy.
    expect(having('shown')).toEqual(['body', 'arm', 'hand', 'head']);
  });

  // The update carries both the finished state and the patches that lead there, and the two ways
  // must agree. Going back compares the records alone, since the inverse is itself published as
  // the latest change.
  it('works out an update without making it', () => {
    const state = store.snapshot().engineNodes;
    const update = produceNodesShownUpdate(state, { show: true, patch: { head: true } })!;
    expect(having('shown')).not.toContain('head');
    dispatch(new EngineNodesActions.ApplyPatch(update.patches));
    expect(store.snapshot().engineNodes).toEqual(update.finalState);
    dispatch(new EngineNodesActions.ApplyPatch(update.inversePatches));
    expect(store.selectSnapshot(getAllNodeState)).toEqual(state.nodeState);
  });

  // Updates without records must neither throw nor leave anything in the slice.
  it('does nothing without a story', () => {
    dispatch(
      new EngineNodesActions.Reset(),
      new EngineNodesActions.UpdateNodesShown(true),
      new EngineNodesActions.UpdateNodesPickable(true, ['arm']),
      new EngineNodesActions.UpdateNodeSelected('arm'),
    );
    expect(store.snapshot().engineNodes).toEqual({ patches: [], patchesForChapter: {} });
    expect(steps).toEqual([]);
    expect(nodes()).toEqual({});
  });
});
