/*
 * Runs the states of the store against a real engine with a small model, and checks that the
 * scene, the camera and the animations follow the actions. Each test starts from a freshly loaded
 * story with chapter `one` selected. It dispatches actions, then reads the engine's own objects
 * directly afterwards, so the effects must happen within the dispatch. The patches saved for undo
 * are collected on the way, and several tests apply them to go back.
 */
import { TestBed } from '@angular/core/testing';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import * as EngineCameraActions from '../engine-bridge/camera/engine-camera.actions';
import { EngineCameraState } from '../engine-bridge/camera/engine-camera.state';
import * as EngineActions from '../engine-bridge/engine/engine.actions';
import { getXrayModeEnabled } from '../engine-bridge/engine/engine.selectors';
import { EngineState } from '../engine-bridge/engine/engine.state';
import { GraphUtils } from '../engine-bridge/graph/graph-utils';
import * as EngineNodesActions from '../engine-bridge/nodes/engine-nodes.actions';
import { getCheckedNodeIds, getNodes } from '../engine-bridge/nodes/engine-nodes.selectors';
import { EngineNodesState } from '../engine-bridge/nodes/engine-nodes.state';
import { buildInitialNodeState } from '../engine-bridge/nodes/initial-node-state';
import { isSelected } from '../engine-bridge/nodes/is-selected';
import { FadeService } from '../engine-bridge/paint/fade.service';
import { readWholePaint } from '../engine-bridge/paint/node-paint';
import { FadeRecipe, OriginalRecipe } from '../engine-bridge/paint/paint-presets';
import { PaintRecipe } from '../engine-bridge/paint/paint-recipe';
import * as UndoActions from '../shell/undo/undo.actions';
import { PatchEntry, StatePatch } from '../shell/undo/undo.model';
import { StoryChapter } from '../story/chapters/story-chapter';
import * as ChapterActions from '../story/chapters/story-chapters.actions';
import { getStoryChapters } from '../story/chapters/story-chapters.selectors';
import { StoryChaptersState } from '../story/chapters/story-chapters.state';
import { VisibilityLayersService } from '../story/layers/visibility-layers.service';
import { SceneSteps } from '../tools/undo/scene-steps.service';
import { createHost } from './host-for-tests';

const point = (x: number, y: number, z: number) => ({ x, y, z });
const MODULE = 'tests/body';
const leaf = (objectId: string) => ({ objectId, geometryId: 'tests/none' });
/**
 * Builds a new record for each load, so that nothing written into one reaches the next. `body`
 * holds `arm` and `head`, and `arm` holds `hand` and `elbow`. Chapter `one` shows everything,
 * chapter `two` the head alone.
 */
const createRecord = () => ({
  displayName: '',
  sceneGraph: [
    {
      objectId: 'body',
      objects: [{ objectId: 'arm', objects: [leaf('hand'), leaf('elbow')] }, leaf('head')],
    },
  ],
  chapters: [
    {
      id: 'one',
      showObjects: { body: true },
      synchronization: { arm: { brightness: 0.2 }, hand: { opacity: 0.4 } },
    },
    { id: 'two', showObjects: { head: true }, ui: { play: { autoplay: false } } },
  ] as (Partial<StoryChapter> & { id: string })[],
});

