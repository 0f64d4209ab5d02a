/*
 * Drives the engine state through a real store and checks what the selectors then return. Before
 * each test a small tree of five objects is created in the global `Orvex` scene, and the view
 * graph is built from it and dispatched, so tests start from a filled state. Descriptions come
 * from a mocked `ContentInfoService`, while camera and animation calls are spied on where a test
 * needs them. The helpers list ids and layers in the order of `PARENTS`, which the expected arrays
 * rely on.
 */
import { TestBed } from '@angular/core/testing';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import { of, Subject, throwError } from 'rxjs';
import { provideTestStore } from '../../shell/testing/test-store';
import { NodeInfoSource } from '../../shell/view/view.model';
import { AnimationService } from '../../story/animation/animation.service';
import { EngineCameraState } from '../camera/engine-camera.state';
import { EngineService } from '../engine.service';
import { createGraphLater, TreeGraphNode } from '../graph/tree-graph';
import { NodeStates } from '../nodes/node-state';
import { ContentInfoService } from './content-info.service';
import * as EngineActions from './engine.actions';
import { EngineRect, EngineVisibility } from './engine.model';
import {
  getEnginePosition,
  getQuerying,
  getShowLabels,
  getViewGraph,
  getViewGraphNode,
} from './engine.selectors';
import { EngineState } from './engine.state';
import { NodeDescription } from './node-description';

/** Each object, and the group that it lies in. */
const PARENTS = { body: undefined, arm: 'body', hand: 'arm', elbow: 'arm', head: 'body' };
const GROUPS = ['body', 'arm'];

/**
 * The play count of -1 goes with the `loop: true` that the chapter test expects.
 */
const CHAPTER = { id: 'first', ui: { play: { count: -1 } } };

