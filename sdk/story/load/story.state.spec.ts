/*
 * Runs the story state with a real store and a started engine, while the server is faked. Tests
 * dispatch actions, answer the requests by hand and wait until no chunk remains. `startApp` builds
 * a new store and resets the logs `steps` and `failures`, and may be called again inside a test to
 * get more states or the native setting. The engine is started once and outlives the single tests,
 * so what one of them builds may still be there when the next begins.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import { filter, firstValueFrom, skip } from 'rxjs';
import { viewerStates } from '../../app/root/viewer-states';
import { getAllNodeState, getNodeIds } from '../../engine-bridge/nodes/engine-nodes.selectors';
import {
  getParticleSystemsList,
  getTweenParticleLookup,
} from '../../engine-bridge/particles/engine-particles.selectors';
import { ExportType } from '../../shell/environment/enums';
import { environment } from '../../shell/environment/environment';
import { startEngine } from '../../shell/testing/start-engine';
import { provideTestStore } from '../../shell/testing/test-store';
import { SelectChapterById } from '../chapters/story-chapters.actions';
import {
  getAllChaptersModelsReady,
  getSelectedChapterId,
  getStoryChapters,
} from '../chapters/story-chapters.selectors';
import { getRegisteredThumbnails } from '../pictures/story-thumbnails.selectors';
import { SetQuizActive } from '../quiz/quiz.actions';
import { getQuizModeActive } from '../quiz/quiz.selectors';
import { ModuleRecord } from './module-record';
import * as StoryActions from './story.actions';
import * as StorySelectors from './story.selectors';
import { StoryState } from './story.state';

/**
 * In the order of the record, which is also the loading order unless a test asks for another
 * chapter.
 */
const CHAPTERS = ['a', 'b', 'c', 'd'];

/** Two structures without meshes: they need no server. */
const createStory = (displayName: string): ModuleRecord => ({
  displayName,
  sceneGraph: [{ objectId: 'root', objects: [{ objectId: 'left' }, { objectId: displayName }] }],
  chapters: CHAPTERS.map((id) => ({ id, showObjects: { left: true } })),
  customData: { particleSystems: [] },
});

