/*
 * Describes the layout slice of the NGXS store: its shape, the token it is registered under and
 * the values it starts from and is reset to.
 */
import { StateToken } from '@ngxs/store';

export enum LayoutTheme {
  Light = 'theme-light',
  Dark = 'theme-dark',
}

/**
 * `Application` is 0 and so falsy: compare with it instead of testing for truth.
 */
export enum SiteHeaderType {
  Application,
  Search,
  View,
  Hide,
  Share,
}

export enum SiteFooterType {
  Mobile,
  None,
}

/** The site around the viewer. */
export interface LayoutStateModel {
  theme: LayoutTheme;
  sidenav: { enabled: boolean; open: boolean };
  siteHeader: SiteHeaderType;
  siteFooter: SiteFooterType;
}

export const LAYOUT = new StateToken<LayoutStateModel>('layout');

export const LayoutStateDefaults: LayoutStateModel = {
  theme: LayoutTheme.Light,
  sidenav: { enabled: true, open: false },
  siteHeader: SiteHeaderType.Application,
  siteFooter: SiteFooterType.None,
};
