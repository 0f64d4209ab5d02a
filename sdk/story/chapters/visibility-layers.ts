/*
 * Turns the layers stored with a chapter into the ones its slider works with. Groups are first
 * replaced by their leaf objects, then leaves hidden at the start are dropped, and layers left
 * empty go with them. The scene is read through the global `Orvex`, so it must hold its objects
 * before a build.
 */
import { GraphUtils } from '../../engine-bridge/graph/graph-utils';
import { isShownAtStart } from '../../engine-bridge/graph/inherited-values';
import { ChapterVisibilityLayers, StoryChapter, VisibilityLayer } from './story-chapter';

type ShowObjects = StoryChapter['showObjects'];

export function hasVisibilityLayers(layers: VisibilityLayer[] | null | undefined): boolean {
  return !!layers?.length;
}

/** The layers that the slider peels off: only what the chapter shows. */
export function buildVisibilityLayers(
  stored: ChapterVisibilityLayers['src'] | null | undefined,
  showObjects: ShowObjects,
): ChapterVisibilityLayers {
  const { layers = [], initIndex = 0 } = stored ?? {};
  if (!hasVisibilityLayers(layers)) return { src: {}, current: {} };
  const shown = buildShownObjectsSet(showObjects);
  const current = buildCurrentLayers(unpackLayers(layers), shown);
  // Clamped against the filtered list, with its length allowed: if 3 layers remain, a stored 5
  // becomes 3, 1.8 becomes 1, and -2 or NaN becomes 0. `src` gets this index too, beside its
  // unfiltered layers.
  const index = Math.min(Math.max(Math.trunc(initIndex) || 0, 0), current.length);
  return { src: { layers, initIndex: index }, current: { layers: current, index, position: 0 } };
}

export function buildShownObjectsSet(showObjects: ShowObjects): Set<string> {
  const graph = GraphUtils.createGraphFromSrc(Orvex.scene.rootObjects);
  return new Set(Object.keys(graph.nodes).filter((id) => isShownAtStart(graph, id, showObjects)));
}

/** Names the leaves in place of their groups. Objects that the scene doesn't hold are left out. */
export function unpackLayers(layers: VisibilityLayer[]): VisibilityLayer[] {
  const getLeaves = (id: string) => Orvex.scene.objects[id]?.getLeafObjects() ?? [];
  return layers.map(({ name, objectIds }) => ({
    name,
    objectIds: objectIds.flatMap(getLeaves).map(({ objectId }) => objectId),
  }));
}

export function buildCurrentLayers(
  layers: VisibilityLayer[],
  shown: ReadonlySet<string>,
): VisibilityLayer[] {
  // Order is kept, but places shift when an empty layer drops out.
  return layers
    .map(({ name, objectIds }) => ({ name, objectIds: objectIds.filter((id) => shown.has(id)) }))
    .filter(({ objectIds }) => objectIds.length);
}
