import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { firstValueFrom } from 'rxjs';
import * as EngineNodesActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { getAllNodeState } from '../../engine-bridge/nodes/engine-nodes.selectors';
import { RedTintRecipe } from '../../engine-bridge/paint/paint-presets';
import { PaintRecipe } from '../../engine-bridge/paint/paint-recipe';
import * as ParticleActions from '../../engine-bridge/particles/engine-particles.actions';
import { ExportType } from '../../shell/environment/enums';
import { viewerStates } from '../../shell/root/viewer-states';
import { startEngine } from '../../shell/testing/start-engine';
import { provideTestStore } from '../../shell/testing/test-store';
import { makeChapterIdMap } from '../chapters/chapter-id-map';
import * as ChapterActions from '../chapters/story-chapters.actions';
import { getStoryChapters } from '../chapters/story-chapters.selectors';
import { LabelService } from '../labels/label.service';
import * as LabelActions from '../labels/labels.actions';
import { getLabels } from '../labels/labels.selectors';
import { ErrandType, StoryLabel } from '../labels/story-label';
import { ModuleRecord } from '../load/module-record';
import { BuildStoryInEngine } from '../load/story.actions';
import { getStory } from '../load/story.selectors';
import { StoryService } from '../load/story.service';
import { LimitQuestions } from '../quiz/quiz.actions';
import { getStoryQuestions } from '../quiz/quiz.selectors';
import { SerializeModuleService } from './serialize-module.service';
import { StoryExportOptions } from './story-export-options';

const view = (x: number) => ({
  eye: { x, y: 0, z: 9 },
  look: { x: 0, y: 0, z: 0 },
  up: { x: 0, y: 1, z: 0 },
});
const foreign = {
  title: 'Web',
  actions: ['open:web', 'flyToAsync:currentChapter.customData.errand_1'],
};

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
          { name: 'Skin', objectIds: ['m-a'] },
          { name: 'Bones', objectIds: ['m-b'] },
        ],
      },
      quizQuestions: [{ id: 'q', type: 'text-only', questionPrompt: [] }],
    },
    { id: 'second', showObjects: { 'm-b': true }, translations: { de: 'Zwei' }, background: {} },
  ],
});

describe('SerializeModuleService', () => {
  let store: Store;
  const select: Store['selectSnapshot'] = (selector) => store.selectSnapshot(selector);

  beforeAll(() => startEngine());
  beforeEach(async () => {
    TestBed.configureTestingModule({
      providers: [provideTestStore(viewerStates), provideHttpClient()],
    });
    store = TestBed.inject(Store);
    vi.spyOn(Orvex.modules, 'load').mockImplementation((_id, _objects, _types, done) => done!());
    vi.spyOn(Orvex.particles, 'parse').mockImplementation((_systems, done) => done!());
    await open(createStory());
  });

  async function open(story: ModuleRecord): Promise<void> {
    await firstValueFrom(TestBed.inject(StoryService).unloadStory(null));
    store.dispatch(new BuildStoryInEngine('x/story', story, ExportType.Module));
  }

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
    return JSON.parse(JSON.stringify(story));
  }

  /** What the viewer knows of the story, without the ids that it gives anew. */
  function read() {
    const nodes = Object.entries(select(getAllNodeState)!).map(([id, states]) => [
      id,
      Object.values(states).map(({ objectId, shown, pickable, paint }) => [
        objectId,
        { shown, pickable, paint: PaintRecipe.toEngine(paint) },
      ]),
    ]);
    const chapters = select(getStoryChapters).map((chapter) => ({
      ...chapter,
      customData: chapter.customData['particleSystems'] ?? [],
      ...{ labels: 0, quizQuestions: 0, readyState: 0, showObjects: 0, synchronization: 0 },
      ...{ effects: 0, pickThroughObjects: 0, thumbnails: 0 },
    }));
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

  it('writes a story that opens as it was left', async () => {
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
    store.dispatch(new ChapterActions.DuplicateChapter(select(getStoryChapters)[0], 'copy'));
    const left = read();
    await open(write());
    expect(read()).toEqual(left);
  });

  it('loses nothing that the app has no use for', () => {
    // The slider has put the skin aside.
    store.dispatch(new ChapterActions.SetVisibilityLayersPosition('first', 1, 0, true));
    store.dispatch(new EngineNodesActions.UpdateNodesShown(false, ['m-a'], null, false));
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
    expect(chapters![0].showObjects).not.toHaveProperty('m-a');
    expect(assetLibraries!.reflections).toEqual(['m/reflections']);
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
    const control = new timeline.ObjectTransformControl('m', 'c', { translate: { y: 0 } });
    const moveTo = (y: number) => {
      control.attr = { translate: { y } };
      control.update();
    };
    const read = () => write().sceneGraph![0].objects![2].translate;
    moveTo(5);
    moveTo(6);
    expect(read()).toEqual({ y: 2 });
    scene.objects['m-c'].setTransform({ translate: { x: 1, y: 3 } });
    expect(read()).toEqual({ x: 1, y: 3 });
    moveTo(7);
    expect(read()).toEqual({ x: 1, y: 3 });
  });

  it('leaves out what no chapter shows', () => {
    store.dispatch(new EngineNodesActions.UpdateNodesShown(false));
    store.dispatch(new EngineNodesActions.UpdateNodesShown(true, ['m-a']));
    const options = Object.assign(new StoryExportOptions(), { graph: { hidden: true } });
    const { sceneGraph } = write(options);
    const [root, ...others] = sceneGraph!;
    expect(root.objects!.map(({ objectId }) => objectId)).toEqual(['m-a', 'm-b']);
    expect(others).toEqual([]);
  });

  it('lets tweens find their particles in chapters with new ids', () => {
    store.dispatch(new ParticleActions.SetLookupForChapter('first', { blood: 'blood' }));
    const { chapters, tweenParticleLookup } = write(new StoryExportOptions(), true);
    expect(tweenParticleLookup).toEqual({ [chapters![0].id!]: { blood: 'blood' } });
  });
});
