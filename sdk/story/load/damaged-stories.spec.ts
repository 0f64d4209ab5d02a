/*
 * Breaks a sample story in one place at a time and checks that it still opens. `findPaths` lists
 * the places, and `damage` makes a copy with a wrong value in one of them. The copy is read by
 * `readModuleRecord`, built by `BuildStoryInEngine`, and then asked for its chapter and for what
 * pages read. All rounds share one store and engine, so each begins by unloading the story before.
 * Problems are gathered as text, so one run names them all.
 */
import { provideHttpClient } from '@angular/common/http';
import { ErrorHandler } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { firstValueFrom } from 'rxjs';
import { createStoryDescriber } from '../../api/procedures/story-describer';
import { getApiQuizState } from '../../api/records/quiz-records';
import { viewerStates } from '../../app/root/viewer-states';
import { ExportType } from '../../shell/environment/enums';
import { startEngine } from '../../shell/testing/start-engine';
import { provideTestStore } from '../../shell/testing/test-store';
import { getSelectedChapter } from '../chapters/story-chapters.selectors';
import { readModuleRecord } from './module-record';
import { BuildStoryInEngine } from './story.actions';
import { StoryService } from './story.service';

/**
 * One value of each kind that JSON has. Some happen to fit, such as `true` for `enabled`, and the
 * story has to open then too.
 */
const WRONG = [null, {}, 5, true, 'wrong', [null]];
const view = { eye: { x: 0, y: 0, z: 9 }, look: { x: 0, y: 0, z: 0 }, up: { x: 0, y: 1, z: 0 } };

/** Something of everything that the app reads. */
const story = {
  displayName: 'Story',
  sceneGraph: [{ objectId: 'm-root', objects: [{ objectId: 'm-a' }, { objectId: 'm-b' }] }],
  assetLibraries: { lights: ['m/studio'] },
  customData: { particleSystems: [{ id: 'blood', numParticles: 1 }] },
  tweenParticleLookup: { first: { blood: 'blood' } },
  quizSettings: { enabled: true },
  chapters: [
    { id: 'second' },
    {
      id: 'first',
      displayName: 'One',
      showObjects: { 'm-root': true },
      pickThroughObjects: { 'm-b': true },
      synchronization: { 'm-a': { opacity: 0.5, tintColor: [1, 0, 0] } },
      colorRecipeObjects: { warm: { 'm-a': true } },
      flyTo: { ...view, rotationCenter: [1, 2, 3] },
      cameraRotationCenter: [1, 2, 3],
      background: { colors: [1, 1, 1, 1, 0, 0, 0, 1], gradientType: 'radial', colorStops: [0, 9] },
      annotations: [{ title: 'Pin', objectId: 'm-a', pos: [0, 0, 0], dir: { x: 0, y: 1, z: 0 } }],
      hotspots: [
        {
          ...{ title: 'Label', objectId: 'm-a', pos: [0, 0, 0], labelOffset: [9, 9] },
          ...{ className: 'circle plus', actions: ['flyToAsync:chapters[0].flyTo'] },
          contentBlocks: [{ type: 'markdown', markdown: 'Text' }],
        },
      ],
      timelineMap: [{ start: 0, end: 2, data: { timeline: 'm', start: 0, end: 2, fit: true } }],
      media: { voice: { streamType: 'audio', clipId: 'voice', time1: 0, time2: 1, fullUrl: 'a' } },
      clippingPlanes: { clips: { front: { clipId: 4, enabled: true, progress: 0.4 } } },
      ui: { play: { count: 1 }, config: { info: true } },
      lights: { libraries: ['m/studio'], lights: [] },
      environment: { reflectionMap: ['m/sky.day'], lightMap: [] },
      transitions: { post: { duration: 1, onNext: true } },
      legend: [{ label: 'Red', colors: [1, 0, 0] }],
      visibilityLayers: { layers: [{ name: 'Skin', objectIds: ['m-a'] }], initIndex: 0 },
      contentBlocks: [{ type: 'images', images: [{ urls: { default: '/a.jpg' } }] }],
      quizQuestions: [
        {
          ...{ id: 'q', type: 'multiple-choice' },
          questionPrompt: [{ type: 'images', images: [{ urls: { default: '/b.jpg' } }] }],
          data: { options: [{ value: '2', label: 'Two' }], correctAnswer: '2' },
        },
      ],
      thumbnails: { small: '/s.jpg', large: '/l.jpg' },
      customData: { particleSystems: ['blood'], postprocess: [{ effect: 'fxaa' }] },
    },
  ],
};

