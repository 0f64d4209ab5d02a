import { createTable } from '../graph/tree-graph';
import { NodeState, NodeStates } from './node-state';

/** Listing the ids of thousands of records takes longer than reading them. */
const idLists = new WeakMap<NodeStates, string[]>();

/** A chapter's records are replaced, never changed in place: the list stays right. */
export function listNodeIds(nodes: NodeStates): string[] {
  let ids = idLists.get(nodes);
  if (!ids) idLists.set(nodes, (ids = Object.keys(nodes)));
  return ids;
}

/** Hot: a click on one of thousands of structures makes three such copies. */
export function replaceNodes(nodes: NodeStates, changed: Map<string, NodeState>): NodeStates {
  const ids = listNodeIds(nodes);
  const replaced = createTable<NodeState>();
  for (const id of ids) replaced[id] = nodes[id];
  for (const [id, node] of changed) replaced[id] = node;
  idLists.set(replaced, ids);
  return replaced;
}
