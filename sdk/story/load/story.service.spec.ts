/*
 * Checks the story service against a faked HTTP backend: translation and its fallback, retries,
 * the paths it asks for, and the removal of modules from a started engine. The `get` helper
 * subscribes at once and writes what comes into the shared `story` and `failed`, which are reset
 * before each test. Replies are flushed by hand, so outcomes can be read right after a flush
 * without awaiting.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { ExportType } from '../../shell/environment/enums';
import { startEngine } from '../../shell/testing/start-engine';
import { provideTestStore } from '../../shell/testing/test-store';
import { ModuleRecord } from './module-record';
import { StoryService } from './story.service';

const { Bookmark, Module } = ExportType;

/**
 * A function, as translating changes the record in place: a shared object would carry German texts
 * into the next reply and into the expected value.
 */
const createRecord = () => ({
  displayName: 'Heart',
  description: 'A muscle',
  sceneGraph: [
    {
      objectId: 'root',
      displayName: 'Root',
      objects: [{ objectId: 'group', objects: [{ objectId: 'valve', displayName: 'Valve' }] }],
    },
  ],
  chapters: [
    {
      displayName: 'One',
      description: 'First',
      hotspots: [{ title: 'Aorta', description: 'Large' }, { title: 'Vein' }],
      quizQuestions: [
        {
          type: 'multiple-choice',
          questionPrompt: [{ markdown: 'Which?' }, { markdown: 'Why?' }],
          data: { options: [{ value: '0', label: 'This' }] },
        },
        {
          type: 'label-anatomy',
          data: { options: [{ value: '0', label: { title: 'Slot', description: 'Here' } }] },
        },
      ],
    },
    { displayName: 'Two', annotations: [{ title: 'Pin' }] },
  ],
});

