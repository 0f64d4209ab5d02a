/*
 * Runs the service against real NGXS states and the global `Orvex.scene`; only the paint service
 * is replaced, by one that notes the last opacity given to each object. Tests move the slider with
 * `synchronizeScene`, which touches the scene alone, or with `recordLayerIndexPosition`, which
 * brings the records along. The outcome is read from the scene's objects, the node records and the
 * noted opacities. Setup selects the chapter with four layers at its start, all objects shown, and
 * the expected numbers count from there.
 */
import { TestBed } from '@angular/core/testing';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import { EngineCameraState } from '../../engine-bridge/camera/engine-camera.state';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { EngineState } from '../../engine-bridge/engine/engine.state';
import * as EngineNodesActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { getNodes, getPatches } from '../../engine-bridge/nodes/engine-nodes.selectors';
import { EngineNodesState } from '../../engine-bridge/nodes/engine-nodes.state';
import { NodeStates } from '../../engine-bridge/nodes/node-state';
import { ScalarFresnelSetting } from '../../engine-bridge/paint/fresnel-settings';
import { PaintRecipe } from '../../engine-bridge/paint/paint-recipe';
import { PaintService } from '../../engine-bridge/paint/paint.service';
import { provideTestStore } from '../../shell/testing/test-store';
import * as UndoActions from '../../shell/undo/undo.actions';
import { StoryChapter } from '../chapters/story-chapter';
import * as ChapterActions from '../chapters/story-chapters.actions';
import { StoryChaptersState } from '../chapters/story-chapters.state';
import { VisibilityLayersService } from './visibility-layers.service';

const fresnel = { center: 0.5, edge: 1, centerBias: 0.1, edgeBias: 0.2, power: 3 };
/**
 * One object for each case that fading must tell apart: no opacity counts as 1, 50 comes out as
 * 0.5, a fresnel setting has only its center and edge scaled, and 0 must not pass for missing. The
 * order of the keys is the order in which layers go.
 */
const PAINTS: Record<string, object> = {
  skin: {},
  muscle: { opacity: 50 },
  vessel: { opacity: new ScalarFresnelSetting(fresnel) },
  bone: { opacity: 0 },
};
const LAYERS = Object.keys(PAINTS).map((id) => ({ name: id, objectIds: [id] }));

/**
 * Takes the first `count` layers, so the chapters share objects. `src` has no `initIndex`: `reset`
 * goes to layer 0 even where `index` starts elsewhere.
 */
const createChapter = (id: string, count: number, index = 0, position = 0) => {
  const layers = LAYERS.slice(0, count);
  const visibilityLayers = { src: { layers }, current: { layers, index, position } };
  return new StoryChapter({ id, visibilityLayers });
};

