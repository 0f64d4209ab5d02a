/*
 * Runs the commands of ViewService, and those it inherits from SceneCommands, against a test store
 * and checks which actions come out, in what order, and what state they leave. Each test calls
 * setUp before it touches the service, since that fills the store, creates the service and starts
 * recording action types. ViewState is registered for all of them; tests that need node, undo,
 * engine or camera handlers add those classes. Openings that have to load something are held as
 * promises, so that a test can act before they finish.
 */
import { LiveAnnouncer } from '@angular/cdk/a11y';
import { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { MatDialog } from '@angular/material/dialog';
import { Actions, ActionStatus, ofActionDispatched, Store } from '@ngxs/store';
import { filter } from 'rxjs';
import * as CameraActions from '../../engine-bridge/camera/engine-camera.actions';
import { EngineCameraStateDefaults } from '../../engine-bridge/camera/engine-camera.model';
import { EngineCameraState } from '../../engine-bridge/camera/engine-camera.state';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { EngineStateDefaults, EngineTool } from '../../engine-bridge/engine/engine.model';
import { EngineState } from '../../engine-bridge/engine/engine.state';
import { createTreeGraph } from '../../engine-bridge/graph/tree-graph';
import * as NodeActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { getCheckedNodeIds } from '../../engine-bridge/nodes/engine-nodes.selectors';
import { EngineNodesState } from '../../engine-bridge/nodes/engine-nodes.state';
import { PendoService } from '../../shell/analytics/pendo.service';
import { UIConfig, UIElement, UIStatus, ViewWindow } from '../../shell/elements/ui-elements';
import { provideTestStore } from '../../shell/testing/test-store';
import * as ViewActions from '../../shell/view/view.actions';
import { SearchDisplayMode } from '../../shell/view/view.model';
import { getSearchDisplayMode, getUI, shouldWindowOpen } from '../../shell/view/view.selectors';
import { ViewState } from '../../shell/view/view.state';
import { WhiteboardAnnotateMode } from '../../shell/view/whiteboard-options';
import * as ChapterActions from '../../story/chapters/story-chapters.actions';
import { StoryChaptersStateDefaults } from '../../story/chapters/story-chapters.model';
import * as StoryActions from '../../story/load/story.actions';
import * as QuizActions from '../../story/quiz/quiz.actions';
import { QuizStateDefaults } from '../../story/quiz/quiz.model';
import { UndoState } from '../../tools/undo/undo.state';
import { ViewService } from './view.service';

describe('the viewer’s commands', () => {
  let service: ViewService;
  let store: Store;
  // Type strings of the dispatched actions, in order. The recorder pushes into whatever array this
  // names at the moment, so a test may empty it halfway.
  let types: string[];

  function setUp(slices: Record<string, object> = {}, ...states: Type<unknown>[]): void {
    const progress = { engineProgress: { storyLoadProgress: 1 } };
    TestBed.configureTestingModule({
      providers: [provideTestStore([ViewState, ...states], { ...progress, ...slices })],
    });
    // Must stand before the first inject, because TestBed refuses overrides once its injector
    // exists.
    TestBed.overrideProvider(PendoService, { useValue: { trackOncePerSession: vi.fn() } });
    store = TestBed.inject(Store);
    service = TestBed.inject(ViewService);
    types = [];
    // NGXS reports an action when it is dispatched and again when it has ended, so one status is
    // kept to count it once. What the service dispatches while it is constructed comes too early
    // to be recorded.
    TestBed.inject(Actions)
      .pipe(filter(({ status }) => status === ActionStatus.Dispatched))
      .subscribe(({ action }) => types.push(action.constructor.type));
  }
  // Gives chapter c1 one record per object, shown and unselected, before c1 becomes active, so
  // that the records are there by then. Callers register EngineNodesState.
  function openChapter(objectIds: string[], checked = false): void {
    const records = objectIds.map((objectId) => {
      return [objectId, { objectId, shown: true, checked, selected: false, paint: {} }];
    });
    store.dispatch([
      new NodeActions.InitNodeState({ c1: Object.fromEntries(records) }),
      new NodeActions.SetActiveChapter('c1'),
    ]);
  }
  const getStatus = (name: keyof UIConfig) => store.selectSnapshot(getUI)[name].status;

  const node = { id: 'aorta', depth: 0, boolState: {}, numState: {} };
  const tap = (shiftKey = false) => ({ srcEvent: { shiftKey } });
  const engine = (activeTool: EngineTool) => {
    const viewGraph = createTreeGraph();
    viewGraph.nodes = {
      heart: { ...node, id: 'heart', label: 'Heart' },
      aorta: { ...node, label: 'Aorta' },
    };
    viewGraph.predecessors = { aorta: 'heart' };
    return { engine: { ...EngineStateDefaults, viewGraph, activeTool } };
  };

  // With several ids the last one counts, and its .json ending is dropped: '48Ab' and 'a/b.json'
  // leave 'a/b', a module.
  it('open the story that an address names last', () => {
    setUp();
    const story = service.normalizeQueryParams({ id: ['48Ab', 'a/b.json'], lang: 'de' });
    expect(story).toEqual({ id: 'a/b', type: 'module', lang: 'de' });
  });

  // Columns: the tap, the tool in hand, the node hit or null, Shift, and the node updates in their
  // order. Shift goes before the tool: with Hide in hand it checks and selects, and nothing is
  // hidden. Beside the model it leaves the selection alone, which a plain tap there updates.
  it.each<[string, EngineTool, typeof node | null, boolean, string[]]>([
    ['beside the model', EngineTool.Select, null, false, ['selected', 'checked']],
    ['beside the model with Shift', EngineTool.Select, null, true, []],
    ['with Shift', EngineTool.Hide, node, true, ['checked', 'selected']],
    ['to select', EngineTool.Select, node, false, ['selected']],
    ['to hide', EngineTool.Hide, node, false, ['shown', 'checked']],
    ['to fade', EngineTool.Fade, node, false, ['paint']],
    ['to isolate', EngineTool.Isolate, node, false, ['shown', 'shown']],
    ['of the quiz', EngineTool.Quiz, node, false, []],
  ])('do what a tap %s means', (_, tool, target, shiftKey, changes) => {
    setUp(engine(tool));
    service.delegateNodeClick(target, tap(shiftKey));
    const prefix = '[Engine Nodes] update nodes ';
    expect(types).toContain('[Story Labels] Select Label');
    expect(types.filter((type) => type.startsWith(prefix))).toEqual(
      changes.map((change) => prefix + change),
    );
  });

  // The same node is tapped twice. Select takes the selection back at the second tap, while Hide
  // and Fade find their work done. With quizModeActive the message leaves out the label.
  it.each([
    [EngineTool.Select, false, 'Aorta selected', 'Aorta not selected'],
    [EngineTool.Hide, false, 'Object hidden: Aorta', 'Nothing to change: Aorta'],
    [EngineTool.Fade, false, 'Fade complete: Aorta', 'Nothing to change: Aorta'],
    [EngineTool.Select, true, 'Structure selected', 'Structure not selected'],
    [EngineTool.Hide, true, 'Object hidden', 'Nothing to change'],
  ])('name what they %s, but not in a quiz (%s)', (tool, quizModeActive, told, toldAgain) => {
    const quiz = { ...QuizStateDefaults, quizModeActive };
    const storyChapters = { ...StoryChaptersStateDefaults, selectedChapter: 'c1' };
    setUp({ ...engine(tool), quiz, storyChapters }, EngineNodesState, UndoState);
    openChapter(['aorta']);
    const announce = vi.spyOn(TestBed.inject(LiveAnnouncer), 'announce').mockResolvedValue();
    service.delegateNodeClick({ ...node, label: 'Aorta' }, tap());
    expect(announce).toHaveBeenCalledExactlyOnceWith(told);
    service.delegateNodeClick({ ...node, label: 'Aorta' }, tap());
    expect(announce).toHaveBeenLastCalledWith(toldAgain);
  });

  // Heart and aorta are both checked, and predecessors puts aorta under heart. Letting go of both
  // is told once, by the name of the group.
  it.each([
    ['on a part of it', node],
    ['beside the model', null],
  ])('name a group that a tap %s lets go of', (_, target) => {
    setUp(engine(EngineTool.Select), EngineNodesState, UndoState);
    openChapter(['heart', 'aorta'], true);
    const announce = vi.spyOn(TestBed.inject(LiveAnnouncer), 'announce').mockResolvedValue();
    service.delegateNodeClick(target, tap());
    expect(announce).toHaveBeenCalledExactlyOnceWith('Heart not selected');
  });

  // Aorta and lung are checked, then aorta is hidden. Outside a quiz the whole selection goes; in
  // a quiz only the hidden object leaves it, so ['aorta', 'lung'] becomes ['lung'].
  it.each([
    ['lets go of all', false, []],
    ['keeps the rest of the answer in a quiz', true, ['lung']],
  ])('hiding what is selected %s', (_, quizModeActive, left) => {
    const quiz = { ...QuizStateDefaults, quizModeActive };
    setUp({ ...engine(EngineTool.Hide), quiz }, EngineNodesState, UndoState);
    openChapter(['aorta', 'lung'], true);
    service.delegateNodeClick(node, tap());
    expect(store.selectSnapshot(getCheckedNodeIds)).toEqual(left);
  });

  // Hiding aorta empties the selection, and lung is selected afterwards. Undo puts back the
  // selection from before the hiding, so ['lung'] becomes ['aorta'], not both.
  it('select again what was selected when something was hidden, in place of what is selected now', () => {
    const storyChapters = { ...StoryChaptersStateDefaults, selectedChapter: 'c1' };
    setUp({ ...engine(EngineTool.Hide), storyChapters }, EngineNodesState, UndoState);
    openChapter(['aorta', 'lung']);
    service.selectNode(node);
    service.delegateNodeClick(node, tap());
    expect(store.selectSnapshot(getCheckedNodeIds)).toEqual([]);
    service.selectNode({ ...node, id: 'lung' });
    service.undo();
    expect(store.selectSnapshot(getCheckedNodeIds)).toEqual(['aorta']);
    // Redo empties the selection again, and clearing the fades afterwards must not bring it back.
    service.redo();
    service.clearFadedNodes();
    expect(store.selectSnapshot(getCheckedNodeIds)).toEqual([]);
  });

  it('open one panel in place of another', () => {
    setUp();
    service.toggleSearch();
    expect([getStatus('search'), store.selectSnapshot(getSearchDisplayMode)]).toEqual([
      UIStatus.Show,
      SearchDisplayMode.List,
    ]);
    service.toggleNodeInfo(true);
    service.toggleLabelInfo();
    expect([getStatus('nodeInfo'), getStatus('labelInfo')]).toEqual([UIStatus.Hide, UIStatus.Show]);
    service.toggleSearch(null, false);
    expect(store.selectSnapshot(getSearchDisplayMode)).toBeNull();
    // The column isn't shown at the start, so the first call opens it and the second one closes
    // it, to Collapse and not to Hide.
    service.toggleColumn();
    service.toggleColumn();
    expect(getStatus('column')).toBe(UIStatus.Collapse);
  });

  // Both panels are open when ToggleMenu comes. If toggleNodeInfo wrote back the whole UI as it
  // had read it, search would return to Show; as each command names only what it changes, both end
  // hidden.
  it('keep what others do in answer to the same event', () => {
    setUp();
    service.toggleSearch();
    service.toggleNodeInfo(true);
    TestBed.inject(Actions)
      .pipe(ofActionDispatched(ViewActions.ToggleMenu))
      .subscribe(() => {
        service.toggleSearch(null, false);
        service.toggleNodeInfo(false);
      });
    store.dispatch(new ViewActions.ToggleMenu(true));
    expect([getStatus('search'), getStatus('nodeInfo')]).toEqual([UIStatus.Hide, UIStatus.Hide]);
  });

  // One command writes the status of search, the other its settings, since setUI drops each status
  // before it dispatches. Neither overwrites the other, so both orders end with search shown but
  // not enabled.
  it.each([false, true])(
    'open what others switch off at the same event (these first: %s)',
    (first) => {
      setUp();
      const commands = [
        () => service.toggleSearch(null, true),
        () => service.setUI({ quizUIConfig: { search: false } }),
      ];
      if (first) commands.reverse();
      TestBed.inject(Actions)
        .pipe(ofActionDispatched(ViewActions.ToggleMenu))
        .subscribe(() => commands.forEach((command) => command()));
      store.dispatch(new ViewActions.ToggleMenu(true));
      expect(store.selectSnapshot(getUI).search).toEqual({ status: UIStatus.Show, enable: false });
    },
  );

  it('hide everything while something covers the view, and bring it back', async () => {
    setUp();
    store.dispatch(new ViewActions.ToggleWindow(ViewWindow.Loader, false));
    service.resetLayout();
    expect([getStatus('camera'), getStatus('media')]).toEqual([UIStatus.Show, UIStatus.Hide]);
    service.toggleToolbar(UIElement.Tools);
    // The open tools bar keeps its status here, and the tool stays in hand. The plain reset below
    // hides the bar and goes back to Select, the first time that a tool is set in this test.
    service.resetLayout({ keepsOpened: true });
    expect([getStatus('camera'), getStatus('tools')]).toEqual([UIStatus.Show, UIStatus.Show]);
    expect(types).not.toContain('[Engine] Set active tool');
    service.resetLayout();
    expect(types).toContain('[Engine] Set active tool');
    // Awaited because the window opens only after the tour has loaded; a reset before that would
    // still show the camera.
    await service.toggleTutorial(true);
    service.resetLayout();
    expect(getStatus('camera')).toBe(UIStatus.Hide);
  });

  // Each row opens something that has to load first and closes it before that is done. Closing
  // makes the parts service forget what is pending, so the command gets nothing from load and
  // returns before it opens a window or dialog.
  it.each<[string, (view: ViewService) => Promise<void>, (view: ViewService) => unknown]>([
    ['tour', (view) => view.toggleTutorial(true), (view) => view.toggleTutorial(false)],
    [
      'tour by an embedding page',
      (view) => view.toggleTutorial(true),
      () => store.dispatch(new ViewActions.ToggleWindow(ViewWindow.Tutorial, false)),
    ],
    [
      'tour by a drawing',
      (view) => view.toggleTutorial(true),
      (view) => view.toggleWhiteboard(true),
    ],
    ['help', (view) => view.toggleHelp(), (view) => view.clearView()],
  ])('leave closed what is closed before its script has come: the %s', async (_, open, close) => {
    setUp();
    const coming = open(service);
    close(service);
    // Without this wait the checks would run before a late opening had its chance, and would prove
    // nothing.
    await coming;
    expect(store.selectSnapshot(shouldWindowOpen(ViewWindow.Tutorial))).toBe(false);
    expect(TestBed.inject(MatDialog).openDialogs).toEqual([]);
  });

  it('load a story once, when the engine is ready, in the language of the view', () => {
    const incoming = { story: { incoming: { id: 'preview' } } };
    setUp({
      ...incoming,
      engine: { ...EngineStateDefaults, viewGraph: createTreeGraph(), ready: true },
    });
    const load = vi.fn();
    TestBed.inject(Actions).pipe(ofActionDispatched(StoryActions.LoadCurrentStory)).subscribe(load);
    service.setViewLanguage('de');
    service.initStory('preview', 'bookmark' as never);
    const call = { id: 'preview', type: 'bookmark', lang: 'de', preview: true };
    expect(load).toHaveBeenCalledExactlyOnceWith(expect.objectContaining(call));
  });

  it('open a story as if nobody had changed anything before', async () => {
    // Both classes are needed for the actions below to change the engine's state; otherwise being
    // equal at the end would mean little.
    setUp({}, EngineState, EngineCameraState);
    const unchanged = store.snapshot();
    store.dispatch([
      new CameraActions.SetCameraMode('pan'),
      new EngineActions.SetPlaybackSpeed(0.1),
      new EngineActions.PlayAudio(true),
      new ViewActions.SetWhiteboardAnnotateMode(WhiteboardAnnotateMode.Text),
      new ViewActions.SetWhiteboardBrushSize(32),
    ]);
    await service.toggleHelp();
    service.showLabels(false);
    service.toggleSearch();
    expect(TestBed.inject(MatDialog).openDialogs).toHaveLength(1);
    service.initStory('a/b', 'module' as never);
    // A dialog closes with an animation and leaves openDialogs only afterwards, hence the polling.
    await vi.waitFor(() => expect(TestBed.inject(MatDialog).openDialogs).toEqual([]));
    const { labels, search } = store.selectSnapshot(getUI);
    expect([labels.shown, search.status]).toEqual([true, UIStatus.Hide]);
    const { engine, view } = store.snapshot();
    expect(engine).toEqual(unchanged.engine);
    expect(view.whiteboard).toEqual(unchanged.view.whiteboard);
  });

  // The settings say that labels are shown already, yet showLabels(true) still sends ToggleLabels,
  // as the engine may differ from them. With labels: false from the page, enable is false and only
  // the setting is dispatched.
  it('bring labels back that an embedding page has switched off, but none that it does without', () => {
    setUp();
    service.showLabels(true);
    expect(types).toContain('[Engine] Toggle Labels');
    types.length = 0;
    service.setUI({ apiUIConfig: { labels: false } });
    service.showLabels(true);
    expect(types).not.toContain('[Engine] Toggle Labels');
  });

  it('leave the chapter alone during a quiz, and say what they have done', async () => {
    setUp({
      quiz: { ...QuizStateDefaults, quizModeActive: true },
      storyChapters: { ...StoryChaptersStateDefaults, chapters: [{ id: 'a' }] },
    });
    const announce = vi.spyOn(TestBed.inject(LiveAnnouncer), 'announce').mockResolvedValue();
    service.nextChapter('Toolbar');
    service.selectTool(EngineTool.Select);
    service.undo();
    await Promise.resolve();
    expect(types).toEqual(['[Engine] Set active tool', '[Undo] Undo']);
    expect(announce).toHaveBeenCalledWith('undo complete');
  });

  // Only b has a transition for going on to the next chapter, and its duration of 0 adds no delay.
  // Each camera carries its chapter's id, so a SetCamera tells where it leads.
  const chapters = ['a', 'b', 'c', 'd'].map((id) => ({
    id,
    transitions: id === 'b' && { post: { onNext: true, duration: 0 } },
    camera: { location: id },
  }));
  // Each command comes on the way from b to c. Next counts from c, the chapter wanted, so it leads
  // to d, and further ones stay there. Previous leads back to b, which is still selected, so
  // nothing is dispatched. Rows without a third entry expect no SelectChapter.
  it.each<[string, (service: ViewService) => unknown, string?]>([
    ['the next one', () => {}, 'c'],
    ['the one after that', () => service.nextChapter('Toolbar'), 'd'],
    ['the last', () => [1, 2, 3].map(() => service.nextChapter('Toolbar')), 'd'],
    ['one of the list', () => service.selectChapter(chapters[0] as never), 'a'],
    ['the same one again', () => service.previousChapter('Toolbar')],
    ['what a page selects', () => store.dispatch(new ChapterActions.SelectChapterById('b'))],
    ['a quiz', () => store.dispatch(new QuizActions.SetQuizActive(true))],
    [
      'another story',
      () => store.dispatch(new StoryActions.LoadCurrentStory('x', 'module' as never)),
    ],
  ])(
    'lead to %s when that is wanted last, also during a transition',
    async (_, command, expected) => {
      setUp({ storyChapters: { ...StoryChaptersStateDefaults, chapters, selectedChapter: 'b' } });
      const selected: (string | undefined)[] = [];
      // Stays empty when the way goes on to c or d. It holds b's camera when the way leads to a or
      // nowhere, which the string comparison with 'b' below tells apart.
      const views: unknown[] = [];
      const actions = TestBed.inject(Actions);
      actions
        .pipe(ofActionDispatched(ChapterActions.SelectChapter))
        .subscribe(({ chapter }) => selected.push(chapter?.id));
      actions
        .pipe(ofActionDispatched(CameraActions.SetCamera))
        .subscribe(({ camera }) => views.push(camera));
      const transition = service.selectChapter(chapters[2] as never);
      command(service);
      await transition;
      // The final chapter stands alone: c is not selected in passing when d is wanted last.
      expect(selected).toEqual(expected ? [expected] : []);
      // It has flown away from there for nothing.
      expect(views).toEqual(expected && expected > 'b' ? [] : ['b']);
    },
  );

  it('leave the camera where it is between chapters if a page wants that', () => {
    setUp({ engineCamera: { ...EngineCameraStateDefaults, chapterCameraEnabled: false } });
    const [eye, look, up] = [5, 0, 1].map((y) => ({ x: 0, y, z: 0 }));
    service.chapterTransition({ camera: { eye, look, up }, fadeColor: 'black', duration: 0 });
    expect(types).toEqual(['[Engine] Fade']);
  });

  // The wish to play waits for the chapter that was selected when it was made. In the second row
  // c2 is loaded as well, but the wish was for c1 and lapses.
  it.each([
    ['once it is there', 'c1', ['[Engine] Play chapter from start']],
    ['but no other one in its place', 'c2', []],
  ])('play a chapter that still loads %s', (_, selectedChapter, expected) => {
    const load = (model: boolean) => ['c1', 'c2'].map((id) => ({ id, readyState: { model } }));
    const slice = { ...StoryChaptersStateDefaults, selectedChapter: 'c1' };
    setUp({ storyChapters: { ...slice, chapters: load(false) } });
    service.playChapterFromStart();
    expect(types).toEqual([]);
    const storyChapters = { ...slice, chapters: load(true), selectedChapter };
    // Replaces the state without dispatching an action, so types holds only what the service does
    // in answer.
    store.reset({ ...store.snapshot(), storyChapters });
    expect(types).toEqual(expected);
  });

  // The pause sets playfree to false, and it stays so until the timeline reports that it plays.
  it('pause also what flows on while a chapter rests, until something plays again', () => {
    setUp({ engine: { ...EngineStateDefaults, viewGraph: createTreeGraph() } });
    Orvex.timeline.playing = true;
    service.toggleAnimation();
    expect(Orvex.timeline.playfree).toBe(false);
    Orvex.events.fire('timeline.played', { time: 0 });
    expect(Orvex.timeline.playfree).toBe(true);
  });

  it('pause a chapter that has only just begun to play, and play on at the second of two quick presses', () => {
    setUp({}, EngineState, EngineCameraState);
    // The store says that nothing plays while the timeline already does. The first press must go
    // by the timeline, so it pauses and returns false.
    store.dispatch(new EngineActions.SetAnimationPlaying(false));
    Orvex.timeline.playing = true;
    const dispatch = vi.spyOn(store, 'dispatch');
    expect(service.toggleAnimation()).toBe(false);
    service.toggleAnimation();
    const plays = dispatch.mock.calls
      .flat()
      .filter((action) => action instanceof EngineActions.PlayAnimation);
    expect(plays).toEqual([
      new EngineActions.PlayAnimation(false),
      new EngineActions.PlayAnimation(true),
    ]);
  });

  // Without a transform the computed value is 'none', which yields no numbers and so null. A moved
  // element gives a matrix: in matrix(1, 0, 0, 1, 0, -240) the last two numbers are x and y.
  it('read how far an element was moved', () => {
    setUp();
    // It has to be in the document, as a detached element has no computed transform.
    const element = document.body.appendChild(document.createElement('div'));
    expect(service.getComputedTransform(element)).toBeNull();
    element.style.transform = 'translate3d(0, -240px, 0)';
    expect(service.getComputedTransform(element)).toEqual({ x: 0, y: -240 });
    element.remove();
  });
});
