import { LiveAnnouncer } from '@angular/cdk/a11y';
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { provideTestStore } from '../../shell/testing/test-store';
import * as LabelActions from '../../story/labels/labels.actions';
import { getSelectedLabelId } from '../../story/labels/labels.selectors';
import { LabelsState } from '../../story/labels/labels.state';
import { StoryLabel } from '../../story/labels/story-label';
import { ViewService } from '../../ui/view-service/view.service';
import { watchChapters, watchPageTitle } from './chapter-changes';

describe('a chosen label', () => {
  // Both labels have the same id on purpose. Only the chapter tells them apart.
  const labels = ['c1', 'c2'].map((chapterId) => ({ id: 'l1', chapterId }) as StoryLabel);

  // In the second case the label goes as soon as no chapter is selected, so coming back to its own
  // chapter doesn't bring it back. In the third, the label of c2 is chosen while c1 is open, and
  // is kept because c2 comes next.
  it.each([
    { what: 'goes with its chapter', label: labels[0], chapters: ['c2'], selected: null },
    { what: 'goes with its story', label: labels[0], chapters: [null, 'c1'], selected: null },
    { what: 'stays in the chapter it is for', label: labels[1], chapters: ['c2'], selected: 'l1' },
  ])('$what, whatever ids the next labels have', ({ label, chapters, selected }) => {
    const select = (selectedChapter: string | null) => ({
      storyChapters: { chapters: ['c1', 'c2'].map((id) => ({ id, info: {} })), selectedChapter },
    });
    TestBed.configureTestingModule({ providers: [provideTestStore([LabelsState], select('c1'))] });
    // Uses the store declared below, which works because it is called only after a label has been
    // chosen. It dispatches a real action, as the test reads the selection from the state.
    const clearSelectedLabel = () => store.dispatch(new LabelActions.SelectLabel());
    TestBed.overrideProvider(ViewService, { useValue: { clearSelectedLabel, initChapter() {} } });
    const store = TestBed.inject(Store);
    TestBed.runInInjectionContext(() => watchChapters());
    store.dispatch([new LabelActions.SetLabels(labels), new LabelActions.SelectLabel(label)]);
    // The spread keeps the labels and their selection. Only the slice of the chapters is replaced.
    for (const id of chapters) store.reset({ ...store.snapshot(), ...select(id) });
    expect(store.selectSnapshot(getSelectedLabelId)).toBe(selected);
  });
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
  // Each round goes through no chapter first. Otherwise c1 would still be selected from the round
  // before, and its listener would have nothing new to tell. The quiz round comes first and must
  // leave the bare product name.
  const titles = [true, false].map((isQuiz) => {
    TestBed.inject(Store).reset(select(null, isQuiz));
    TestBed.inject(Store).reset(select('c1', isQuiz));
    return document.title;
  });
  const product = 'Quorvane Orvex Platform';
  expect(titles).toEqual([product, `Four chambers | ${product}`]);
  // One call for two rounds: the chapter opened during the quiz is not announced.
  expect(announce.mock.calls).toEqual([['Opened chapter Four chambers']]);
});
