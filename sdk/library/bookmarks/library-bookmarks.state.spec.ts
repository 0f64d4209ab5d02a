/*
 * Runs the library's bookmark state in a real store with a fake back end. A test dispatches
 * actions, answers the requests by hand, and then looks at the state, at the recorded actions or
 * at what was sent. The store, the HTTP controller and the record of actions are made anew for
 * each test. Afterwards no dispatch may have ended in an error and no request may be left
 * unmatched, so a test has to expect every request it causes.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { MatSnackBar } from '@angular/material/snack-bar';
import { Store } from '@ngxs/store';
import { of, Subject } from 'rxjs';
import { SetLookupForChapter } from '../../engine-bridge/particles/engine-particles.actions';
import { getTweenParticleLookup } from '../../engine-bridge/particles/engine-particles.selectors';
import { EngineParticlesState } from '../../engine-bridge/particles/engine-particles.state';
import { createPendoConfig } from '../../shell/analytics/pendo-config';
import { PENDO_CONFIG } from '../../shell/analytics/pendo.module';
import { ContentViewMode, readContentItem } from '../../shell/content-items/content-item';
import { ExportType } from '../../shell/environment/enums';
import { recordActions } from '../../shell/testing/record-actions';
import { provideTestStore } from '../../shell/testing/test-store';
import { STORY_CHAPTERS } from '../../story/chapters/story-chapters.model';
import { ModuleRecord } from '../../story/load/module-record';
import { STORY_THUMBNAILS } from '../../story/pictures/story-thumbnails.model';
import { ChapterImagesService, ChapterImageUpload } from '../images/chapter-images.service';
import * as BookmarksActions from './bookmarks.actions';
import { BOOKMARKS, BookmarksStateDefaults } from './bookmarks.model';
import * as selectors from './bookmarks.selectors';
import { LibraryBookmarksService } from './library-bookmarks.service';
import { LibraryBookmarksState } from './library-bookmarks.state';

const SAVE = '/ws/user/bookmark/v4/save';
const FILE = '/ws/organization/collection/content';
/**
 * Given to flush() as its options, this turns the answer into an HTTP error.
 */
const REFUSAL = { status: 403, statusText: 'Forbidden' };
const hearts = { group_id: 7, collection_id: 1, collection_name: 'Hearts' };
const uris = { small: '/s.jpg', large: '/l.jpg' };
/**
 * The address from which a view is read again once it was saved.
 */
const saved = (id: string) => `/ws/search/bookmarks?eid=${id}`;
/**
 * The closing "&" ends the id, so that 'b' does not match 'b1'. It relies on eid not being the
 * last parameter.
 */
const isDelete = (id: string) => (request: { method: string; urlWithParams: string }) =>
  request.method === 'DELETE' && request.urlWithParams.includes(`eid=${id}&`);

