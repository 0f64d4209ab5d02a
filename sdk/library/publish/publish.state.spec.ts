/*
 * Drives PublishState through a test store, with Angular's HTTP testing controller as the back
 * end. A test dispatches an action, answers the requests it opened, and reads the result from the
 * last recorded action, because the embed code travels in the success action. The snack bar is a
 * mock that the tests share, so its calls show which failures people are told about.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { MatSnackBar } from '@angular/material/snack-bar';
import { Store } from '@ngxs/store';
import { ORGANIZATIONS } from '../../account/organizations/organizations.model';
import { createPendoConfig } from '../../shell/analytics/pendo-config';
import { PENDO_CONFIG } from '../../shell/analytics/pendo.module';
import { readContentItem } from '../../shell/content-items/content-item';
import { recordActions } from '../../shell/testing/record-actions';
import { provideTestStore } from '../../shell/testing/test-store';
import * as PublishActions from './publish.actions';
import { getWidgetURL } from './publish.selectors';
import { PublishState } from './publish.state';

const TOLD = '/ws/user/analytics/content/inapp/publish';
const view = readContentItem({ id: 'b1', title: 'Heart' });

describe('PublishState', () => {
  let store: Store;
  let http: HttpTestingController;
  let seen: any[];
  const snackBar = { open: vi.fn() };

  beforeEach(() => {
    // The mock outlives a single test, and the failure cases compare its whole list of calls, so
    // earlier calls have to go.
    snackBar.open.mockClear();
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        // Nobody is signed in here: there is no "auth".
        provideTestStore([PublishState], {
          [ORGANIZATIONS.getName()]: { organization: { product_acctid: 'acme' } },
        }),
        { provide: MatSnackBar, useValue: snackBar },
        { provide: PENDO_CONFIG, useValue: createPendoConfig() },
      ],
    });
    store = TestBed.inject(Store);
    http = TestBed.inject(HttpTestingController);
    // Recording starts before a test dispatches anything, since the failure cases compare the full
    // sequence of actions.
    seen = recordActions();
  });
  // A request that a test neither expected nor matched fails that test here.
  afterEach(() => http.verify());

  it('publishes under the path and in the size that were chosen', () => {
    // The order matters: GetIFrame reads the path and the size from the state at the moment it is
    // handled.
    store.dispatch([
      new PublishActions.SetWidgetURL('/team'),
      new PublishActions.SetDimensions({ width: 800, height: 600 }),
      new PublishActions.GetIFrame(view),
    ]);
    http.expectOne(TOLD).flush({});
    expect(seen.at(-1).embed).toMatch(
      /width="800" height="600" .*src="[^"]+\/team\/\?id=b1&[^"]+&paid=acme"/,
    );
    // An empty path does not stay empty but brings back the default.
    store.dispatch(new PublishActions.SetWidgetURL(''));
    expect(store.selectSnapshot(getWidgetURL)).toBe('/viewer');
  });

  it('links a picture to the view, on nobody’s account', () => {
    store.dispatch(new PublishActions.GetPublishImageCode(view, 'data'));
    http.expectOne(TOLD).flush({});
    // The upload is already open beside the first request, and the embed code comes only after
    // both are answered. No file type was given, yet "jpeg" is sent.
    const upload = http.expectOne('/ws/user/image/v1-0');
    expect(upload.request.body).toEqual({ image_src: 'data', image_type: 'jpeg' });
    upload.flush({ url: '/picture.jpg' });
    expect(seen.at(-1).embed).toMatch(/^<a href="[^"]+id=b1&[^"]+".*<img src="\/picture.jpg"/);
    expect(seen.at(-1).embed).not.toContain('paid');
  });

  it.each([
    ['Get URL Fail', new PublishActions.GetURL(view)],
    ['Get iFrame Fail', new PublishActions.GetIFrame(view)],
    ['Save Publish Image Fail', new PublishActions.SavePublishImage('data')],
    ['Get Publish Image Code Fail', new PublishActions.GetPublishImageCode(view, 'data')],
  ])('ends in "%s" when the back end refuses', (outcome, action) => {
    const failed = vi.fn();
    store.dispatch(action).subscribe({ error: failed });
    // The image code opens two requests. Matching takes both off the open list, so refusing the
    // first is enough and verify() finds nothing left over.
    const [request] = http.match(() => true);
    request.flush(null, { status: 403, statusText: 'Forbidden' });
    expect(seen.map(({ constructor }) => constructor.type)).toEqual([
      (action.constructor as unknown as { type: string }).type,
      `[Publish] ${outcome}`,
    ]);
    // The refusal becomes a failure action, so whoever dispatched sees no error.
    expect(failed).not.toHaveBeenCalled();
    expect(snackBar.open.mock.calls).toEqual(
      outcome === 'Get URL Fail' ? [['Unable to generate URL.']] : [],
    );
  });
});
