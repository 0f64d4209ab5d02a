/*
 * Runs the scene graph against a started engine whose asset server is replaced by a queue.
 * Requests wait in `open` until a test calls `answer`, so a test can look at the state between
 * request and arrival, or destroy objects in that gap. Records go in through `graph.buildGraph`,
 * assets through the attach and unload calls, and the results are read from `scene.objects`, the
 * library tables and the use counts. The tests share one scene and one set of libraries, so the
 * clean-up after each has to empty them.
 */
import { Orvex } from '../orvex';
import { files } from '../assets/test-files';
import { startEngine } from '../start-for-tests';
import type { NodeRecord } from './node-record';
import type { SceneObject } from './scene-object';

const { assets, events, log, renderer, scene } = Orvex;
const { graph } = scene;

/**
 * Keyed by the type that the server is asked for. The entries are functions, so a file is made
 * only when its request is answered.
 */
const FILES: Record<string, () => unknown> = {
  geometry: files.plainGeometry,
  morph: files.plainMorph,
  material: () => ({ type: 'material', glassFactor: 0.5 }),
  transform: () => ({ translate: { x: 5 } }),
};
/**
 * `transforms` is no kind that `unloadSubtree` detaches. It is dropped there, and transforms stay
 * on.
 */
const ALL_KINDS = ['geometries', 'materials', 'morphs', 'transforms'];

/** What the server was asked for, and hasn't answered yet. */
const open: { id: string; answer: () => void }[] = [];
const getOpenIds = () => open.map(({ id }) => id);
/**
 * `splice(0)` empties the queue before the first answer runs. Requests caused by an answer
 * therefore wait for the next call, which lets a test step from stage to stage.
 */
const answer = () => open.splice(0).forEach((request) => request.answer());

const leaf = (objectId: string) => scene.objects[objectId] as SceneObject;
const hasAssets = () =>
  [assets.geometries.geometries, assets.materials.materials, assets.morphs.morphs].some(
    (library) => Object.keys(library).length,
  );
/**
 * Counts what hangs below the root of the render scene, at any depth, without the root itself.
 */
const countNodes = () => {
  let count = 0;
  const visit = ({ nodes }: { nodes: any[] }) => nodes.forEach((node) => (count++, visit(node)));
  visit(renderer.getScene());
  return count;
};

/**
 * Uses when all is attached: 'h/a' three times (beating, parts, twin), 'h/b' once, 'h/red' four
 * times and 'h/beat' once. The twin stands outside 'heart-all', so it can hold its assets while
 * the rest is unloaded.
 */
const createHeart = (): NodeRecord[] => [
  {
    objectId: 'heart-all',
    transformId: 'heart/place',
    objects: [
      { objectId: 'heart-beating', geometryId: 'h/a', materialId: 'h/red', morphId: 'h/beat' },
      {
        objectId: 'heart-parts',
        objects: [
          { geometryId: 'h/a', materialId: 'h/red' },
          { geometryId: 'h/b', materialId: 'h/red' },
        ],
      },
    ],
  },
  { objectId: 'heart-twin', geometryId: 'h/a', materialId: 'h/red' },
];

beforeAll(startEngine);
beforeEach(() => {
  vi.spyOn(log, 'error').mockReturnValue();
  // Nothing is answered by itself. Ids that end with 'missing' get null, as for an asset that the
  // server doesn't have.
  vi.spyOn(assets.server, 'getAsset').mockImplementation((type, id, done) => {
    const isMissing = id.endsWith('missing');
    open.push({ id, answer: () => done(isMissing ? null : FILES[type]()) });
  });
});
afterEach(() => {
  // Answered before the objects go, since an open request would keep the batch in graph.ts from
  // ending, and the next test would then hear no start event.
  answer();
  graph.destroySubtree(scene.rootObjects);
  vi.restoreAllMocks();
});

