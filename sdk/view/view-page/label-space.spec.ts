import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { BreakpointSize } from '../../shell/elements/breakpoint.model';
import { ViewLayout } from '../../shell/elements/ui-elements';
import { provideTestStore } from '../../shell/testing/test-store';
import { ViewStateDefaults } from '../../shell/view/view.model';
import { getLabelsCollapsed, getLabelsCollapsedMode } from '../../story/labels/labels.selectors';
import { LabelsState } from '../../story/labels/labels.state';
import { LayoutService } from '../../ui/layout/layout.service';
import { ViewService } from '../../ui/view-service/view.service';
import { watchLabelSpace } from './label-space';

const { Small, Medium, Large } = BreakpointSize;
const { Column, Drawer } = ViewLayout;

// An open column takes 320 px unless the breakpoint is large. A phone on its side has 740 px and
// doesn't fold, but beside the column 740 - 320 = 420 are left, and it does. The wide page keeps
// its whole 1000. Only the first case has a drawer to tell of the label, hence 'none'.
it.each([
  ['a phone', 390, Small, Drawer, false, true, 'none'],
  ['a phone whose column is closed', 390, Small, Column, false, true, 'toggle'],
  ['a phone on its side', 740, Medium, Column, false, false, 'toggle'],
  ['a phone on its side beside the column', 740, Medium, Column, true, true, 'toggle'],
  ['a wide page', 1000, Large, Column, true, false, 'toggle'],
])(
  'folds labels where the model has no room for them: %s',
  (_, width, breakpoint, layout, hasColumn, areFolded, mode) => {
    // Comes before the call that watches, which reads the width at once as its initial value. No
    // resize follows.
    vi.spyOn(window, 'innerWidth', 'get').mockReturnValue(width);
    // The width below which labels fold comes from the defaults of the view. Changing it there can
    // change which cases fold.
    const slices = { breakpoint: { breakpoint }, view: ViewStateDefaults };
    TestBed.configureTestingModule({ providers: [provideTestStore([LabelsState], slices)] });
    const layoutService = { isVisible: () => hasColumn, getViewLayout: () => layout };
    TestBed.overrideProvider(LayoutService, { useValue: layoutService });
    TestBed.overrideProvider(ViewService, { useValue: {} });
    TestBed.runInInjectionContext(() => watchLabelSpace());
    // The effect that folds the labels runs only with this tick.
    TestBed.tick();
    const store = TestBed.inject(Store);
    expect(store.selectSnapshot(getLabelsCollapsed)).toBe(areFolded);
    expect(store.selectSnapshot(getLabelsCollapsedMode)).toBe(mode);
    // The getter sits on the window that all cases share.
    vi.restoreAllMocks();
  },
);
