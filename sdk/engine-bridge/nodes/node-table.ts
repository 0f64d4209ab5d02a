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

const markedLists = new WeakMap<NodeStates, string[]>();

/** Those that are checked or selected, or stand out: a few of thousands, which every click lets go of. */
export function listMarkedIds(nodes: NodeStates): string[] {
  let ids = markedLists.get(nodes);
  if (!ids) {
    ids = listNodeIds(nodes).filter((id) => {
      const { checked, selected, paint } = nodes[id];
      return checked || selected || paint.steady;
    });
    markedLists.set(nodes, ids);
  }
  return ids;
}

/** Hot: a click on one of thousands of structures makes such a copy. */
export function changeNodes(
  nodes: NodeStates,
  changes: Map<string, Partial<NodeState>>,
): NodeStates {
  const ids = listNodeIds(nodes);
  const changed = createTable<NodeState>();
  for (const id of ids) changed[id] = nodes[id];
  for (const [id, fields] of changes) changed[id] = { ...nodes[id], ...fields };
  idLists.set(changed, ids);
  return changed;
}
