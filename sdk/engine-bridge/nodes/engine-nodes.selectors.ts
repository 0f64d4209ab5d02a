import { createSelector } from '@ngxs/store';
import { ENGINE_NODES, EngineNodesDefaults, EngineNodesStateModel } from './engine-nodes.model';
import { NodeStates } from './node-state';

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
  Object.values(nodes).filter(({ checked }) => checked),
);
export const getCheckedNodeIds = createSelector([getCheckedNodes], (nodes) =>
  nodes.map(({ objectId }) => objectId),
);
export const getUncheckedNodeIds = createSelector([getNodes], (nodes) =>
  Object.values(nodes)
    .filter(({ checked }) => !checked)
    .map(({ objectId }) => objectId),
);
export const getSelectedNode = createSelector([getNodes], (nodes) =>
  Object.values(nodes).find(({ selected }) => selected),
);
