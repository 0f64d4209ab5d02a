/*
 * Takes one sound story with its assets, puts a wrong value in place of one value at a time, and
 * runs the result through the engine from creating to destroying. Each damaged copy comes from
 * findPaths and damage, is answered by serve and goes through open, which returns the problems as
 * text. A step may fail, but it must not throw and must answer exactly once. Afterwards the
 * engine's registries must hold as many entries as before, since all stories run in the same
 * engine one after the other.
 */
import { Plexora_error } from '../../render/plexora';
import { files } from '../assets/test-files';
import { TEXTURE_FORMATS } from '../assets/texture-formats';
import { Orvex } from '../orvex';
import { startEngine } from '../start-for-tests';
import type { ModuleRecord } from './module-record';

const { assets, log, modules, particles, renderer, scene, timeline, utils } = Orvex;
const { server } = assets;

const ASSETS = ['tweens', 'reflections', 'lights', 'geometry', 'material', 'transform', 'morph'];
/**
 * A mix of kinds, so that most places get a wrong type as well as an empty, negative or huge
 * value.
 */
const WRONG = [null, 'wrong', -1, 1e10, true, [], {}, [null]];

const data = { timeline: 'm', start: 0, end: 2, fit: true };
const camera = { eye: { x: 0, y: 0, z: -9 }, look: { x: 0, y: 0, z: 0 }, up: { x: 0, y: 1, z: 0 } };
const shape = { type: 'Sphere', scale: [1, 1, 1], translate: [0, 0, 0] };

/** Something of everything that the engine reads. */
const record = {
  stateId: 'm',
  properties: { 'camera.fov': 50 },
  showObjects: { 'm-body_ID': true },
  opacityObjects: { 'm-heart_ID': 0.5 },
  colorRecipes: { warm: { channels: 24, mods: [1, 0, 0, 0.5] } },
  lights: { lamp: { lightId: 'lamp', enabled: true, params: { mode: 'dir', dir: { x: 1 } } } },
  assetLibraries: { tweens: ['m/film'], lights: ['m/studio'], reflections: ['m/reflections'] },
  sceneGraph: [
    {
      objectId: 'm-body_ID',
      tags: ['all'],
      objects: [
        { objectId: 'm-heart_ID', geometryId: 'm/heart', materialId: 'm/flesh', morphId: 'm/beat' },
        { objectId: 'm-bone_ID', translate: { x: 1 }, capColor: { r: 1, g: 0, b: 0 } },
      ],
    },
  ],
  customData: {
    tweenId: 'm/own',
    tweens: {
      tweens: {
        fade: {
          type: 'lerp:objectAttr',
          objectId: 'heart_ID',
          keys: [0, 2],
          targets: [{ o: { val: 1 } }, { o: { val: 0 } }],
        },
      },
    },
    particleSystems: [
      {
        id: 'dust',
        numParticles: 9,
        emissionAverage: 500,
        pointSize: 3,
        properties: { layer: 1 },
        material: { baseColor: { r: 1, g: 0, b: 0 } },
        textures: [{ src: 'm/dust.png', applyTo: 'color', blendMode: 'multiply' }],
        creators: [
          { type: 'PointPosition', position: [0, 0, 0] },
          { type: 'DirectionalVelocity', directionAverage: [0, 1, 0], forceAverage: 1 },
        ],
        updaters: [
          { type: 'Path', nodes: [{ position: [0, 0, 0], radius: 1, forceAverage: 1 }] },
          { type: 'AgeColorBlend', colors: [[0, 0, 0, 0]] },
          { type: 'RadialForce', position: [0, 0, 0], forceAverage: 1, shape },
        ],
        constraints: [{ type: 'PathKill' }, { type: 'ShapeKill', trap: true, shape }],
      },
    ],
  },
  chapters: [
    {
      displayName: 'One',
      timelineMap: [{ start: 0, end: 2, data }],
      media: { voice: { streamType: 'audio', clipId: 'voice', time1: 0, time2: 1 } },
      flyTo: camera,
      lights: { libraries: ['m/studio'], lights: ['lamp'] },
      environment: { reflectionMap: ['m/reflections.day'], lightMap: [] },
      clippingPlanes: {
        clips: { front: { clipId: 'front', enabled: true, progress: 0.4 } },
        boundary: { xmin: 0, ymin: 0, zmin: 0, xmax: 1, ymax: 1, zmax: 1 },
      },
      customData: { particleSystems: ['dust'], postprocess: [{ effect: 'fxaa' }] },
      colorRecipeObjects: { warm: { 'm-heart_ID': true } },
    },
    { jumpTo: camera, transparencyMode: 'alpha', properties: { 'camera.fov': 40 } },
  ],
};

