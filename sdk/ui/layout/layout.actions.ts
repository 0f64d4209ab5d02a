/*
 * Defines the requests that change the layout slice, each with a `type` string that NGXS matches
 * to a handler in `LayoutState`.
 */
import { LayoutStateModel, LayoutTheme, SiteFooterType, SiteHeaderType } from './layout.model';

export class SetTheme {
  static readonly type = '[Layout] Set Theme';
  constructor(readonly theme: LayoutTheme) {}
}

export class SetSidenav {
  static readonly type = '[Layout] Set Sidenav';
  constructor(readonly sidenav: LayoutStateModel['sidenav']) {}
}

/**
 * Carries the wanted value instead of flipping the present one, so dispatching it twice with
 * `true` leaves the sidenav open.
 */
export class ToggleSidenav {
  static readonly type = '[Layout] Toggle Sidenav';
  constructor(readonly open: boolean) {}
}

export class SetHeader {
  static readonly type = '[Layout] Set Header';
  constructor(readonly siteHeaderType: SiteHeaderType) {}
}

export class SetFooter {
  static readonly type = '[Layout] Set Footer';
  constructor(readonly siteFooterType: SiteFooterType) {}
}

export class ResetLayout {
  static readonly type = '[Layout] Reset';
}