describe('building', () => {
  // `meshes` lists the geometries of each expected leaf, in order. In the last case 'm-x0' is the
  // name that the first part would get, but the second part has it already, so the first becomes
  // 'm-x0_'.
  it.each<{ name: string; objects: NodeRecord[]; meshes: Record<string, string[]> }>([
    {
      name: 'makes nameless parts the meshes of their object',
      objects: [
        { geometryId: 'a' },
        { objects: [{ geometryId: 'b', objects: null }] },
        { geometryId: 'c' },
      ],
      meshes: { 'm-x': ['a', 'b', 'c'] },
    },
    {
      name: 'keeps parts apart beside one that has a name',
      objects: [{ objectId: 'm-y', geometryId: 'a' }, { geometryId: 'b' }],
      meshes: { 'm-y': ['a'], 'm-x0': ['b'] },
    },
    {
      name: 'keeps parts apart when one has a place of its own',
      objects: [{ geometryId: 'a' }, { geometryId: 'b', scale: { x: 2 } }],
      meshes: { 'm-x0': ['a'], 'm-x1': ['b'] },
    },
    {
      name: 'gives a nameless part no name that another has',
      objects: [{ geometryId: 'a' }, { objectId: 'm-x0', geometryId: 'b' }],
      meshes: { 'm-x0_': ['a'], 'm-x0': ['b'] },
    },
  ])('$name', ({ objects, meshes }) => {
    // Layer 3 is given at the top only, so finding it on the meshes shows that it was handed down.
    graph.buildGraph([{ objectId: 'm-x', layer: 3, objects }]);
    const found = scene.getLeaves().map((id) => {
      const { modelId, renderables } = leaf(id);
      expect(modelId).toBe('m');
      expect(renderables.every(({ layer }) => layer === 3)).toBe(true);
      return [id, renderables.map(({ geometryId }) => geometryId)];
    });
    expect(Object.fromEntries(found)).toEqual(meshes);
  });

  it('tells which mesh a nameless part has become', () => {
    const parts = [{ objects: [{ geometryId: 'a' }] }, { geometryId: 'b' }];
    graph.buildGraph([{ objectId: 'm-x', objects: parts }]);
    // The values are places in `renderables`. The names begin at 1 because the first nameless
    // record is the wrapper around 'a', which has no mesh of its own.
    expect(leaf('m-x').anonymousIdToRenderableIndex).toEqual({ 'm-x1': 0, 'm-x2': 1 });
  });

  it('hands down the colour of cuts, and builds nothing below an id in use', () => {
    const red = { r: 1, g: 0, b: 0 };
    const child = { objectId: 'm-child', geometryId: 'a' };
    graph.buildGraph([{ objectId: 'm-x', capColor: red, objects: [child] }]);
    // 'm-x' exists by now, so 'm-late' must not appear. The second record has neither a name nor a
    // parent to take one from, and must add nothing either.
    graph.buildGraph([{ objectId: 'm-x', objects: [{ objectId: 'm-late' }] }, { geometryId: 'a' }]);
    expect(leaf('m-child').propertiesNode!.getSolidColor()).toEqual(red);
    expect(Object.keys(scene.objects)).toEqual(['m-x', 'm-child']);
  });
});

