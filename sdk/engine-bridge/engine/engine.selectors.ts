/*
 * Gives the rest of the app its read access to the engine state. The selectors build on
 * `getState`, and most pick a single field, so a change elsewhere in the state leaves their result
 * the same and their readers undisturbed. A few go further and look up a node, translate a tool or
 * fill in a missing flag.
 */
import { createSelector } from '@ngxs/store';
import { ENGINE, EngineStateDefaults, EngineStateModel, EngineTool } from './engine.model';

/**
 * The defaults step in when the slice is undefined, so the selectors below can destructure without
 * a check.
 */
const getState = createSelector([ENGINE], (state: EngineStateModel = EngineStateDefaults) => state);

export const getEngine = createSelector([getState], ({ engine }) => engine);
export const getReady = createSelector([getState], ({ ready }) => ready);
export const getDisplay = createSelector([getState], ({ display }) => display);
export const getScrollMode = createSelector([getState], ({ scrollMode }) => scrollMode);
export const getVisible = createSelector([getState], ({ visible }) => visible);
/**
 * Nodes are changed in place, so readers notice a change by the new graph record and not by
 * comparing nodes.
 */
export const getViewGraph = createSelector([getState], ({ viewGraph }) => viewGraph);
/**
 * Returns a lookup function, a new one for each new graph record. The own-property check keeps an
 * id such as `constructor` from finding what plain objects inherit.
 */
export const getViewGraphNode = createSelector(
  [getViewGraph],
  ({ nodes }) =>
    (id: string) =>
      Object.hasOwn(nodes, id) ? nodes[id] : undefined,
);
/**
 * Undefined until a position has been set, as the defaults hold none.
 */
export const getEnginePosition = createSelector([getState], ({ enginePosition }) => enginePosition);
export const getChapter = createSelector([getState], ({ chapter }) => chapter);
/**
 * Tells `Quiz` apart from `Select`; `getToolInHand` merges the two.
 */
export const getActiveTool = createSelector([getState], ({ activeTool }) => activeTool);
/** As people are told: the quiz selects with a tool of its own. */
export const getToolInHand = createSelector([getActiveTool], (tool) =>
  tool === EngineTool.Quiz ? EngineTool.Select : tool,
);
export const getShowCameraBar = createSelector([getState], ({ showCameraBar }) => showCameraBar);
export const getShowProgressBar = createSelector(
  [getState],
  ({ showProgressBar }) => showProgressBar,
);
export const getShowLabels = createSelector([getState], ({ showLabels }) => showLabels);
export const getChapterInit = createSelector([getState], ({ chapterInit }) => chapterInit);
export const getAnimationPlaying = createSelector(
  [getState],
  ({ animationPlaying }) => animationPlaying,
);
export const getPlayAudio = createSelector([getState], ({ playAudio }) => playAudio);
export const getAutoplay = createSelector([getState], ({ autoplay }) => autoplay);
export const getXrayModeEnabled = createSelector(
  [getState],
  ({ xrayModeEnabled }) => xrayModeEnabled,
);
export const getHoveredNode = createSelector([getState], ({ hoveredNode }) => hoveredNode);
export const getLabelEditNode = createSelector([getState], ({ labelEditNode }) => labelEditNode);
export const getQuerying = createSelector([getState], ({ queryingAnatomy }) => queryingAnatomy);
export const getContextmenu = createSelector([getState], ({ contextmenu }) => contextmenu);
export const getPlaybackSpeed = createSelector([getState], ({ playbackSpeed }) => playbackSpeed);
/**
 * The field is optional, and readers get false where it is missing.
 */
export const getWatermarkEnabled = createSelector(
  [getState],
  ({ watermarkEnabled }) => watermarkEnabled ?? false,
);
