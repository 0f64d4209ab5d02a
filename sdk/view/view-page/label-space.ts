import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { debounceTime, fromEvent } from 'rxjs';
import { BreakpointSize } from '../../shell/elements/breakpoint.model';
import { getBreakpoint } from '../../shell/elements/breakpoint.selectors';
import { createListener } from '../../shell/store/create-listener';
import { getLabelsBreakpoint } from '../../shell/view/view.selectors';
import * as LabelActions from '../../story/labels/labels.actions';
import { LabelCollapseMode } from '../../story/labels/labels.model';
import { getLabelsCollapsed, getSelectedLabel } from '../../story/labels/labels.selectors';
import { ViewService } from '../../ui/view-service/view.service';

const QUIET_TIME = 100; // ms

/** Where there is no room for labels on the model, they fold, and the selected one is told in a panel. */
export function watchLabelSpace(): void {
  const store = inject(Store);
  const viewService = inject(ViewService);
  const listener = createListener();

  listener.select(getSelectedLabel, (label) => {
    if (store.selectSnapshot(getLabelsCollapsed)) viewService.toggleLabelInfo(!!label);
  });
  listener.select(getLabelsCollapsed, (areCollapsed) => {
    if (store.selectSnapshot(getSelectedLabel)) viewService.toggleLabelInfo(areCollapsed);
  });

  const checkSpace = () => {
    const narrowest = store.selectSnapshot(getLabelsBreakpoint);
    const isLarge = (store.selectSnapshot(getBreakpoint) ?? 0) >= BreakpointSize.Large;
    const mode = isLarge ? LabelCollapseMode.Toggle : LabelCollapseMode.None;
    const areCollapsed = !!narrowest && window.innerWidth < narrowest;
    store.dispatch(new LabelActions.SetLabelsCollapsed(areCollapsed, mode));
  };
  listener.select(getLabelsBreakpoint, checkSpace);
  listener.follow(fromEvent(window, 'resize').pipe(debounceTime(QUIET_TIME)), checkSpace);
}
