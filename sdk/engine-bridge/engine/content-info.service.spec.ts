/*
 * Checks how the service asks, remembers and fails, against Angular's HTTP test backend and fake
 * timers. `ask` gathers answers and error statuses alike in `outcomes`, and the tests compare that
 * list with the requests the backend has seen.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { environment } from '../../shell/environment/environment';
import { NodeInfoSource } from '../../shell/view/view.model';
import { ContentInfoService } from './content-info.service';

/**
 * The backend matches the whole URL as text, so the order of the parameters and the encoding of
 * the spaces and the ampersand count.
 */
const PATH = '/search/descriptions?name=Skin%20%26%20hair&plan=wiki&ol=en';

describe('ContentInfoService', () => {
  let http: HttpTestingController;
  let outcomes: unknown[];

  const ask = async (lang?: string, useCache?: boolean) => {
    TestBed.inject(ContentInfoService)
      .queryNodeInfo('Skin & hair', NodeInfoSource.Wikipedia, lang, useCache)
      .subscribe({
        next: (answer) => outcomes.push(answer),
        error: ({ status }) => outcomes.push(status),
      });
    // The service subscribes to the request on a zero-delay timer; without this step `expectOne`
    // would find nothing yet.
    await vi.advanceTimersByTimeAsync(0);
  };

  beforeEach(() => {
    vi.useFakeTimers();
    outcomes = [];
    TestBed.configureTestingModule({
      providers: [provideHttpClient(), provideHttpClientTesting()],
    });
    http = TestBed.inject(HttpTestingController);
  });

  afterEach(() => {
    environment.offline = false;
    // Fails on a request that no test expected, which is how an answer from memory is told from a
    // second request.
    http.verify();
  });

  it('asks once for each structure, source and language', async () => {
    await ask();
    const reply = { latin_term: 'Cutis', description: 'Outside', source: 'W', url: '/w' };
    http.expectOne(PATH).flush(reply);
    await ask();
    const { latin_term: latinLabel, url: sourceLink, ...others } = reply;
    const answer = { label: 'Skin & hair', latinLabel, sourceLink, ...others };
    expect(outcomes).toEqual([answer, answer]);
    await ask('de');
    http.expectOne(PATH.replace('ol=en', 'ol=de'));
    await ask('en', false);
    http.expectOne(PATH);
  });

  it('remembers that there is no description, but no failure', async () => {
    // The 500 is not stored, so the second round sends a request again. Its 404 is stored as null
    // and answers the third ask.
    const statuses = [500, 404];
    for (const status of statuses) {
      await ask();
      http.expectOne(PATH).flush(null, { status, statusText: '' });
    }
    await ask();
    expect(outcomes).toEqual([500, null, null]);
  });

  it('has no answers offline', async () => {
    environment.offline = true;
    await ask();
    expect(outcomes).toEqual([null]);
  });
});
