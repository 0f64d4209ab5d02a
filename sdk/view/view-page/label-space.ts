import { computed, effect, inject, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { Store } from '@ngxs/store';
import { debounceTime, fromEvent, map } from 'rxjs';
import { BreakpointSize } from '../../shell/elements/breakpoint.model';
import { getBreakpoint } from '../../shell/elements/breakpoint.selectors';
import { UIElement, ViewLayout } from '../../shell/elements/ui-elements';
import { createListener } from '../../shell/store/create-listener';
import { getLabelsBreakpoint, getLayout, getOpenWindow } from '../../shell/view/view.selectors';
import * as LabelActions from '../../story/labels/labels.actions';
import { LabelCollapseMode } from '../../story/labels/labels.model';
import { getLabelsCollapsed, getSelectedLabel } from '../../story/labels/labels.selectors';
import { LayoutService } from '../../ui/layout/layout.service';
import { ViewService } from '../../ui/view-service/view.service';

const QUIET_TIME = 100; // ms
const COLUMN_WIDTH = 320; // px

/** Where there is no room for labels on the model, they fold, and the selected one is told in a panel. */
export function watchLabelSpace(): void {
  const store = inject(Store);
  const layoutService = inject(LayoutService);
  const viewService = inject(ViewService);
  const listener = createListener();

  listener.select(getSelectedLabel, (label) => {
    if (store.selectSnapshot(getLabelsCollapsed)) viewService.toggleLabelInfo(!!label);
  });
  listener.select(getLabelsCollapsed, (areCollapsed) => {
    if (store.selectSnapshot(getSelectedLabel)) viewService.toggleLabelInfo(areCollapsed);
  });
  // The layout begins anew after a window, but the label is still selected.
  listener.select(getOpenWindow, (openWindow) => {
    const isTold =
      store.selectSnapshot(getLabelsCollapsed) && store.selectSnapshot(getSelectedLabel);
    if (isTold && openWindow === null) viewService.toggleLabelInfo(true);
  });

  const widths = fromEvent(window, 'resize').pipe(
    map(() => window.innerWidth),
    debounceTime(QUIET_TIME),
  );
  const windowWidth = toSignal(widths, { initialValue: window.innerWidth });
  const narrowest = store.selectSignal(getLabelsBreakpoint);
  const breakpoint = store.selectSignal(getBreakpoint);
  const hasColumn = computed(() => layoutService.isVisible(UIElement.Column));
  const layout = store.selectSignal(getLayout);
  effect(() => {
    const isLarge = (breakpoint() ?? 0) >= BreakpointSize.Large;
    // A phone that lies on its side has a column, too.
    const room = windowWidth() - (hasColumn() && !isLarge ? COLUMN_WIDTH : 0);
    const areCollapsed = !!narrowest() && room < narrowest();
    // Beside a column, open or closed, no drawer tells of the selected label.
    const hasDrawer = layoutService.getViewLayout(layout()) === ViewLayout.Drawer;
    const mode = isLarge || !hasDrawer ? LabelCollapseMode.Toggle : LabelCollapseMode.None;
    untracked(() => store.dispatch(new LabelActions.SetLabelsCollapsed(areCollapsed, mode)));
  });
}
