/*
 * Works out how each chapter begins, as one record for every node of the scene graph. What a
 * chapter says of a group also holds for the nodes below it, unless they have an entry of their
 * own. Layers that the slider has already passed are taken away last, from what would otherwise
 * show.
 */
import { findInherited, inheritedValue, isShownAtStart } from '../graph/inherited-values';
import { createTable, TreeGraph } from '../graph/tree-graph';
import { EngineRecipe } from '../paint/engine-recipe';
import { OriginalRecipe } from '../paint/paint-presets';
import { PaintRecipe } from '../paint/paint-recipe';
import { NodeState, NodeStates } from './node-state';

/** What chapters say of their objects, by object id. */
interface ChapterObjects {
  id: string;
  showObjects?: Record<string, boolean>;
  pickThroughObjects?: Record<string, boolean>;
  synchronization?: Record<string, object>;
  visibilityLayers?: { current: { layers?: { objectIds: string[] }[]; index?: number } };
}

const PAINT_MEMBERS = ['tintColor', 'opacity', 'brightness', 'saturation', 'contrast'];

/** For each chapter, a record of every node of the scene as the chapter begins. */
export function buildInitialNodeState(
  graph: TreeGraph,
  chapters: readonly ChapterObjects[],
): Record<string, NodeStates> {
  return Object.fromEntries(chapters.map((chapter) => [chapter.id, buildChapter(graph, chapter)]));
}

function buildChapter(graph: TreeGraph, chapter: ChapterObjects): NodeStates {
  const { showObjects = {}, pickThroughObjects = {}, synchronization = {} } = chapter;
  const { layers = [], index = 0 } = chapter.visibilityLayers?.current ?? {};
  // With index 1, the objects of layer 0 are gone. Without layers or an index, none are.
  const gone = new Set(layers.slice(0, index).flatMap(({ objectIds }) => objectIds));
  const paints = readPaints(synchronization);
  const nodes = createTable<NodeState>();
  for (const objectId of Object.keys(graph.nodes)) {
    const isShown = isShownAtStart(graph, objectId, showObjects);
    // A node that the chapter hides anyway isn't marked as peeled, so the mark stays with what the
    // slider took away.
    const peeled = isShown && gone.has(objectId);
    nodes[objectId] = {
      objectId,
      shown: isShown && !peeled,
      shownSetByTween: false,
      peeled,
      checked: false,
      selected: false,
      pickable: !inheritedValue(graph, objectId, pickThroughObjects),
      paint: findInherited(graph, objectId, (id) => paints.get(id)) ?? OriginalRecipe,
    };
  }
  return nodes;
}

function readPaints(synchronization: Record<string, object>): Map<string, PaintRecipe> {
  // An entry without paint is passed over, so that its node still inherits: `{ shown: true }` on
  // `hand` leaves it the paint of `arm`.
  const painted = Object.entries(synchronization).filter(([, entry]) =>
    PAINT_MEMBERS.some((member) => member in entry),
  );
  // The engine's opacity of 0.4 becomes 40 in a recipe.
  return new Map(painted.map(([id, entry]) => [id, PaintRecipe.fromEngine(entry as EngineRecipe)]));
}
