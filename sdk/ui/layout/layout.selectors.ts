/*
 * Reads single fields of the layout slice through one shared selector, which falls back to the
 * defaults where the slice is undefined, so readers work without the state being registered.
 */
import { createSelector } from '@ngxs/store';
import { LAYOUT, LayoutStateDefaults, LayoutStateModel } from './layout.model';

const getState = createSelector([LAYOUT], (state: LayoutStateModel = LayoutStateDefaults) => state);

export const getTheme = createSelector([getState], ({ theme }) => theme);
export const getSidenav = createSelector([getState], ({ sidenav }) => sidenav);
export const getSiteHeader = createSelector([getState], ({ siteHeader }) => siteHeader);
export const getSiteFooter = createSelector([getState], ({ siteFooter }) => siteFooter);
