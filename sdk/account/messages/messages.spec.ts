/*
 * Tests when a user message is asked for again, and when a tracked event makes a pixel. Angular's
 * test back end answers the requests for messages, and a mocked setter keeps the images from
 * loading.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { UserMessageType } from '../records/account-records';
import { LINKEDIN_CONFIG, LinkedinInsightsService } from './linkedin-insights.service';
import { UserMessageService } from './user-message.service';

describe('UserMessageService', () => {
  it('remembers only what was not due, and the first answer of a kind', () => {
    sessionStorage.clear();
    TestBed.configureTestingModule({
      providers: [provideHttpClient(), provideHttpClientTesting()],
    });
    const service = TestBed.inject(UserMessageService);
    const http = TestBed.inject(HttpTestingController);
    // Gives back how many requests went out and which version arrived. The count goes up only with
    // a reply, so the version tells which reply is being read.
    const ask = (show_alert: boolean, useCache?: boolean) => {
      let version: unknown;
      service
        .getUserMessage(UserMessageType.WelcomeTour, 'v2', useCache)
        .subscribe(({ messageData }) => (version = messageData));
      const sent = http.match('/ws/user/message?version=2&type=welcome_tour_alert&mode=v2');
      sent.forEach((request) => request.flush({ show_alert, tour_version: ask.count++ }));
      return [sent.length, version];
    };
    ask.count = 1;
    // Reply 1 is due and isn't kept, so the second call asks again. Reply 2 isn't due and is kept,
    // and it serves the third call. The fourth passes the store by and gets 3, but that doesn't
    // replace 2, which the fifth call reads.
    expect([ask(true), ask(false), ask(true), ask(false, false), ask(true)]).toEqual([
      ...[
        [1, '1'],
        [1, '2'],
        [0, '2'],
        [1, '3'],
        [0, '2'],
      ],
    ]);
  });
});

describe('LinkedinInsightsService', () => {
  afterEach(() => {
    vi.restoreAllMocks();
    // Pixels left in the body would be counted in the next row.
    document.querySelectorAll('body > img[hidden]').forEach((pixel) => pixel.remove());
  });

  it.each([
    ['', 'Sign in', 0],
    ['1234567', 'Sign in', 1],
    ['1234567', 'constructor', 0],
  ])('with the id "%s", "%s" asks for %d pixels', (linkedinId, event, count) => {
    // Switched off, so no tag is added; a pixel depends on the id alone.
    const config = { enabled: false, linkedinId };
    TestBed.configureTestingModule({ providers: [{ provide: LINKEDIN_CONFIG, useValue: config }] });
    // Nothing may really be asked for.
    const load = vi.spyOn(HTMLImageElement.prototype, 'src', 'set').mockReturnValue();
    const service = TestBed.inject(LinkedinInsightsService);
    service.initialize();
    service.track(event);
    expect(document.querySelector('script[src*=insight]')).toBeNull();
    expect(document.querySelectorAll('body > img[hidden]')).toHaveLength(count);
    expect(load).toHaveBeenCalledTimes(count);
    for (const [address] of load.mock.calls) {
      // The conversion id comes from the environment, so its form is checked and not its value.
      expect(address).toMatch(/\/collect\/\?pid=1234567&conversionId=\d{7}&fmt=gif$/);
    }
  });
});
