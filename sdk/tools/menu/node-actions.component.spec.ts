/*
 * Drives the menu of a structure against real state classes, so that a test sees what one press
 * leaves behind: what shows, its paint, the selection, the camera and the undo history. setUp
 * builds a small scene in the global Orvex, fills chapter c1 to match it, and returns the fixture
 * with helpers that read the store anew at each call. The camera service is a stub with fixed
 * poses, and announcements go to one spy that the tests share. Most tests call the component's
 * methods directly; the last four render it and work with the open menu.
 */
import { LiveAnnouncer } from '@angular/cdk/a11y';
import { TestBed } from '@angular/core/testing';
import { MatMenuTrigger } from '@angular/material/menu';
import { By } from '@angular/platform-browser';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import { CameraService } from '../../engine-bridge/camera/camera.service';
import { ENGINE_CAMERA } from '../../engine-bridge/camera/engine-camera.model';
import { EngineCameraState } from '../../engine-bridge/camera/engine-camera.state';
import { SceneLeaf } from '../../engine-bridge/engine-types';
import { EngineService } from '../../engine-bridge/engine.service';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { getViewGraph, getXrayModeEnabled } from '../../engine-bridge/engine/engine.selectors';
import { EngineState } from '../../engine-bridge/engine/engine.state';
import { TreeGraphNode } from '../../engine-bridge/graph/tree-graph';
import * as NodeActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { getCheckedNodeIds, getNodes } from '../../engine-bridge/nodes/engine-nodes.selectors';
import { EngineNodesState } from '../../engine-bridge/nodes/engine-nodes.state';
import { NodeStates } from '../../engine-bridge/nodes/node-state';
import { isFaded } from '../../engine-bridge/paint/node-paint';
import { PaintService } from '../../engine-bridge/paint/paint.service';
import { PendoService } from '../../shell/analytics/pendo.service';
import { provideTestStore } from '../../shell/testing/test-store';
import * as UndoActions from '../../shell/undo/undo.actions';
import { canRedo, getUndoCount } from '../../shell/undo/undo.selectors';
import * as LabelActions from '../../story/labels/labels.actions';
import { QuizStateDefaults } from '../../story/quiz/quiz.model';
import { UndoState } from '../undo/undo.state';
import { NodeActionsComponent } from './node-actions.component';

/** Each object, and the group that it lies in. */
const PARENTS = { 'a-heart': undefined, atrium: 'a-heart', valve: 'a-heart', lung: undefined };
/**
 * The pose that a flight ends in: the stub returns it from cameraAfterFlyTo and findView, so
 * finding it in the store tells that the camera was sent off.
 */
const CAMERA = {
  eye: { x: 0, y: 0, z: 9 },
  look: { x: 0, y: 0, z: 0 },
  up: { x: 0, y: 1, z: 0 },
};

/**
 * Where the camera stands before a flight. Only the eye differs from CAMERA, which is enough to
 * tell a flight from its undo.
 */
const VIEW = { ...CAMERA, eye: { x: 5, y: 5, z: 5 } };

