/*
 * Drives GalleryState through its actions and checks it through the selectors, with HTTP answered
 * by a testing backend. The helpers carry most of the work: find sets a config and starts a
 * search, show puts items in without a request, and ids reads the page that would be shown. The
 * tests run as a native application with the model 'a' offline, and end with a check that no
 * request went unclaimed.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { OrvexWindowAPI } from '../../api/orvex-window-api';
import { readContentItem } from '../../shell/content-items/content-item';
import { environment } from '../../shell/environment/environment';
import { provideTestStore } from '../../shell/testing/test-store';
import { SORT_OPTIONS } from '../bookmarks/bookmarks.model';
import * as GalleryActions from './gallery.actions';
import {
  GALLERY,
  GallerySearchConfig,
  GallerySearchOptions,
  GalleryStateDefaults,
} from './gallery.model';
import * as selectors from './gallery.selectors';
import { GalleryState } from './gallery.state';

const REFUSAL = { status: 403, statusText: 'Forbidden' };
const [RELEVANCE] = SORT_OPTIONS;

describe('GalleryState', () => {
  let store: Store;
  let http: HttpTestingController;
  const state = () => store.selectSnapshot(GALLERY);
  // The config goes first because SearchStudio has none of its own. RELEVANCE is given since ids
  // would be undefined without an order.
  const find = (config: GallerySearchConfig) =>
    store.dispatch([
      new GalleryActions.SetSearchConfig(config, new GallerySearchOptions('', RELEVANCE)),
      new GalleryActions.SearchStudio(),
    ]);
  const ids = () => store.selectSnapshot(selectors.getFilteredResults)?.items.map(({ id }) => id);
  const show = (items: object[]) =>
    store.dispatch(new GalleryActions.SearchSuccess(items.map(readContentItem)));

  // Read before the hook below changes it, for afterEach to put back.
  const { native } = environment;
  beforeEach(() => {
    environment.native = true;
    TestBed.configureTestingModule({
      // Nobody is signed in here: there is no "auth".
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        provideTestStore([GalleryState]),
      ],
    });
    store = TestBed.inject(Store);
    http = TestBed.inject(HttpTestingController);
    vi.spyOn(OrvexWindowAPI, 'getOfflineModelIDList').mockReturnValue(['a']);
  });
  afterEach(() => {
    environment.native = native;
    vi.restoreAllMocks();
    // Fails the test if a request was sent that no expectOne claimed.
    http.verify();
  });

  // A row holds a config, the address it must ask for, the reply and the ids then shown. In the
  // first, two items come back but the tag 'Downloaded' keeps just the offline 'a'. In the third,
  // '&' and '=' are encoded, so the query 'a&dir=b' cannot add a parameter. The Mezzan rows list a
  // folder, and their ids lose '/content/modules/' and '.json'; the query that ends in '.json'
  // becomes part of the path instead.
  it.each<[GallerySearchConfig, string, object, string[]]>([
    [
      { type: 'Category', categoryId: 'all', query: 'a', tags: ['', 'Downloaded'] },
      '/search?k=a&t=%22live%22&il=en&ol=en&odns=true',
      [{ id: 'a' }, { id: 'b' }],
      ['a'],
    ],
    [{ type: 'Community' }, '/ws/search/bookmarks/public?q=&page_size=10000', [{ id: 'b' }], ['b']],
    [
      { type: 'Internal', query: 'a&dir=b', directory: 'x' },
      '/ws/search/internal?k=a%26dir%3Db&dir=x',
      [{ id: 'a' }],
      ['a'],
    ],
    [
      { type: 'Mezzan', primary: 'demos', secondary: 'x', query: 'Heart' },
      '/cdb/ls/content/modules/demos/x',
      { contents: [{ name: '/content/modules/demos/x/my Heart.json' }, { name: 'a/heart.json' }] },
      ['demos/x/my Heart'],
    ],
    [
      { type: 'Mezzan', primary: 'demos', query: 'a/b.json' },
      '/cdb/ls/content/modules/demos/a/b.json',
      { contents: [{ name: '/content/modules/demos/a/b.json' }] },
      ['demos/a/b'],
    ],
    [
      { type: 'Mezzan', query: 'Heart' },
      '/cdb/ls/content/modules/',
      { contents: [{ name: '/content/modules/Heart.json' }] },
      ['Heart'],
    ],
  ])('searches for %j', (config, address, reply, found) => {
    find(config);
    expect(state().loading).toBe(true);
    const steps: unknown[] = [];
    // Subscribing emits the current value at once, and each emission also records the ids. Had
    // loading dropped before the results were stored, the last entry would be [].
    store.select(selectors.getLoading).subscribe((loading) => steps.push(loading, ids()));
    http.expectOne(address).flush(reply);
    expect(steps).toEqual([true, [], false, found]);
  });

  it('shows what was asked for last, and nothing once the user has left', () => {
    find({ type: 'Community', query: 'a' });
    find({ type: 'Community', query: 'b' });
    const address = (query: string) => `/ws/search/bookmarks/public?q=${query}&page_size=10000`;
    // The second search cancels the first, so an older reply cannot overwrite a newer one; loading
    // stays true for the search that goes on.
    expect(http.expectOne(address('a')).cancelled).toBe(true);
    expect(state().loading).toBe(true);
    http.expectOne(address('b')).flush([{ id: 'b' }]);
    expect(ids()).toEqual(['b']);
    expect(state().loading).toBe(false);
    find({ type: 'Community', query: 'c' });
    store.dispatch(new GalleryActions.Reset());
    expect(http.expectOne(address('c')).cancelled).toBe(true);
    expect(state()).toEqual(GalleryStateDefaults);
  });

  it('keeps what it found when the next search fails', () => {
    show([{ id: 'a' }, { id: 'b' }]);
    // CheckItem follows CheckAll to show that 'a' is not listed twice.
    store.dispatch([new GalleryActions.CheckAll(), new GalleryActions.CheckItem('a', true)]);
    expect(state().checkedResults).toEqual(['a', 'b']);
    const failed = vi.fn();
    find({ type: 'Mezzan', primary: 'demos' }).subscribe({ error: failed });
    // Starting a search drops the checks at once, while the old results stay.
    expect(state()).toMatchObject({ loading: true, checkedResults: [] });
    http.expectOne(() => true).flush(null, REFUSAL);
    // No request is expected for '..': the search ends before it sends one, or verify would
    // complain. Neither failure reaches the subscriber as an error.
    find({ type: 'Mezzan', primary: '..' }).subscribe({ error: failed });
    expect(state().loading).toBe(false);
    expect(ids()).toEqual(['a', 'b']);
    expect(failed).not.toHaveBeenCalled();
  });

  it('shows a page of the results, in an order that somebody has chosen', () => {
    // No options are set yet, so there is no order and hence no page.
    show(Array.from({ length: 60 }, (_, index) => ({ id: `${index}` })));
    expect(ids()).toBeUndefined();
    store.dispatch(
      new GalleryActions.SetSearchOptions({ sortBy: RELEVANCE, pageSize: 25, offset: 50 }),
    );
    // The page starts at 50 and just 10 of the 60 items are left, fewer than the 25 asked for.
    expect(ids()).toHaveLength(10);
    expect(store.selectSnapshot(selectors.getFilteredResults)?.total).toBe(60);
  });

  it('knows by which tags the results are narrowed, and by which they can be', () => {
    const getTags = () => [...store.selectSnapshot(selectors.getActiveTags)];
    expect(getTags()).toEqual([]);
    store.dispatch(new GalleryActions.SearchCategory('public'));
    expect(state().searchConfig).toMatchObject({ type: 'Community', categoryId: 'public' });
    // The map keeps the order of the entries, and the tags in the config follow it.
    const tags = new Map([...Object.entries({ Type: 'Anatomy', Downloaded: '' })]);
    store.dispatch(new GalleryActions.SetActiveTags(tags));
    expect(state().searchConfig).toMatchObject({ type: 'Community', tags: ['Anatomy', ''] });
    expect(getTags()).toEqual([
      ['Type', 'Anatomy'],
      ['', ''],
    ]);
    expect(store.selectSnapshot(selectors.getActiveTagsCount)).toBe(1);
    // A new category starts without the tags of the search before it.
    store.dispatch(new GalleryActions.SearchCategory('all'));
    expect(getTags()).toEqual([]);

    // Covers a tag in the wrong case, a duplicate across items and tags that are null; 'a' adds
    // 'Downloaded' by being offline.
    show([
      { id: 'b', tags: ['tour', 'quiz', 'Tour'] },
      { id: 'a', tags: ['Quiz', 'Tissue'] },
      { id: 'c', tags: null },
    ]);
    const available = ['Quiz', 'Tour', 'Tissue', 'Downloaded'];
    expect(store.selectSnapshot(selectors.getAvailableTags)).toEqual(available);
  });

  it.each([
    ['Category', 4, 'module'],
    ['Mezzan', 2, 'module'],
    ['Private', 5, 'bookmark'],
  ] as const)('a search of the type %s can be sorted in %d ways', (type, count, group) => {
    expect(store.selectSnapshot(selectors.getSearchType)).toBeNull();
    store.dispatch(new GalleryActions.SetSearchConfig({ type }));
    // Private gets recent, both titles and the authors. That makes 5, so SORT_OPTIONS has to hold
    // two entries after the titles.
    expect(store.selectSnapshot(selectors.getSortOptions)).toHaveLength(count);
    expect(store.selectSnapshot(selectors.getSearchGroup)).toBe(group);
  });
});
