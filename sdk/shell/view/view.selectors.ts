/*
 * Read access to the view's state for components and other selectors. They all start from getView,
 * directly or by way of getWhiteboard, and NGXS keeps each result until its input changes. As the
 * state's handlers replace objects instead of changing them, an untouched part keeps its identity,
 * and whoever watches it isn't disturbed.
 */
import { createSelector } from '@ngxs/store';
import { ViewWindow } from '../elements/ui-elements';
import { VIEW, ViewStateDefaults, ViewStateModel } from './view.model';

/**
 * The defaults step in while the store holds no view state, that is for undefined only.
 */
const getView = createSelector([VIEW], (state: ViewStateModel = ViewStateDefaults) => state);
/**
 * A step in between: when something outside the whiteboard changes, its object stays the same and
 * the selectors built on it don't run again.
 */
const getWhiteboard = createSelector([getView], (state) => state.whiteboard);

export const getUI = createSelector([getView], (state) => state.ui);
/**
 * SetUI leaves this one alone, so it can be compared with getUI or restored from.
 */
export const getInitialUI = createSelector([getView], (state) => state.initialUI);
export const getLabelsBreakpoint = createSelector([getView], (state) => state.labelsBreakpoint);
export const getInputEnabled = createSelector([getView], (state) => state.inputEnabled);
/**
 * Follows the browser's own event, so it is also right when the user leaves by the keyboard.
 */
export const getFullscreenActive = createSelector([getView], (state) => state.fullscreenActive);
export const getPresentationActive = createSelector([getView], (state) => state.presentationActive);
export const getDrawerCoversContent = createSelector(
  [getView],
  (state) => state.drawerCoversContent,
);
export const getShowNodeInfo = createSelector([getView], (state) => state.nodeInfo.show);
export const getNodeInfoFallback = createSelector([getView], (state) => state.nodeInfo.fallback);
export const getViewLanguage = createSelector([getView], (state) => state.lang);
export const getInteractType = createSelector([getView], (state) => state.interactType);
export const getOnDemand = createSelector([getView], (state) => state.onDemand);
export const getLayout = createSelector([getView], (state) => state.layout);
export const getInputMode = createSelector([getView], (state) => state.inputMode);
/**
 * Gives the tab itself and no yes or no: Basics is 0 and would count as false in a condition.
 */
export const getShowHelpTab = createSelector([getView], (state) => state.help.tab);
export const getTutorial = createSelector([getView], (state) => state.tutorial);
/**
 * True by default, until the state has looked into local storage at its start.
 */
export const getTutorialSeen = createSelector([getView], (state) => state.tutorialSeen);
export const getCanTouch = createSelector([getView], (state) => state.canTouch);
export const getCanHover = createSelector([getView], (state) => state.canHover);
export const getMultiPickModeEnabled = createSelector(
  [getView],
  (state) => state.multiPickModeEnabled,
);
/**
 * List is 0, so test for null and not for a false value when asking whether there is a mode.
 */
export const getSearchDisplayMode = createSelector([getView], (state) => state.searchDisplayMode);
export const getUsePrintImage = createSelector([getView], (state) => state.usePrintImage);
export const getMenuOpen = createSelector([getView], (state) => state.menuOpen);
export const getScrim = createSelector([getView], (state) => state.scrim);

export const getWhiteboardEnabled = createSelector([getWhiteboard], ({ enabled }) => enabled);
export const getWhiteboardBrushSize = createSelector([getWhiteboard], ({ brushSize }) => brushSize);
export const getWhiteboardTextSize = createSelector([getWhiteboard], ({ textSize }) => textSize);
export const getWhiteboardEraserSize = createSelector(
  [getWhiteboard],
  ({ eraserSize }) => eraserSize,
);
export const getWhiteboardAnnotateMode = createSelector(
  [getWhiteboard],
  ({ annotateMode }) => annotateMode,
);
export const getWhiteboardBrushColor = createSelector(
  [getWhiteboard],
  ({ brushColor }) => brushColor,
);
export const getWhiteboardHasPaint = createSelector([getWhiteboard], ({ hasPaint }) => hasPaint);
export const getWhiteboardHasText = createSelector([getWhiteboard], ({ hasText }) => hasText);
/** Closing the whiteboard would delete it. */
export const hasDrawing = createSelector(
  [getWhiteboard],
  ({ hasPaint, hasText }) => hasPaint || hasText,
);

/** The one that shows. */
export const getOpenWindow = createSelector([getView], ({ openWindows }) =>
  openWindows.length ? (Math.min(...openWindows) as ViewWindow) : null,
);
/**
 * Each call builds a new selector with its own memory, so keep the result instead of calling it on
 * every read. It is true for an open window even while getOpenWindow names another one.
 */
export const shouldWindowOpen = (window: ViewWindow) =>
  createSelector([getView], ({ openWindows }) => openWindows.includes(window));
