/*
 * Times frames of a scene at rest against frames in which it moves and against a scene with a
 * tenth of the objects, then looks at the heap, a search by name and the switching of a system.
 * Each model has an engine of its own and hands out closures over it, which are timed in turns. A
 * model keeps its state from one figure to the next, so the figures that need all 3,000 objects
 * come before all systems but one are hidden.
 */
import { GraphUtils } from '../sdk/engine-bridge/graph/graph-utils';
import { createNodeIndex, createSearchGraph, searchNodes } from '../sdk/tools/search/node-search';
import { startEngine } from './engine-frame';
import { compare, compareHeap, MEMORY_NOISE, TIME_NOISE, type Figure } from './measure';
import { createNodes, LEVELS } from './node-tree';
import { createSphere } from './sphere';

/**
 * 5 × 2 × 2 × 3 × 5 × 1 = 300 leaves, under the same groups as in the full scene.
 */
const FEWER_LEVELS = [5, 2, 2, 3, 5, 1];
const IDLE_FRAMES = 1000;
/** As many structures as a whole body may have. */
const LEVELS_OF_SEARCH = [10, 5, 100];

/** The engine with many scene objects. */
export async function measure(): Promise<Figure[]> {
  const many = await createModel(LEVELS);
  const few = await createModel(FEWER_LEVELS);
  // Apart, since the first frame after a movement still has to follow it.
  const moving = await createModel(LEVELS);
  const idleToMoving = await compare(many.runFrame, moving.runMovedFrame);
  const manyToFew = await compare(many.runFrame, few.runFrame);
  // The graph and its index are built once, before the timing starts; only the function that
  // createSearch returns is timed.
  const searchToMoving = await compare(createSearch(), moving.runMovedFrame);
  const heap = compareHeap(many.runFrame, IDLE_FRAMES);
  many.showOneSystem();
  return [
    {
      name: 'Frame in which none of 3,000 objects moves, to one in which all do',
      measured: idleToMoving,
      bound: 1 / 20,
    },
    { name: 'The same frame, to one with 300 objects', measured: manyToFew, bound: 1 + TIME_NOISE },
    { name: 'Heap after 1,000 such frames, to before', measured: heap, bound: 1 + MEMORY_NOISE },
    {
      name: 'Searching 5,000 structures by name, to drawing 3,000 objects',
      measured: searchToMoving,
      bound: 1,
    },
    {
      name: 'Hiding and showing a whole system, to drawing it twice',
      measured: await compare(many.switchSystemTwice, many.drawSystemTwice),
      bound: 1,
    },
  ];
}

async function createModel(levels: number[]) {
  const { Orvex, runFrame } = await startEngine();
  const { renderer, scene, assets } = Orvex;
  const material = await new Promise<any>((resolve) =>
    assets.materials.parseAsset('bench/material', { type: 'material' }, resolve),
  );
  const nodes = createNodes(levels, 'bench-', (objectId) => {
    return { geometryId: `bench/${objectId}`, materialId: 'bench/material' };
  });
  scene.graph.buildGraph(nodes);
  for (const objectId of scene.getLeaves()) {
    const object = scene.objects[objectId];
    if (!object.isLeaf()) continue;
    const [mesh] = object.renderables;
    // Each leaf gets a geometry of its own, under its own id, while all of them share one
    // material.
    const geometry = { type: 'geometry', ...createSphere(0.3) };
    const config = { geometry, compressed: false };
    mesh.attachAsset('geometry', assets.geometries.createGeometry(mesh.geometryId!, config)!);
    mesh.attachAsset('material', material);
  }
  const systems = scene.rootObjects.map(({ objectId }) => objectId);
  const show = (objectId: string, isShown: boolean) =>
    scene.setEnabledObjects({ objects: { [objectId]: isShown } });
  const prepare = () => {
    renderer.prepareFrame();
    renderer.compile();
    renderer.getScene().engine.display.prepareScene();
  };
  for (const objectId of systems) show(objectId, true);
  // Along z the centres reach 12 + 3 = 15 from the middle, so the eye at 60 has the whole block in
  // front of it.
  renderer.camera.setLookAt({ eye: { x: 0, y: 0, z: 60 }, look: { x: 0, y: 0, z: 0 } });
  runFrame();

  let shift = 0;
  return {
    runFrame,
    runMovedFrame() {
      // Climbs in steps of 0.01 and starts over at 1, so that each call gives the roots another
      // place than the last.
      shift = (shift + 0.01) % 1;
      for (const root of scene.rootObjects) root.setTransform({ translate: { x: shift } });
      runFrame();
    },
    showOneSystem() {
      for (const objectId of systems.slice(1)) show(objectId, false);
      runFrame();
    },
    // Ends with the system shown, so that each round starts from the same state. Preparing after
    // each change keeps the two from cancelling out.
    switchSystemTwice() {
      for (const isShown of [false, true]) {
        show(systems[0], isShown);
        prepare();
      }
    },
    drawSystemTwice() {
      for (let i = 0; i < 2; i++) renderer.forceRenderFrame();
    },
  };
}

/** What one key costs in the search field, with a text that every name contains. */
function createSearch() {
  // 10 + 50 + 5,000 nodes, whose ids, such as 'Artère 000', are also their labels. The query
  // differs from them in case and accent.
  const nodes = createNodes(LEVELS_OF_SEARCH, 'Artère ', () => ({}));
  const graph = GraphUtils.createGraphFromSrc(nodes, 'objectId', 'objects', { label: 'objectId' });
  const index = createNodeIndex(graph);
  return () => createSearchGraph(graph, searchNodes(index, 'ARTERE'));
}
