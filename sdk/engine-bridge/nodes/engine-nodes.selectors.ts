import { createSelector } from '@ngxs/store';
import { ENGINE_NODES, EngineNodesDefaults, EngineNodesStateModel } from './engine-nodes.model';
import { NodeState, NodeStates } from './node-state';

const NO_NODES: NodeStates = {};

const getState = createSelector(
  [ENGINE_NODES],
  (state: EngineNodesStateModel = EngineNodesDefaults) => state,
);

/** Of all chapters. */
export const getAllNodeState = createSelector([getState], ({ nodeState }) => nodeState);
export const getActiveChapter = createSelector(
  [getState],
  ({ activeChapterId }) => activeChapterId,
);
export const getPatches = createSelector([getState], ({ patches }) => patches);

/** Those of the active chapter, as all that follow. */
export const getNodes = createSelector(
  [getAllNodeState, getActiveChapter],
  (nodeState, chapterId) => nodeState?.[chapterId ?? ''] ?? NO_NODES,
);
export const getNodePaint = createSelector(
  [getNodes],
  (nodes) => (objectId: string) => nodes[objectId]?.paint,
);
export const getNodeIds = createSelector([getNodes], (nodes) => Object.keys(nodes));
export const getCheckedNodes = createSelector([getNodes], (nodes) =>
  findNodes(nodes, ({ checked }) => checked),
);
export const getCheckedNodeIds = createSelector([getCheckedNodes], (nodes) =>
  nodes.map(({ objectId }) => objectId),
);
export const getUncheckedNodeIds = createSelector([getNodes], (nodes) =>
  findNodes(nodes, ({ checked }) => !checked).map(({ objectId }) => objectId),
);
export const getSelectedNode = createSelector(
  [getNodes],
  (nodes): NodeState | undefined => findNodes(nodes, ({ selected }) => selected)[0],
);

/** Hot: runs with every change. With thousands of nodes, `Object.values` takes several times as long. */
function findNodes(nodes: NodeStates, test: (node: NodeState) => boolean): NodeState[] {
  const found: NodeState[] = [];
  for (const id in nodes) if (test(nodes[id])) found.push(nodes[id]);
  return found;
}
