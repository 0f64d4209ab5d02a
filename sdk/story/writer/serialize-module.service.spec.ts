/*
 * Exercises the writer against a real engine and store: a small story is opened, changed through
 * actions, written and often opened again, and what the viewer then knows is compared with what it
 * knew before. `open`, `write` and `reopen` drive this circle, while `read` takes a picture of the
 * state without the parts that differ at every opening. Fetching modules and parsing particles are
 * mocked, so their callbacks run at once. Each test starts from a freshly opened `createStory`,
 * and some put a story or options of their own in its place.
 */
import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { firstValueFrom } from 'rxjs';
import { viewerStates } from '../../app/root/viewer-states';
import * as EngineNodesActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { getAllNodeState } from '../../engine-bridge/nodes/engine-nodes.selectors';
import { RedTintRecipe } from '../../engine-bridge/paint/paint-presets';
import { PaintRecipe } from '../../engine-bridge/paint/paint-recipe';
import * as ParticleActions from '../../engine-bridge/particles/engine-particles.actions';
import { ExportType } from '../../shell/environment/enums';
import { startEngine } from '../../shell/testing/start-engine';
import { provideTestStore } from '../../shell/testing/test-store';
import { SceneSteps } from '../../tools/undo/scene-steps.service';
import { makeChapterIdMap } from '../chapters/chapter-id-map';
import * as ChapterActions from '../chapters/story-chapters.actions';
import { getStoryChapters } from '../chapters/story-chapters.selectors';
import { AnnotationRecord } from '../labels/engine-hotspot';
import { LabelService } from '../labels/label.service';
import * as LabelActions from '../labels/labels.actions';
import { getLabels } from '../labels/labels.selectors';
import { ErrandType, PinType, StoryLabel } from '../labels/story-label';
import { ModuleRecord } from '../load/module-record';
import { BuildStoryInEngine, SynchronizeChapters } from '../load/story.actions';
import { getStory } from '../load/story.selectors';
import { StoryService } from '../load/story.service';
import { LimitQuestions } from '../quiz/quiz.actions';
import { getStoryQuestions } from '../quiz/quiz.selectors';
import { SerializeModuleService } from './serialize-module.service';
import { StoryExportOptions } from './story-export-options';

/**
 * Only `x` differs between cameras, so a number such as 5 or 7 is enough to tell in an expectation
 * which view has come through.
 */
const view = (x: number) => ({
  eye: { x, y: 0, z: 9 },
  look: { x: 0, y: 0, z: 0 },
  up: { x: 0, y: 1, z: 0 },
});
/**
 * Has no `objectId`, and its second action points by name at `errand_1` in the custom data of its
 * chapter. Both must therefore come out unchanged, or the action would point at nothing.
 */
const foreign = {
  title: 'Web',
  actions: ['open:web', 'flyToAsync:currentChapter.customData.errand_1'],
};

/**
 * Small, but each value is there for an expectation further down: a layer that children inherit or
 * override, a scale and a shift that are partly default, a library that no chapter names, and a
 * second chapter that shows `m-b` alone. Changing one of them usually changes what the tests must
 * expect. It is a function so that each test gets objects of its own.
 */
const createStory = (): ModuleRecord => ({
  displayName: 'Story',
  opacityObjects: { 'm-b': 0.5 },
  sceneGraph: [
    {
      objectId: 'm-root',
      layer: 20,
      objects: [
        { objectId: 'm-a', displayName: 'Alpha', capColor: { r: 1, g: 0, b: 0 }, layer: 0 },
        { objectId: 'm-b', geometryId: 'm/b', materialId: 'm/b', scale: { x: -1, y: 1, z: 1 } },
        { objectId: 'm-c', translate: { x: 0.00001, y: 2, z: 0 } },
      ],
    },
    { objectId: 'm-sky' },
  ],
  assetLibraries: { tweens: [], lights: ['m/studio'], reflections: ['m/reflections'] },
  customData: { particleSystems: [{ id: 'blood', numParticles: 1 }] },
  chapters: [
    {
      id: 'first',
      displayName: 'One',
      showObjects: { 'm-root': true, 'm-sky': true },
      labelOccludingObjects: { 'm-a': true },
      flyTo: { ...view(1), rotationCenter: [1, 2, 3] },
      hotspots: [foreign],
      customData: { errand_1: view(5), particleSystems: ['blood'] },
      visibilityLayers: {
        layers: [
          { name: 'Skin', objectIds: ['m-a', 'm-b'] },
          { name: 'Sky', objectIds: ['m-sky'] },
        ],
      },
      quizQuestions: [{ id: 'q', type: 'text-only', questionPrompt: [] }],
    },
    { id: 'second', showObjects: { 'm-b': true }, translations: { de: 'Zwei' }, background: {} },
  ],
});

