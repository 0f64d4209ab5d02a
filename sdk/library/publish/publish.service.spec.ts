/*
 * Checks the addresses, embed codes and CSV table that PublishService makes, with HTTP and the
 * snack bar faked and a fixed base address. Addresses and codes are compared as whole strings, so
 * the order of parameters and attributes counts. Where requests are involved, a test subscribes
 * first, then answers them one by one and looks at what came out. For the table, the browser's
 * download calls are caught, so that its text and file name can be read.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { MatSnackBar } from '@angular/material/snack-bar';
import { ContentItem, readContentItem } from '../../shell/content-items/content-item';
import { ExportType } from '../../shell/environment/enums';
import { APP_BASE_URL } from './base-urls';
import { PublishService } from './publish.service';
import { WidgetOptions } from './widget-options';

const APP = 'https://app.example';
/**
 * What the default options write for the user interface. The rows below put it in where their
 * address says "UI".
 */
const UI =
  'ui-info=true&ui-search=true&ui-undo=true&ui-fullscreen=true&ui-nav=true&ui-tools=true&ui-help=true&ui-chapter-list=false&ui-label-list=true&ui-anatomy-descriptions=false&ui-tutorial=false&ui-loader=bar&ui-whiteboard=true&ui-layers=true&ui-anatomy-labels=true';
/**
 * Given no type, the item is read as a bookmark, as the request body further down shows.
 */
const view = readContentItem({ id: 'b123', title: 'Heart' });

