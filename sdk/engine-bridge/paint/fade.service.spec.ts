/*
 * Runs FadeService against a real store and a small scene: a body with a rib and a heart, and an
 * atrium and a valve within the heart. Each test opens a chapter, dispatches what the service
 * works out, and compares the whole paint of the three leaf objects. Undo steps are collected from
 * the dispatched SavePatches actions, so tests can count them or apply their inverse.
 */
import { TestBed } from '@angular/core/testing';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import { provideTestStore } from '../../shell/testing/test-store';
import * as UndoActions from '../../shell/undo/undo.actions';
import { PatchEntry } from '../../shell/undo/undo.model';
import { GraphUtils } from '../graph/graph-utils';
import * as NodeActions from '../nodes/engine-nodes.actions';
import { getNodes } from '../nodes/engine-nodes.selectors';
import { EngineNodesState } from '../nodes/engine-nodes.state';
import { buildInitialNodeState } from '../nodes/initial-node-state';
import { FadeService } from './fade.service';
import { readWholePaint } from './node-paint';
import { PaintRecipe } from './paint-recipe';

/** Each object, and the group that it lies in. */
const PARENTS = { body: undefined, heart: 'body', atrium: 'heart', valve: 'heart', rib: 'body' };
type Chapter = Parameters<typeof buildInitialNodeState>[1][number];
/**
 * The rib is see-through and the valve blue from the start, so tests can tell the chapter's look
 * from paint given later.
 */
const CHAPTER: Chapter = {
  id: 'chest',
  showObjects: { body: true },
  synchronization: { rib: { opacity: 0.4 }, valve: { tintColor: [0, 0, 1] } },
};
const GREY = { tintColor: [0, 0, 0], saturation: -1, steady: false };

