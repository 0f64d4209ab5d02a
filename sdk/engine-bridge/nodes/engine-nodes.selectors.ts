import { createSelector } from '@ngxs/store';
import { ENGINE_NODES, EngineNodesDefaults, EngineNodesStateModel } from './engine-nodes.model';
import { NodeState, NodeStates } from './node-state';
import { listNodeIds } from './node-table';

const NO_NODES: NodeStates = {};

export const getNodesState = createSelector(
  [ENGINE_NODES],
  (state: EngineNodesStateModel = EngineNodesDefaults) => state,
);

/** Of all chapters. */
export const getAllNodeState = createSelector([getNodesState], ({ nodeState }) => nodeState);
export const getActiveChapter = createSelector(
  [getNodesState],
  ({ activeChapterId }) => activeChapterId,
);
export const getPatches = createSelector([getNodesState], ({ patches }) => patches);

/** Those of the active chapter, as all that follow. */
export const getNodes = createSelector(
  [getAllNodeState, getActiveChapter],
  (nodeState, chapterId) => nodeState?.[chapterId ?? ''] ?? NO_NODES,
);
/** As the active chapter begins. */
export const getInitialNodes = createSelector(
  [getNodesState],
  ({ initialNodeState, activeChapterId }) => initialNodeState?.[activeChapterId ?? ''] ?? NO_NODES,
);
export const getNodePaint = createSelector(
  [getNodes],
  (nodes) => (objectId: string) => nodes[objectId]?.paint,
);
export const getNodeIds = createSelector([getNodes], listNodeIds);

/** Hot: runs with every change. */
const getMarkedNodes = createSelector([getNodes], (nodes) => {
  const checkedNodes: NodeState[] = [];
  let selectedNode: NodeState | undefined;
  for (const id of listNodeIds(nodes)) {
    const node = nodes[id];
    if (node.checked) checkedNodes.push(node);
    if (node.selected) selectedNode ??= node;
  }
  return { checkedNodes, selectedNode };
});

export const getCheckedNodes = createSelector([getMarkedNodes], ({ checkedNodes }) => checkedNodes);
export const getCheckedNodeIds = createSelector([getCheckedNodes], (nodes) =>
  nodes.map(({ objectId }) => objectId),
);
export const getUncheckedNodeIds = createSelector([getNodes], (nodes) =>
  Object.values(nodes)
    .filter(({ checked }) => !checked)
    .map(({ objectId }) => objectId),
);
export const getSelectedNode = createSelector([getMarkedNodes], ({ selectedNode }) => selectedNode);
