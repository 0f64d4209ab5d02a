import { BreakpointObserver } from '@angular/cdk/layout';
import { inject, Injectable } from '@angular/core';
import { Action, NgxsOnInit, State, StateContext } from '@ngxs/store';
import { distinctUntilChanged, filter, fromEvent, map, merge } from 'rxjs';
import { SetBreakpoint } from './breakpoint.actions';
import {
  BREAKPOINT,
  BREAKPOINT_QUERIES,
  breakpointDefaults,
  BreakpointStateModel,
} from './breakpoint.model';

type Context = StateContext<BreakpointStateModel>;

@State<BreakpointStateModel>({ name: BREAKPOINT, defaults: breakpointDefaults })
@Injectable()
export class BreakpointState implements NgxsOnInit {
  private readonly breakpointObserver = inject(BreakpointObserver);

  /** One resize gives one size. Between two queries, where none matches, the size stays. */
  ngxsOnInit(ctx: Context) {
    const queries = Object.values(BREAKPOINT_QUERIES);
    // The window tells of its size before the page is drawn in it, the queries only afterwards.
    merge(this.breakpointObserver.observe(queries), fromEvent(window, 'resize'))
      .pipe(
        map(() => queries.findIndex((query) => this.breakpointObserver.isMatched(query))),
        filter((size) => size >= 0),
        distinctUntilChanged(),
      )
      .subscribe((size) => ctx.dispatch(new SetBreakpoint(size)));
  }

  @Action(SetBreakpoint)
  setBreakpoint(ctx: Context, { breakpoint }: SetBreakpoint) {
    ctx.patchState({ breakpoint });
  }
}