describe('StoryState', () => {
  let store: Store;
  let http: HttpTestingController;
  let steps: string[];
  let failures: StoryActions.LoadFail[];

  const load = (id: string, type = ExportType.Module) =>
    store.dispatch(new StoryActions.LoadCurrentStory(id, type));
  // Also an assertion: it fails unless exactly one such request is waiting.
  const request = (id: string) => http.expectOne(`/content/modules/${id}.json`);
  // Looks up `store` on every call, as `startApp` replaces it.
  const select: Store['selectSnapshot'] = (selector) => store.selectSnapshot(selector);
  const getOrder = () =>
    select(StorySelectors.getLoadChunksRemaining).map(({ chapterId }) => chapterId);
  /** Waits until its last chapter has loaded. */
  const waitFor = (displayName: string) =>
    vi.waitFor(() => {
      // The name is checked too, since the list of chunks is also empty before a story has been
      // built.
      expect(select(StorySelectors.getStory)?.displayName).toBe(displayName);
      expect(getOrder()).toEqual([]);
    });
  // The id follows from the name: 'one' is asked for as 'x/one'.
  const open = async (displayName: string) => {
    load(`x/${displayName}`);
    request(`x/${displayName}`).flush(createStory(displayName));
    await waitFor(displayName);
  };

  /** Collects what tells that a chunk has loaded. */
  const holdChunks = () => {
    const { modules } = Orvex;
    // Kept before the spy takes its place. Calling `modules.load` from within the mock would call
    // the mock again.
    const loadModule = modules.load;
    const chunks: (() => void)[] = [];
    vi.spyOn(modules, 'load').mockImplementation((id, objects, types, done) => {
      // Chapter chunks are told by their geometry. The lights and reflections of the build pass
      // through, or the build would never end and no chunk would follow.
      if (types.includes('geometry')) chunks.push(done!);
      else loadModule(id, objects, types, done);
    });
    return chunks;
  };

  beforeAll(() => startEngine());
  // Read while the suite is being set up, before a test can change it, so that the original value
  // can be put back.
  const { native } = environment;
  afterAll(() => void (environment.native = native));
  const startApp = (states: Type<unknown>[] = [StoryState], isNative = false) => {
    // Set before the store is injected, so that whatever is created with it already finds the
    // right value.
    environment.native = isNative;
    // `beforeEach` has already created an injector, and TestBed refuses a new configuration until
    // it is reset.
    TestBed.resetTestingModule();
    TestBed.configureTestingModule({
      providers: [provideTestStore(states), provideHttpClient(), provideHttpClientTesting()],
    });
    store = TestBed.inject(Store);
    http = TestBed.inject(HttpTestingController);
    steps = [];
    failures = [];
    const actions = TestBed.inject(Actions);
    actions.subscribe(({ action, status }) => {
      // NGXS reports an action again when it has ended. Without this check each one would be
      // listed twice.
      if (status === 'DISPATCHED') steps.push(action.constructor.type);
    });
    actions.pipe(ofActionDispatched(StoryActions.LoadFail)).subscribe((it) => failures.push(it));
  };
  beforeEach(() => {
    // The chunks after the first wait for a picture on the screen; the stub says that there is
    // one.
    vi.spyOn(Orvex.renderer, 'canIRender').mockReturnValue(true);
    startApp();
  });

  it('tells the slices of a story in order, then loads one chapter after another', async () => {
    await open('one');
    const chunk = [
      '[Story] Load Story Chunk',
      '[Story] Load Story Chunk Success',
      '[Story Chapter] Set Readystate',
    ];
    // Only the story state is registered, yet actions meant for other states are listed as well,
    // since the log hears all that is dispatched. Four chapters give four times three steps, and
    // one last request finds nothing left to load.
    expect(steps).toEqual([
      '[Story] Load Current Story',
      '[Story] Load Success',
      '[Story] Build Story In Engine From Story Model',
      '[Engine Nodes] init nodes',
      '[Engine Nodes] set active chapter',
      '[Story Chapter] Set Chapters',
      '[Story Chapters] Register thumbnail URLs from story',
      '[Story Labels] Set Labels',
      '[Story Chapter] Select Chapter',
      '[Engine Particles] Set Particle State',
      '[Quiz] Reset Quiz State',
      '[Quiz] Set Quiz Questions',
      '[Story] Orvex Ready (SDK)',
      ...CHAPTERS.flatMap(() => chunk),
      '[Story] Load Story Chunk',
    ]);
    expect(select(StorySelectors.getStoryInfo)).toEqual({ id: 'x/one', type: 'module' });
    expect(select(StorySelectors.getLoadingChunk)).toBe(null);
    // The full list keeps its chunks after loading; only the list of those remaining shrinks. The
    // chapter shows 'left' alone, so the story's other structure isn't among its objects.
    expect(select(StorySelectors.getLoadChunks)[0]).toMatchObject({
      chapterId: 'a',
      objects: ['left'],
    });
  });

  it('keeps of each chapter what the story says, also of the one that has started', async () => {
    startApp(viewerStates);
    const synchronization = { root: { tintColor: [1, 0, 0] }, left: { opacity: 0.5 } };
    const story = createStory('one');
    load('x/one');
    request('x/one').flush({
      ...story,
      chapters: story.chapters!.map((chapter) => ({ ...chapter, synchronization })),
    });
    await waitFor('one');
    const nodes = select(getAllNodeState)!;
    // An opacity of 0.5 in the record becomes 50 in the node state.
    expect(nodes['a']['left'].paint).toEqual({ opacity: 50 });
    // Chapter a has been started by the engine and b has not. They are equal only if both come
    // from the copies made before the start.
    expect(nodes['a']).toEqual(nodes['b']);
  });

  // Default values in destructuring cover undefined but not null, so null lists are a case of
  // their own and must come out empty.
  it('opens stories whose lists are null', async () => {
    startApp(viewerStates);
    load('x/one');
    request('x/one').flush({
      ...createStory('one'),
      customData: { particleSystems: null },
      tweenParticleLookup: null,
    });
    await waitFor('one');
    expect(select(getParticleSystemsList)).toEqual([]);
    expect(select(getTweenParticleLookup)).toEqual({});
  });

  it('loads the chapter next that the user turns to', async () => {
    const chunks = holdChunks();
    // Starts at the build, without a request. Index 2 puts c first, and the others follow in their
    // old order.
    store.dispatch(
      new StoryActions.BuildStoryInEngine('x/one', createStory('one'), ExportType.Module, 2),
    );
    await vi.waitFor(() => expect(getOrder()).toEqual(['c', 'a', 'b', 'd']));

    store.dispatch(new StoryActions.ReorderLoadChunks('d'));
    // The chunk of c is still loading and stays in the list; d is only put before it.
    expect(getOrder()).toEqual(['d', 'c', 'a', 'b']);
    // The first held chunk is that of c. Its end takes c out of the list, not the entry at the
    // front, and d starts next.
    chunks[0]();
    expect(getOrder()).toEqual(['d', 'a', 'b']);
    expect(select(StorySelectors.getLoadingChunk)?.chapterId).toBe('d');
    // Chapter c has loaded, so turning back to it changes nothing.
    store.dispatch(new StoryActions.ReorderLoadChunks('c'));
    expect(getOrder()).toEqual(['d', 'a', 'b']);
    // Selecting a chapter reorders just as the direct action does. Now b stands before d, although
    // d is the one that is loading.
    store.dispatch(new SelectChapterById('b'));
    expect(getOrder()).toEqual(['b', 'd', 'a']);
  });

  it('loads nothing else before the first chapter can be seen', async () => {
    // Overrides the answer given in `beforeEach`.
    vi.mocked(Orvex.renderer.canIRender).mockReturnValue(false);
    const chunks = holdChunks();
    store.dispatch(
      new StoryActions.BuildStoryInEngine('x/one', createStory('one'), ExportType.Module),
    );
    await vi.waitFor(() => expect(chunks).toHaveLength(1));
    chunks[0]();
    // The first chunk has ended and left the list, but the second hasn't been asked for yet.
    expect(getOrder()).toEqual(['b', 'c', 'd']);
    expect(chunks).toHaveLength(1);
    // The stub still says no, so the wait has a limit: the remaining chapters come even if no
    // picture does.
    await vi.waitFor(() => expect(chunks).toHaveLength(2));
  });

  it('shows the last of the stories asked for, whichever comes first', async () => {
    startApp(viewerStates);
    await open('zero');
    // Ten turns put many overlapping changes in a row. In each, the late story replaces the early
    // one before that has an answer, and is itself replaced in the next turn.
    for (let turn = 0; turn < 10; turn++) {
      load(`x/early${turn}`);
      const early = request(`x/early${turn}`);
      load(`x/late${turn}`);
      request(`x/late${turn}`).flush(createStory(`late${turn}`));
      // Asking for another story must cancel the running request, not merely ignore its answer.
      expect(early.cancelled).toBe(true);
    }
    await waitFor('late9');
    expect(Object.keys(Orvex.modules.modules)).toEqual(['x/late9']);
    // The third object is named after its story, so this list tells whose scene it is and that
    // nothing of the others remains.
    expect(Object.keys(Orvex.scene.objects)).toEqual(['root', 'left', 'late9']);
    // Only 'zero' and 'late9' get this far. The stories between them are given up before they are
    // ready.
    expect(steps.filter((step) => step === '[Story] Orvex Ready (SDK)')).toHaveLength(2);
    expect(select(getSelectedChapterId)).toBe('a');
    expect(select(getAllChaptersModelsReady)).toBe(true);
    expect(select(getNodeIds)).toEqual(['root', 'left', 'late9']);
  });

  it('ends a quiz before the next story selects its first chapter', async () => {
    startApp(viewerStates);
    await open('one');
    store.dispatch(new SetQuizActive(true));
    const isQuiz: boolean[] = [];
    // `select` emits the present chapter first, which `skip` drops. The filter leaves out moments
    // without a selected chapter.
    const selected = store.select(getSelectedChapterId).pipe(skip(1), filter(Boolean));
    selected.subscribe(() => isQuiz.push(select(getQuizModeActive)));
    await open('two');
    // Read at the very moment of the selection. A single entry also shows that the new story
    // selects its chapter only once.
    expect(isQuiz).toEqual([false]);
  });

  it('takes away a story that the engine was still creating when the next one came', async () => {
    const creations: (() => void)[] = [];
    // The engine waits for the particles before a story counts as created. Holding the callback
    // keeps the creation unfinished for as long as the test wants.
    vi.spyOn(Orvex.particles, 'parse').mockImplementation((_, done) => void creations.push(done!));
    load('x/one');
    request('x/one').flush(createStory('one'));
    await vi.waitFor(() => expect(creations).toHaveLength(1));
    load('x/two');
    request('x/two').flush(createStory('two'));
    // The first story is completed only after the second was asked for. Its own object must not
    // turn up in the scene.
    creations[0]();
    await vi.waitFor(() => expect(creations).toHaveLength(2));
    expect(Object.keys(Orvex.scene.objects)).toEqual(['root', 'left', 'two']);
    creations[1]();
    await waitFor('two');
    expect(Object.keys(Orvex.modules.modules)).toEqual(['x/two']);
  });

  it('lets go of a story whose particles never come', async () => {
    // This stub drops the callback, so the creation of the first story never ends by itself.
    const parse = vi.spyOn(Orvex.particles, 'parse').mockImplementation(() => {});
    load('x/one');
    request('x/one').flush(createStory('one'));
    await vi.waitFor(() => expect(parse).toHaveBeenCalled());
    // The second story needs the real parser. What is tested is that it doesn't wait for the
    // first.
    parse.mockRestore();
    await open('two');
    expect(Object.keys(Orvex.scene.objects)).toEqual(['root', 'left', 'two']);
    // A story given up for another is no failure, and the user isn't told of one.
    expect(failures).toEqual([]);
  });

  it('says that a story can’t be loaded when none of its assets come', async () => {
    const { modules } = Orvex;
    const loadModule = modules.load;
    vi.spyOn(modules, 'load').mockImplementation((id, objects, types, done, fail) => {
      // Only the chapter chunks fail. The story itself is built, so the error comes after the
      // record was read.
      if (types.includes('geometry')) fail!(new Error('No asset came'));
      else loadModule(id, objects, types, done, fail);
    });
    load('x/one');
    request('x/one').flush(createStory('one'));
    await vi.waitFor(() => expect(failures).toHaveLength(1));
    // The third argument stays false: the engine failed, not the way to the server.
    expect(failures).toEqual([new StoryActions.LoadFail('x/one', ExportType.Module)]);
    // The failed chunk isn't taken out, and no other chapter is tried after it.
    expect(getOrder()).toEqual(CHAPTERS);
    vi.mocked(modules.load).mockRestore();
    // The failure must not block what follows; `open` itself checks that the next story loads to
    // its end.
    await open('two');
  });

  it('forgets a chapter that was loading when the next story came', async () => {
    const chunks = holdChunks();
    load('x/one');
    request('x/one').flush(createStory('one'));
    await vi.waitFor(() => expect(chunks).toHaveLength(1));
    load('x/two');
    request('x/two').flush(createStory('two'));
    // Reports the first chapter of the story that was left. Nothing may come of it, or it would
    // count as a loaded chapter of the new one.
    chunks[0]();
    // The second held chunk belongs to the new story, and as it is never finished, all four of its
    // chapters remain.
    await vi.waitFor(() => expect(chunks).toHaveLength(2));
    expect(steps).not.toContain('[Story] Load Story Chunk Success');
    expect(getOrder()).toEqual(CHAPTERS);
  });

  it('takes the chapters of another story in, and shows the last of them', async () => {
    startApp(viewerStates);
    await open('one');
    // The action runs on dispatch; the returned Observable only tells when the joining has ended.
    const joining = store.dispatch(new StoryActions.Import('x/two', ExportType.Module));
    request('x/two').flush(createStory('two'));
    await firstValueFrom(joining);
    const chapters = select(getStoryChapters);
    // Both stories name their chapters a to d, and still all eight must be there.
    expect(chapters).toHaveLength(8);
    expect(select(getSelectedChapterId)).toBe(chapters[7].id);
    expect(select(StorySelectors.getStoryInfo)).toEqual({ id: 'x/one', type: 'module' });
    // The structures 'root' and 'left' are in both stories and appear once; only 'two' is added.
    expect(select(getNodeIds)).toEqual(['root', 'left', 'one', 'two']);
    const pictures = [...select(getRegisteredThumbnails).values()];
    // Only the four chapters that joined are marked for a snapshot; those of the open story are
    // not.
    expect(pictures.map(({ snapshot }) => !!snapshot)).toEqual([
      ...CHAPTERS.map(() => false),
      ...CHAPTERS.map(() => true),
    ]);

    const failed = store.dispatch(new StoryActions.Import('x/three', ExportType.Module));
    // An empty list of chapters makes `readModuleRecord` throw, and here the error goes to the
    // dispatcher.
    request('x/three').flush({ chapters: [] });
    await expect(firstValueFrom(failed)).rejects.toThrow('There is no story');
    // Compared by reference: the failed import has not even replaced the list by an equal one.
    expect(select(getStoryChapters)).toBe(chapters);
  });

  // Each row is a reply that can't be shown. A null body stands for a 404, the others arrive with
  // status 200 and fail only when the record is read.
  it.each([
    ['is not there', null],
    ['has no chapters', { ...createStory('none'), chapters: [] }],
    ['has broken chapters', { chapters: [null] }],
    ['has a broken scene', { ...createStory('none'), sceneGraph: 'root' }],
    ['is a text', 'story'],
  ])('keeps the open story when the next one %s', async (_, body) => {
    await open('one');
    load('x/two');
    if (body) request('x/two').flush(body);
    else request('x/two').flush('', { status: 404, statusText: 'Not found' });

    // A 404 is an answer too, so the failure isn't marked as out of reach.
    expect(failures).toEqual([new StoryActions.LoadFail('x/two', ExportType.Module)]);
    expect(select(StorySelectors.getStoryId)).toBe('x/one');
    // The open story leaves the engine only after the next record proved readable, so a bad reply
    // costs nothing.
    expect(Object.keys(Orvex.modules.modules)).toEqual(['x/one']);
  });

  it('repeats one failed fetch on the mobile host, and never another', () => {
    startApp([StoryState], true);
    const fail = (id: string) => request(id).flush('', { status: 500, statusText: 'Down' });
    load('x/one');
    // The first failure is swallowed and the request repeated. The second call of `fail` would
    // throw if no new request were waiting.
    fail('x/one');
    expect(failures).toEqual([]);
    fail('x/one');
    // A status of 500 marks the story as out of reach, as the story itself may well exist.
    expect(failures).toEqual([new StoryActions.LoadFail('x/one', ExportType.Module, true)]);
    load('x/two');
    // The one repetition has been used up by the first story, so this failure is reported at once.
    fail('x/two');
    expect(failures).toHaveLength(2);
  });
});