describe('FadeService', () => {
  let service: FadeService;
  let store: Store;
  let steps: PatchEntry[];

  const looks = () => {
    const { atrium, valve, rib } = store.selectSnapshot(getNodes);
    // Tests read the looks by position: atrium, valve, rib.
    return [atrium, valve, rib].map(readWholePaint);
  };

  // Tests that need another chapter call this again; it replaces the records under the same id,
  // chest.
  const open = (chapter: Chapter) => {
    Orvex.timeline.activeRoot = { _nowBranch: chapter } as never;
    const graph = GraphUtils.createGraphFromSrc(Orvex.scene.rootObjects);
    store.dispatch([
      new NodeActions.InitNodeState(buildInitialNodeState(graph, [chapter])),
      new NodeActions.SetActiveChapter('chest'),
    ]);
  };

  beforeEach(() => {
    for (const [objectId, parentObjectId] of Object.entries(PARENTS)) {
      const group = objectId === 'body' || objectId === 'heart';
      // Entries come in the order of PARENTS, so each group is made before what lies in it.
      Orvex.scene.createObject({ objectId, parentObjectId, group });
    }
    // Nobody sees the root of a scene.
    const viewGraph = GraphUtils.createGraphFromSrc(Orvex.scene.objects['body'].objects);
    TestBed.configureTestingModule({
      providers: [provideTestStore([EngineNodesState], { engine: { viewGraph } })],
    });
    store = TestBed.inject(Store);
    service = TestBed.inject(FadeService);
    steps = [];
    // Listening starts before the chapter opens; the counts below hold only if opening it saves no
    // step.
    TestBed.inject(Actions)
      .pipe(ofActionDispatched(UndoActions.SavePatches))
      .subscribe(({ patches: [entry] }) => steps.push(entry));
    open(CHAPTER);
  });
  // Orvex is global, while the store is built anew for each test, so what was set on Orvex must be
  // taken back by hand.
  afterEach(() => {
    Orvex.timeline.activeRoot = null;
    Orvex.scene.destroyObject('body');
  });

  it('lets one structure after the other stand out, in the colours that it had', () => {
    const red = { tintColor: [1, 0, 0] };
    // The last argument keeps this paint out of the undo steps, which is why only two are counted
    // below.
    store.dispatch(new NodeActions.UpdateNodesPaint(red, ['atrium'], null, false));
    store.dispatch(service.fadeOthers(['rib']));
    // The chapter's 0.4 gives way to false: what stands out is opaque.
    expect(looks()).toMatchObject([GREY, GREY, { tintColor: false, opacity: false, steady: true }]);

    const before = looks();
    store.dispatch(service.fadeOthers(['heart']));
    // The red comes from the paint given above, the blue from the chapter. Both had been covered
    // by grey.
    expect(looks()).toMatchObject([
      { tintColor: [1, 0, 0], saturation: false, opacity: false },
      { tintColor: [0, 0, 1], saturation: false, opacity: false },
      GREY,
    ]);
    expect(steps).toHaveLength(2);
    // The second step's inverse leads back to where the rib stood out, not to the start of the
    // chapter.
    store.dispatch(new NodeActions.ApplyPatch(steps[1].inverse));
    expect(looks()).toEqual(before);
  });

  it('makes nothing denser than the chapter shows it, also what has stood out since', () => {
    store.dispatch(service.fadeOthers(['rib']));
    store.dispatch(service.fade(['body']));
    // The lists run center, edge, centerBias, edgeBias, power. The rib's edge stops at the
    // chapter's 0.4, though standing out had set its opacity to false.
    expect(looks().map(({ opacity }) => opacity)).toEqual([
      [0, 1, 1, 0, 1],
      [0, 1, 1, 0, 1],
      [0, 0.4, 1, 0, 1],
    ]);
  });

  it('gives what stood out the look back that the groups around it have, and lets it stand out again', () => {
    const { synchronization } = CHAPTER;
    // Here the opacity is given for the heart alone, so the service has to find it for the atrium
    // and the valve through their group.
    open({ ...CHAPTER, synchronization: { ...synchronization, heart: { opacity: 0.55 } } });
    const before = looks();
    const stand = (paints: Record<string, PaintRecipe>) =>
      store.dispatch(new NodeActions.UpdateNodesPaint({}, null, paints));
    // The second round shows that letting go leaves nothing behind that would spoil the next time.
    for (let round = 0; round < 2; round++) {
      stand(service.standOut(['heart']));
      expect(looks()[1]).toMatchObject({ tintColor: [0, 0, 1], opacity: false, steady: true });
      stand(service.letGo());
      expect(looks()).toEqual(before);
    }
  });

  it('gives what was faded its look in the chapter back, also after it stood out, but leaves what the chapter fades', () => {
    // These are the colours of a fade, but the chapter itself sets them on the atrium, so unfade
    // must pass it over.
    const faded = { tintColor: [0, 0, 0], saturation: -1 };
    open({ ...CHAPTER, synchronization: { ...CHAPTER.synchronization, atrium: faded } });
    const before = looks();
    // The rib stands out first and is faded next, while the valve goes the other way round; then
    // everything is faded.
    for (const id of ['rib', 'heart']) store.dispatch(service.fadeOthers([id]));
    store.dispatch(service.fade(['body']));
    store.dispatch(new NodeActions.UpdateNodesPaint({}, null, service.unfade(['body'])));
    const [atrium, ...others] = looks();
    expect(atrium).toMatchObject(faded);
    expect(others).toEqual(before.slice(1));
  });

  it('leaves nothing to undo where all is faded already', () => {
    // Both actions are worked out before either is dispatched, so they carry the same paint and
    // the second has nothing left to change.
    store.dispatch([service.fade(['heart']), service.fade(['heart'])]);
    expect(steps).toHaveLength(1);
    store.dispatch([service.fadeOthers(['rib']), service.fadeOthers(['rib'])]);
    // One more than before: the repeated fadeOthers adds no step either.
    expect(steps).toHaveLength(2);
  });

  it('takes paint off, but leaves see-through what the chapter has so', () => {
    const before = looks();
    store.dispatch(new NodeActions.UpdateNodesPaint({ opacity: 100, saturation: 50 }, ['rib']));
    store.dispatch(new NodeActions.UpdateNodesPaint({}, null, service.uncolor(['body'])));
    const [, valve, rib] = looks();
    // The rib's chapter look is its own colours at 0.4, so taking the paint off brings back
    // exactly that.
    expect(rib).toEqual(before[2]);
    // The chapter's blue goes too: uncolor returns to the object's own colours, not to the
    // chapter's.
    expect(valve.tintColor).toBe(false);
  });
});