const change = { edge: 0.5, center: 1, biasEdge: 0, biasCenter: 1, power: 2, blendMode: 'add' };
const colorChange = { edge: { r: 1, g: 0, b: 0 }, center: { r: 0, g: 0, b: 1 } };

/** What the server sends for it, but for meshes. */
const assetFiles = {
  'm/film': record.customData.tweens,
  'm/studio': { lights: [{ lightId: 'lamp', params: { mode: 'ambient', color: { r: 1 } } }] },
  'm/reflections': {
    day: { id: 'map', src: ['sky.png'], intensity: 1, space: 'view', blendMode: 'multiply' },
    glow: { id: 'map', src: ['sky.png'], applyTo: 'light', space: 'view' },
  },
  transform: { translate: { x: 1 }, rotate: { y: 1, angle: 5 }, scale: { x: 2 } },
  material: {
    type: 'texture',
    layers: [{ uri: 'skin.png', applyTo: 'color', blendMode: 'multiply', blendFactor: 0.5 }],
    nodes: [
      {
        type: 'material',
        workflow: 'metallic',
        baseColor: { r: 1, g: 0, b: 0 },
        ...{ shine: 9, alpha: 0.5, emit: 0.1, metallic: 1, roughness: 0.5, specularf0: 0.1 },
        ...{ glassFactor: 0.5, murkiness: 0.5, reflectionId: 'day', lightmapId: 'glow' },
        alphaFresnel: change,
        specularFresnel: colorChange,
        nodes: [{ type: 'flags', flags: { backfaces: true, frontface: 'cw', addBlend: false } }],
      },
    ],
  },
};

/**
 * Held together so that the same walk damages the record and the asset files. Paths begin with
 * 'record' or 'assetFiles'.
 */
const content = { record, assetFiles };

type Path = (string | number)[];

/**
 * Lists the way to each value below the top, containers as well as what they hold, so whole
 * branches get replaced too. For { a: [5] } it gives ['a'] and ['a', '0'].
 */
function findPaths(value: unknown, path: Path = []): Path[] {
  if (typeof value !== 'object' || !value) return [path];
  const below = Object.entries(value).flatMap(([key, it]) => findPaths(it, [...path, key]));
  return path.length ? [path, ...below] : below;
}

/**
 * Never reset, so names aren't used twice in a run.
 */
let count = 0;

/** Names its assets anew: the engine doesn't ask again for what was missing. */
function renew(story: typeof content): typeof content {
  // The number is taken once per call, so a story's references and the keys of its asset files
  // still match: 'm/film' may become 'm7/film' in both. Ids such as 'm-heart_ID' have no slash
  // after the m and stay.
  return JSON.parse(JSON.stringify(story).replaceAll('"m/', `"m${count++}/`));
}

function damage(path: Path, value: unknown): typeof content {
  // The original must stay whole for the next value. Objects used in two places, such as camera
  // and shape, are still shared in the clone, so a wrong value inside them shows up in both.
  const copy = structuredClone(content) as any;
  // Walks to the container of the last key, so the path must not be empty.
  const parent = path.slice(0, -1).reduce((it, key) => it[key], copy);
  parent[path.at(-1)!] = value;
  return renew(copy);
}

function serve({ assetFiles }: typeof content): void {
  // Meshes and morphs come from the test files and are never damaged. The id is ignored, so an
  // object whose asset name was damaged still gets an answer; only libraries are looked up by id,
  // with null for unknown ones.
  const answers: Record<string, () => unknown> = {
    geometry: files.plainGeometry,
    morph: files.plainMorph,
    transform: () => assetFiles.transform,
    material: () => assetFiles.material,
  };
  vi.mocked(server.getAsset).mockImplementation((type, _id, answer) => answer(answers[type]()));
  vi.mocked(server.getAssetLibrary).mockImplementation((_folder, id, _file, answer) =>
    answer((assetFiles as any)[id] ?? null),
  );
}

/**
 * Compares numbers, not names, because the assets are named differently in each story. Returned as
 * text, so that a difference can be read in the report.
 */