describe('EngineState', () => {
  let store: Store;
  let engineService: EngineService;

  // Dispatches one after the other, so a later action meets the state that the earlier one left.
  const dispatch = (...actions: object[]) => actions.forEach((action) => store.dispatch(action));
  const node = (id: string) => store.selectSnapshot(getViewGraphNode)(id)!;
  // Lists the ids whose flag is set, in the order of `PARENTS` and not in that of the changes.
  const having = (flag: string) =>
    Object.keys(PARENTS).filter(
      (id) => store.selectSnapshot(getViewGraph).nodes[id].boolState[flag],
    );
  const layers = () => Object.keys(PARENTS).map((id) => node(id).numState['layer'] ?? 0);

  beforeEach(() => {
    // `PARENTS` names a group before its members, so a parent exists by the time its children are
    // created.
    for (const [objectId, parentObjectId] of Object.entries(PARENTS)) {
      const group = GROUPS.includes(objectId);
      Orvex.scene.createObject({ objectId, parentObjectId, group });
    }
    const chapters = { chapters: [CHAPTER], selectedChapter: CHAPTER.id };
    TestBed.configureTestingModule({
      providers: [
        provideTestStore([EngineState, EngineCameraState], { storyChapters: chapters }),
        { provide: ContentInfoService, useValue: { queryNodeInfo: vi.fn() } },
      ],
    });
    store = TestBed.inject(Store);
    engineService = TestBed.inject(EngineService);
    // Has to follow the creation of the objects, since the graph is made from what the scene
    // holds.
    dispatch(new EngineActions.SetGraph(engineService.createViewGraph({}, false)));
  });

  afterEach(() => {
    // The scene is global and outlives the test bed, so the tree is removed from its root before
    // the next test creates it again.
    Orvex.scene.destroyObject('body');
    vi.restoreAllMocks();
  });

  it('builds a graph that is to come later when somebody reads it', () => {
    const build = vi.fn(() => engineService.createViewGraph({}, false));
    dispatch(new EngineActions.SetGraph(createGraphLater(build)));
    expect(build).not.toHaveBeenCalled();
    // A bare id is enough here. Expanding reads the graph and so triggers the build, and the reads
    // that follow must not build it again.
    dispatch(new EngineActions.ExpandNode({ id: 'hand' } as TreeGraphNode));
    expect(having('expanded')).toEqual(['body', 'arm', 'hand']);
    expect(build).toHaveBeenCalledOnce();
  });

  it('knows all four sides of the canvas, until it is taken away', () => {
    dispatch(
      new EngineActions.SetEnginePosition(new EngineRect(10, 20, 300, 200, EngineVisibility.Shown)),
    );
    // The far sides are derived: 10 + 300 = 310 and 20 + 200 = 220.
    expect(store.selectSnapshot(getEnginePosition)).toMatchObject({ right: 310, bottom: 220 });
    dispatch(new EngineActions.ResetEnginePosition());
    // `toEqual` passes over undefined properties but not over numbers, so a `right` or `bottom`
    // left from before would fail.
    const nowhere = { left: 0, top: 0, width: 0, height: 0, visibility: EngineVisibility.Hidden };
    expect({ ...store.selectSnapshot(getEnginePosition) }).toEqual(nowhere);
  });

  it('toggles the labels, or does as it is told', () => {
    // Labels start shown. Two flips give false and true; then false is set twice, which shows that
    // a given value does not toggle.
    const after = [undefined, undefined, false, false].map((show) => {
      dispatch(new EngineActions.ToggleLabels(show));
      return store.selectSnapshot(getShowLabels);
    });
    expect(after).toEqual([false, true, false, false]);
  });

  it('lets groups follow what is shown, picked and loaded in them', () => {
    // `gone` is not in the graph, and `constructor` is a name that plain objects inherit. Both
    // must be passed over without an error.
    const all = { ...PARENTS, gone: 1, constructor: 1 };
    const show = (...ids: string[]) => {
      const nodes = Object.fromEntries(ids.map((id) => [id, { shown: true }])) as NodeStates;
      dispatch(new EngineActions.SynchronizeVisibleNodes(all, nodes));
      return having('shown');
    };
    const emitted = vi.fn();
    store.select(getViewGraph).subscribe(emitted);
    // One shown member is enough for a group: `hand` brings `arm`, and `arm` brings `body`.
    expect(show('hand', 'head')).toEqual(['body', 'arm', 'hand', 'head']);
    // A group's own record counts for nothing.
    expect(show('arm', 'head')).toEqual(['body', 'head']);
    expect(show()).toEqual([]);
    // One emission on subscribing and one for each of the three calls of `show`. Nodes change in
    // place, so without a new graph record readers would hear nothing.
    expect(emitted).toHaveBeenCalledTimes(4);

    // The engine's own setting decides, as the action carries no node states. `body` was set to
    // false but follows `elbow`, which lies in it.
    engineService.setNodesPickable({ body: false, elbow: true });
    dispatch(new EngineActions.SynchronizePickableNodes({ hand: 1, elbow: 1, head: 1 }, {}));
    expect(having('pickable')).toEqual(['body', 'arm', 'elbow']);

    for (const id of Object.keys(PARENTS)) node(id).boolState['renderable'] = false;
    // Here a group needs all its members. `hand` alone does not make `arm` renderable; `elbow`
    // completes it, and `head` then completes `body`.
    const loaded = ['hand', 'elbow', 'head'].map((id) => {
      dispatch(new EngineActions.SynchronizeRenderableNodes({ [id]: 1 }));
      return having('renderable');
    });
    expect(loaded).toEqual([['hand'], ['arm', 'hand', 'elbow'], Object.keys(PARENTS)]);
  });

  it('opens the tree down to a node, and closes nodes one by one or all together', () => {
    dispatch(new EngineActions.ExpandNode(node('hand')));
    expect(having('expanded')).toEqual(['body', 'arm', 'hand']);
    // Closing `body` leaves the two below it expanded.
    dispatch(new EngineActions.CollapseNode(node('body')));
    expect(having('expanded')).toEqual(['arm', 'hand']);
    dispatch(new EngineActions.CollapseAllNodes());
    expect(having('expanded')).toEqual([]);
  });

  it('puts structures on layers, the deepest first', () => {
    dispatch(new EngineActions.SetLayerOrder([node('arm')], 4));
    // The order is body, arm, hand, elbow, head: the group and its two members move, the others
    // stay.
    expect(layers()).toEqual([0, 4, 4, 4, 0]);
    dispatch(new EngineActions.SetLayerOrder([node('arm')], NaN));
    expect(layers()).toEqual([0, 0, 0, 0, 0]);

    // `gone` stands for a visible leaf that the graph does not hold, and sorting has to cope with
    // it.
    vi.spyOn(engineService, 'getVisibleLeaves').mockReturnValue(['hand', 'elbow', 'head', 'gone']);
    // JavaScript lists the key `7` before `-1` however they are written, so layers must be
    // compared as numbers. Layer -1 comes first with `hand` (1) and `elbow` (5), then `head`,
    // which gives 0, 20 and 40.
    vi.spyOn(engineService, 'getObjectLayerValues').mockReturnValue({
      '7': [{ nodeId: 'head', value: 9 }],
      '-1': [
        { nodeId: 'hand', value: 1 },
        { nodeId: 'elbow', value: 5 },
      ],
    });
    dispatch(new EngineActions.AutoSortLayerOrders());
    expect(layers()).toEqual([0, 0, 20, 0, 40]);
    // The layer has to reach the object in the scene and not just the graph.
    expect(Orvex.scene.objects['head'].layer).toBe(40);
    dispatch(new EngineActions.ResetLayerOrders());
    expect(layers()).toEqual([0, 0, 0, 0, 0]);
  });

  it('turns the camera to what shows, and leaves it alone when nothing does', () => {
    const flyTo = vi.spyOn(Orvex.renderer.camera.fly, 'flyTo').mockImplementation(() => {});
    const box = { xmin: 0, xmax: 4, ymin: 2, ymax: 4, zmin: -2, zmax: 0 };
    const getBoundary = vi.spyOn(engineService, 'getBoundaryFromObjects').mockReturnValue(box);
    dispatch(new EngineActions.CenterCameraOnVisibleNodes());
    // The middle of the box: (0 + 4) / 2, (2 + 4) / 2 and (-2 + 0) / 2. The rest of the camera's
    // position is kept as it was.
    const look = { x: 2, y: 3, z: -1 };
    expect(flyTo.mock.calls).toEqual([[{ ...engineService.getCameraLookAt(), look }]]);
    // With the real method back there is no box to aim at, so the count of flights stays at one.
    getBoundary.mockRestore();
    dispatch(new EngineActions.CenterCameraOnVisibleNodes());
    expect(flyTo).toHaveBeenCalledTimes(1);
  });

  it('starts the selected chapter, paused if the animation is', () => {
    const animationService = TestBed.inject(AnimationService);
    const play = vi.spyOn(animationService, 'play').mockImplementation(() => {});
    const pause = vi.spyOn(animationService, 'pause').mockImplementation(() => {});
    // The id given here is ignored: the chapter started is the selected one, `first`.
    dispatch(new EngineActions.PlayChapterAnimation({ id: 'another' }));
    expect(play).toHaveBeenCalledWith({
      startChapterId: 'first',
      loop: true,
      numChapters: 1,
      queue: false,
    });
    expect(pause).not.toHaveBeenCalled();
    dispatch(
      new EngineActions.SetAnimationPlaying(false),
      new EngineActions.PlayChapterAnimation(),
    );
    // The chapter is started first and paused afterwards, so the pause applies to the new chapter.
    expect(play).toHaveBeenCalledBefore(pause);
  });

  it('keeps a description with its structure, and waits for that of the last one', () => {
    // Subjects let the test choose when each query ends, so that the two can overlap.
    const answers = [new Subject<NodeDescription | null>(), new Subject<NodeDescription | null>()];
    vi.mocked(TestBed.inject(ContentInfoService).queryNodeInfo)
      .mockReturnValueOnce(answers[0])
      .mockReturnValueOnce(answers[1]);
    const failed = vi.fn();
    const failures = ofActionDispatched(EngineActions.QueryNodeInfoFailure);
    TestBed.inject(Actions).pipe(failures).subscribe(failed);
    const query = (id: string) => new EngineActions.QueryNodeInfo(node(id), NodeInfoSource.NCIT);
    dispatch(query('hand'), query('head'));
    expect(store.selectSnapshot(getQuerying)).toBe(true);

    const info = { description: 'Five fingers' } as NodeDescription;
    // The answer to the earlier query is stored with `hand`, but the query for `head` keeps the
    // state querying.
    answers[0].next(info);
    expect(store.selectSnapshot(getQuerying)).toBe(true);
    expect(node('hand')).toMatchObject({ description: 'Five fingers', info });
    answers[1].error(new Error('offline'));
    expect(store.selectSnapshot(getQuerying)).toBe(false);
    expect(failed).toHaveBeenCalledWith(new EngineActions.QueryNodeInfoFailure(node('head')));
    // A null must not replace the description that is there.
    dispatch(new EngineActions.SetNodeInfo(node('hand'), null));
    expect(node('hand').info).toBe(info);
  });

  it('asks for the last description again once the network is back', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout'] });
    vi.spyOn(window, 'fetch').mockResolvedValue(new Response());
    const { queryNodeInfo } = TestBed.inject(ContentInfoService);
    // Status 0 is what `HttpClient` reports when no response came at all, as with a lost
    // connection.
    vi.mocked(queryNodeInfo).mockReturnValue(throwError(() => ({ status: 0 })));
    for (const lang of ['de', 'en']) {
      dispatch(new EngineActions.QueryNodeInfo(node('hand'), NodeInfoSource.NCIT, lang));
    }
    // Forgets the two failed calls, so that the count below covers the repeat alone. Of `de` and
    // `en`, just the later query is asked again.
    vi.mocked(queryNodeInfo).mockClear().mockReturnValue(of(null));
    await vi.advanceTimersByTimeAsync(1000);
    expect(queryNodeInfo).toHaveBeenCalledExactlyOnceWith('', NodeInfoSource.NCIT, 'en');
  });
});
