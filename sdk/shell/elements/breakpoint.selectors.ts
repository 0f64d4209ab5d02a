import { createSelector } from '@ngxs/store';
import {
  BREAKPOINT,
  BREAKPOINT_QUERIES,
  breakpointDefaults,
  BreakpointSize,
  BreakpointStateModel,
} from './breakpoint.model';

export const getBreakpoint = createSelector(
  [BREAKPOINT],
  (state: BreakpointStateModel = breakpointDefaults) => state.breakpoint,
);
export const getBreakpointLabel = createSelector([getBreakpoint], (breakpoint) =>
  breakpoint === null ? undefined : BREAKPOINT_QUERIES[breakpoint],
);
/** As on phones, where a panel takes the whole width. Nobody sees the focus under it. */
export const doPanelsCoverView = createSelector(
  [getBreakpoint],
  (breakpoint) => (breakpoint ?? 0) <= BreakpointSize.Small,
);