describe('PublishService', () => {
  let service: PublishService;
  let http: HttpTestingController;
  // Created once, outside beforeEach, so all the tests share it and its record of calls.
  const snackBar = { open: vi.fn() };

  beforeEach(() => {
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        { provide: APP_BASE_URL, useValue: APP },
        { provide: MatSnackBar, useValue: snackBar },
      ],
    });
    // Comes after the providers are set, since the first inject fixes them.
    service = TestBed.inject(PublishService);
    http = TestBed.inject(HttpTestingController);
  });
  afterEach(() => http.verify());

  // A row holds the expected address, changes to the item, the widget path and changes to the
  // options. Turning autoLoad off leads to the tiny viewer only from the plain viewer path; the
  // row with "/widgets/acme/" keeps its own page. The item's path "/elsewhere/" is passed over, as
  // it names no custom widget. In the colors, 0.12345 is rounded to 0.123 and the fifth number is
  // left out.
  it.each<[string, Partial<ContentItem>, string, Partial<WidgetOptions>]>([
    ['/viewer/?id=b123&UI&disable-scroll=false', {}, '/viewer', {}],
    [
      '/tiny-viewer/?id=b123&UI&auto-load=false&disable-scroll=false',
      {},
      '/viewer',
      { autoLoad: false },
    ],
    [
      '/widgets/acme/?m=a/b&UI&auto-load=false&disable-scroll.alert=true',
      { type: 'module', module_name: 'a/b', embed_url_path: '/widgets/acme/' },
      '/viewer',
      { autoLoad: false, disableScroll: { alert: true, overlay: true } },
    ],
    [
      '/viewer/?id=b123&UI&ui-quiz-locked=true&ui-quiz-start=3&ui-quiz-end=3&initial.hand=true&disable-scroll=false&load-rotate=0&background.colors=0.123,0,1,1',
      { embed_url_path: '/elsewhere/' },
      'viewer/',
      {
        uiQuiz: { mode: 'locked', number: 3 },
        initial: { button: false, handHint: true, play: true },
        loadRotate: 0,
        background: { colors: [0.12345, 0, 1, 1, 5] },
      },
    ],
    [
      '/viewer/?m=a/b&UI&disable-scroll=false',
      { type: 'module', id: 'a/b' },
      '/viewer',
      { background: { colors: '1,1,1' as never } },
    ],
    // Texts stay texts
    [
      '/team%3Fid%3Dx%23/?id=b%26id%3Dother%23&UI&disable-scroll=false',
      { id: 'b&id=other#' },
      '/team?id=x#',
      { background: { colors: [1, 1] } },
    ],
  ])('publishes under %s', (address, item, path, options) => {
    // The changes are spread over a full set of options, so a row names only what differs.
    const url = service.getWidgetURL({ ...view, ...item }, path, {
      ...new WidgetOptions(),
      ...options,
    });
    expect(url).toBe(APP + address.replace('UI', UI));
  });

  it('adds camera, language and account', () => {
    // Rounded to three places, -2.00049 is -2.000, which is written as -2.
    const point = { x: 0, y: 1, z: -2.00049 };
    const camera = { eye: point, look: point, up: point };
    const url = service.getWidgetURL(view, '/viewer', undefined, camera, 'es', 'a&b');
    // Splitting at the last default parameter leaves what the three extra arguments add.
    expect(url.split('disable-scroll=false')[1]).toBe(
      '&camera=0,1,-2,0,1,-2,0,1,-2&lang=es&paid=a%26b',
    );
  });

  it('writes codes that no title and no address can leave', () => {
    // The quote would end the src attribute, so it has to come out as %22.
    expect(service.getWidgetEmbed(`${APP}/"onload="x`, { width: 800, height: 600 })).toBe(
      `<iframe id="embedded-orvex" frameBorder="0" width="800" height="600" allowFullScreen="true" loading="lazy" src="${APP}/%22onload=%22x"></iframe>`,
    );
    // A quote is written as an entity in the title, but percent-encoded in an address.
    expect(service.getImageEmbed('The "heart"', `${APP}/?a&b`, '/"><script>')).toBe(
      `<a href="${APP}/?a&b" target="_blank"><img src="/%22%3E%3Cscript%3E" alt="Quorvane Orvex: The &quot;heart&quot;" title="Quorvane Orvex: The &quot;heart&quot;" /></a>`,
    );
  });

  it('publishes nothing that the back end has not been told of', () => {
    const seen = { next: vi.fn(), error: vi.fn() };
    service.generateWidgetEmbed(view, '/viewer').subscribe(seen);
    // Before the back end has answered, no code may come out.
    expect(seen.next).not.toHaveBeenCalled();
    const request = http.expectOne('/ws/user/analytics/content/inapp/publish');
    expect(request.request.body).toMatchObject({ content_id: 'b123', content_type: 'bookmark' });
    // A failed report ends the stream with an error, and the code is never built.
    request.flush(null, { status: 500, statusText: 'Down' });
    expect(seen.next).not.toHaveBeenCalled();
    expect(seen.error).toHaveBeenCalled();
  });

  describe('the table', () => {
    // The first item fills its cells; the second is a favorite without dates. The times name no
    // zone and are read as local, so the days come out the same anywhere.
    const items = [
      readContentItem({
        ...{ id: 'b1', title: 'A "big", red heart', author: 'Ada', thumbnail_url: '/1.jpg' },
        ...{ create_date_time: '2015-06-15T12:00:00', update_date_time: '2016-01-02T12:00:00' },
      }),
      readContentItem({ id: 'm1', type: ExportType.Module, module_name: 'a/b', favorite: true }),
    ];
    const collection = { group_id: 7, collection_id: 1, collection_name: 'Hearts' };
    let files: Blob[];
    let names: string[];

    beforeEach(() => {
      files = [];
      names = [];
      // The two mocks stand where the download touches the browser: this one catches the contents,
      // the click below the file name.
      vi.spyOn(URL, 'createObjectURL').mockImplementation((file) => {
        files.push(file as Blob);
        return 'blob:';
      });
      // An arrow function would not do, as "this" has to be the clicked anchor.
      vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (
        this: HTMLAnchorElement,
      ) {
        names.push(this.download);
      });
    });

    it('lists the content with its collection and its package', async () => {
      const done = vi.fn();
      service
        .exportBookmarks(items, 7, [collection], '/viewer', undefined, undefined, 'en', true)
        .subscribe(done);
      expect(snackBar.open).toHaveBeenCalledWith('Exporting 2 models to CSV...');
      const packages = http.expectOne('/ws/download/reserve');
      // The favorite is left out, so only one of the two items is reserved.
      expect(packages.request.body).toEqual({ content: [{ type: 'bookmark', id: 'b1' }] });
      packages.flush({ tokens: [{ type: 'bookmark', id: 'b1', token: 't+1' }] });
      // The table is written only once this second request is answered too.
      http
        .expectOne((request) => request.url.startsWith('/ws/organization/collection'))
        .flush([{ collection_content: [{ id: 'b1' }] }]);
      expect(done).toHaveBeenCalledExactlyOnceWith(true);
      expect(names).toEqual([
        expect.stringMatching(/^Quorvane-Widgets-\d{4}-\d\d-\d\d-export.csv$/),
      ]);

      // Each row ends in a line break, so the split leaves an empty fourth part.
      const [labels, first, second, end] = (await files[0].text()).split('\r\n');
      expect(labels).toBe(
        '"Title","ID","Collection","URL","iFrame","Author","Thumbnail URL","Created Date","Updated Date","Offline Package URL"',
      );
      // Quotes within a cell are doubled, and its comma does not start a new cell.
      expect(first).toMatch(/^"A ""big"", red heart","b1","Hearts","https:[^"]+","<iframe id=""/);
      // The plus sign of the token is encoded, as a query would read it as a blank.
      expect(first).toMatch(
        /"Ada","https:\/\/app.example\/1.jpg","6\/15\/15","1\/2\/16","https:\/\/app.example\/download\?t=t%2B1"$/,
      );
      // Both dates and the package are empty for the second item.
      expect(second).toMatch(/"","",""$/);
      expect(end).toBe('');
    });

    it('comes without packages that the back end refuses, and not at all without a collection', () => {
      const seen = { next: vi.fn(), error: vi.fn() };
      const refusal = { status: 403, statusText: 'Forbidden' };
      service.getDownloadURLs(items).subscribe(seen);
      http.expectOne('/ws/download/reserve').flush(null, refusal);
      // The list keeps one entry for each item even when the request is refused.
      expect(seen.next).toHaveBeenCalledExactlyOnceWith(['', '']);
      // Packages are not asked for here, so the one request is for the collection.
      service.exportBookmarks(items, 7, [collection], '/viewer').subscribe(seen);
      http.expectOne(() => true).flush(null, refusal);
      expect(seen.error).toHaveBeenCalled();
      // The error comes before the table is built, so nothing is saved.
      expect(files).toEqual([]);
    });
  });
});
