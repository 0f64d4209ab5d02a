/*
 * Defines the page sizes, the media query of each, and the store slice that holds the current one.
 */
import { StateToken } from '@ngxs/store';

/**
 * The numbers must run from 0 without gaps, smallest first: BreakpointState uses a query's
 * position as the size, and selectors compare sizes with `<=`.
 */
export enum BreakpointSize {
  XSmall,
  Small,
  Medium,
  Large,
  XLarge,
}

/** The first query that matches gives the size of the page. */
export const BREAKPOINT_QUERIES: Record<BreakpointSize, string> = {
  [BreakpointSize.XSmall]: '(max-width: 374px)',
  [BreakpointSize.Small]: '(max-width: 599px)',
  [BreakpointSize.Medium]: '(max-width: 959px)',
  [BreakpointSize.Large]: '(max-width: 1439px)',
  [BreakpointSize.XLarge]: '(min-width: 1440px)',
};

export interface BreakpointStateModel {
  /**
   * Null until a query has matched.
   */
  breakpoint: BreakpointSize | null;
}

export const BREAKPOINT = new StateToken<BreakpointStateModel>('breakpoint');

export const breakpointDefaults: BreakpointStateModel = { breakpoint: null };