/**
 * With all the weight on the first coordinate, the place is a corner of triangle 3. Two
 * annotations use it, so labels at the very same spot have to stay apart.
 */
const corner = { objectId: 'm-a', primitiveIndex: 3, barycentric: [1, 0, 0], pos: [0, 0, 0] };
/**
 * Makes two hotspots take turns: `turns(0, 1)` hides number 0 and shows number 1, and `turns(1,
 * 0)` on the other one leads back. The numbers are places in the `hotspots` list of the chapter,
 * so they hold only while that list keeps its order.
 */
const turns = (hidden: number, shown: number) => [
  `hideHotspots:currentChapter.hotspots[${hidden}]`,
  `showHotspots:currentChapter.hotspots[${shown}]`,
];

/** Says once for all chapters what they show, and has labels and properties of every kind. */
const createVariedStory = (): ModuleRecord => ({
  ...createStory(),
  showObjects: { 'm-root': true, 'm-c': false },
  pickThroughObjects: { 'm-b': true },
  colorRecipes: { warm: { channels: 24, mods: [1, 0, 0, 0.5] } },
  chapters: [
    {
      id: 'first',
      synchronization: { 'm-a': { backfaces: true, opacity: 0.5 } },
      colorRecipeObjects: { warm: { 'm-b': true } },
      camera: { action: 'jumpTo', location: view(3), screenPan: { x: 0.2 }, ignore: true },
      annotations: [
        { title: 'One', ...corner },
        { title: 'Hidden, on the same triangle', ...corner, shown: false },
        { title: 'Never behind the model', objectId: 'm-b', occludable: false },
      ] as AnnotationRecord[],
      hotspots: [
        { title: 'Nowhere', objectId: 'm-a', actions: turns(0, 1), shown: true },
        { title: 'Nowhere', objectId: 'm-a', actions: turns(1, 0), shown: false },
      ],
    },
    { id: 'second', translations: { de: 'Zwei' } },
  ],
});

