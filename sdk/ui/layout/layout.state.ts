/*
 * Applies the layout actions to their slice of the store. The setters patch single fields and
 * leave the rest as it was, while the reset replaces the whole slice.
 */
import { Injectable } from '@angular/core';
import { Action, State, StateContext } from '@ngxs/store';
import * as LayoutActions from './layout.actions';
import { LAYOUT, LayoutStateDefaults, LayoutStateModel } from './layout.model';

type Context = StateContext<LayoutStateModel>;

@State<LayoutStateModel>({ name: LAYOUT, defaults: LayoutStateDefaults })
@Injectable()
export class LayoutState {
  @Action(LayoutActions.SetTheme)
  setTheme(ctx: Context, { theme }: LayoutActions.SetTheme) {
    ctx.patchState({ theme });
  }
  @Action(LayoutActions.SetSidenav)
  setSidenav(ctx: Context, { sidenav }: LayoutActions.SetSidenav) {
    // Stores a copy, so the object in the action and the one in the store stay separate.
    ctx.patchState({ sidenav: { ...sidenav } });
  }
  @Action(LayoutActions.ToggleSidenav)
  toggleSidenav(ctx: Context, { open }: LayoutActions.ToggleSidenav) {
    // `patchState` merges only the top level, so the old sidenav is spread first; otherwise
    // `enabled` would be lost.
    ctx.patchState({ sidenav: { ...ctx.getState().sidenav, open } });
  }
  @Action(LayoutActions.SetHeader)
  setHeader(ctx: Context, { siteHeaderType }: LayoutActions.SetHeader) {
    ctx.patchState({ siteHeader: siteHeaderType });
  }
  @Action(LayoutActions.SetFooter)
  setFooter(ctx: Context, { siteFooterType }: LayoutActions.SetFooter) {
    ctx.patchState({ siteFooter: siteFooterType });
  }
  @Action(LayoutActions.ResetLayout)
  resetLayout(ctx: Context) {
    // `setState` replaces instead of merging, so no earlier change survives.
    ctx.setState(LayoutStateDefaults);
  }
}
