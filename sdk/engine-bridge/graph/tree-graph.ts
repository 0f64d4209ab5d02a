import { NodeDescription } from '../engine/node-description';

/** A structure, or a group of them. */
export interface TreeGraphNode {
  id: string;
  /** 0 for roots. */
  depth: number;
  boolState: Record<string, boolean>;
  numState: Record<string, number>;
  label?: string;
  description?: string;
  info?: NodeDescription;
  [field: string]: unknown;
}

/** The structures as a hierarchy. All maps go by node id, in the order in which nodes were added. */
export interface TreeGraph {
  nodes: Record<string, TreeGraphNode>;
  /** Children. A leaf has no entry. */
  successors: Record<string, string[]>;
  /** Parents. */
  predecessors: Record<string, string>;
  roots: Record<string, TreeGraphNode>;
}

/** Any text can be an id, "constructor" too. */
export const createTable = <T>(): Record<string, T> => Object.create(null);

/** With thousands of entries, several times as fast as `Object.assign`. */
export function copyTable<T>(table: Record<string, T>): Record<string, T> {
  const copy = createTable<T>();
  for (const id in table) copy[id] = table[id];
  return copy;
}

export const createTreeGraph = (): TreeGraph => ({
  nodes: createTable(),
  successors: createTable(),
  predecessors: createTable(),
  roots: createTable(),
});

/** Builds the graph only when somebody first reads it. */
export function createGraphLater(build: () => TreeGraph): TreeGraph {
  let graph: TreeGraph | undefined;
  const read = () => (graph ??= build());
  return {
    get nodes() {
      return read().nodes;
    },
    get successors() {
      return read().successors;
    },
    get predecessors() {
      return read().predecessors;
    },
    get roots() {
      return read().roots;
    },
  };
}
