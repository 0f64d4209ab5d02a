import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { provideTestStore } from '../../shell/testing/test-store';
import { EngineProgressComponent } from './engine-progress.component';

it.each([
  { selected: 'first', loading: 'first', percent: 40 },
  { selected: 'second', loading: 'first', percent: 40 },
  { selected: 'second', loading: 'second', percent: 40 },
  { selected: 'first', loading: 'second', percent: 100 },
])(
  'shows $percent while the $loading of two chapters loads and people want the $selected',
  (row) => {
    const loadChunks = [{ chapterId: 'first' }, { chapterId: 'second' }];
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
