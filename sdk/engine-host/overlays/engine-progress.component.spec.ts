/*
 * Checks the loading bars by the percentage they report in `ariaValueNow`. The first test feeds
 * slices of state to the store and reads what the outer component makes of them. The others put a
 * value straight into the inner bar, to see when it falls back to 0 and whether being shown again
 * sets anything in motion.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { provideTestStore } from '../../shell/testing/test-store';
import { EngineProgressComponent } from './engine-progress.component';
import { ProgressComponent } from './progress.component';

it.each([
  { selected: 'first', loading: 'first', percent: 40 },
  { selected: 'second', loading: 'first', percent: 40 },
  { selected: 'second', loading: 'second', percent: 40 },
  { selected: 'first', loading: 'second', percent: 100 },
])(
  'shows $percent while the $loading of two chapters loads and people want the $selected',
  (row) => {
    const loadChunks = [{ chapterId: 'first' }, { chapterId: 'second' }];
    // While `first` loads, both chunks remain, and 0.4 shows as 40 whatever is selected. While
    // `second` loads, one of two remains and the selection decides: 40 for `second`, 100 for
    // `first`.
    const slices = {
      story: {
        loadChunks,
        loadChunksRemaining: loadChunks.slice(row.loading === 'first' ? 0 : 1),
        loadingChunk: { chapterId: row.loading },
      },
      storyChapters: { selectedChapter: row.selected },
      engineProgress: { chunkLoadProgress: 0.4 },
    };
    TestBed.configureTestingModule({
      providers: [provideTestStore([], slices), provideRouter([])],
    });
    const fixture = TestBed.createComponent(EngineProgressComponent);
    fixture.detectChanges();
    const bar = fixture.nativeElement.querySelector('[role="progressbar"]');
    expect(bar.ariaValueNow).toBe(`${row.percent}`);
  },
);

it('begins anew with another page, but not when the address stays', async () => {
  TestBed.configureTestingModule({
    providers: [provideTestStore([]), provideRouter([{ path: '**', children: [] }])],
  });
  const fixture = TestBed.createComponent(ProgressComponent);
  fixture.componentRef.setInput('value', 100);
  const navigate = async (skipLocationChange: boolean) => {
    await TestBed.inject(Router).navigateByUrl(`/${skipLocationChange}`, { skipLocationChange });
    fixture.detectChanges();
    return fixture.nativeElement.querySelector('[role="progressbar"]').ariaValueNow;
  };
  // The order matters: the first navigation must leave the 100 that the second takes away. The
  // input stays at 100 throughout, so it does not fill the bar again.
  expect([await navigate(true), await navigate(false)]).toEqual(['100', '0']);
});

it('stays away when a page shows the viewer again', () => {
  TestBed.configureTestingModule({ providers: [provideTestStore([]), provideRouter([])] });
  const fixture = TestBed.createComponent(ProgressComponent);
  const { style } = fixture.nativeElement;
  fixture.componentRef.setInput('value', 100);
  fixture.detectChanges();
  // Going from `none` to `block` would start a CSS animation over again, but not a transition.
  for (const display of ['none', 'block']) {
    style.display = display;
    expect(fixture.nativeElement.getAnimations({ subtree: true })).toEqual([]);
  }
});
