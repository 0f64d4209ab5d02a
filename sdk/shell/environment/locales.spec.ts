/*
 * Tests which locale the app starts in, and that the data for another language arrives after
 * LocaleModule is created.
 */
import { formatNumber } from '@angular/common';
import { LOCALE_ID } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { LocaleModule, storedLocaleId } from './locales';

describe('storedLocaleId', () => {
  afterEach(() => {
    // Must come before the clearing, which would otherwise hit the getter that throws.
    vi.restoreAllMocks();
    localStorage.clear();
  });

  // Ids must match in full: `ja` is supported, `ja-JP` is not and falls back to English.
  it.each([
    ['ja', 'ja'],
    ['pt-PT', 'pt-PT'],
    ['en', 'en-US'],
    ['ja-JP', 'en-US'],
  ])('starts %s in %s', (stored, id) => {
    localStorage.setItem('locale', stored);
    expect(storedLocaleId()).toBe(id);
  });

  it('starts in English where the browser forbids its storage', () => {
    vi.spyOn(window, 'localStorage', 'get').mockImplementation(() => {
      throw new DOMException('', 'SecurityError');
    });
    expect(storedLocaleId()).toBe('en-US');
  });
});

it('formats numbers as people write them who have chosen another language', async () => {
  TestBed.configureTestingModule({
    imports: [LocaleModule],
    providers: [{ provide: LOCALE_ID, useValue: 'de-DE' }],
  });
  // The first inject creates the module, whose constructor starts the import.
  TestBed.inject(LOCALE_ID);
  // The import is asynchronous, and `formatNumber` throws until the data is there, so this tries
  // again.
  await vi.waitFor(() => expect(formatNumber(1.5, 'de-DE')).toBe('1,5'));
});
