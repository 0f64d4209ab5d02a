import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { BreakpointSize } from '../../shell/elements/breakpoint.model';
import { provideTestStore } from '../../shell/testing/test-store';
import { ViewStateDefaults } from '../../shell/view/view.model';
import { getLabelsCollapsed, getLabelsCollapsedMode } from '../../story/labels/labels.selectors';
import { LabelsState } from '../../story/labels/labels.state';
import { LayoutService } from '../../ui/layout/layout.service';
import { ViewService } from '../../ui/view-service/view.service';
import { watchLabelSpace } from './label-space';

const { Small, Medium, Large } = BreakpointSize;

it.each([
  ['a phone', 390, Small, false, true, 'none'],
  ['a phone on its side', 740, Medium, false, false, 'none'],
  ['a phone on its side beside the column', 740, Medium, true, true, 'toggle'],
  ['a wide page', 1000, Large, true, false, 'toggle'],
])(
  'folds labels where the model has no room for them: %s',
  (_, width, breakpoint, hasColumn, areFolded, mode) => {
    vi.spyOn(window, 'innerWidth', 'get').mockReturnValue(width);
    const slices = { breakpoint: { breakpoint }, view: ViewStateDefaults };
    TestBed.configureTestingModule({ providers: [provideTestStore([LabelsState], slices)] });
    TestBed.overrideProvider(LayoutService, { useValue: { isVisible: () => hasColumn } });
    TestBed.overrideProvider(ViewService, { useValue: {} });
    TestBed.runInInjectionContext(() => watchLabelSpace());
    TestBed.tick();
    const store = TestBed.inject(Store);
    expect(store.selectSnapshot(getLabelsCollapsed)).toBe(areFolded);
    expect(store.selectSnapshot(getLabelsCollapsedMode)).toBe(mode);
    vi.restoreAllMocks();
  },
);