describe('the scene follows the store', () => {
  let store: Store;
  let undoSteps: PatchEntry[];
  const dispatch = (...actions: object[]) => actions.forEach((action) => store.dispatch(action));
  // Copies the values, the colour among them, so that a look kept for later does not change along
  // with the scene.
  const look = (objectId: string) => {
    const { shown, pickable, highlight, ...object } = Orvex.scene.objects[objectId] as any;
    const { tintColor, opacity, brightness } = object;
    return { shown, pickable, highlight, tintColor: [...tintColor], opacity, brightness };
  };
  // The lists of three in the expectations keep this order: hand, elbow, head.
  const looks = () => ['hand', 'elbow', 'head'].map(look);

  beforeEach(async () => {
    createHost([EngineState, EngineCameraState, EngineNodesState, StoryChaptersState]);
    store = TestBed.inject(Store);
    undoSteps = [];
    // The newest patches come first, so `undoSteps[0]` undoes the latest step, and going through
    // the list undoes them in the right order.
    TestBed.inject(Actions)
      .pipe(ofActionDispatched(UndoActions.SavePatches))
      .subscribe(({ patches }) => undoSteps.unshift(...patches));
    await load();
  });
  afterEach(() => {
    // The engine is global and outlives the test bed. The next test creates a module of the same
    // name.
    Orvex.modules.destroy(MODULE);
    vi.restoreAllMocks();
  });

  async function load(): Promise<void> {
    const record = createRecord();
    await new Promise<void>((done) => Orvex.modules.create(MODULE, record as any, done));
    // The graph is read from the scene's root objects, so the module has to be created first. The
    // graph and the chapters then give the state of the nodes.
    const graph = GraphUtils.createGraphFromSrc(Orvex.scene.rootObjects);
    const chapters = record.chapters.map((chapter) => new StoryChapter(chapter));
    const nodeState = buildInitialNodeState(graph, chapters);
    await new Promise<void>((done) => Orvex.modules.activate(MODULE, 0, {}, done));
    dispatch(
      new EngineActions.SetGraph(graph),
      new EngineNodesActions.InitNodeState(nodeState),
      new EngineNodesActions.SetActiveChapter('one'),
      new ChapterActions.SetChapters(chapters),
      new ChapterActions.SelectChapterById('one'),
    );
  }

  // They overlap on purpose: the hand is painted with its group and then by itself. `nobody` is
  // not in the model and must not get in the way of the elbow.
  const edits = [
    new EngineNodesActions.UpdateNodesPaint(FadeRecipe, ['arm']),
    new EngineNodesActions.UpdateNodesPaint(new PaintRecipe({ tintColor: [1, 0, 0] }), ['hand']),
    new EngineNodesActions.UpdateNodesShown(false, ['elbow', 'nobody']),
    new EngineNodesActions.UpdateNodesPickable(false, ['head']),
  ];

  it('brings edits back with their chapter, and takes them off one by one', () => {
    const stages = [looks()];
    for (const edit of edits) {
      dispatch(edit);
      stages.unshift(looks());
    }
    // The tint of the hand is added to the fade of its group and does not replace it, hence red
    // together with 0.55.
    expect(stages[0]).toMatchObject([
      { tintColor: [1, 0, 0], brightness: 0.55 },
      { shown: false },
      { pickable: false, opacity: 1 },
    ]);

    dispatch(new ChapterActions.SelectChapterById('two'));
    expect(looks().map(({ shown }) => shown)).toEqual([false, false, true]);
    dispatch(new ChapterActions.SelectChapterById('one'));
    expect(looks()).toEqual(stages[0]);

    // Four edits make five stages, the newest first. Undoing the last edit must give `stages[1]`,
    // the next one `stages[2]`, and so on down to the look before any edit.
    const undone = undoSteps.map(({ inverse }) => {
      dispatch(new EngineNodesActions.ApplyPatch(inverse));
      return looks();
    });
    expect(undone).toEqual(stages.slice(1));
  });

  it('leaves layers off that only the scene has lost when something else is hidden', () => {
    // With one layer for each leaf, taking off a single layer shows as a single hidden leaf.
    const layers = ['hand', 'elbow', 'head'].map((id) => ({ name: id, objectIds: [id] }));
    const current = { layers, index: 0, position: 0 };
    const visibilityLayers = { src: { layers }, current };
    dispatch(
      new ChapterActions.SetChapters([new StoryChapter({ id: 'one', visibilityLayers })]),
      new ChapterActions.SelectChapterById('one'),
    );
    TestBed.inject(VisibilityLayersService).synchronizeScene(1, 0, false);
    // The store still has the hand as shown. Hiding the head must not write that record over the
    // whole scene, or the hand would come back.
    dispatch(new EngineNodesActions.UpdateNodesShown(false, ['head']));
    expect(looks().map(({ shown }) => shown)).toEqual([false, true, false]);
  });

  it('forgets the edits when the story is loaded anew', async () => {
    const before = looks();
    dispatch(...edits);
    // The new module brings the same ids, so edits that were kept by id would show up on it.
    Orvex.modules.destroy(MODULE);
    await load();
    expect(looks()).toEqual(before);
  });

  it('marks what is selected in place of its group, and the group in place of it', () => {
    const select = (id: string) => {
      // The last argument has the new selection replace the old one. The elbow must therefore lose
      // its group's mark but keep its own, and the hand must lose the only one it had.
      dispatch(new EngineNodesActions.UpdateNodesChecked(true, [id], null, true));
      return looks().map(({ highlight }) => highlight);
    };
    expect(['arm', 'elbow', 'arm', 'head'].map(select)).toEqual([
      [true, true, false],
      [false, true, false],
      [true, true, false],
      [false, false, true],
    ]);
  });

  it('marks what is selected by itself or with its group, whichever a page lets go of', () => {
    const set = (id: string, isOn: boolean) => {
      dispatch(new EngineNodesActions.UpdateNodesChecked(true, null, { [id]: isOn }));
      return looks().map(({ highlight }) => highlight);
    };
    dispatch(new EngineNodesActions.UpdateNodesChecked(true, ['arm']));
    // Selecting the group has marked its leaves too. Without the arm's own mark both still show,
    // and without the hand's only the elbow does. The arm's mark then brings both back, so that
    // letting go of the elbow makes no difference, until the arm is let go as well.
    expect([
      set('arm', false),
      set('hand', false),
      set('arm', true),
      set('elbow', false),
      set('arm', false),
    ]).toEqual([
      [true, true, false],
      [false, true, false],
      [true, true, false],
      [true, true, false],
      [false, false, false],
    ]);
  });

  it('marks what a page selects, also where the tree leaves the group out', () => {
    // With the graph cleared, it cannot tell which leaves belong to `body`. The marks must reach
    // them all the same.
    dispatch(
      new EngineActions.ClearGraph(),
      new EngineNodesActions.UpdateNodesChecked(true, null, { body: true }),
    );
    expect(looks().map(({ highlight }) => highlight)).toEqual([true, true, true]);
  });

  it('shows paint and marks alike, whichever comes first', () => {
    const tint = new EngineNodesActions.UpdateNodesPaint({ tintColor: [1, 0.4, 0] }, ['head']);
    const grey = new EngineNodesActions.UpdateNodesPaint({ saturation: -100 }, ['head']);
    const mark = new EngineNodesActions.UpdateNodesChecked(true, ['head']);
    const unpaint = new EngineNodesActions.UpdateNodesPaint(OriginalRecipe, ['head']);
    const unmark = new EngineNodesActions.UpdateNodesChecked(false, ['head']);
    const readColors = (...steps: object[]) => {
      dispatch(...steps);
      // Cloned before the cleanup below, which changes the modifiers. The cleanup in turn lets
      // each order of steps start from an unpainted, unmarked head.
      const colors = structuredClone((Orvex.scene.objects['head'] as any).colorModifierConfigs);
      dispatch(unpaint, unmark);
      return colors;
    };
    const colors = readColors(tint, grey, mark);
    expect(readColors(mark, grey, tint)).toEqual(colors);
    expect(readColors(grey, mark, tint)).toEqual(colors);
  });

  it('marks what has stayed selected when its chapter comes back', () => {
    // The mark counts as one more modifier on the hand. Comparing sizes shows that it goes with
    // the chapter and comes back once, not twice.
    const countModifiers = () => (Orvex.scene.objects['hand'] as any).colorModifiers.size;
    const selectChapter = (id: string) => {
      dispatch(new ChapterActions.SelectChapterById(id));
      return countModifiers();
    };
    dispatch(new EngineNodesActions.UpdateNodesChecked(true, ['hand']));
    const marked = countModifiers();
    expect(selectChapter('two')).toBeLessThan(marked);
    expect(selectChapter('one')).toBe(marked);
  });

  it.each([
    ['people', new EngineNodesActions.UpdateNodesChecked(true, ['body'])],
    ['a page', new EngineNodesActions.UpdateNodesChecked(true, null, { body: true })],
  ])('keeps the marks of the others when a part is taken out of a group of %s', (_, selection) => {
    dispatch(selection);
    dispatch(new EngineNodesActions.UpdateNodesChecked(false, ['hand']));
    expect(looks().map(({ highlight }) => highlight)).toEqual([false, true, true]);
    // The group itself may not stay selected, since it would mark the hand again. The leaves that
    // are left take its place.
    expect(store.selectSnapshot(getCheckedNodeIds)).toEqual(['elbow', 'head']);
  });

  it('lets no animation fade what people have chosen, until that is undone', () => {
    const hand = () => Orvex.scene.objects['hand'] as any;
    const fade = () => hand().setOpacityModifier('tween', { value: 0 });
    // Fades the hand again before each look, as a running animation would, so that a true result
    // means that the fade was overruled just now.
    const isSeen = () => (fade(), hand().isSeen());
    expect(isSeen()).toBe(false);
    dispatch(new EngineNodesActions.UpdateNodesPaint({ steady: true }, ['hand']));
    expect(isSeen()).toBe(true);
    dispatch(new ChapterActions.SelectChapterById('two'));
    // Chapter `two` hides the hand. It is shown first, so that only the fade can be the reason why
    // it is not seen.
    dispatch(new EngineNodesActions.UpdateNodesShown(true, ['hand'], null, false));
    expect(isSeen()).toBe(false);
    dispatch(new ChapterActions.SelectChapterById('one'));
    expect(isSeen()).toBe(true);
    dispatch(new EngineNodesActions.ApplyPatch(undoSteps[0].inverse));
    expect(isSeen()).toBe(false);
  });

  it('shows what is chosen after an animation has faded it away, until that goes on', () => {
    const hand = Orvex.scene.objects['hand'] as any;
    const fade = (value: number) => hand.setOpacityModifier('tween', { value });
    // Writes the same 0 again after the patch. An animation that rests at its value must not take
    // back what was chosen.
    const changeBy = (patches: StatePatch[]) => {
      dispatch(new EngineNodesActions.ApplyPatch(patches));
      fade(0);
      return hand.isSeen();
    };
    const choose = () => TestBed.inject(SceneSteps).show({}, {}, ['hand'])[0];
    fade(0);
    const step = choose();
    expect(hand.isSeen()).toBe(true);
    expect([changeBy(step.inverse), changeBy(step.forward)]).toEqual([false, true]);
    // Now the value really changes, from 0 to 0.5 and back. That counts as the animation going on,
    // and the choice ends.
    fade(0.5);
    fade(0);
    expect(hand.isSeen()).toBe(false);
    choose();
    expect(hand.isSeen()).toBe(true);

    // The animation begins anew with its chapter.
    const begin = () => fade(0);
    // Plays the part of an animation that writes its first value when the chapter is activated.
    // The listener is taken off again because the events belong to the global engine.
    Orvex.events.on('timeline.chapters.activated', begin);
    dispatch(new ChapterActions.SelectChapterById('two'));
    dispatch(new ChapterActions.SelectChapterById('one'));
    Orvex.events.off('timeline.chapters.activated', begin);
    expect(hand.isSeen()).toBe(false);
  });

  it('fades all but the selection in x-ray mode, whichever came first', () => {
    const before = looks();
    dispatch(new EngineNodesActions.UpdateNodesChecked(true, ['hand']));
    expect(looks().map(({ highlight }) => highlight)).toEqual([true, false, false]);
    dispatch(new EngineActions.SetXrayMode(true));
    const selected = looks();
    // The selected hand is left out of the fade, and the two others get its 0.55.
    expect(selected.map(({ brightness }) => brightness)).toEqual([0, 0.55, 0.55]);
    dispatch(new EngineNodesActions.UpdateNodesChecked(false, ['hand']));
    expect(look('hand').brightness).toBeCloseTo(0.55);
    dispatch(new EngineNodesActions.UpdateNodesChecked(true, ['hand']));
    // Selecting within the mode must give the same look as selecting before it.
    expect(looks()).toEqual(selected);
    dispatch(new EngineNodesActions.UpdateNodesChecked(false, ['hand']));
    dispatch(new EngineActions.SetXrayMode(false));
    expect(looks()).toEqual(before);
  });

  it('fades in x-ray mode also what is isolated, and of the selection what people fade, until that is undone', () => {
    const fadeService = TestBed.inject(FadeService);
    dispatch(new EngineNodesActions.UpdateNodesChecked(true, ['head']));
    dispatch(new EngineActions.SetXrayMode(true));
    const before = looks();
    // Isolating the hand does not exempt it here. Only a selection does, and that is still the
    // head.
    dispatch(new EngineNodesActions.UpdateNodesPaint({}, null, fadeService.standOut(['hand'])));
    expect(looks()).toEqual(before);
    // Selecting the hand and letting go of it again must bring the fade back, although the hand is
    // isolated.
    for (const isChecked of [true, false]) {
      dispatch(new EngineNodesActions.UpdateNodesChecked(isChecked, ['hand']));
    }
    expect(looks()).toEqual(before);

    dispatch(fadeService.fadeOthers(['hand']));
    // The hand was faded by the mode already. The head, though selected, now follows what people
    // have faded, so all three have 0.55. Undoing that one step gives the head its exemption back.
    expect(looks().map(({ brightness }) => brightness)).toEqual([0.55, 0.55, 0.55]);
    dispatch(new EngineNodesActions.ApplyPatch(undoSteps[0].inverse));
    expect(looks()).toEqual(before);
  });

  it('keeps undone paint for the end of the x-ray mode', () => {
    const before = looks();
    dispatch(edits[1], new EngineActions.SetXrayMode(true));
    const ghosts = looks();
    dispatch(new EngineNodesActions.ApplyPatch(undoSteps[0].inverse));
    // Undoing the tint must not show through the x-ray look. It comes to light only once the mode
    // ends, when the hand has its first colour again.
    expect(looks()).toEqual(ghosts);
    dispatch(new EngineActions.SetXrayMode(false));
    expect(looks()).toEqual(before);

    dispatch(edits[1]);
    const painted = looks();
    dispatch(new ChapterActions.SelectChapterById('two'), new EngineActions.SetXrayMode(true));
    dispatch(new ChapterActions.SelectChapterById('one'));
    // Nothing has switched the mode off here. Changing the chapter must be enough to bring the
    // painted look back, without a trace of the ghosts.
    expect(looks()).toEqual(painted);
  });

  it.each([1, 2])('agrees with the records after any steps (%i)', (seed) => {
    const draw = <T>(choices: T[]): T => {
      // A small generator makes the steps repeatable: the same seed gives the same run. Seed 1
      // becomes 48271, which leaves 6 when divided by the seven steps and picks the last, a change
      // of chapter. The next number, 182605794, is even and picks the first of the two chapters.
      // The products stay small enough for exact integers.
      seed = (seed * 48271) % 2147483647;
      return choices[seed % choices.length];
    };
    const flag = () => draw([true, false]);
    const id = () => draw(['body', 'arm', 'hand', 'elbow', 'head']);
    // These are functions, so that the ids and flags are drawn, and the chapters read, when a step
    // is taken.
    const steps = [
      () => new EngineNodesActions.UpdateNodesShown(flag(), [id()]),
      () => new EngineNodesActions.UpdateNodesShown(true, null, { [id()]: flag() }),
      () => new EngineNodesActions.UpdateNodesPaint(draw([FadeRecipe, OriginalRecipe]), [id()]),
      () => new EngineNodesActions.UpdateNodesChecked(flag(), [id()], null, flag()),
      () => new EngineNodesActions.UpdateNodesChecked(true, null, { [id()]: flag() }, flag()),
      () => new EngineActions.SetXrayMode(flag()),
      () => new ChapterActions.SelectChapter(draw(store.selectSnapshot(getStoryChapters))),
    ];
    let latest: object[] = [];
    for (let count = 0; count < 300; count++) {
      // Keeps the last six actions, which the message of a failed comparison lists.
      latest = [...latest.slice(-5), draw(steps)()];
      dispatch(latest.at(-1)!);
      // In x-ray mode the scene differs from the records on purpose. Such steps are still taken,
      // and their traces would show in the comparison after the mode ends.
      if (store.selectSnapshot(getXrayModeEnabled)) continue;
      const nodes = store.selectSnapshot(getNodes);
      const recorded = ['hand', 'elbow', 'head'].map((leafId) => ({
        shown: nodes[leafId].shown,
        highlight: isSelected(nodes, leafId),
        brightness: readWholePaint(nodes[leafId]).brightness || 0,
      }));
      expect(looks(), JSON.stringify(latest)).toMatchObject(recorded);
    }
  });

  it('moves the camera, and tells when it has arrived', () => {
    const arrived = vi.fn();
    TestBed.inject(Actions)
      .pipe(ofActionDispatched(EngineCameraActions.SetCameraSuccess))
      .subscribe(arrived);
    const camera = { eye: point(0, 0, 5), look: point(0, 0, 1), up: point(0, 1, 0) };
    dispatch(new EngineCameraActions.SetCamera(camera, false, undefined, point(1, 2, 3)));
    expect(Orvex.renderer.camera.getLookAt()).toEqual(camera);
    expect([...Orvex.renderer.camera.rotationCenter]).toEqual([1, 2, 3]);
    dispatch(new EngineCameraActions.SetCamera(null));
    // The two actions together tell of one arrival: without a camera there is nowhere to arrive.
    expect(arrived).toHaveBeenCalledOnce();
  });

  it('jumps where others fly, for those who asked for less motion', () => {
    const camera = { eye: point(0, 0, 7), look: point(0, 0, 1), up: point(0, 1, 0) };
    const isThere = () => Orvex.renderer.camera.getLookAt().eye.z === 7;
    dispatch(new EngineCameraActions.SetCamera(camera, true));
    // A flight has only begun when the dispatch returns. With less motion asked for, the same
    // action must have the camera in place by then.
    expect(isThere()).toBe(false);
    vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: true } as MediaQueryList);
    dispatch(new EngineCameraActions.SetCamera(camera, true));
    expect(isThere()).toBe(true);
  });

  it('arrives outside of what hides the structure', () => {
    const { math, renderer, scene } = Orvex;
    const box = (size: number) => {
      const [min, max] = [-size, size];
      return { xmin: min, ymin: min, zmin: min, xmax: max, ymax: max, zmax: max };
    };
    Object.assign(scene.objects['hand'].boundary, box(1));
    // Asked for certain leaves, the scene gives the small box of the structure. Asked for
    // everything, it gives one ten times as large.
    vi.spyOn(scene, 'getBoundary').mockImplementation((leaves) => box(leaves ? 1 : 10));
    renderer.camera.setAspect(1); // An upright canvas needs less distance.
    const surface = 8;
    // The ray's length to a surface 8 from the centre, if it starts at twice the diagonal of the
    // large box.
    const t = 2 * math.getBoundaryDiag(box(10)) - surface;
    const covers = [
      { cover: 'hand', cut: 0 },
      { cover: 'head', cut: 0 },
      // The cut has taken away what lies before that surface, and the search begins there.
      { cover: 'head', cut: t - 1 },
    ];
    const distances = covers.map(({ cover, cut }) => {
      // A cut shortens the ray from its start. With a cut of `t - 1`, the hit lies 1 further on,
      // which is the same surface as before, so the last two distances must agree.
      const hit = { ...math.intersections.createHit(cover), t: t - cut };
      vi.spyOn(math.intersections, 'rayScene').mockReturnValue([hit]);
      vi.spyOn(renderer.clip, 'findCut').mockReturnValue(cut);
      dispatch(new EngineActions.FlyToObject('hand', false));
      const { x, y, z } = renderer.camera.eye;
      return Math.hypot(x, y, z);
    });
    // Here the ray meets the structure itself. Nothing hides it, and its own small box sets the
    // distance.
    expect(distances[0]).toBeCloseTo(1.42 * math.getBoundaryDiag(box(1)), 1);
    expect(distances[1]).toBeGreaterThan(2 * surface);
    expect(distances[2]).toBeCloseTo(distances[1]);
  });

  it('flies to a structure as one sees it where the flight under way would have ended', () => {
    const { camera } = Orvex.renderer;
    const box = { xmin: -1, ymin: -1, zmin: -1, xmax: 1, ymax: 1, zmax: 1 };
    Object.assign(Orvex.scene.objects['hand'].boundary, box);
    const [front, back] = [-9, 9].map((z) => {
      return { eye: point(0, 0, z), look: point(0, 0, 0), up: point(0, 1, 0) };
    });
    // The camera stands at z 9 and has just set out for -9. The flight to the hand must start from
    // where the camera is, but approach from the side where the first flight would have ended.
    dispatch(
      new EngineCameraActions.SetCamera(back, false),
      new EngineCameraActions.SetCamera(front, true),
      new EngineActions.FlyToObject('hand', true),
    );
    expect(camera.eye.z, 'The flight begins where the camera is').toBeCloseTo(9);
    // Goes to the end of the flight without waiting for its frames.
    camera.fly.lookAhead();
    expect(camera.eye.z).toBeLessThan(0);
  });

  it('flies to what shows of a group', () => {
    const { renderer, scene } = Orvex;
    const reach = { arm: [4, 41], hand: [4, 5], elbow: [40, 41] };
    for (const [objectId, [xmin, xmax]] of Object.entries(reach)) {
      const box = { xmin, ymin: 0, zmin: 0, xmax, ymax: 1, zmax: 1 };
      Object.assign(scene.objects[objectId].boundary, box);
    }
    dispatch(new EngineNodesActions.UpdateNodesShown(false, ['elbow']));
    dispatch(new EngineActions.FlyToObject('arm', false));
    // The middle of the hand, from 4 to 5. With the hidden elbow counted in, the box would reach
    // to 41 and its middle would be 22.5.
    expect(renderer.camera.look.x).toBeCloseTo(4.5);
  });

  it('flies to a structure that is still loading once it is there, unless the camera goes elsewhere', () => {
    const { events, renderer, scene } = Orvex;
    const hand = scene.objects['hand'];
    // Asks for less motion, so that the camera jumps and a single tick is enough to see where it
    // goes.
    vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: true } as MediaQueryList);
    const isPlaced = vi.spyOn(hand, 'isVisible').mockReturnValue(false);
    const camera = { eye: point(0, 0, 9), look: point(0, 0, 0), up: point(0, 1, 0) };
    const hasMoved = [true, false].map((stays) => {
      // A box without finite bounds stands for a structure that has not loaded, so the first tick
      // must leave the camera at 9.
      hand.boundary.xmin = Infinity;
      dispatch(new EngineCameraActions.SetCamera(camera, false));
      dispatch(new EngineActions.FlyToObject('hand'));
      // Another camera in the meantime makes the waiting flight void. When the box arrives, the
      // look must stay at 0 and not go to the hand between 4 and 5.
      if (!stays) dispatch(new EngineCameraActions.SetCamera(camera, false));
      events.fire('tick', {} as never);
      expect(renderer.camera.eye.z).toBeCloseTo(9);
      Object.assign(hand.boundary, { xmin: 4, ymin: 4, zmin: 4, xmax: 5, ymax: 5, zmax: 5 });
      isPlaced.mockReturnValue(true);
      events.fire('tick', {} as never);
      return renderer.camera.look.x > 4;
    });
    expect(hasMoved).toEqual([true, false]);
  });

  it('starts an animation when it is there, unless the chapter waits for a click', () => {
    const plays: boolean[] = [];
    TestBed.inject(Actions)
      .pipe(ofActionDispatched(EngineActions.PlayAnimation))
      .subscribe(({ play }) => plays.push(play));
    const ready = { model: true, animation: true };
    dispatch(new ChapterActions.SetReadyState('one', ready));
    // Chapter `two` is ready but not selected, so this must not start anything.
    dispatch(new ChapterActions.SetReadyState('two', ready));
    expect(plays).toEqual([true]);
    dispatch(new ChapterActions.SelectChapterById('two'));
    // Selecting it dispatches a stop, since its `autoplay` is false, although its animation is
    // ready.
    expect(plays).toEqual([true, false]);
  });
});
