/*
 * Tests BreakpointState twice: with a fake observer, which allows exact and even fractional
 * widths, and in a real browser page that is resized. Both read the size back through the store.
 */
import { BreakpointObserver } from '@angular/cdk/layout';
import { TestBed } from '@angular/core/testing';
import { provideStore, Store } from '@ngxs/store';
import { BehaviorSubject } from 'rxjs';
import { page } from 'vitest/browser';
import { provideTestStore } from '../testing/test-store';
import { BreakpointSize } from './breakpoint.model';
import { getBreakpoint } from './breakpoint.selectors';
import { BreakpointState } from './breakpoint.state';

describe('BreakpointState', () => {
  it('follows the page’s size, and keeps the last one where no query matches', () => {
    const width = new BehaviorSubject(300);
    // Answers the state's own queries for the fake width: at 375, `(max-width: 374px)` fails and
    // `(max-width: 599px)` holds, which gives Small.
    const matches = (query: string) => {
      const [, bound, limit] = query.match(/(min|max)-width: (\d+)px/)!;
      return bound === 'min' ? width.value >= +limit : width.value <= +limit;
    };
    TestBed.configureTestingModule({
      providers: [
        provideStore([BreakpointState]),
        { provide: BreakpointObserver, useValue: { observe: () => width, isMatched: matches } },
      ],
    });
    const store = TestBed.inject(Store);
    // At 1439.5 neither `max-width: 1439px` nor `min-width: 1440px` holds, so Large stays from the
    // step before.
    const sizes = [300, 375, 600, 1439, 1439.5, 1440].map((pixels) => {
      width.next(pixels);
      return store.selectSnapshot(getBreakpoint);
    });

    const { XSmall, Small, Medium, Large, XLarge } = BreakpointSize;
    expect(sizes).toEqual([XSmall, Small, Medium, Large, Large, XLarge]);
  });

  it('tells one size a resize, however far it goes', async () => {
    // Comes before the store exists, so that the first size is XSmall.
    await page.viewport(300, 600);
    TestBed.configureTestingModule({ providers: [provideTestStore([BreakpointState])] });
    const sizes: unknown[] = [];
    TestBed.inject(Store)
      .select(getBreakpoint)
      .subscribe((size) => sizes.push(size));
    await page.viewport(1500, 600);
    await vi.waitFor(() => expect(sizes.at(-1)).toBe(BreakpointSize.XLarge));
    // Small, Medium and Large must not show up on the way from 300 to 1500.
    expect(sizes).toEqual([BreakpointSize.XSmall, BreakpointSize.XLarge]);
    // The viewport outlasts the test, so it must not stay wide for those that follow.
    await page.viewport(414, 896);
  });
});
