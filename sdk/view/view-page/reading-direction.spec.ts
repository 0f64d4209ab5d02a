/*
 * Runs through story languages in one go and checks that the document and the CDK's Directionality
 * agree after each.
 */
import { Directionality } from '@angular/cdk/bidi';
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { provideTestStore } from '../../shell/testing/test-store';
import { watchReadingDirection } from './reading-direction';

it('turns the page round for stories that read from right to left, and back again', () => {
  const inLanguage = (lang?: string) => ({ story: { story: { lang } } });
  TestBed.configureTestingModule({ providers: [provideTestStore([], inLanguage())] });
  TestBed.runInInjectionContext(() => watchReadingDirection());

  // Regions may follow a hyphen or an underscore, while 'arn' only begins like 'ar'. 'de' after
  // 'he-IL' and undefined at the end show the way back.
  const directions = ['ar', 'he-IL', 'de', 'ur_PK', 'arn', undefined].map((language) => {
    TestBed.inject(Store).reset(inLanguage(language));
    const { dir } = document.documentElement;
    expect(TestBed.inject(Directionality).value).toBe(dir);
    return dir;
  });
  expect(directions).toEqual(['rtl', 'rtl', 'ltr', 'rtl', 'ltr', 'ltr']);
});
