/*
 * Follows the drawer from action to overlay with GalleryState in the store, clicking its parts in
 * the document. It starts without results, adds one that is available offline, toggles the
 * Downloaded pill on and off and finally clicks the backdrop.
 */
import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { OrvexWindowAPI } from '../../api/orvex-window-api';
import { readContentItem } from '../../shell/content-items/content-item';
import { environment } from '../../shell/environment/environment';
import { provideTestStore } from '../../shell/testing/test-store';
import { SearchSuccess, SetSearchConfig, ShowFilters } from './gallery.actions';
import { getActiveTagsCount, getShowFilters } from './gallery.selectors';
import { GalleryState } from './gallery.state';

describe('the filters of the gallery', () => {
  it('lie over the page until somebody presses beside them', async () => {
    const { native } = environment;
    // Registered before the change, so the flag is restored even if an expectation fails.
    onTestFinished(() => void (environment.native = native));
    // Without it the Downloaded group is missing and, away from the explore route, no pill would
    // be rendered.
    environment.native = true;
    vi.spyOn(OrvexWindowAPI, 'getOfflineModelIDList').mockReturnValue(['a']);
    TestBed.configureTestingModule({
      providers: [provideHttpClient(), provideTestStore([GalleryState])],
    });
    const store = TestBed.inject(Store);
    const count = () => store.selectSnapshot(getActiveTagsCount);
    const getPill = () => document.querySelector<HTMLButtonElement>('button[app-pill-button]')!;
    const waitForPill = (isSelected: boolean) =>
      vi.waitFor(() => expect(getPill()?.ariaPressed).toBe(`${isSelected}`));

    store.dispatch(new ShowFilters(true));
    expect(document.querySelector('app-gallery-drawer')).toBeNull();
    store.dispatch([new SetSearchConfig({ type: 'Private' }), new ShowFilters(true, true)]);
    // A second request while the drawer is open must not add another one.
    store.dispatch(new ShowFilters(true, true));
    await waitForPill(false);
    expect(document.querySelectorAll('app-gallery-drawer')).toHaveLength(1);
    expect(getPill().textContent.trim()).toBe('Downloaded');
    expect(getPill().disabled).toBe(true);
    // The id is on the offline list, which makes 'Downloaded' an available tag and enables the
    // pill.
    store.dispatch(new SearchSuccess([readContentItem({ id: 'a' })]));
    await vi.waitFor(() => expect(getPill().disabled).toBe(false));
    getPill().click();
    await waitForPill(true);
    expect(count()).toBe(1);
    getPill().click();
    await waitForPill(false);
    // The cleared group leaves an empty text in the tags, which the count passes over.
    expect(count()).toBe(0);

    document.querySelector<HTMLElement>('.cdk-overlay-backdrop')!.click();
    expect(store.selectSnapshot(getShowFilters)).toBe(false);
    expect(document.querySelector('app-gallery-drawer')).toBeNull();
  });
});
