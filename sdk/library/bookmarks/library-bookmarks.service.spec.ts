/*
 * Tests LibraryBookmarksService against a faked back end: the requests it sends and what it makes
 * of the replies. Each test first calls start, which fills the shared service and http variables.
 * Replies are then flushed by hand, and a later request can't be expected until the reply it
 * depends on has been given.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { AUTH } from '../../account/auth/auth.model';
import { ContentViewMode, readContentItem } from '../../shell/content-items/content-item';
import { ExportType } from '../../shell/environment/enums';
import { provideTestStore } from '../../shell/testing/test-store';
import { ModuleRecord } from '../../story/load/module-record';
import { BookmarkEntry } from './bookmark-entry';
import { LibraryBookmarksService } from './library-bookmarks.service';

/**
 * Asked both by getBookmarkModel and by the service itself after a save, to read the record back.
 */
const SAVED = '/ws/search/bookmarks?eid=b1';
const REFUSAL = { status: 403, statusText: 'Forbidden' };

describe('LibraryBookmarksService', () => {
  let service: LibraryBookmarksService;
  let http: HttpTestingController;

  /** Without a role nobody is signed in, and there is no "auth". */
  function start(role?: string[]): void {
    const user_role = { role_name: 'x', permissions: role };
    const auth = { userProfile: { organizations: [{ id: 7, user_role }] } };
    // An empty role list is truthy, so start([]) signs in a user without permissions, while
    // start() leaves "auth" out of the store.
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        provideTestStore([], role && { [AUTH.getName()]: auth }),
      ],
    });
    service = TestBed.inject(LibraryBookmarksService);
    http = TestBed.inject(HttpTestingController);
  }
  // Fails a test that leaves a request unexpected, which also proves that no surplus requests were
  // sent.
  afterEach(() => http.verify());

  const story = (members: object) => members as ModuleRecord;
  // Each row has an entry, the last word of the address and the body without its product type. The
  // second entry isn't an owner's, so its public_access is not sent. The third has one chapter and
  // thus user_generated_tour '0'; the fourth has no chapters, and the flag is missing.
  it.each<[BookmarkEntry, string, object]>([
    [{ title: 'A' }, 'save', { name: 'A' }],
    [
      { id: 'b1', title: 'A', index: story({ chapters: [] }), public_access: true },
      'update',
      { eid: 'b1', name: 'A', index: { chapters: [] } },
    ],
    [
      { isOwner: true, remove_group_access: [{ group_id: 7 }], index: story({ chapters: [{}] }) },
      'save',
      {
        index: { chapters: [{}] },
        group_access: [{ group_id: 7, member_edit: '', visibility: '', remove: '1' }],
        public_access: '',
        flags: {
          ...{ user_generated_tour: '0', animated: '0', mode_quiz: '0', mode_content: '0' },
          quiz: '0',
        },
        is_content_copy: '',
      },
    ],
    [
      {
        ...{ isOwner: true, public_access: false, is_content_copy: true },
        add_group_access: [{ group_id: 7, group_name: 'Team', member_edit: true, visible: false }],
        index: story({ tags: ['animated'], quizSettings: { enabled: true } }),
        viewMode: ContentViewMode.Quiz,
      },
      'save',
      {
        index: { tags: ['animated'], quizSettings: { enabled: true } },
        group_access: [
          { group_id: 7, group_name: 'Team', member_edit: '1', visibility: '0', remove: '' },
        ],
        public_access: '0',
        flags: { animated: '1', mode_quiz: '1', mode_content: '0', quiz: '1' },
        is_content_copy: '1',
      },
    ],
  ])('sends %j', (entry, verb, body) => {
    start();
    const done = vi.fn();
    service.saveBookmark(entry).subscribe(done);
    const sent = http.expectOne(`/ws/user/bookmark/v4/${verb}`);
    // Compares the body as the JSON text carries it, where undefined keys are gone.
    expect(JSON.parse(sent.request.serializeBody() as string)).toEqual({
      ...body,
      app_producttype: 'web',
    });
    sent.flush({ id: 'b1' });
    // The save was answered with an id alone, so the full record is fetched before the caller gets
    // anything. Its tag mode-quiz turns into the view mode.
    http.expectOne(SAVED).flush({ bookmark_info: { id: 'b1', tags: ['mode-quiz'] } });
    expect(done.mock.lastCall).toMatchObject([
      { id: 'b1', type: 'bookmark', viewMode: 'mode-quiz' },
    ]);
  });

  it('asks three times, and then has found nothing', () => {
    // The clock must be faked before subscribing, or the waits between requests would run in real
    // time.
    vi.useFakeTimers();
    start();
    const seen = { next: vi.fn(), error: vi.fn(), complete: vi.fn() };
    service.getBookmarkModel('b1').subscribe(seen);
    // Each round refuses one request and lets a second pass, after which expectOne needs the next
    // to be there. Even the third refusal completes the stream only after the wait.
    for (let request = 0; request < 3; request++) {
      http.expectOne(SAVED).flush(null, REFUSAL);
      expect(seen.complete).not.toHaveBeenCalled();
      vi.advanceTimersByTime(1000);
    }
    expect(seen.complete).toHaveBeenCalled();
    expect(seen.next).not.toHaveBeenCalled();
    expect(seen.error).not.toHaveBeenCalled();
  });

  it('lists what the team can reach, its views first', () => {
    start();
    const done = vi.fn();
    service.getOrganizationContent(7, 'a&b').subscribe(done);
    // The ampersand must be escaped, or it would begin a new parameter. Of these only b1 passes:
    // it is tagged enterprise and its group '7' matches the number 7. The second belongs to
    // another group, and the third lacks the tag.
    http.expectOne('/ws/search/bookmarks/private?q=a%26b&page_size=10000').flush([
      { id: 'b1', tags: ['enterprise'], group_access: [{ group_id: 8 }, { group_id: '7' }] },
      { id: 'b2', tags: ['enterprise'], group_access: [{ group_id: 8 }] },
      { id: 'b3', group_access: [{ group_id: 7 }] },
    ]);
    // The first has the id 7 but at user level, and the second is group 8, so m3 alone remains.
    http.expectOne('/ws/search/conditions/private?q=a%26b&page_size=10000').flush([
      { id: 'm1', module_accessor_level: 'user', module_accessor_id: 7 },
      { id: 'm2', module_accessor_level: 'group', module_accessor_id: 8 },
      { id: 'm3', module_accessor_level: 'group', module_accessor_id: 7 },
    ]);
    expect(done.mock.lastCall![0].map(({ id }: { id: string }) => id)).toEqual(['b1', 'm3']);
  });

  it('says why a view could not be deleted', () => {
    start();
    const failed = vi.fn();
    const address = '/ws/user/bookmark/v4/delete?eid=a%26b&app_producttype=web';
    // The second reply has no body, and must still give an empty text rather than undefined.
    for (const reply of [{ error: { message: 'Not yours' } }, null]) {
      service.deleteBookmark('a&b').subscribe({ error: failed });
      http.expectOne(address).flush(reply, REFUSAL);
    }
    expect(failed.mock.calls).toEqual([['Not yours'], ['']]);
  });

  // Rows hold permissions, item and expected badges. Badges have their own order: the tags quiz,
  // animated come out as Animated, Quiz. Neither ownership nor editBookmarks alone lifts View
  // Only. With editTeamBookmarks a group must grant member_edit; with editAllTeamBookmarks any
  // group entry will do, but an empty list won't.
  it.each<[string[] | undefined, object, string[]]>([
    [undefined, { tags: ['quiz', 'animated'] }, ['View Only', 'Animated', 'Quiz']],
    [[], { is_owner: true }, ['View Only']],
    [[], { type: ExportType.Module, tags: ['tour'] }, ['Tour']],
    [['editBookmarks'], {}, ['View Only']],
    [['editBookmarks', 'editTeamBookmarks'], { group_access: [{}] }, ['View Only']],
    [['editBookmarks', 'editTeamBookmarks'], { group_access: [{ member_edit: true }] }, []],
    [['editBookmarks', 'editAllTeamBookmarks'], { group_access: [{}] }, []],
    [['editBookmarks', 'editAllTeamBookmarks'], { group_access: [] }, ['View Only']],
  ])('with the permissions %j, marks %j as %j', (permissions, item, badges) => {
    // An undefined first column acts like start without a role, so that row is for a visitor who
    // isn't signed in.
    start(permissions);
    expect(service.getGalleryTags(readContentItem(item))).toEqual(badges);
  });

  it('puts the translation in the place of a view, if there is one', () => {
    start();
    const done = vi.fn();
    // Run twice below, first with a translation and then without one.
    const translate = () =>
      service.translateBookmark('b1', 'a/b.json', ExportType.Module, 'de').subscribe(done);
    // Nine times nine characters make 81, enough to show that the name is cut to 60.
    const displayName = 'Das Herz '.repeat(9);
    const story = '/search/bookmarks/data?be=b1';
    translate();
    http.expectOne(story).flush({ bookmark: { displayName: 'Heart' } });
    http.expectOne('/tr/de/a/b.json').flush({ displayName });
    const sent = http.expectOne('/ws/user/bookmark/v4/update');
    expect(sent.request.body).toMatchObject({ eid: 'b1', name: displayName.slice(0, 60) });
    sent.flush({ id: 'b1' });
    http.expectOne(SAVED).flush({ bookmark_info: { id: 'b1' } });
    translate();
    http.expectOne(story).flush({ bookmark: {} });
    // Without a translation no update may follow; http.verify would report one.
    http.expectOne('/tr/de/a/b.json').flush(null, { status: 404, statusText: 'Not Found' });
    // Both rounds yield the id that was passed in, so a missing translation is no error to the
    // caller.
    expect(done.mock.calls).toEqual([['b1'], ['b1']]);
  });
});
