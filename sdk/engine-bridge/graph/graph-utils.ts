import { createTreeGraph, TreeGraph, TreeGraphNode } from './tree-graph';

/** Where a node's values come from: a field of the source record, or a function of its id. */
export type Accessors = Record<string, string | ((id: string) => unknown)>;

type Flags = Record<string, boolean>;

/** Reads tree graphs, and builds them. */
export const GraphUtils = {
  createGraphFromSrc(
    sources: readonly object[],
    idKey = 'objectId',
    childrenKey = 'objects',
    accessors: Accessors = {},
  ): TreeGraph {
    const graph = createTreeGraph();
    const fields = Object.entries(accessors);
    const add = (source: any, depth: number, parentId?: string) => {
      const id: string = source[idKey];
      const node: TreeGraphNode = { id, depth, boolState: {}, numState: {} };
      for (const [key, accessor] of fields) {
        storeValue(node, key, typeof accessor === 'string' ? source[accessor] : accessor(id));
      }
      graph.nodes[id] = node;
      if (parentId === undefined) {
        graph.roots[id] = node;
      } else {
        (graph.successors[parentId] ??= []).push(id);
        graph.predecessors[id] = parentId;
      }
      for (const child of source[childrenKey] ?? []) add(child, depth + 1, id);
    };
    for (const source of sources) add(source, 0);
    return graph;
  },

  /**
   * Copies the sources without those that the map hides. What it doesn't name goes by what lies above; whatever is left
   * below a hidden source takes its place.
   */
  pruneHiddenObjects<T extends { objectId: string; objects?: any[] }>(
    sources: readonly T[],
    visibility: Flags,
    inherited?: boolean,
  ): T[] {
    return sources.flatMap((source) => {
      const own = Object.hasOwn(visibility, source.objectId)
        ? visibility[source.objectId]
        : undefined;
      const stays = own === true || (own !== false && inherited === true);
      const objects = GraphUtils.pruneHiddenObjects(source.objects ?? [], visibility, stays);
      return stays ? [{ ...source, objects }] : objects;
    });
  },

  /** Leaves a node alone that has the same id. */
  addNode(graph: TreeGraph, node: TreeGraphNode): void {
    graph.nodes[node.id] ??= node;
  },

  addRootNode(graph: TreeGraph, node: TreeGraphNode): void {
    GraphUtils.addNode(graph, node);
    graph.roots[node.id] = graph.nodes[node.id];
  },

  getNode(graph: TreeGraph, id: string): TreeGraphNode | null {
    return graph.nodes[id] ?? null;
  },

  getNodes(graph: TreeGraph, ids: readonly string[]): TreeGraphNode[] {
    return ids.map((id) => graph.nodes[id]).filter((node) => node);
  },

  /** The parent's id. */
  getAncestor(graph: TreeGraph, id: string): string | null {
    return graph.predecessors[id] ?? null;
  },

  /** "ascending" begins at the node, "descending" at its root. */
  getAncestors(
    graph: TreeGraph,
    id: string,
    includeSelf = false,
    order: 'ascending' | 'descending' = 'ascending',
  ): string[] {
    const ids = includeSelf ? [id] : [];
    for (let parent = graph.predecessors[id]; parent !== undefined;) {
      ids.push(parent);
      parent = graph.predecessors[parent];
    }
    return order === 'descending' ? ids.reverse() : ids;
  },

  /** The parents, each once. */
  getAllAncestorsFromList(graph: TreeGraph, ids: readonly string[]): string[] {
    const parents = new Set<string>();
    for (const id of ids) {
      const parent = graph.predecessors[id];
      if (parent !== undefined) parents.add(parent);
    }
    return [...parents];
  },

  /** The children's ids, in a list of its own. */
  getSuccessors(graph: TreeGraph, id: string): string[] {
    return [...(graph.successors[id] ?? [])];
  },

  getState(
    graph: TreeGraph,
    id: string,
    keys: readonly string[] = [],
  ): Record<string, boolean | number> {
    const node = graph.nodes[id];
    const state: Record<string, boolean | number> = {};
    for (const key of keys) {
      const value = node?.boolState[key] ?? node?.numState[key];
      if (value !== undefined) state[key] = value;
    }
    return state;
  },

  isLeaf(graph: TreeGraph, id: string): boolean {
    return id in graph.nodes && !(id in graph.successors);
  },

  isRoot(graph: TreeGraph, id: string): boolean {
    return id in graph.roots;
  },

  getRoots(graph: TreeGraph): string[] {
    return Object.keys(graph.roots);
  },

  /** Parents come before their children. */
  depthFirst(graph: TreeGraph, visit: (id: string) => void, startId?: string): void {
    const walk = (id: string) => {
      visit(id);
      for (const child of graph.successors[id] ?? []) walk(child);
    };
    for (const id of startId === undefined ? GraphUtils.getRoots(graph) : [startId]) walk(id);
  },
};

function storeValue(node: TreeGraphNode, key: string, value: unknown): void {
  if (typeof value === 'boolean') node.boolState[key] = value;
  else if (typeof value === 'number') node.numState[key] = value;
  else node[key] = value;
}