type Path = (string | number)[];

/**
 * Lists groups as well as single values, since a whole object can be wrong too: `{ a: { b: 1 } }`
 * gives `a` and `a.b`. The root is left out, as `damage` needs a parent to assign to.
 */
function findPaths(value: unknown, path: Path = []): Path[] {
  if (typeof value !== 'object' || !value) return [path];
  const below = Object.entries(value).flatMap(([key, it]) => findPaths(it, [...path, key]));
  return path.length ? [path, ...below] : below;
}

function damage(path: Path, value: unknown): typeof story {
  const copy = structuredClone(story) as any;
  const parent = path.slice(0, -1).reduce((it, key) => it[key], copy);
  // Copied as well: `{}` and `[null]` serve many rounds, and a change made to them in one would
  // carry over.
  parent[path.at(-1)!] = structuredClone(value);
  return copy;
}

it('gives each chapter a name of its own', () => {
  // First come, first served. The second `a` becomes `x_1`, and 7 turns into text. The chapter
  // without an id gets `x_3`, so the last one, which brings that id itself, has to move on to
  // `x_4`.
  const record = { chapters: [{ id: 'a' }, { id: 'a' }, { id: 7 }, {}, { id: 'x_3' }] };
  const { chapters } = readModuleRecord('x', record);
  expect(chapters!.map(({ id }) => id)).toEqual(['a', 'x_1', '7', 'x_3', 'x_4']);
});

it('opens stories with one wrong value without it', async () => {
  startEngine();
  const handleError = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      provideTestStore(viewerStates),
      provideHttpClient(),
      { provide: ErrorHandler, useValue: { handleError } },
    ],
  });
  const store = TestBed.inject(Store);
  const service = TestBed.inject(StoryService);
  const describeStory = TestBed.runInInjectionContext(createStoryDescriber);
  // Calls back at once and loads nothing, so what waits for it has run before the chapter is read
  // below.
  vi.spyOn(Orvex.modules, 'load').mockImplementation((_id, _objects, _types, done) => done!());
  for (const level of ['info', 'warn', 'error'] as const) {
    vi.spyOn(Orvex.log, level).mockReturnValue();
  }
  const problems: string[] = [];
  // Leaves out the two lists themselves, but not what is in them, such as `chapters.0`.
  const isStory = ([member, ...rest]: Path) =>
    rest.length > 0 || !['chapters', 'sceneGraph'].includes(member as string);
  for (const path of findPaths(story).filter(isStory)) {
    for (const value of WRONG) {
      // Each round uses the same id, so a story left from the round before could pass for this
      // one.
      await firstValueFrom(service.unloadStory(null));
      handleError.mockClear();
      let problem = '';
      try {
        const record = readModuleRecord('x/story', damage(path, value));
        store.dispatch(new BuildStoryInEngine('x/story', record, ExportType.Module));
        const chapter = store.selectSnapshot(getSelectedChapter);
        // Catches the silent failure, where nothing is thrown but no module or chapter is there.
        if (!Orvex.modules.modules['x/story'] || !chapter) problem = 'closed';
        // Pages ask for these.
        describeStory();
        store.selectSnapshot(getApiQuizState);
      } catch (error) {
        problem = `${error}`;
      }
      // Adds errors that went to the ErrorHandler and never reached the `catch`. Without calls
      // this adds an empty text.
      problem += handleError.mock.calls.join();
      if (problem) problems.push(`${path.join('.')} = ${JSON.stringify(value)}: ${problem}`);
    }
  }
  expect(problems).toEqual([]);
  const line = "Left out x/story.chapters[1].media.voice, which can't be 5";
  // The spy keeps the calls of all rounds. This one is from the round that put 5 in place of
  // `voice` in chapter `first`, at index 1.
  expect(Orvex.log.error).toHaveBeenCalledWith('Orvex.utils.shapes', line);
});
