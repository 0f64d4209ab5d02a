/*
 * Runs the whole AppModule against a test router and a fake HTTP back end, to check how addresses
 * are read, how failures lead to the error page and how a visitor gets from there to a story.
 * ErrorService.openPage, which would make the browser leave, is replaced by a spy. A test
 * therefore reads the address from the spy's last call and, where it needs the page itself, lets
 * the router go there.
 */
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { RouterTestingHarness } from '@angular/router/testing';
import { Store } from '@ngxs/store';
import { encodeErrorBlob } from '../../shell/errors/error-blob';
import { ErrorService } from '../../shell/errors/error.service';
import { getWidgetUrlConfig } from '../../shell/widget/widget.selectors';
import { AppModule } from './app.module';

/**
 * The curly quotes lie outside Latin-1, and the trace has a line break, a slash and a question
 * mark, so the record shows whether encoding it for an address loses anything.
 */
const record = {
  errorName: 'OUT_OF_VRAM',
  code: 9,
  messageFromCaller: 'No memory for “texture” ¬',
  stackTrace: 'Error\n  at draw (a/b?c)',
};

describe('the app', () => {
  let openPage: ReturnType<typeof vi.spyOn>;
  let http: HttpTestingController;

  beforeEach(() => {
    document.body.innerHTML = `<canvas id="${Orvex.canvasId}"></canvas>`;
    TestBed.configureTestingModule({
      imports: [AppModule],
      providers: [provideHttpClientTesting()],
    });
    // Spying on the prototype works before the injector has created the service.
    openPage = vi.spyOn(ErrorService.prototype, 'openPage').mockReturnValue();
    http = TestBed.inject(HttpTestingController);
  });

  /** Follows the app to where it sent the browser. */
  async function followRedirect(harness: RouterTestingHarness): Promise<HTMLElement> {
    // Throws when nothing has asked for a page yet, because lastCall is undefined then.
    const [address] = openPage.mock.lastCall as [string];
    await harness.navigateByUrl(address);
    await harness.fixture.whenStable();
    return harness.fixture.nativeElement;
  }

  it('reads what its address asks for, also one that was copied out of HTML', async () => {
    const harness = await RouterTestingHarness.create();
    // Split at "&", the copied address has parameters named "amp;camera", which must still count
    // as camera. Of the two values the last one wins, hence the eye at 4, 5, 6.
    await harness.navigateByUrl('/?id=a/b&amp;camera=1,2,3&amp;camera=4,5,6');
    const router = TestBed.inject(Router);
    // The first child of the root is the parent route, whose resolver puts its result into the
    // route's data.
    expect(router.routerState.snapshot.root.firstChild!.data['widgetUrlConfig']).toMatchObject({
      id: 'a/b',
      type: 'module',
      camera: { eye: { x: 4, y: 5, z: 6 } },
    });
    // A slash is legal within a query, so the serializer writes it plainly, even if it came in
    // escaped.
    expect(router.serializeUrl(router.parseUrl('/?id=a%2Fb'))).toBe('/?id=a/b');
    // "50%" and "caf%E9" aren't valid UTF-8 escapes, and decodeURIComponent would throw on them.
    // Such values stay as they are, while "%C3%A9%20" becomes "é" and a space.
    expect(router.parseUrl('/?id=a&b=50%&c=caf%E9&d=%C3%A9%20').queryParams).toEqual({
      id: 'a',
      b: '50%',
      c: 'caf%E9',
      d: 'é ',
    });
  });

  it('shows a fatal error with its report, and tells the back end once', async () => {
    const harness = await RouterTestingHarness.create('/?id=production/error_x');
    // The same error is raised twice, but expectOne fails unless exactly one request is waiting.
    Plexora_error.fatalError(9, record.messageFromCaller);
    Plexora_error.fatalError(9, record.messageFromCaller);
    const sending = http.expectOne('/ws/orvex-error');
    expect(openPage).not.toHaveBeenCalled(); // The page would take the report along.
    // Answering the request is what lets the error page open.
    sending.flush(null);
    expect(openPage).toHaveBeenCalledOnce();

    const { body } = sending.request;
    expect(body).toMatchObject({ category: 'OUT_OF_VRAM', message: record.messageFromCaller });
    // The log is itself a JSON text within the body, so it has to be parsed separately.
    expect(Object.keys(JSON.parse(body.log))).toEqual(['log', 'stack', 'webglInfo']);

    const page = await followRedirect(harness);
    expect(page.textContent).toContain('Error: OUT_OF_VRAM');
    // The buttons are told apart by their order alone: download first, details second. The text
    // area with the report is there after a click on the second.
    const [download, details] = page.querySelectorAll('button');
    details.click();
    await harness.fixture.whenStable();
    const report = page.querySelector('textarea')!.value;
    expect(JSON.parse(report)).toMatchObject({
      contentId: '/?id=production/error_x',
      error: { errorName: 'OUT_OF_VRAM', messageFromCaller: record.messageFromCaller },
      webglInfo: {},
    });

    // The stub keeps the blob within reach, so that the downloaded text can be compared with the
    // one on the page.
    const createObjectURL = vi.spyOn(URL, 'createObjectURL').mockReturnValue('#');
    download.click();
    expect(await (createObjectURL.mock.lastCall![0] as Blob).text()).toBe(report);
  });

  it('tells of a story that can’t be found, and stays there', async () => {
    const harness = await RouterTestingHarness.create('/?id=x');
    const errorService = TestBed.inject(ErrorService);
    errorService.redirectToErrorPage('content' as never);
    // The failed address travels as one parameter: its "?" and "=" are escaped, and its slash
    // isn't, so "/?id=x" becomes "/%3Fid%3Dx".
    expect(openPage).toHaveBeenCalledExactlyOnceWith(
      expect.stringMatching(/\/error\?errorType=content&errorUrl=\/%3Fid%3Dx$/),
    );

    const page = await followRedirect(harness);
    expect(page.textContent).toContain("We're unable to find the model");
    expect(page.querySelector('a')!.target).toBe('_blank');
    // With the error page already showing, a second failure must not redirect again, so the count
    // stays at one.
    errorService.redirectToErrorPage('content' as never);
    expect(openPage).toHaveBeenCalledOnce();
    page.querySelector('button')!.click();
    expect(openPage).toHaveBeenLastCalledWith(expect.stringMatching(/\/\?id=x$/));
  });

  it('blames no address when the server didn’t answer', async () => {
    const { fixture } = await RouterTestingHarness.create(
      '/error?errorType=content&errorCode=out-of-reach&errorUrl=/%3Fid%3Dx',
    );
    expect(fixture.nativeElement.textContent).toContain("can't be loaded right now");
  });

  it('shows the next story as the address wanted the one that wasn’t there', async () => {
    // Encoding the whole address keeps its "&" from splitting the outer one.
    const errorUrl = encodeURIComponent('/?id=x&camera=1,2,3&ui-info=false&lang=de');
    const harness = await RouterTestingHarness.create(`/error?errorUrl=${errorUrl}`);
    TestBed.inject(ErrorService).leaveErrorPage('a/b');
    await harness.fixture.whenStable();
    // The new id goes to the end. The camera belonged to the story that failed and is dropped,
    // while ui-info and lang are kept.
    expect(TestBed.inject(Router).url).toBe('/?ui-info=false&lang=de&id=a/b');
    const config = TestBed.inject(Store).selectSnapshot(getWidgetUrlConfig);
    expect(config).toMatchObject({ 'ui-info': false, lang: 'de' });
    expect(config).not.toHaveProperty('camera');
  });

  it('tries the story again that a page asked for', async () => {
    // The address names story x, but the one that failed is a/b. The button has to retry
    // errorStory and keep the language.
    const { fixture } = await RouterTestingHarness.create(
      '/error?errorType=content&errorUrl=/%3Fid%3Dx%26lang%3Dde&errorStory=a/b',
    );
    fixture.nativeElement.querySelector('button').click();
    await fixture.whenStable();
    expect(TestBed.inject(Router).url).toBe('/?lang=de&id=a/b');
  });

  it('shows the next story also when it is asked for on the way to the error page', async () => {
    await RouterTestingHarness.create('/?id=x&lang=de');
    const errorService = TestBed.inject(ErrorService);
    errorService.redirectToErrorPage('content' as never);
    // The error counts as shown as soon as the redirect is asked for, although the router is still
    // at the story here. Leaving then has to open a new address, which replaces the one under way.
    expect(errorService.isErrorShown()).toBe(true);
    errorService.leaveErrorPage('a/b');
    expect(openPage).toHaveBeenLastCalledWith(expect.stringMatching(/\/\?lang=de&id=a\/b$/));
  });

  it('says that there is nothing to find at an address without a page', async () => {
    const { fixture } = await RouterTestingHarness.create('/some/where');
    expect(fixture.nativeElement.textContent).toContain("We're unable to find the model");
  });

  // Whatever state the record is in, the page must come up. Without a readable record the heading
  // is just "Error:".
  it.each([
    ['missing', ''],
    ['damaged', '&errorBlob=bnVsbA!'],
    ['empty', '&errorBlob=bnVsbA=='],
    ['whole', `&errorBlob=${encodeURIComponent(encodeErrorBlob(record))}`],
  ])('shows its error page when the record is %s', async (state, blob) => {
    const harness = await RouterTestingHarness.create(`/error?errorType=plexora${blob}`);
    const heading = harness.fixture.nativeElement.querySelector('h2').textContent.trim();
    expect(heading).toBe(state === 'whole' ? 'Error: OUT_OF_VRAM' : 'Error:');
    // An error raised on the error page must not open that page again.
    Plexora_error.fatalError(9);
    expect(openPage).not.toHaveBeenCalled();
  });
});
