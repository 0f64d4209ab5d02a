/*
 * Checks that addresses beginning with a slash move below the root or into a local folder, first
 * through the plain function, then through the interceptor in an HttpClient with a testing back
 * end. Both read the shared environment object when called, so the tests change it in place.
 */
import {
  HTTP_INTERCEPTORS,
  HttpClient,
  provideHttpClient,
  withInterceptorsFromDi,
} from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { environment } from '../environment/environment';
import { toContentAddress } from './content-address';
import { RootInterceptor } from './root.interceptor';

const { offline, root } = environment;
// A row only overwrites the settings it names, so a root or offline flag would otherwise last into
// later tests.
afterEach(() => {
  Object.assign(environment, { offline, root });
  delete globalThis.localBaseDirectory;
});

it.each([
  [{ root: '/' }, '/thumbs/a.jpg', '/thumbs/a.jpg'],
  [{ root: '/anatomy/' }, '/thumbs/a.jpg', '/anatomy/thumbs/a.jpg'],
  [{ root: '/anatomy/' }, 'https://example.org/a.jpg', 'https://example.org/a.jpg'],
  [{ offline: true }, '/thumbs/a.jpg', 'files/thumbs/a.jpg'],
  [{ offline: true }, undefined, undefined],
])('with %j, finds %s at %s', (settings, address, expected) => {
  Object.assign(environment, settings);
  // Set for the online rows, too: there the folder must not count.
  globalThis.localBaseDirectory = 'files/';
  expect(toContentAddress(address)).toBe(expected);
});

it('asks services below the root', () => {
  environment.root = '/anatomy/';
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(withInterceptorsFromDi()),
      provideHttpClientTesting(),
      { provide: HTTP_INTERCEPTORS, useClass: RootInterceptor, multi: true },
    ],
  });
  TestBed.inject(HttpClient).get('/ws/user').subscribe();
  TestBed.inject(HttpTestingController).expectOne('/anatomy/ws/user');
});