describe('LibraryBookmarksState', () => {
  let store: Store;
  let http: HttpTestingController;
  // Grows with each action, so seen.at(-1) is the latest one at that moment.
  let seen: any[];
  const failed = vi.fn();
  const state = () => store.selectSnapshot(BOOKMARKS);
  const types = () => seen.map(({ constructor }) => constructor.type.replace('[Bookmarks] ', ''));
  // Even a refused request must not make the dispatch fail: it has to come out as a failure
  // action. What does fail lands in the spy that afterEach checks.
  const dispatch = (action: object) => store.dispatch(action).subscribe({ error: failed });
  // Fills the list without a request, by the action that normally follows a load.
  const list = (...ids: string[]) =>
    dispatch(new BookmarksActions.LoadSuccess(ids.map((id) => readContentItem({ id }))));
  const ids = () => state().bookmarks.map(({ id }) => id);

  beforeEach(() => {
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        // Nobody is signed in here: there is no "auth".
        provideTestStore([LibraryBookmarksState, EngineParticlesState], {
          [STORY_CHAPTERS.getName()]: { chapters: [{ id: 'one' }] },
          [STORY_THUMBNAILS.getName()]: {
            thumbnails: new Map([['one', { chapterId: 'one', snapshot: 'blob:picture' }]]),
          },
        }),
        { provide: MatSnackBar, useValue: { open: vi.fn() } },
        { provide: PENDO_CONFIG, useValue: createPendoConfig() },
      ],
    });
    store = TestBed.inject(Store);
    http = TestBed.inject(HttpTestingController);
    seen = recordActions();
    // The spy is shared by all tests, so calls from an earlier one would otherwise count here.
    failed.mockClear();
  });
  afterEach(() => {
    expect(failed).not.toHaveBeenCalled();
    http.verify();
  });

  /** The open story, as it is written with the ids of the map. */
  function writeStory() {
    // The test store holds chapters but no story to serialize, so a small one is made up, with the
    // mapped id of chapter 'one'. The upload answers at once with the id it was given. Its spy is
    // returned so that a test can check the calls or put another answer in place.
    const service = TestBed.inject(LibraryBookmarksService);
    vi.spyOn(service, 'createBookmarkStory').mockImplementation((chapterIds) => ({
      story: { chapters: [{ id: chapterIds['one'] }] } as ModuleRecord,
    }));
    return vi
      .spyOn(TestBed.inject(ChapterImagesService), 'saveNewChapterImage')
      .mockImplementation((chapterId) => of({ chapterId, uris }));
  }

  it('keeps a new view with chapters and pictures of its own, and tells when it is filed', () => {
    const upload = writeStory();
    const lookup = { one: { blood: 'blood-1' } };
    dispatch(new SetLookupForChapter('one', lookup.one));
    const entry = { title: 'Heart', addCollections: [hearts] };
    // The false asks for new chapter ids, so the story that is sent must not contain 'one'.
    dispatch(new BookmarksActions.SaveBookmark(entry, false));
    const sent = http.expectOne(SAVE);
    const [chapter] = sent.request.body.index.chapters;
    // The addresses of the pictures are already in the body, which shows that the upload comes
    // before the save.
    expect(chapter).toEqual({ id: expect.not.stringMatching('one'), thumbnails: uris });
    expect(upload).toHaveBeenCalledExactlyOnceWith(chapter.id, 'blob:picture');
    // While the save is unanswered, the registering of the thumbnails is the latest action.
    expect(seen.at(-1).thumbnails.get(chapter.id)).toMatchObject({ urls: uris });
    // Only the written story gets new ids; the lookup of the open one still hangs on 'one'.
    expect(store.selectSnapshot(getTweenParticleLookup)).toEqual(lookup);

    // The save answers with an id alone, and the record is fetched in a second request.
    sent.flush({ id: 'b1' });
    http.expectOne(saved('b1')).flush({ bookmark_info: { id: 'b1' } });
    // The view itself is saved by now, so the flag is down although the filing is still open.
    expect(state().saving).toBe(false);
    const filing = http.expectOne(FILE);
    expect(filing.request.body).toEqual({
      group_id: 7,
      add_content: [
        { collection_id: 1, content_list: [{ content_type: 'bookmark', content_id: 'b1' }] },
      ],
      remove_content: [],
    });
    expect(types()).not.toContain('Bookmark Saved');
    filing.flush(null, REFUSAL);
    // A refused filing does not undo the save: the errors come first, and 'Bookmark Saved' still
    // closes the sequence.
    expect(types().slice(-4)).toEqual([
      ...['Update Bookmark Collections', 'Add Bookmark Collections Error'],
      ...['Update Bookmark Collections Error', 'Bookmark Saved'],
    ]);
    expect(store.selectSnapshot(selectors.getSelectedBookmark)?.id).toBe('b1');
  });

  it('changes a view in its place, without its story', () => {
    list('b0', 'b1');
    // The last argument leaves the story out, so nothing is written or uploaded before the
    // request.
    dispatch(new BookmarksActions.SaveBookmark({ id: 'b1', title: 'New' }, true, false));
    const sent = http.expectOne('/ws/user/bookmark/v4/update');
    expect(sent.request.body.index).toBeUndefined();
    sent.flush({ id: 'b1' });
    http.expectOne(saved('b1')).flush({ bookmark_info: { id: 'b1', title: 'New' } });
    expect(seen.at(-1)).toMatchObject({ method: 'update', story: null });
    // The changed view keeps its place behind 'b0'. It does not become the selected one, as only a
    // new view does.
    expect(state()).toMatchObject({ bookmarks: [{ id: 'b0' }, { title: 'New' }] });
    expect(state().selectedBookmark).toBeNull();
  });

  it('keeps a picture that is taken while the last one is being saved', () => {
    // A Subject keeps the upload open until the test lets it finish, which leaves time to change
    // the picture in the store.
    const uploads = new Subject<ChapterImageUpload>();
    writeStory().mockReturnValue(uploads);
    dispatch(new BookmarksActions.SaveBookmark({ id: 'b1' }, true));
    const newer = { chapterId: 'one', snapshot: 'blob:newer' };
    store.reset({
      ...store.snapshot(),
      [STORY_THUMBNAILS.getName()]: { thumbnails: new Map([['one', newer]]) },
    });
    uploads.next({ chapterId: 'one', uris });
    uploads.complete();
    // The addresses belong to the older picture, yet the newer snapshot stays registered, so that
    // a later save can upload it.
    expect(seen.at(-1).thumbnails.get('one')).toMatchObject({ snapshot: 'blob:newer', urls: uris });
    // The save goes on after the upload and has to be matched here, or http.verify() would report
    // it.
    http.expectOne('/ws/user/bookmark/v4/update').flush(null, REFUSAL);
  });

  it('stays busy after a refused save until that is called off', () => {
    dispatch(new BookmarksActions.SaveBookmark({ title: 'Heart' }, true, false));
    http.expectOne(SAVE).flush(null, REFUSAL);
    expect(types().at(-1)).toBe('Bookmark Save Failed');
    // A failure does not lower the flag; only calling the save off does.
    expect(state().saving).toBe(true);
    dispatch(new BookmarksActions.CancelSaveBookmark());
    expect(state().saving).toBe(false);
  });

  // The answer to the last request, the filing into a collection, decides the outcome. In the
  // second row the view 'b2' was saved before, and the copy still counts as failed.
  it.each([
    [{}, 'Copy Bookmark Success', 'b2'],
    [REFUSAL, 'Copy Bookmark Failure', undefined],
  ])('copies a view for the team: an answer like %j is a %s', async (answer, outcome, id) => {
    writeStory();
    const { Bookmark } = ExportType;
    const copy = new BookmarksActions.CopyBookmark('b1', 'Copy', Bookmark, 'en', { group_id: 7 }, [
      hearts,
    ]);
    dispatch(copy);
    const info = { id: 'b1', tags: ['mode-quiz'] };
    http.expectOne(saved('b1')).flush({ bookmark_info: info });
    const chapters = [{ id: 'one', thumbnails: uris }, { id: 'two' }];
    const story = { chapters, tweenParticleLookup: { one: {}, other: {} } };
    http.expectOne('/search/bookmarks/data?be=b1').flush({ bookmark: story });
    expect(state()).toMatchObject({ copying: true, saving: true });
    // Drawing is asynchronous, so expectOne is tried again until the request is there.
    const sent = await vi.waitFor(() => http.expectOne(SAVE)); // a picture is drawn before
    const { name, index, flags, is_content_copy, group_access } = sent.request.body;
    expect({ name, is_content_copy }).toEqual({ name: 'Copy', is_content_copy: '1' });
    // The source's tag 'mode-quiz' has to reach the copy as a flag.
    expect(flags.mode_quiz).toBe('1');
    expect(group_access).toMatchObject([{ group_id: 7 }]);
    const [first, second] = index.chapters;
    expect([first.id, second.id]).not.toContain('one');
    // Chapter 'two' came without thumbnails and must be sent with those of its upload.
    expect(second.thumbnails).toEqual(uris);
    // The key 'one' moves to the new chapter id, while 'other' belongs to no chapter and stays.
    expect(Object.keys(index.tweenParticleLookup)).toEqual([first.id, 'other']);

    sent.flush({ id: 'b2' });
    http.expectOne(saved('b2')).flush({ bookmark_info: { id: 'b2' } });
    http.expectOne(FILE).flush(null, answer);
    expect(types().at(-1)).toBe(outcome);
    expect(seen.at(-1).newBookmark?.id).toBe(id);
    expect(state()).toMatchObject({ copying: false, saving: false });
  });

  it('drops what was deleted, and nothing as long as one view is left', () => {
    list('a', 'b', 'c');
    dispatch(new BookmarksActions.DeleteBookmark('a'));
    http.expectOne(isDelete('a')).flush({});
    expect(ids()).toEqual(['b', 'c']);
    dispatch(new BookmarksActions.BulkDeleteBookmark(['b', 'c']));
    http.expectOne(isDelete('b')).flush({});
    // One refusal is enough to fail the whole group: the list keeps 'b' too, although its own
    // request went through.
    http.expectOne(isDelete('c')).flush({ error: { message: 'Not yours' } }, REFUSAL);
    expect(seen.at(-1)).toEqual(
      new BookmarksActions.BookmarkBulkDeleteFail(['b', 'c'], 'Not yours'),
    );
    expect(ids()).toEqual(['b', 'c']);
    const { length } = seen;
    dispatch(new BookmarksActions.BulkDeleteBookmark([]));
    // An empty group sends nothing and brings neither success nor failure; just the action itself
    // is recorded.
    expect(seen).toHaveLength(length + 1);
  });

  it('drops what left the collection that is shown', () => {
    list('a');
    const [view] = state().bookmarks;
    // The first round, with 'team', must leave the view in the list, which the check at the start
    // of the second round proves. Only 'collection' drops it.
    for (const category of ['team', 'collection']) {
      expect(ids()).toEqual(['a']);
      dispatch(new BookmarksActions.SetSelectedCategory(category));
      // The value 30 is the id of the content within the collection, and it is what the request
      // has to name.
      const contents = new Map([[hearts, 30]]);
      dispatch(new BookmarksActions.UpdateBookmarkCollections(view, [], contents));
      const sent = http.expectOne(FILE);
      expect(sent.request.body.remove_content).toEqual([
        { collection_id: 1, collection_content_id_list: [30] },
      ]);
      sent.flush({});
    }
    expect(ids()).toEqual([]);
  });

  it('empties the list for a new one, which may not come', () => {
    list('a');
    dispatch(new BookmarksActions.CheckBookmark('a', true));
    // 'b' is not in the list: checking does not ask whether a view is shown. Checking 'a' twice
    // adds it once.
    dispatch(new BookmarksActions.CheckBookmark('b', true));
    dispatch(new BookmarksActions.CheckBookmark('a', true));
    expect(state().checkedBookmarks).toEqual(['a', 'b']);
    dispatch(new BookmarksActions.LoadCollectionBookmarks(7, 1));
    expect(state()).toMatchObject({ loading: true, bookmarks: [], checkedBookmarks: [] });
    http.expectOne(() => true).flush(null, REFUSAL);
    expect(state().loading).toBe(false);
  });

  it('shows the list that was asked for last, and none that comes after the user has left', () => {
    const load = (id: number) => {
      dispatch(new BookmarksActions.LoadCollectionBookmarks(7, id));
      return http.expectOne((request) => request.url.includes(`&collection_id=${id}&`));
    };
    const first = load(1);
    const second = load(2);
    expect(first.cancelled).toBe(true);
    // The end of the first request must not lower the flag that the second one has raised.
    expect(state().loading).toBe(true);
    second.flush([{ collection_content: [{ id: 'a' }] }]);
    expect(ids()).toEqual(['a']);
    const late = load(3);
    dispatch(new BookmarksActions.Reset());
    expect(late.cancelled).toBe(true);
    expect(state()).toEqual(BookmarksStateDefaults);
  });

  it('knows the open story as the library does, until it is renamed', () => {
    const { getSelectedBookmark, getSelectedBookmarkViewMode } = selectors;
    expect(store.selectSnapshot(getSelectedBookmarkViewMode)).toBe('');
    dispatch(new BookmarksActions.SelectBookmark('a/b', ExportType.Module));
    // The record comes back under another id, but the selected one has to carry 'a/b', the id it
    // was asked for.
    const reply = [{ id: 'Condition.content.a.b.json', type: 'module', tags: ['mode-content'] }];
    http.expectOne((request) => request.url.startsWith('/search/conditions')).flush(reply);
    expect(store.selectSnapshot(getSelectedBookmark)?.id).toBe('a/b');
    expect(store.selectSnapshot(getSelectedBookmarkViewMode)).toBe('mode-content');
    dispatch(new BookmarksActions.SetBookmarkText('Mine'));
    dispatch(new BookmarksActions.SetBookmarkViewMode(ContentViewMode.Quiz));
    const changed = { id: 'a/b', title: 'Mine', viewMode: 'mode-quiz' };
    expect(store.selectSnapshot(getSelectedBookmark)).toMatchObject(changed);
  });
});
