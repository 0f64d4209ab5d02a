import { LiveAnnouncer } from '@angular/cdk/a11y';
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { provideTestStore } from '../../shell/testing/test-store';
import { LabelsStateDefaults } from '../../story/labels/labels.model';
import { ViewService } from '../../ui/view-service/view.service';
import { watchChapters, watchPageTitle } from './chapter-changes';

it('lets go of a label with the chapter that it belongs to', () => {
  const chapters = ['c1', 'c2'].map((id) => ({ id, info: {} }));
  const labels = [{ id: 'l1', chapterId: 'c1' }];
  const slices = {
    labels: { ...LabelsStateDefaults, labels, selectedLabel: 'l1' },
    storyChapters: { chapters, selectedChapter: 'c1' },
  };
  const clearSelectedLabel = vi.fn();
  TestBed.configureTestingModule({ providers: [provideTestStore([], slices)] });
  TestBed.overrideProvider(ViewService, { useValue: { clearSelectedLabel, initChapter() {} } });
  TestBed.runInInjectionContext(() => watchChapters());
  expect(clearSelectedLabel).not.toHaveBeenCalled();

  TestBed.inject(Store).reset({ ...slices, storyChapters: { chapters, selectedChapter: 'c2' } });
  expect(clearSelectedLabel).toHaveBeenCalledOnce();
});

it('names chapters on the page and to those who listen, but not while a quiz asks about them', () => {
  const chapters = [{ id: 'c1', info: { displayName: 'Four chambers' } }];
  const select = (selectedChapter: string | null, quizModeActive: boolean) => ({
    storyChapters: { chapters, selectedChapter },
    quiz: { quizModeActive },
  });
  const announce = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      provideTestStore([], select(null, true)),
      { provide: LiveAnnouncer, useValue: { announce } },
    ],
  });
  TestBed.overrideProvider(ViewService, { useValue: { initChapter() {} } });
  TestBed.runInInjectionContext(() => {
    watchPageTitle();
    watchChapters();
  });
  const titles = [true, false].map((isQuiz) => {
    TestBed.inject(Store).reset(select(null, isQuiz));
    TestBed.inject(Store).reset(select('c1', isQuiz));
    return document.title;
  });
  const product = 'Quorvane Orvex Platform';
  expect(titles).toEqual([product, `Four chambers | ${product}`]);
  expect(announce.mock.calls).toEqual([['Opened chapter Four chambers']]);
});