describe('assets', () => {
  it('come stage by stage, with one start and one finish for all who wait at the same time', () => {
    const heard: unknown[] = [];
    const hear = (name: string) => (payload: unknown) => heard.push([name, payload]);
    const start = hear('start');
    const finish = hear('finish');
    events.on('graph.assetAttach.start', start);
    events.on('graph.assetAttach.finish', finish);
    const stages: unknown[] = [];
    graph.buildGraph(createHeart());
    graph.attachAssetSetsToSubtree(leaf('heart-beating'), (...args) => stages.push(args));
    graph.attachAssetsToObject(leaf('heart-twin'), ['geometry']);
    // The twin wants 'h/a' too, but joins the request that is open, so the server sees the id
    // once. 'heart/place' belongs to the parent, which is reached by going up from the leaf.
    expect(getOpenIds()).toEqual(['h/a', 'h/red', 'heart/place']);
    answer();
    expect(getOpenIds()).toEqual(['h/beat']);
    answer();
    expect(stages).toEqual([
      [{ geometry: true, material: true, transform: true }, 0, false],
      [{ morph: true }, 1, true],
    ]);
    // The finish of the first stage fires before the morph is requested, so the morph opens a
    // second batch with a start of its own.
    expect(heard.map(([name]: any) => name).join()).toBe('start,finish,start,finish');
    events.off('graph.assetAttach.start', start);
    events.off('graph.assetAttach.finish', finish);
  });

  it('that are missing hold nothing up', () => {
    const progress: any[] = [];
    const hear = (payload: any) => progress.push([payload.assetId, payload.nullAsset]);
    events.on('graph.assetAttach.progress', hear);
    const onFinish = vi.fn();
    events.once('graph.assetAttach.finish', onFinish);
    const done = vi.fn();
    graph.buildGraph([{ objectId: 'm-x', geometryId: 'h/a', materialId: 'h/missing' }]);
    // The callback stands in the place of `types`, so all types are asked for.
    graph.attachAssetsToObject(leaf('m-x'), done);
    answer();
    events.off('graph.assetAttach.progress', hear);
    expect(progress).toEqual([
      ['h/a', false],
      ['h/missing', true],
    ]);
    // A type whose only asset is missing still has its list in the summary, an empty one.
    expect(onFinish).toHaveBeenCalledExactlyOnceWith({ geometry: ['h/a'], material: [] });
    expect(done).toHaveBeenCalledOnce();
    expect(leaf('m-x').isRenderable()).toBe(false);
  });

  it('can be taken off and put on ten times', () => {
    graph.buildGraph(createHeart());
    const twin = leaf('heart-twin');
    const others = scene.objects['heart-all'];
    const attach = (object: typeof others) => {
      graph.attachAssetSetsToSubtree(object);
      while (open.length) answer();
      renderer.prepareFrame();
      renderer.compile();
    };
    // The twin keeps one use of 'h/a' and 'h/red' through all rounds, so unloading the others must
    // not take these two from the libraries.
    attach(twin);
    let nodeCount = 0;
    for (let round = 0; round < 10; round++) {
      attach(others);
      // Set in the first round only. Later rounds compare with it, so a node left behind by an
      // unload would show.
      nodeCount ||= countNodes();
      expect(countNodes()).toBe(nodeCount);
      expect(others.isRenderable() && others.isPinnable()).toBe(true);
      expect(assets.assetUseCounts).toEqual({ 'h/a': 3, 'h/b': 1, 'h/red': 4, 'h/beat': 1 });

      graph.unloadSubtree(others, ALL_KINDS);
      renderer.prepareFrame();
      renderer.compile();
      expect(assets.assetUseCounts).toEqual({ 'h/a': 1, 'h/red': 1 });
      expect(twin.hasRenderObjects()).toBe(true);
      // A box around nothing has its minimum at Infinity.
      expect(others.getBoundary().xmin).toBe(Infinity);
    }
    graph.unloadSubtree(twin, ALL_KINDS);
    expect(hasAssets()).toBe(false);
  });

  it('can come and go one kind at a time', () => {
    graph.buildGraph(createHeart());
    const object = leaf('heart-beating');
    graph.attachAssetSetsToSubtree(object);
    while (open.length) answer();
    const nodeCount = countNodes();
    // The nodes are nested material, morph, geometry. Taking off the outermost, the innermost and
    // the middle one in turn checks that each finds its way back to its place.
    for (const kind of ['materials', 'geometries', 'morphs']) {
      graph.unloadSubtree(object, [kind]);
      graph.attachAssetSetsToSubtree(object);
      while (open.length) answer();
      expect(countNodes(), kind).toBe(nodeCount);
    }
    const [{ materialNode, morphNode, geometryNode }] = object.renderables;
    expect(geometryNode!.parent).toBe(morphNode);
    expect(morphNode!.parent).toBe(materialNode);
  });

  // In the 'before' case the answers find their targets gone, and the uses that the requests have
  // counted must be given back.
  it.each(['before', 'after'])('are given back when their object goes %s they come', (moment) => {
    graph.buildGraph(createHeart());
    graph.attachAssetSetsToSubtree(scene.rootObjects);
    if (moment === 'after') while (open.length) answer();
    graph.destroySubtree(scene.rootObjects);
    while (open.length) answer();
    expect(assets.assetUseCounts).toEqual({});
    expect(hasAssets()).toBe(false);
  });

  it('asked for twice at once are attached once', () => {
    graph.buildGraph(createHeart());
    // Both calls find nothing attached and request the same ids. The answers to the second find
    // the mesh served, so the counts are 1 and not 2.
    for (let i = 0; i < 2; i++) graph.attachAssetSetsToSubtree(leaf('heart-twin'));
    while (open.length) answer();
    expect(assets.assetUseCounts).toEqual({ 'h/a': 1, 'h/red': 1 });
  });
});
