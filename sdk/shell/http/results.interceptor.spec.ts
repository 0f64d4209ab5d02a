/*
 * Answers a request through the testing back end and compares what the subscriber gets once the
 * interceptor has seen the body. An object with results is replaced by their value, even null,
 * while other bodies arrive as they are.
 */
import {
  HTTP_INTERCEPTORS,
  HttpClient,
  provideHttpClient,
  withInterceptorsFromDi,
} from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { ResultsInterceptor } from './results.interceptor';

describe('ResultsInterceptor', () => {
  // The string and null are bodies on which a bare "in" check would throw.
  it.each([
    [{ results: [1, 2], total: 2 }, [1, 2]],
    [{ results: null }, null],
    [{ result: 1 }, { result: 1 }],
    ['results', 'results'],
    [null, null],
  ])('hands on %j as %j', (body, expected) => {
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(withInterceptorsFromDi()),
        provideHttpClientTesting(),
        { provide: HTTP_INTERCEPTORS, useClass: ResultsInterceptor, multi: true },
      ],
    });
    let reply: unknown;
    TestBed.inject(HttpClient)
      .get('/ws')
      .subscribe((value) => (reply = value));
    // flush answers synchronously, so reply is set before it is compared.
    TestBed.inject(HttpTestingController).expectOne('/ws').flush(body);
    expect(reply).toEqual(expected);
  });
});