describe('VisibilityLayersService', () => {
  let service: VisibilityLayersService;
  let store: Store;
  let opacities: Record<string, unknown>;

  const dispatch = (...actions: object[]) => actions.forEach((action) => store.dispatch(action));
  const inScene = () => LAYERS.map(({ name }) => (Orvex.scene.objects[name] as any).shown);
  const inRecords = () => LAYERS.map(({ name }) => store.selectSnapshot(getNodes)[name].shown);

  beforeEach(() => {
    opacities = {};
    const paintService = {
      colorObject: (id: string, { opacity }: PaintRecipe) => (opacities[id] = opacity),
    };
    TestBed.configureTestingModule({
      providers: [
        provideTestStore([EngineState, EngineCameraState, EngineNodesState, StoryChaptersState]),
        { provide: PaintService, useValue: paintService },
      ],
    });
    service = TestBed.inject(VisibilityLayersService);
    store = TestBed.inject(Store);
    const nodes: NodeStates = {};
    for (const [objectId, paint] of Object.entries(PAINTS)) {
      Orvex.scene.createObject({ objectId, shown: true });
      nodes[objectId] = { objectId, shown: true, paint } as (typeof nodes)[string];
    }
    service.initObservables();
    // The selection comes last: it makes the service take over the layers, and fading then reads
    // the paint from the node records.
    dispatch(
      new EngineNodesActions.InitNodeState({ four: nodes, two: nodes, one: nodes }),
      new EngineNodesActions.SetActiveChapter('four'),
      new ChapterActions.SetChapters([
        createChapter('four', 4),
        createChapter('two', 2, 1, 0),
        createChapter('one', 1),
        createChapter('bare', 0),
      ]),
      new ChapterActions.SelectChapterById('four'),
    );
  });

  afterEach(() => {
    // The scene is global and outlives the TestBed.
    for (const { name } of LAYERS) Orvex.scene.destroyObject(name);
  });

  // With four layers each takes 1/3 of the way: 0.5 gives floor(1.5) = 1 and (0.5 - 1/3) / (1/3) =
  // 0.5. The end of the way belongs to the layer before the last, at position 1. A single layer
  // has the whole way, so position and fraction are equal.
  it.each([
    ['four', 0, 0, 0],
    ['four', 0.5, 1, 0.5],
    ['four', 1, 2, 1],
    ['two', 0.25, 0, 0.25],
    ['two', 1, 0, 1],
    ['one', 0.7, 0, 0.7],
  ])(
    'in the chapter with %s layers, %d of the way is layer %d at %d',
    (id, way, index, position) => {
      dispatch(new ChapterActions.SelectChapterById(id));
      expect(service.fractionToIndex(way)).toBe(index);
      expect(service.fractionToPosition(way, index)).toBeCloseTo(position);
      expect(service.indexPositionToFraction(index, position)).toBeCloseTo(way);
    },
  );

  // Multiplying a start such as index / (count - 1) back can land just under the whole number.
  // Without the small amount that `fractionToIndex` adds, flooring would then give the layer
  // before.
  it('finds each layer again where it begins', () => {
    for (const count of [2, 3, 6, 10, 12, 19]) {
      service.currentLayers = Array(count).fill(LAYERS[0]);
      // Stops before the last layer, whose start is fraction 1 and reads as the layer before it at
      // position 1.
      for (let index = 0; index < count - 1; index++) {
        const fraction = service.indexPositionToFraction(index, 0);
        expect(service.fractionToIndex(fraction)).toBe(index);
        expect(service.fractionToPosition(fraction, index)).toBeCloseTo(0);
      }
    }
  });

  it('finds its place again for a kept view, with nothing to undo', () => {
    const steps = vi.fn();
    TestBed.inject(Actions).pipe(ofActionDispatched(UndoActions.SavePatches)).subscribe(steps);
    dispatch(new ChapterActions.SelectChapterById('two'));
    const kept = service.capture().fraction;
    // Going to 0.25 first makes the return to 1 a real move. Fraction 1 is written as index 0 at
    // position 1, which `passFaded` turns into index 1 at 0, where the chapter began.
    for (const fraction of [0.25, kept]) {
      service.restoreFraction(fraction);
      expect(service.capture().fraction).toBeCloseTo(fraction);
    }
    expect([kept, service.indexPositionToFraction(2, 0)]).toEqual([1, 1]);
    service.reset();
    expect(service.capture().fraction).toBe(0);
    expect(steps).not.toHaveBeenCalled();
  });

  it('leaves nothing to undo in a chapter without layers', () => {
    const steps = vi.fn();
    TestBed.inject(Actions).pipe(ofActionDispatched(UndoActions.SavePatches)).subscribe(steps);
    dispatch(new ChapterActions.SelectChapterById('bare'));
    service.recordLayerIndexPosition(0, 0.5);
    expect(steps).not.toHaveBeenCalled();
  });

  it('fades and hides layers in the scene alone while the slider is dragged', () => {
    service.synchronizeScene(2, 0.5, false);
    expect(inScene()).toEqual([false, false, true, true]);
    expect(opacities).toMatchObject({ skin: 0, muscle: 0, vessel: [0.25, 0.5, 0.1, 0.2, 3] });
    // Muscle and vessel both return whole, then muscle, where the drag now stands, loses half: 0.5
    // * 0.5 = 0.25.
    service.synchronizeScene(1, 0.5, false);
    expect(inScene()).toEqual([false, true, true, true]);
    expect(opacities).toMatchObject({ muscle: 0.25, vessel: [0.5, 1, 0.1, 0.2, 3] });
    service.synchronizeScene(0, 0, false);
    expect(inScene()).toEqual([true, true, true, true]);
    expect(opacities).toMatchObject({ skin: 1, muscle: 0.5 });
    service.synchronizeScene(2, 0.5, false);
    const { fraction, nodes } = service.capture();
    expect(fraction).toBeCloseTo(5 / 6);
    expect(LAYERS.map(({ name }) => nodes[name].shown)).toEqual([false, false, true, true]);
    // The records never left the start, so writing it again changes nothing there. The scene comes
    // back through `returnToRecorded`.
    service.reset();
    expect(inScene()).toEqual([true, true, true, true]);
    expect(opacities).toMatchObject({ skin: 1, muscle: 0.5, vessel: [0.5, 1, 0.1, 0.2, 3] });
    expect(inRecords()).toEqual([true, true, true, true]);
  });

  it('brings the records along when the drag ends, also back to where they are', () => {
    service.synchronizeScene(2, 0.5, false);
    service.recordLayerIndexPosition(2, 0.5);
    expect(inRecords()).toEqual([false, false, true, true]);
    service.synchronizeScene(0, 0, false);
    // The records still stand at layer 2, so nothing is peeled in them, yet the scene has to hide
    // skin and muscle again.
    service.recordLayerIndexPosition(2, 0.1);
    expect(inScene()).toEqual([false, false, true, true]);
    // In the first round the records return from layer 2. In the second they are at 0 already, and
    // only the scene has to come back.
    for (const way of [0, 2]) {
      service.synchronizeScene(way, 0.5, false);
      service.recordLayerIndexPosition(0, 0);
      expect([inRecords(), inScene()]).toEqual([Array(4).fill(true), Array(4).fill(true)]);
      expect(opacities).toMatchObject({ skin: 1, muscle: 0.5 });
    }
  });

  it('takes the last layer that goes away for good, and brings it back', () => {
    // Position 1 on layer 2 counts as layer 3 at 0: vessel goes as well, and bone, the last,
    // stays.
    service.synchronizeScene(2, 1, false);
    expect([inScene(), inRecords()]).toEqual([[false, false, false, true], Array(4).fill(true)]);
    service.recordLayerIndexPosition(2, 1);
    expect([inScene(), inRecords()]).toEqual(Array(2).fill([false, false, false, true]));
    // Vessel was faded to 0 when it went, so showing it has to give its opacity back too.
    dispatch(new EngineNodesActions.UpdateNodesShown(true, ['vessel']));
    expect(opacities).toMatchObject({ vessel: [0.5, 1, 0.1, 0.2, 3], bone: 0 });
    service.recordLayerIndexPosition(2, 0.5);
    expect([inScene(), inRecords()]).toEqual(Array(2).fill([false, false, true, true]));
    expect(opacities).toMatchObject({ vessel: [0.25, 0.5, 0.1, 0.2, 3] });
  });

  it('leaves what was shown again in sight when one drag goes back over its layer and on', () => {
    service.recordLayerIndexPosition(2, 0);
    dispatch(new EngineNodesActions.UpdateNodesShown(true, ['skin']));
    service.synchronizeScene(0, 0.5, false);
    // The scene passes skin once more, but the records already stand at layer 2. Nothing is peeled
    // anew, and each object's `shown` is taken as recorded: skin stays, muscle goes.
    service.synchronizeScene(2, 0, false);
    service.recordLayerIndexPosition(2, 0);
    expect([inScene(), inRecords()]).toEqual(Array(2).fill([true, false, true, true]));
  });

  it('leaves hidden what others have hidden, and undoes each step exactly, in any order', () => {
    store.select(getPatches).subscribe(() => {
      const nodes = Object.values(store.selectSnapshot(getNodes));
      const objects = Object.fromEntries(nodes.map(({ objectId, shown }) => [objectId, shown]));
      Orvex.scene.setEnabledObjects({ objects });
    });
    const steps: [before: boolean[], undo: () => void][] = [];
    const undone = TestBed.inject(Actions).pipe(ofActionDispatched(UndoActions.SavePatches));
    let before = inRecords();
    undone.subscribe(({ patches }: UndoActions.SavePatches) => {
      const undo = () =>
        dispatch(...patches.map((entry) => ({ type: entry.patchAction, patches: entry.inverse })));
      // Newest first, the order in which the steps are undone below.
      steps.unshift([before, undo]);
    });
    const act = (action: () => void, shown: boolean[]) => {
      // Read ahead of the action, because the `SavePatches` that it sets off is caught during the
      // dispatch and keeps this value.
      before = inRecords();
      action();
      expect([inRecords(), inScene()]).toEqual([shown, shown]);
    };
    const show = (isShown: boolean, id: string) =>
      dispatch(new EngineNodesActions.UpdateNodesShown(isShown, [id]));
    const slide = (index: number) => {
      service.synchronizeScene(index, 0, false);
      service.recordLayerIndexPosition(index, 0);
    };
    // Muscle is hidden by hand before the slider passes it, so sliding back to 0 leaves it hidden.
    // Skin is hidden by the slider in the fifth step and returns in the last.
    act(() => show(false, 'muscle'), [true, false, true, true]);
    act(() => slide(2), [false, false, true, true]);
    act(() => show(true, 'skin'), [true, false, true, true]);
    act(() => slide(0), [true, false, true, true]);
    act(() => slide(2), [false, false, true, true]);
    act(() => show(true, 'muscle'), [false, true, true, true]);
    act(() => slide(0), [true, true, true, true]);
    dispatch(
      new ChapterActions.SelectChapterById('two'),
      new ChapterActions.SelectChapterById('four'),
    );
    expect(steps).toHaveLength(7);
    for (const [shown, undo] of steps) {
      undo();
      expect([inRecords(), inScene()]).toEqual([shown, shown]);
    }
  });

  it('goes by the paint that objects wear now, and keeps the layer half gone when that changes', () => {
    const paint = (recipe: PaintRecipe) =>
      dispatch(new EngineNodesActions.UpdateNodesPaint(recipe, ['muscle']));
    service.recordLayerIndexPosition(1, 0.5);
    // New paint comes at its full 0.8, and the layer's part is taken off again: 0.8 * 0.5 = 0.4.
    paint({ opacity: 80 });
    expect(opacities['muscle']).toBe(0.4);
    service.recordLayerIndexPosition(1, 0.25);
    expect(opacities['muscle']).toBeCloseTo(0.6);
    dispatch(new EngineNodesActions.UpdateNodesShown(true, ['skin']));
    expect([inRecords()[0], opacities['skin']]).toEqual([true, 1]);
  });

  it('leaves the paint of the x-ray mode alone, and fades the layer when that ends', () => {
    dispatch(new EngineActions.SetXrayMode(true));
    service.recordLayerIndexPosition(1, 0.5);
    // Setup has faded skin alone, so an entry for muscle could only come from this slide.
    expect(opacities).not.toHaveProperty('muscle');
    dispatch(new EngineActions.SetXrayMode(false));
    expect(opacities['muscle']).toBe(0.25);
  });

  it('takes over the layers of the next chapter as they stand', () => {
    service.recordLayerIndexPosition(2, 0.5);
    const shown = inScene();
    dispatch(new ChapterActions.SelectChapterById('two'));
    // Chapter `two` stands at layer 1, the scene comes from layer 2. The service takes over the
    // new place first, so the synchronization after it finds no layer passed, switches no object
    // and only repaints muscle, whole at 0.5.
    expect(inScene()).toEqual(shown);
    expect(opacities['muscle']).toBe(0.5);
    // Has to be ignored: kept as the scene's layer, NaN would leave the next move unable to tell
    // which layers it passes.
    service.synchronizeScene(NaN, NaN, false);
    service.synchronizeScene(0, 0.5, false);
    expect(opacities).toMatchObject({ skin: 0.5, muscle: 0.5 });
  });
});
