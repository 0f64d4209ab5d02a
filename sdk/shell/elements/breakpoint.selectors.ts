import { createSelector } from '@ngxs/store';
import {
  BREAKPOINT,
  BREAKPOINT_QUERIES,
  breakpointDefaults,
  BreakpointStateModel,
} from './breakpoint.model';

export const getBreakpoint = createSelector(
  [BREAKPOINT],
  (state: BreakpointStateModel = breakpointDefaults) => state.breakpoint,
);
export const getBreakpointLabel = createSelector([getBreakpoint], (breakpoint) =>
  breakpoint === null ? undefined : BREAKPOINT_QUERIES[breakpoint],
);