describe('NodeActionsComponent', () => {
  const announce = vi.fn();

  // Starts with a-heart, atrium and lung shown, valve hidden and lung checked: shown() gives
  // ['a-heart', 'atrium', 'lung'], and the checked ids are ['lung']. Many expectations below rest
  // on these values, so a change here reaches far.
  function setUp({ isLoaded = true, quizModeActive = false } = {}) {
    // PARENTS lists a-heart before its parts, so the group exists by the time atrium and valve
    // name it as their parent.
    for (const [objectId, parentObjectId] of Object.entries(PARENTS)) {
      Orvex.scene.createObject({ objectId, parentObjectId, group: objectId === 'a-heart' });
    }
    TestBed.configureTestingModule({
      providers: [
        provideTestStore([EngineState, EngineCameraState, EngineNodesState, UndoState], {
          storyChapters: { chapters: [], selectedChapter: 'c1' },
          quiz: { ...QuizStateDefaults, quizModeActive },
        }),
        { provide: LiveAnnouncer, useValue: { announce } },
        { provide: PendoService, useValue: {} },
        {
          provide: CameraService,
          useValue: {
            cameraAfterFlyTo: () => CAMERA,
            // StructureGuide gives up on fading the others where it gets no view, so null here
            // would keep x-ray mode off in the tests that fly to a structure.
            findView: () => CAMERA,
            // With null, the guide's stepBack ends before it dispatches SetCamera, and can't
            // overwrite the poses that the tests compare.
            findViewFromAsFar: () => null,
            getCamera: () => VIEW,
            isInView: () => true,
          },
        },
      ],
    });
    // The spy is created once for all tests. Without this, calls from earlier ones would count in
    // toHaveBeenCalledExactlyOnceWith.
    announce.mockClear();
    const store = TestBed.inject(Store);
    const engineService = TestBed.inject(EngineService);
    vi.spyOn(engineService, 'getObjectLoaded').mockReturnValue(isLoaded);
    const graph = engineService.createViewGraph({}, false);
    const nodes = Object.keys(PARENTS).map((objectId) => [
      objectId,
      {
        ...{ objectId, shown: objectId !== 'valve', paint: {} },
        ...{ checked: objectId === 'lung', selected: false },
      },
    ]);
    // The states go in under c1 before c1 becomes the active chapter, so whatever follows the
    // active chapter finds its nodes there.
    store.dispatch([
      new EngineActions.SetGraph(graph),
      new NodeActions.InitNodeState({ c1: Object.fromEntries(nodes) as NodeStates }),
      new NodeActions.SetActiveChapter('c1'),
    ]);
    graph.nodes['a-heart'].boolState['shown'] = true;
    const fixture = TestBed.createComponent(NodeActionsComponent);
    // The input is required, and reading it before it is set throws. The tests pass node() to the
    // methods straight away, without rendering first.
    fixture.componentRef.setInput('node', graph.nodes['a-heart']);
    const shown = () =>
      Object.values(store.selectSnapshot(getNodes))
        .filter((node) => node.shown)
        .map(({ objectId }) => objectId);
    const outstanding = () =>
      Object.values(store.selectSnapshot(getNodes))
        .filter(({ paint }) => paint.steady)
        .map(({ objectId }) => objectId);
    return { fixture, store, shown, outstanding };
  }

  // The scene is global and outlives the TestBed of a test, so its objects have to go by hand.
  // Atrium and valve aren't named, as they lie in a-heart.
  afterEach(() => {
    Orvex.scene.destroyObject('a-heart');
    Orvex.scene.destroyObject('lung');
  });

  it('isolates a group in one step, which one undo takes back', () => {
    const { fixture, store, shown, outstanding } = setUp();
    const before = shown();
    // The leaves of a-heart are set to shown and all others to hidden: valve, which the chapter
    // hides, appears, and lung goes.
    fixture.componentInstance.hideInverse(fixture.componentInstance.node());
    expect(shown()).toEqual(['a-heart', 'atrium', 'valve']);
    expect(outstanding()).toEqual(shown());
    expect(store.selectSnapshot(getNodes)['lung'].checked).toBe(false);
    expect(store.selectSnapshot(ENGINE_CAMERA).cameraFlyTo).toEqual(CAMERA);
    expect(announce).toHaveBeenCalledExactlyOnceWith('Isolate complete');

    // The step holds visibility, paint, the released selection and the flight together. If one of
    // them were dispatched on its own instead, a single undo would miss it, and one of the next
    // three expectations would fail.
    store.dispatch(new UndoActions.Undo('c1'));
    expect([shown(), outstanding()]).toEqual([before, []]);
    expect(store.selectSnapshot(getCheckedNodeIds)).toEqual(['lung']);
    expect(store.selectSnapshot(ENGINE_CAMERA).cameraFlyTo).toEqual(VIEW);
  });

  it.each<[string, (menu: NodeActionsComponent, node: TreeGraphNode) => void]>([
    ['isolated', (menu, node) => menu.hideInverse(node)],
    ['faded', (menu, node) => menu.fadeNode(node)],
    ['alone not faded', (menu, node) => menu.fadeInverseNodes(node)],
    ['hidden', (menu, node) => menu.toggleVisible(node, false)],
  ])('leaves the history as it is where the structure is %s already', (_name, act) => {
    const { fixture, store } = setUp();
    const menu = fixture.componentInstance;
    // The first call makes one step, and togglePickable a second one, which the undo moves to the
    // redo side. That leaves one step to undo and one to redo.
    act(menu, menu.node());
    menu.togglePickable(menu.node(), false);
    store.dispatch(new UndoActions.Undo('c1'));
    // The structure is in the wanted state by now. An empty step saved here would raise the count
    // to 2 and drop what can be redone, hence [1, true] below.
    act(menu, menu.node());
    expect(announce).toHaveBeenCalledTimes(2);
    expect(announce).toHaveBeenLastCalledWith('Nothing to change');
    expect([store.selectSnapshot(getUndoCount), store.selectSnapshot(canRedo)]).toEqual([1, true]);
  });

  it('shows what the chapter shows of a hidden group, in its own colours, as one step', () => {
    const { fixture, store, shown } = setUp();
    const menu = fixture.componentInstance;
    const before = shown();
    menu.fadeNode(menu.node());
    // Hiding notes which leaves showed, here atrium alone. Showing again brings back just those,
    // so valve stays hidden and the list equals the one from before.
    menu.toggleVisible(menu.node(), false);
    const hidden = store.selectSnapshot(getNodes);
    menu.toggleVisible(menu.node(), true);
    expect(announce).toHaveBeenLastCalledWith('Object shown');
    const back = store.selectSnapshot(getNodes);
    expect(shown()).toEqual(before);
    // Hidden, atrium still carries the faded paint; the step that shows it again also takes that
    // paint off.
    expect([hidden, back].map(({ atrium }) => isFaded(atrium.paint))).toEqual([true, false]);

    store.dispatch(new UndoActions.Undo('c1'));
    // Compares the whole node states, not only what shows: visibility and paint have to come back
    // in the same undo, and go again in the same redo.
    expect(store.selectSnapshot(getNodes)).toEqual(hidden);
    store.dispatch(new UndoActions.Redo('c1'));
    expect(store.selectSnapshot(getNodes)).toEqual(back);
  });

  it('shows what people saw of a group when they hid it, until they reset the chapter', () => {
    const { fixture, store, shown } = setUp();
    const menu = fixture.componentInstance;
    const before = shown();
    // Hiding has to come first, as it notes what showed for the showing that follows.
    const hideAndShow = () => {
      for (const show of [false, true]) menu.toggleVisible(menu.node(), show);
      return shown();
    };
    menu.hideInverse(menu.node());
    const whole = shown();
    // Isolating has added valve. If both lists were equal, the next expectation would also pass
    // where showing fell back on what the chapter shows.
    expect(whole).not.toEqual(before);
    expect(hideAndShow()).toEqual(whole);
    // After the reset valve is hidden again, so the next hiding notes atrium alone, and showing
    // gives the list from the start.
    store.dispatch(new UndoActions.UndoAll('c1'));
    expect(hideAndShow()).toEqual(before);
  });

  it('shows what an animation has faded away, but for a few parts of a group', () => {
    const { fixture, store } = setUp();
    const menu = fixture.componentInstance;
    const nodes = store.selectSnapshot(getNodes);
    const valve = { ...nodes['valve'], shown: true };
    // Valve has to count as shown here: hiding notes only leaves that show, and the share of faded
    // ones is taken from that list.
    store.dispatch(new NodeActions.InitNodeState({ c1: { ...nodes, valve } }));
    vi.spyOn(TestBed.inject(PaintService), 'isFadedAway').mockImplementation(
      (id) => id === 'valve',
    );
    const unfadesWith = (id: string) => {
      const node = store.selectSnapshot(getViewGraph).nodes[id];
      for (const show of [false, true]) menu.toggleVisible(node, show);
      return !!store.selectSnapshot(getNodes)['valve'].unfaded;
    };
    // Parts are unfaded only where more than half of them are faded away. Of a-heart that is 1 of
    // 2, which isn't more than 1, so nothing happens; of valve alone it is 1 of 1. The group comes
    // first, as valve would keep its mark from the other call.
    expect([unfadesWith('a-heart'), unfadesWith('valve')]).toEqual([false, true]);
  });

  it('selects again what was selected before with an undo of a flight to what was hidden', () => {
    const { fixture, store, shown } = setUp();
    const before = shown();
    const valve = store.selectSnapshot(getViewGraph).nodes['valve'];
    fixture.componentInstance.flyToNode(valve);
    // Valve was hidden, so the flight shows it, and it takes the place of lung in the selection.
    // Both belong to the step that the undo takes back.
    expect([shown(), store.selectSnapshot(getCheckedNodeIds)]).toEqual([
      Object.keys(PARENTS),
      ['valve'],
    ]);
    store.dispatch(new UndoActions.Undo('c1'));
    expect([shown(), store.selectSnapshot(getCheckedNodeIds)]).toEqual([before, ['lung']]);

    // Without ids this lets go of all nodes. The same flight then starts from an empty selection,
    // and its undo has to lead back to that and not to lung.
    store.dispatch(new NodeActions.UpdateNodesChecked(false));
    fixture.componentInstance.flyToNode(valve);
    store.dispatch(new UndoActions.Undo('c1'));
    expect(store.selectSnapshot(getCheckedNodeIds)).toEqual([]);
  });

  it('closes an open label before it flies, as that sends the camera back', () => {
    const { fixture } = setUp();
    const steps: unknown[] = [];
    // The stream of actions doesn't replay earlier ones, so it has to be followed before the
    // flight starts.
    TestBed.inject(Actions)
      .pipe(ofActionDispatched(LabelActions.SelectLabel, EngineActions.FlyToObject))
      .subscribe((action) => steps.push(action));
    fixture.componentInstance.flyToNode(fixture.componentInstance.node());
    expect(steps).toEqual([
      new LabelActions.SelectLabel(),
      new EngineActions.FlyToObject('a-heart'),
    ]);
  });

  it('fades what lies before a structure also when a redo leads to it again', async () => {
    const { fixture, store } = setUp();
    const { math, renderer, scene } = Orvex;
    // These spies sit on the global Orvex, where they would otherwise go on answering for the
    // tests that follow.
    onTestFinished(() => void vi.restoreAllMocks());
    const lung = { objectId: 'lung', isSeen: () => true } as SceneLeaf;
    const mesh = { getRenderObject: () => ({ getIndices: () => [0, 1, 2] }) };
    // Gives valve a surface of one triangle with its points at the origin, so that there is
    // something to look for from the camera.
    Object.assign(scene.objects['valve'], {
      renderables: [mesh],
      barycentricToWorldSpace: () => [0, 0, 0],
    });
    vi.spyOn(scene, 'getEnabledLeaves').mockReturnValue(['valve']);
    vi.spyOn(scene, 'isCutAway').mockReturnValue(false);
    vi.spyOn(math, 'getBoundaryDiag').mockReturnValue(9);
    vi.spyOn(renderer.clip, 'findCut').mockReturnValue(0);
    // Lung lies in front for as long as the caller's filter admits it. Returning it regardless of
    // the filter would let it cover valve even where it is meant to be left out.
    vi.spyOn(math.intersections, 'findObstacle').mockImplementation(({ objectFilter }) =>
      objectFilter!(lung) ? lung : null,
    );
    const isFaded = async () => {
      // The guide puts work off with asapScheduler, which runs before a timeout does, so x-ray
      // mode has settled once this resolves.
      await new Promise((resolve) => setTimeout(resolve));
      return store.selectSnapshot(getXrayModeEnabled);
    };
    fixture.componentInstance.flyToNode(store.selectSnapshot(getViewGraph).nodes['valve']);
    expect(await isFaded()).toBe(true);
    store.dispatch(new UndoActions.Undo('c1'));
    expect(await isFaded()).toBe(false);
    // The guide remembers valve by the very patches array that selects it. The redo applies that
    // array again, which is how the guide knows to look anew for what covers valve.
    store.dispatch(new UndoActions.Redo('c1'));
    expect(await isFaded()).toBe(true);
  });

  it('fades all else for what one hardly sees, as long as it is selected', () => {
    const { fixture, store } = setUp();
    Object.assign(Orvex.scene.objects['lung'], { opacity: 0.1 });
    const { nodes } = store.selectSnapshot(getViewGraph);
    const isFaded = ['lung', 'a-heart', 'lung'].map((id) => {
      fixture.componentInstance.flyToNode(nodes[id]);
      return store.selectSnapshot(getXrayModeEnabled);
    });
    // Lung is see-through as a whole, 1 of 1 leaves, so all else fades for it. Flying to a-heart
    // ends that, and coming back to lung starts it again.
    expect(isFaded).toEqual([true, false, true]);
  });

  it('selects what all else is faded for in x-ray mode, where one would not see it otherwise', () => {
    const { fixture, store } = setUp();
    // X-ray mode is switched on here without the guide having found anything, so foundId is
    // undefined, and fadeInverseNodes takes the branch that checks the node.
    store.dispatch(new EngineActions.SetXrayMode(true));
    fixture.componentInstance.fadeInverseNodes(fixture.componentInstance.node());
    expect(store.selectSnapshot(getCheckedNodeIds)).toEqual(['a-heart']);
  });

  it('leaves the answer of a quiz alone', () => {
    const { fixture, store } = setUp({ quizModeActive: true });
    // With x-ray mode on, fadeInverseNodes would check a-heart if it weren't for the quiz. Off,
    // the test would say less about that branch.
    store.dispatch(new EngineActions.SetXrayMode(true));
    const menu = fixture.componentInstance;
    menu.flyToNode(menu.node());
    menu.hideInverse(menu.node());
    menu.fadeInverseNodes(menu.node());
    expect(store.selectSnapshot(getCheckedNodeIds)).toEqual(['lung']);
  });

  it('leaves the camera alone while nobody knows where the structure lies', () => {
    const { fixture, store, shown } = setUp({ isLoaded: false });
    fixture.componentInstance.hideInverse(fixture.componentInstance.node());
    expect(shown()).toEqual(['a-heart', 'atrium', 'valve']);
    // Visibility changes at once all the same. The camera gets no pose, because without a boundary
    // the component dispatches FlyToObject and leaves it to the engine.
    expect(store.selectSnapshot(ENGINE_CAMERA).cameraFlyTo).toBeUndefined();
  });

  it('offers what the viewer can do, hides the structure, and tells once that it has closed', async () => {
    const { fixture, shown } = setUp();
    const closed = vi.fn();
    fixture.componentInstance.nodeActionsClosed.subscribe(closed);
    // The trigger is a required view child, which exists only once the template has rendered.
    await fixture.whenStable();
    fixture.debugElement.query(By.directive(MatMenuTrigger)).nativeElement.click();
    await fixture.whenStable();
    // The menu opens in an overlay outside the component's element, so its entries are looked up
    // in the whole document.
    const items = [...document.querySelectorAll<HTMLElement>('[mat-menu-item]')];
    expect(items.map((item) => item.textContent.trim())).toEqual([
      'Hide',
      'Isolate',
      'Fade',
      'Fly To',
    ]);

    items[0].click();
    await fixture.whenStable();
    // Hiding the group takes atrium with it, which leaves lung.
    expect(shown()).toEqual(['lung']);
    expect(announce).toHaveBeenCalledExactlyOnceWith('Object hidden');
    expect(closed).toHaveBeenCalledOnce();
  });

  it('closes with a right click, in place of the browser’s own menu, and when the window gets another width', async () => {
    const { fixture } = setUp();
    await fixture.whenStable();
    const trigger = fixture.componentInstance.nodeActionsTrigger();
    const clickRight = () => {
      // It has to bubble to reach the listener on the document, and to be cancelable, or
      // defaultPrevented would stay false whatever the listener does.
      const event = new MouseEvent('contextmenu', { bubbles: true, cancelable: true });
      document.querySelector('.cdk-overlay-container')!.dispatchEvent(event);
      return event.defaultPrevented;
    };
    trigger.openMenu();
    // The array is filled from left to right, so menuOpen is read after the click. The next click
    // is left to the browser, as the listener went with the menu.
    expect([clickRight(), trigger.menuOpen]).toEqual([true, false]);
    expect(clickRight()).toBe(false);

    trigger.openMenu();
    dispatchEvent(new Event('resize'));
    expect(trigger.menuOpen).toBe(true);
    // Only now does the width differ from the one at opening. The resize event before it, with the
    // same width, had to leave the menu open.
    vi.spyOn(window, 'innerWidth', 'get').mockReturnValue(innerWidth + 1);
    dispatchEvent(new Event('resize'));
    expect(trigger.menuOpen).toBe(false);

    trigger.openMenu();
    // Destroying the component with its menu open has to end the listeners too, or right clicks
    // would stay blocked on the page.
    fixture.destroy();
    expect(clickRight()).toBe(false);
  });

  it('closes when a page goes on to another chapter', async () => {
    const { fixture, store } = setUp();
    await fixture.whenStable();
    const trigger = fixture.componentInstance.nodeActionsTrigger();
    const isOpenIn = (chapterId: string) => {
      store.dispatch(new NodeActions.SetActiveChapter(chapterId));
      return trigger.menuOpen;
    };
    trigger.openMenu();
    // Setting c1 again changes nothing, so the menu stays open; c2 is another chapter and closes
    // it.
    expect(['c1', 'c2'].map(isOpenIn)).toEqual([true, false]);
  });

  it('closes when two hands open another one with it', async () => {
    const { fixture } = setUp();
    const other = TestBed.createComponent(NodeActionsComponent);
    other.componentRef.setInput('node', fixture.componentInstance.node());
    await Promise.all([fixture.whenStable(), other.whenStable()]);
    const triggers = [fixture, other].map((menu) => menu.componentInstance.nodeActionsTrigger());
    for (const trigger of triggers) trigger.openMenu();
    // Opening the second menu closes the first one, although they belong to two separate
    // components.
    expect(triggers.map(({ menuOpen }) => menuOpen)).toEqual([false, true]);
  });
});