function countEntries(): string {
  const { leafTimelines, branchTimelines, rootTimelines, animations } = timeline;
  const { libUseCounts, assetUseCounts } = assets;
  const registries = {
    ...{ objects: scene.objects, modules: modules.modules, creations: modules.creations },
    ...{ leafTimelines, branchTimelines, rootTimelines, animations },
    ...{ libUseCounts, assetUseCounts, systems: particles.systems },
    nodes: (renderer.getScene() as any).nodes,
  };
  return Object.entries(registries)
    .map(([name, it]) => `${name} ${Object.keys(it).length}`)
    .join(', ');
}

/** Opens the story, goes through it and closes it. Returns what went wrong. */
function open(story: typeof content): string[] {
  serve(story);
  const problems: string[] = [];
  // Counts the answers that arrive before act returns. None or two are both a problem, while a
  // single 'failed' isn't one in itself. A step that throws before answering is reported twice:
  // for the error and for the missing answer.
  const step = (name: string, act: (done: () => void, fail: () => void) => void) => {
    const ends: string[] = [];
    try {
      act(
        () => ends.push('done'),
        () => ends.push('failed'),
      );
    } catch (error) {
      problems.push(`${name} threw ${(error as Error).stack?.split('\n').slice(0, 3).join(' ')}`);
    }
    if (ends.length !== 1) problems.push(`${name} answered ${ends.length} times`);
    return ends[0] === 'done';
  };
  renderer.enableRender();
  const isCreated = step('create', (done, fail) =>
    modules.create('story', story.record as ModuleRecord, done, fail),
  );
  // Unlike the later steps, creating must succeed: a wrong value may cost its own part, but not
  // the story.
  if (!isCreated) problems.push('it stays closed');
  if (isCreated) {
    const { rootObjects } = modules.modules['story'];
    const isActive = step('activate', (done, fail) => modules.activate('story', 0, {}, done, fail));
    step('load', (done, fail) => modules.load('story', rootObjects, ASSETS, done, fail));
    step('play', (done) => {
      // There is nothing to scrub when activating failed, but the step must still answer once.
      if (!isActive) return done();
      // In the sound story, 1 lies within the first chapter, which ends at 2, and 3 lies beyond
      // it.
      for (const time of [1, 3]) {
        timeline.scrub({ time });
        timeline.activeRoot!.updateFreeAnimations(time);
        renderer.prepareFrame();
      }
      done();
    });
    // Runs even when activating failed, so that whatever was set up until then is taken down
    // before the entries are counted.
    step('deactivate', (done) => modules.deactivate('story', {}, done));
    step('destroy', (done) => modules.destroy('story', done));
  }
  return problems;
}

describe('a story with one wrong value', () => {
  beforeAll(startEngine);
  beforeEach(() => {
    // Complaints about wrong values are expected here and would flood the output.
    for (const level of ['info', 'warn', 'error'] as const) {
      vi.spyOn(log, level).mockReturnValue();
      vi.spyOn(console, level).mockReturnValue();
    }
    vi.spyOn(console, 'log').mockReturnValue();
    // Left without an answer for now: serve gives these spies new ones for each story.
    vi.spyOn(server, 'getAsset');
    vi.spyOn(server, 'getAssetLibrary');
    vi.spyOn(utils, 'getBinary').mockImplementation((_url, done) => done(files.dds()));
  });
  afterEach(() => vi.restoreAllMocks());

  it('costs the story that value at most', () => {
    // Replaced so that the run goes on, and its calls are reported with the value that caused
    // them.
    const fatal = vi.spyOn(Plexora_error, 'fatalError').mockReturnValue();
    // Assigns the first of the formats.
    [assets.textures.format] = TEXTURE_FORMATS;
    // The unharmed story must pass first, or later findings would say nothing about the wrong
    // values. Counting after it also leaves out what the engine keeps from a first run.
    expect(open(renew(content))).toEqual([]);
    let before = countEntries();
    const problems: string[] = [];
    // Leaves out the paths 'record' and 'assetFiles' themselves, which would replace everything at
    // once.
    for (const path of findPaths(content).filter(({ length }) => length > 1)) {
      for (const value of WRONG) {
        const found = open(damage(path, value));
        const reports = fatal.mock.calls.map((call) => `fatal: ${call.join(' ')}`);
        fatal.mockClear();
        const after = countEntries();
        if (after !== before) found.push(`left ${after}`);
        // Entries left behind are reported only for the value that left them, not for all that
        // follow.
        before = after;
        const place = `${path.join('.')} = ${JSON.stringify(value)}`;
        if (found.length || reports.length) problems.push(`${place}: ${[...found, ...reports]}`);
      }
    }
    // Compared at the very end, so that one run lists every value that caused trouble.
    expect(problems).toEqual([]);
  }, 400_000);
});
