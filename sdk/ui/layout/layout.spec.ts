/*
 * Checks the height unit left beside the site's header, and that the layout slice takes changes
 * and returns to its defaults. The second test runs the real `LayoutState` through dispatched
 * actions and reads it back with the selectors.
 */
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { provideTestStore } from '../../shell/testing/test-store';
import * as LayoutActions from './layout.actions';
import { LayoutStateDefaults, SiteHeaderType } from './layout.model';
import { getSidenav, getSiteHeader } from './layout.selectors';
import { LayoutState } from './layout.state';
import { viewportHeightUnit } from './viewport-height-unit';

describe('the site around the viewer', () => {
  // Of 800 pixels, 7.44 is a hundredth of 800 - 56, and 8 a hundredth of the whole. The header is
  // taken off only if it both shows and is counted.
  it.each([
    [SiteHeaderType.Application, true, 7.44],
    [SiteHeaderType.Hide, true, 8],
    [SiteHeaderType.Application, false, 8],
  ])('leaves, with header %s counted: %s, units of %s px', (header, isCounted, unit) => {
    vi.spyOn(window, 'innerHeight', 'get').mockReturnValue(800);
    expect(viewportHeightUnit(header, isCounted)).toBeCloseTo(unit);
    vi.restoreAllMocks();
  });

  it('comes back as it was', () => {
    TestBed.configureTestingModule({ providers: [provideTestStore([LayoutState])] });
    const store = TestBed.inject(Store);
    store.dispatch(new LayoutActions.ToggleSidenav(true));
    store.dispatch(new LayoutActions.SetHeader(SiteHeaderType.Hide));
    // `enabled` must outlast the toggle, which names only `open`.
    expect(store.selectSnapshot(getSidenav)).toEqual({ enabled: true, open: true });
    expect(store.selectSnapshot(getSiteHeader)).toBe(SiteHeaderType.Hide);
    store.dispatch(new LayoutActions.ResetLayout());
    expect(store.snapshot()['layout']).toEqual(LayoutStateDefaults);
  });
});