describe('SerializeModuleService', () => {
  let store: Store;
  // Looks up `store` at each call, as `beforeEach` puts a new one there for every test.
  const select: Store['selectSnapshot'] = (selector) => store.selectSnapshot(selector);

  // One engine serves all the tests here, so what one leaves in it is there for the next until
  // `open` unloads the story.
  beforeAll(() => startEngine());
  beforeEach(async () => {
    TestBed.configureTestingModule({
      providers: [provideTestStore(viewerStates), provideHttpClient()],
    });
    store = TestBed.inject(Store);
    // These are set anew for each test because the shared setup restores all mocks after each.
    // They have to be in place before the story opens, which is why `open` comes last.
    vi.spyOn(Orvex.modules, 'load').mockImplementation((_id, _objects, _types, done) => done!());
    vi.spyOn(Orvex.particles, 'parse').mockImplementation((_systems, done) => done!());
    await open(createStory());
  });

  // Waits until the old story is unloaded before it builds the next, so that objects with the same
  // ids, such as `m-root`, do not meet in the engine.
  async function open(story: ModuleRecord): Promise<void> {
    await firstValueFrom(TestBed.inject(StoryService).unloadStory(null));
    store.dispatch(new BuildStoryInEngine('x/story', story, ExportType.Module));
  }

  // Passes an empty id map and no renamespacing, so object ids stay as they are; `hasNewIds`
  // concerns the ids of chapters alone. The base is the story in the store, as it was opened.
  function write(options = new StoryExportOptions(), hasNewIds = false): ModuleRecord {
    const chapters = select(getStoryChapters);
    const chapterIds = makeChapterIdMap(chapters, hasNewIds);
    const { story } = TestBed.inject(SerializeModuleService).serialize(
      {},
      options,
      false,
      select(getStory)!,
      chapters,
      chapterIds,
    );
    // Going through JSON leaves what a stored file would hold: members that are `undefined`
    // vanish, so the expectations do not meet keys without a value.
    return JSON.parse(JSON.stringify(story));
  }

  // Opens a clone, so nothing that happens to the opened story can reach the returned record,
  // which tests compare later.
  async function reopen(): Promise<ModuleRecord> {
    const written = write();
    await open(structuredClone(written));
    return written;
  }

  // Turns names such as `errand_1` into `errand`, in keys as well as in the actions that mention
  // them. Several such keys in one object fall together, and the last one parsed stands for them.
  const withoutNewIds = (story: ModuleRecord) =>
    JSON.parse(JSON.stringify(story).replaceAll(/errand_\w+/g, 'errand'));

  /** What the viewer knows of the story, without the ids that it gives anew. */
  function read() {
    // Lists the nodes chapter by chapter. Paint is compared in the form the engine takes, so two
    // recipes that come to the same there count as equal.
    const nodes = Object.entries(select(getAllNodeState)!).map(([id, states]) => [
      id,
      Object.values(states).map(({ objectId, shown, pickable, paint }) => [
        objectId,
        { shown, pickable, paint: PaintRecipe.toEngine(paint) },
      ]),
    ]);
    // Members set to 0 or cut down here are left out of the comparison. Custom data shrinks to its
    // particle systems because the errands kept beside them have names that change. The spreads
    // must follow `...chapter`, or the real values would win.
    const chapters = select(getStoryChapters).map((chapter) => ({
      ...chapter,
      customData: chapter.customData['particleSystems'] ?? [],
      ...{ labels: 0, quizQuestions: 0, readyState: 0, showObjects: 0, synchronization: 0 },
      ...{ effects: 0, pickThroughObjects: 0, thumbnails: 0 },
    }));
    // Counts the errands of each state instead of listing them: two states with one errand each
    // read as `[1, 1]`, whatever ids they were given.
    const labels = select(getLabels).map(({ title, chapterId, primitiveIndex, states }) => {
      return {
        title,
        chapterId,
        primitiveIndex,
        flights: states.map(({ errands }) => errands.length),
      };
    });
    return structuredClone({ chapters, labels, nodes, questions: select(getStoryQuestions) });
  }

  // Changes paint, visibility, picking, labels, camera, transitions, chapters and questions before
  // writing, so that each of them has to survive one round.
  it('writes a story that opens as it was left', async () => {
    // Puts both labels on the same triangle of the same object, each with two states that lead to
    // different kinds of targets. Only the title, which is also the id, tells them apart.
    const label = (title: string) =>
      Object.assign(TestBed.inject(LabelService).makeDefaultStudioLabel(new StoryLabel(title)), {
        id: title,
        chapterId: 'first',
        objectId: 'm-a',
        primitiveIndex: 3,
        barycentric: [1, 0, 0],
        states: [ErrandType.flyToChapter, ErrandType.flyToObject].map((type) => ({
          errands: [{ type, value: 'm-a' }],
        })),
      }) as StoryLabel;
    // The node states for `copy` are made here, and the chapter of that id follows after the loop.
    for (const action of [
      new EngineNodesActions.UpdateNodesPaint(RedTintRecipe, ['m-b']),
      new EngineNodesActions.UpdateNodesShown(false, ['m-c']),
      new EngineNodesActions.UpdateNodesPickable(false, ['m-b']),
      new LabelActions.AddLabel(label('left')),
      new LabelActions.AddLabel(label('right')),
      new ChapterActions.RecordCamera('first', view(7)),
      new ChapterActions.SetCameraAction('first', 'jumpTo'),
      new ChapterActions.SetTransition('second', { duration: 1, onNext: true }, 'post'),
      new EngineNodesActions.DuplicateNodeState('first', 'copy'),
      new LimitQuestions([]),
    ]) {
      store.dispatch(action);
    }
    // Reads the first chapter only now, so the copy takes along the camera and the camera action
    // recorded above.
    store.dispatch(new ChapterActions.DuplicateChapter(select(getStoryChapters)[0], 'copy'));
    const left = read();
    await open(write());
    expect(read()).toEqual(left);
  });

  // In the second chapter the record shows `m-b` alone. If `m-a` is shown there after opening,
  // that can only come from what was written.
  it('writes what people have shown again after the timeline has hidden it', async () => {
    store.dispatch([
      new ChapterActions.SelectChapterById('second'),
      new EngineNodesActions.SetActiveChapter('second'),
    ]);
    // Shows and then hides `m-a` the way the timeline does, which leaves it hidden. The step after
    // the loop is that of a person, and it has to win.
    for (const isShown of [true, false]) {
      store.dispatch(new EngineNodesActions.UpdateNodesShown(isShown, ['m-a'], null, false, true));
    }
    TestBed.inject(SceneSteps).show({ 'm-a': true });
    await open(write());
    expect(select(getAllNodeState)!['second']['m-a'].shown).toBe(true);
  });

  // One round could hide a slow drift, such as a value that grows or moves to another member each
  // time. Three rounds in a row, each written from what the last one opened, would show it.
  it('keeps a story the same, however often it is written and opened', async () => {
    await open(createVariedStory());
    const { hideTag, pinType } = { hideTag: true, pinType: PinType.Minus };
    const [label] = select(getLabels);
    // The arguments are evaluated before anything is dispatched, so `copy` is made from the second
    // chapter as it was opened, without the camera recorded after it.
    store.dispatch([
      new LabelActions.AddLabel(
        Object.assign(structuredClone(label), { id: '', hideTag, pinType }),
      ),
      new EngineNodesActions.DuplicateNodeState('second', 'copy'),
      new ChapterActions.DuplicateChapter(select(getStoryChapters)[1], 'copy'),
      new ChapterActions.RecordCamera('second', view(7)),
      new SynchronizeChapters(),
    ]);
    // Compares labels more fully than `read` does. Only the members blanked here may differ
    // between two openings.
    const readLabels = () =>
      select(getLabels).map((it) => ({ ...it, id: '', flyToTarget: null, renderableIndex: 0 }));
    const left = { ...read(), labels: readLabels() };
    // The story shows `m-root` and thereby what is in it, takes `m-c` out again and does not
    // mention `m-sky`. This leaves the group, `m-a` and `m-b`.
    const shown = Object.values(select(getAllNodeState)!['first']).filter((node) => node.shown);
    expect(shown.map(({ objectId }) => objectId)).toEqual(['m-root', 'm-a', 'm-b']);
    // The three annotations and two hotspots of the record make four labels, and the one added
    // above is the fifth.
    expect(left.labels).toHaveLength(5);

    // The elements are evaluated from left to right, each waiting for the one before, so `second`
    // is written from the story that `first` opened.
    const [first, second, third] = [await reopen(), await reopen(), await reopen()];
    expect({ ...read(), labels: readLabels() }).toMatchObject(left);
    expect(withoutNewIds(third)).toEqual(withoutNewIds(first));
    expect(withoutNewIds(second)).toEqual(withoutNewIds(first));
    // The recipe that the story listed under `colorRecipeObjects` comes back as `warm: true` in
    // the synchronization of `m-b`, beside the entry that `m-a` had from the start.
    expect(first.chapters).toMatchObject([
      {
        camera: { ignore: true, screenPan: { x: 0.2 } },
        synchronization: { 'm-a': { backfaces: true, opacity: 0.5 }, 'm-b': { warm: true } },
      },
      { flyTo: view(7), translations: { de: 'Zwei' } },
      { id: 'copy', translations: { de: 'Zwei' } },
    ]);
    expect(first.chapters![0]).not.toHaveProperty('labels');
  });

  // The index tells how many layers are put aside, counted from the first. A layer counts as long
  // as one of its objects is still aside, and opening the story then peels it whole, with the
  // layers before it.
  it('begins with the layers peeled off that the slider has put aside', async () => {
    const getLayersIndex = () => select(getStoryChapters)[0].visibilityLayers.current.index;
    const readPeeled = () =>
      Object.values(select(getAllNodeState)!['first']).flatMap((node) =>
        node.peeled ? node.objectId : [],
      );
    const all = ['m-a', 'm-b', 'm-sky'];
    store.dispatch(new EngineNodesActions.UpdateNodesShown(true, all));
    // First row: `m-b` is brought back but `m-a` is not, so Skin counts, the index is 1 and both
    // are peeled after opening. Second row: only `m-sky` stays aside, yet Sky is the second layer,
    // so the index is 2 and Skin goes with it.
    for (const [peeled, broughtBack, index] of [
      [['m-a', 'm-b'], ['m-b'], 1],
      [all, ['m-a', 'm-b'], 2],
      [[], [], 0],
    ] as const) {
      // The rows share one story, and each ends with layers peeled. Undoing that first keeps the
      // last row from leaking into this one.
      store.dispatch([
        new EngineNodesActions.PeelNodes(false, all),
        new EngineNodesActions.PeelNodes(true, [...peeled]),
        new EngineNodesActions.UpdateNodesShown(true, [...broughtBack]),
      ]);
      await reopen();
      expect([getLayersIndex(), readPeeled()]).toEqual([index, peeled]);
    }
  });

  it('loses nothing that the app has no use for', () => {
    // The slider has put the skin aside.
    store.dispatch(new EngineNodesActions.PeelNodes(true, ['m-a']));
    const { assetLibraries, chapters, sceneGraph } = write();
    expect(chapters).toMatchObject([
      {
        flyTo: { rotationCenter: [1, 2, 3] },
        showObjects: { 'm-root': true, 'm-sky': true },
        labelOccludingObjects: { 'm-a': true },
        opacityObjects: {},
        hotspots: [foreign],
        customData: { errand_1: view(5) },
      },
      { translations: { de: 'Zwei' } },
    ]);
    // What the slider has put aside is no choice of what the chapter shows, so `m-a` gets no entry
    // of its own beside that of its group.
    expect(chapters![0].showObjects).not.toHaveProperty('m-a');
    // No chapter asks for this library, but the list of the base is kept.
    expect(assetLibraries!.reflections).toEqual(['m/reflections']);
    // Defaults go and inherited values are spelled out: `m-b` and `m-c` get layer 20 from the
    // group, while `m-a` keeps its own 0. Of the scale only `x: -1` remains, and the shift of
    // 0.00001 is small enough to be dropped like the zero beside it.
    expect(sceneGraph).toEqual([
      {
        objectId: 'm-root',
        layer: 20,
        objects: [
          { objectId: 'm-a', displayName: 'Alpha', capColor: { r: 1, g: 0, b: 0 }, layer: 0 },
          { objectId: 'm-b', geometryId: 'm/b', materialId: 'm/b', layer: 20, scale: { x: -1 } },
          { objectId: 'm-c', layer: 20, translate: { y: 2 } },
        ],
      },
      { objectId: 'm-sky' },
    ]);
  });

  it('writes where objects rest, not where an animation has them just now', () => {
    const { scene, timeline } = Orvex;
    // Takes the two halves of the id `m-c` apart, as model and object.
    const control = new timeline.ObjectTransformControl('m', 'c', { translate: { y: 0 } });
    const moveTo = (y: number) => {
      control.attr = { translate: { y } };
      control.update();
    };
    const read = () => write().sceneGraph![0].objects![2].translate;
    moveTo(5);
    // The second move starts from an object that is already away from its place. If its place of
    // rest were taken anew at each move, 5 would be written here instead of 2.
    moveTo(6);
    expect(read()).toEqual({ y: 2 });
    // Moving the object itself, rather than through the control, gives it a new place of rest,
    // which the next move of the animation leaves alone.
    scene.objects['m-c'].setTransform({ translate: { x: 1, y: 3 } });
    expect(read()).toEqual({ x: 1, y: 3 });
    moveTo(7);
    expect(read()).toEqual({ x: 1, y: 3 });
  });

  it('leaves out what no chapter shows', () => {
    // Without a list of ids, this hides everything in the active chapter. The second chapter still
    // shows `m-b`, which is why that stays beside `m-a`, while `m-c` and `m-sky` go. The group
    // stays for the sake of its children.
    store.dispatch(new EngineNodesActions.UpdateNodesShown(false));
    store.dispatch(new EngineNodesActions.UpdateNodesShown(true, ['m-a']));
    // Replaces the whole `graph` member, so the other options are `undefined` here, which counts
    // as off.
    const options = Object.assign(new StoryExportOptions(), { graph: { hidden: true } });
    const { sceneGraph } = write(options);
    const [root, ...others] = sceneGraph!;
    expect(root.objects!.map(({ objectId }) => objectId)).toEqual(['m-a', 'm-b']);
    expect(others).toEqual([]);
  });

  // The lookup is stored under the old id `first`. Its key and the id of the written chapter both
  // come from the same map, so they must agree after the change.
  it('lets tweens find their particles in chapters with new ids', () => {
    store.dispatch(new ParticleActions.SetLookupForChapter('first', { blood: 'blood' }));
    const { chapters, tweenParticleLookup } = write(new StoryExportOptions(), true);
    expect(tweenParticleLookup).toEqual({ [chapters![0].id!]: { blood: 'blood' } });
  });
});
