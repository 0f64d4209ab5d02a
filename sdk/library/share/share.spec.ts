/*
 * Checks the shared addresses, then the way of an e-mail from the action through the bot check and
 * the request to its outcome. The service runs against a testing backend, and the bot check is
 * replaced by a spy, so each case decides both answers itself. Recorded actions and the sharing
 * flag show what the state made of them.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { of, throwError } from 'rxjs';
import { AuthService } from '../../account/auth/auth.service';
import { readContentItem } from '../../shell/content-items/content-item';
import { recordActions } from '../../shell/testing/record-actions';
import { provideTestStore } from '../../shell/testing/test-store';
import { APP_BASE_URL, PUBLIC_APP_URL } from '../publish/base-urls';
import { ShareContentType, ShareEmail } from './share-link';
import * as ShareActions from './share.actions';
import { getSharing } from './share.selectors';
import { ShareService } from './share.service';
import { ShareState } from './share.state';

describe('sharing', () => {
  let http: HttpTestingController;

  beforeEach(() => {
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        provideTestStore([ShareState]),
        { provide: APP_BASE_URL, useValue: 'https://test.example' },
        { provide: PUBLIC_APP_URL, useValue: 'https://app.example' },
      ],
    });
    http = TestBed.inject(HttpTestingController);
  });
  // Fails a test that leaves a request unanswered, which also proves that cases without a status
  // send nothing.
  afterEach(() => http.verify());

  it('leads everybody to the content, and says by which way they came', () => {
    // The folder name occurs twice to show that only the first one is replaced.
    const thumbnail_url = '/small/a/small/1.jpg';
    const item = readContentItem({ id: 'a/b.json', title: 'Heart', thumbnail_url, tags: ['quiz'] });
    const link = TestBed.inject(ShareService).generateShareLink(item);
    expect(link).toMatchObject({
      ...{ type: 'quiz', title: 'Heart', thumbUrl: '/large/a/small/1.jpg' },
      relativeUrl: '/view?id=a/b&lang=en&ref=share',
      fullUrl: 'https://test.example/view?id=a/b&lang=en&ref=share',
    });
    // The networks name their parameter differently, so the first value is taken whatever its
    // name. searchParams decodes it, and the full address must come back in one piece.
    expect(link.social.map(({ url }) => new URL(url).searchParams.values().next().value)).toEqual(
      ['facebook', 'linkedin', 'twitter'].map(
        (network) => `https://app.example/view?id=a/b&lang=en&ref=${network}`,
      ),
    );
  });

  it('keeps an id an id', () => {
    const service = TestBed.inject(ShareService);
    // Unescaped, the & in this id would begin a second ref parameter, and the # would cut off
    // everything after it.
    const { relativeUrl, type } = service.generateShareLink(
      readContentItem({ id: 'a&ref=x#' }),
      'e&s',
    );
    expect(relativeUrl).toBe('/view?id=a%26ref%3Dx%23&lang=e%26s&ref=share');
    expect(type).toBe('model');
  });

  const email: ShareEmail = {
    ...{ share_type: ShareContentType.Model, share_link_path: '/view' },
    share_emails: ['a@b.example'],
  };
  const verification = { action: 'share_email', score: 1 };
  // Each row holds the last action expected, what the bot check yields, and the status of the
  // server's answer, with null where the request must never be sent.
  it.each([
    ['Share Email Link Success', of({ botCheckPassed: true, verification }), 200],
    ['Share Email Link Fail', of({ botCheckPassed: true, verification }), 400],
    ['Share Email Link Fail', throwError(() => new Error('No key')), null],
    ['Verify Fail', of({ botCheckPassed: false, verification }), null],
  ])('ends in "%s", case %#', (outcome, check, status) => {
    const store = TestBed.inject(Store);
    // Recording has to begin before the dispatch, or the first of the two actions counted below
    // would be missed.
    const seen = recordActions();
    const failed = vi.fn();
    const verify = vi.spyOn(TestBed.inject(AuthService), 'verifyNotBot').mockReturnValue(check);
    store.dispatch(new ShareActions.ShareEmailLink(email)).subscribe({ error: failed });
    expect(verify).toHaveBeenCalledWith('share_email', true);
    if (status) {
      // The testing backend answers only on flush, so the state can be looked at here while the
      // request is under way.
      expect(store.selectSnapshot(getSharing)).toBe(true);
      const sent = http.expectOne('/ws/user/share/email');
      // Comparing text fixes the order of the keys too. JSON.stringify drops keys whose value is
      // undefined, which is why app_productkey does not appear.
      expect(JSON.stringify(sent.request.body)).toBe(
        '{"version":4,"app_producttype":"web","site_verify_response":{"action":"share_email","score":1},"share_type":"model","share_link_path":"/view","share_emails":["a@b.example"]}',
      );
      sent.flush(null, { status, statusText: 'Answer' });
    }
    // The pattern leaves the prefix in brackets open, because the failed check is reported by an
    // action from outside the share state.
    expect(seen.at(-1).constructor.type).toMatch(new RegExp(`^\\[\\w+\\] ${outcome}$`));
    expect(seen).toHaveLength(2);
    expect(store.selectSnapshot(getSharing)).toBe(false);
    // Failures end in an action; whoever dispatched the request gets no error.
    expect(failed).not.toHaveBeenCalled();
  });
});
