/*
 * Read side of the editor's layout. Every exported selector goes through `getState`, which takes
 * the slice by the `EDIT` token, and then picks a single field. Selectors are memoized on their
 * inputs, so the state has to be changed by new objects, as `patchState` does, and not in place.
 */
import { createSelector } from '@ngxs/store';
import { EDIT, EditStateDefaults, EditStateModel } from './edit.model';

/**
 * The default steps in only for undefined. Without it, the destructuring in the selectors below
 * would throw when there is no slice.
 */
const getState = createSelector([EDIT], (state: EditStateModel = EditStateDefaults) => state);

export const getView = createSelector([getState], ({ view }) => view);
export const getShowColumns = createSelector([getState], ({ showColumns }) => showColumns);
export const getShowLeftColumn = createSelector([getState], ({ showLeftColumn }) => showLeftColumn);
export const getShowRightColumn = createSelector(
  [getState],
  ({ showRightColumn }) => showRightColumn,
);
export const getShowHeader = createSelector([getState], ({ showHeader }) => showHeader);
export const getShowFooter = createSelector([getState], ({ showFooter }) => showFooter);
export const getShowTimelineEditor = createSelector(
  [getState],
  ({ showTimelineEditor }) => showTimelineEditor,
);
export const getRecord = createSelector([getState], ({ record }) => record);
export const getLayerOrderMode = createSelector([getState], ({ layerOrderMode }) => layerOrderMode);
export const getShowTreeNodeIds = createSelector(
  [getState],
  ({ showTreeNodeIds }) => showTreeNodeIds,
);
export const getCanvasSize = createSelector([getState], ({ canvasSize }) => canvasSize);
export const getCanvasSettings = createSelector([getState], ({ canvasSettings }) => canvasSettings);
export const getAutoCapture = createSelector([getState], ({ autoCapture }) => autoCapture);
export const getShowRootNodes = createSelector([getState], ({ showRootNodes }) => showRootNodes);
