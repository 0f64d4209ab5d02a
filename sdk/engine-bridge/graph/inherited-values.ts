import { TreeGraph } from './tree-graph';

type Flags = Record<string, boolean>;

/** The first that is found for the node or, on the way up, for one above it. */
export function findInherited<T>(
  graph: TreeGraph,
  id: string,
  find: (id: string) => T | undefined,
): T | undefined {
  for (let above: string | undefined = id; above !== undefined; above = graph.predecessors[above]) {
    const found = find(above);
    if (found !== undefined) return found;
  }
  return undefined;
}

/** What the map says of the node, or of the nearest above that it names. */
export function inheritedValue(graph: TreeGraph, id: string, flags: Flags): boolean {
  return findInherited(graph, id, (above) => readFlag(flags, above)) ?? false;
}

export function hasShownDescendant(graph: TreeGraph, id: string, shown: Flags): boolean {
  const children = graph.successors[id] ?? [];
  return children.some(
    (child) => readFlag(shown, child) || hasShownDescendant(graph, child, shown),
  );
}

/** Whether a chapter with these lists shows the node, or something in it. */
export function isShownAtStart(graph: TreeGraph, id: string, showObjects: Flags): boolean {
  return inheritedValue(graph, id, showObjects) || hasShownDescendant(graph, id, showObjects);
}

function readFlag(flags: Flags, id: string): boolean | undefined {
  return Object.hasOwn(flags, id) ? flags[id] : undefined;
}
