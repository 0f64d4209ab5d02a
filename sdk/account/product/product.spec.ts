/*
 * Checks when errors are sent to the log and which product type a device counts as. The first part
 * counts requests at a fake back end, the second swaps the native flag and the detected platform.
 */
import { Platform } from '@angular/cdk/platform';
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { environment } from '../../shell/environment/environment';
import { ErrorLoggingService } from './error-logging.service';
import { ProductService } from './product.service';

describe('ErrorLoggingService', () => {
  it('sends an error as often as asked, or once', () => {
    TestBed.configureTestingModule({
      providers: [provideHttpClient(), provideHttpClientTesting()],
    });
    const service = TestBed.inject(ErrorLoggingService);
    const http = TestBed.inject(HttpTestingController);
    const entry = { category: 'LOGIN_FAILURE', message: 'No', log: '' };
    const send = (once: boolean) => {
      service.logError(entry, once).subscribe({ error: () => {} });
      // Matching also takes the requests off the open list, so each count covers the latest call
      // alone.
      return http.match('/ws/orvex-error').length;
    };

    // The third call sends nothing because the plain calls before it have recorded the key too.
    expect([send(false), send(false), send(true)]).toEqual([1, 1, 0]);
    // The key joins category and message, so a new message counts as a new error.
    entry.message = 'Other';
    expect([send(true), send(true)]).toEqual([1, 0]);
  });
});

describe('ProductService', () => {
  const { native } = environment;
  // The environment object is shared, so a changed flag would otherwise leak into later tests.
  afterEach(() => void (environment.native = native));

  it.each([
    [true, { ANDROID: true }, 'mobile_android'],
    [true, { IOS: true }, 'mobile_ios'],
    [true, {}, 'web'],
    [false, { ANDROID: true }, 'web'],
  ])('with native %j on %j is %s', (isNative, platform, type) => {
    environment.native = isNative;
    TestBed.configureTestingModule({ providers: [{ provide: Platform, useValue: platform }] });
    expect(TestBed.inject(ProductService).productType).toBe(type);
  });
});