describe('StoryService', () => {
  let service: StoryService;
  let http: HttpTestingController;
  let story: ModuleRecord | undefined;
  let failed: boolean;

  const get = (id: string, type: ExportType, lang?: string) =>
    service.getStory(id, type, lang).subscribe({
      next: (record) => (story = record),
      error: () => (failed = true),
    });

  beforeEach(() => {
    TestBed.configureTestingModule({
      providers: [provideTestStore([]), provideHttpClient(), provideHttpClientTesting()],
    });
    service = TestBed.inject(StoryService);
    http = TestBed.inject(HttpTestingController);
    story = undefined;
    failed = false;
  });

  it('translates a story by the places of its texts', () => {
    get('x/heart', Module, 'de');
    http.expectOne('/content/modules/x/heart.json').flush(createRecord());
    // The gaps are part of the test: an empty description, a hotspot without a title, one prompt
    // of two and one chapter of two. Each must leave the original text standing.
    http.expectOne('/tr/de/x/heart.json').flush({
      displayName: 'Herz',
      description: '',
      objects: { root: 'Wurzel', valve: 'Klappe' },
      chapters: [
        {
          title: 'Eins',
          description: 'Erstes',
          hotspots: [{ title: 'Hauptschlagader' }, { description: 'Ohne Titel' }],
          quizQuestions: [
            {
              questionPrompt: [{ markdown: 'Welche?' }],
              data: { options: [{ label: 'Diese' }] },
            },
            { data: { options: [{ label: { title: 'Platz', description: 'Hier' } }] } },
          ],
        },
      ],
    });

    const expected = createRecord();
    const [chapter] = expected.chapters;
    const [choice, labels] = chapter.quizQuestions!;
    expected.displayName = 'Herz';
    // Only the valve, two levels below the root, gets its new name. The root stays 'Root' although
    // the reply names it.
    expected.sceneGraph[0].objects[0].objects[0].displayName = 'Klappe';
    Object.assign(chapter, { displayName: 'Eins', description: 'Erstes' });
    chapter.hotspots![0].title = 'Hauptschlagader';
    choice.questionPrompt![0].markdown = 'Welche?';
    choice.data.options[0].label = 'Diese';
    labels.data.options[0].label = { title: 'Platz', description: 'Hier' };
    // `lang` is added only when a translation was applied, and tells the page which language the
    // words are in.
    expect(story).toEqual({ ...expected, lang: 'de' });
  });

  it('brings a story untranslated when its translation is missing', () => {
    get('48Ab', Bookmark, 'fr');
    const answer = () =>
      http.expectOne('/search/bookmarks/data?be=48Ab').flush({ bookmark: createRecord() });
    answer();
    // A 404 doesn't count as busy, so the translation is given up at once and the record is asked
    // for a second time.
    http.expectOne('/search/bookmarks/tr/fr/48Ab').flush('', { status: 404, statusText: '-' });
    expect(story).toBeUndefined();
    answer();
    expect(story).toEqual(createRecord());
  });

  // Each row lists the replies to one translation request after another. The third attempt
  // succeeds in the first row; in the second, four refusals end the waiting and the English name
  // stays.
  it.each([
    { answers: [503, 429, 200], name: 'Herz' },
    { answers: [503, 503, 503, 503], name: 'Heart' },
  ])('waits for a translation while the server is busy, but not for long: $answers', (row) => {
    // RxJS timers run on `setInterval` and `Date`, so faking these is enough to move the waiting
    // forward by hand.
    vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
    // `match` accepts any number of requests, also none. At the end, only the row that gave up has
    // asked for the record again.
    const sendRecords = () =>
      http.match('/content/modules/x/heart.json').forEach((sent) => sent.flush(createRecord()));
    get('x/heart', Module, 'de');
    sendRecords();
    for (const status of row.answers) {
      const request = http.expectOne('/tr/de/x/heart.json');
      request.flush({ displayName: 'Herz' }, { status, statusText: '-' });
      // Long enough for the next attempt to be under way, which `expectOne` then requires.
      vi.advanceTimersByTime(4000);
    }
    sendRecords();
    expect(story!.displayName).toBe(row.name);
  });

  // Slashes stay as separators while the other special characters are encoded. A null stands for
  // an id that is refused: the subscriber gets an error, and `verify` finds that no request went
  // out.
  it.each([
    ['a b/c?d=1#e', '/content/modules/a%20b/c%3Fd%3D1%23e.json'],
    ['../../ws/x?a=', null],
    ['x/..\\..\\ws', null],
    ['x//y', null],
  ])('asks for "%s" in its own place only', (id, url) => {
    get(id, Module);
    if (url) http.expectOne(url);
    expect(failed).toBe(!url);
    http.verify();
  });

  it('fails when a reply holds no bookmark', () => {
    get('48Ab', Bookmark);
    http.expectOne(() => true).flush({});
    expect(failed).toBe(true);
  });

  it('answers all who want a module removed, also when it has gone', () => {
    startEngine();
    const removed = vi.fn();
    // The engine holds nothing yet, and still the caller must get an answer.
    service.unloadStory(null).subscribe(removed);
    expect(removed).toHaveBeenCalledTimes(1);

    service.buildStory('x/heart', createRecord()).subscribe();
    const { modules } = Orvex;
    // The stub never calls back by itself, which keeps the removal running while more callers join
    // it.
    const deactivate = vi.spyOn(modules, 'deactivate').mockImplementation(() => {});
    service.unloadStory(null).subscribe(removed);
    service.unloadStory('x/heart').subscribe(removed);
    expect(deactivate).toHaveBeenCalledTimes(1);
    // The third argument is the engine's callback. Calling it lets the removal go on to unload and
    // destroy the module.
    deactivate.mock.calls[0][2]!();
    service.unloadStory('x/heart').subscribe(removed);
    // One answer from the empty engine, two from the shared removal and one after the module had
    // gone make four.
    expect(removed).toHaveBeenCalledTimes(4);
    expect(modules.modules).toEqual({});
  });
});
