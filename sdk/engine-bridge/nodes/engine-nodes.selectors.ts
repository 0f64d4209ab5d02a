/*
 * Narrows the stored engine nodes step by step: from the whole slice to the active chapter's
 * records, then to the marked ones, and from those to the steady, checked and selected. The
 * selectors are memoized on the results of those they build on, so new patches alone don't make
 * the lists of nodes anew.
 */
import { createSelector } from '@ngxs/store';
import { ENGINE_NODES, EngineNodesDefaults, EngineNodesStateModel } from './engine-nodes.model';
import { NodeStates } from './node-state';
import { listMarkedIds, listNodeIds } from './node-table';

/**
 * One shared object: a new `{}` each time would look like a change to whatever builds on
 * `getNodes`.
 */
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
/**
 * Gives a function, so that one selector serves every object. An id without a record yields
 * undefined.
 */
export const getNodePaint = createSelector(
  [getNodes],
  (nodes) => (objectId: string) => nodes[objectId]?.paint,
);
export const getNodeIds = createSelector([getNodes], listNodeIds);

const getMarkedNodes = createSelector([getNodes], (nodes) =>
  listMarkedIds(nodes).map((id) => nodes[id]),
);
/** They stand out: all else was hidden or faded for them. */
export const getSteadyNodes = createSelector([getMarkedNodes], (nodes) =>
  nodes.filter(({ paint }) => paint.steady),
);
export const getCheckedNodes = createSelector([getMarkedNodes], (nodes) =>
  nodes.filter(({ checked }) => checked),
);
export const getCheckedNodeIds = createSelector([getCheckedNodes], (nodes) =>
  nodes.map(({ objectId }) => objectId),
);
export const getUncheckedNodeIds = createSelector([getNodes], (nodes) =>
  Object.values(nodes)
    .filter(({ checked }) => !checked)
    .map(({ objectId }) => objectId),
);
/**
 * `updateNodeSelected` clears the focus everywhere before it sets one, so the first match is
 * enough.
 */
export const getSelectedNode = createSelector([getMarkedNodes], (nodes) =>
  nodes.find(({ selected }) => selected),
);
