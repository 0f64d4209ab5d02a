/*
 * Runs the timeline procedures on a real store to pin down when they act and when they hold back.
 * The first test asks for play and pause before the chapter is ready, and notes in one list when
 * they reach the animation service. The second asks for another chapter during a quiz and looks at
 * which one stays selected.
 */
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { PendoService } from '../../shell/analytics/pendo.service';
import { provideTestStore } from '../../shell/testing/test-store';
import { AnimationService } from '../../story/animation/animation.service';
import { StoryChapter } from '../../story/chapters/story-chapter';
import * as ChapterActions from '../../story/chapters/story-chapters.actions';
import { getSelectedChapterId } from '../../story/chapters/story-chapters.selectors';
import { StoryChaptersState } from '../../story/chapters/story-chapters.state';
import { SetQuizActive } from '../../story/quiz/quiz.actions';
import { QuizState } from '../../story/quiz/quiz.state';
import { createTimelineProcedures } from './timeline';

it('plays and holds a chapter once it is there, after its animation has begun by itself', async () => {
  TestBed.configureTestingModule({ providers: [provideTestStore([StoryChaptersState])] });
  TestBed.overrideProvider(PendoService, { useValue: {} });
  const store = TestBed.inject(Store);
  store.dispatch(new ChapterActions.SetChapters([new StoryChapter({ id: 'c1' })]));
  store.dispatch(new ChapterActions.SelectChapterById('c1'));
  const steps: string[] = [];
  for (const step of ['play', 'pause'] as const) {
    const own = vi.spyOn(TestBed.inject(AnimationService), step);
    // Only notes the call, so no real animation has to run.
    own.mockImplementation(() => void steps.push(step));
  }
  const procedures = TestBed.runInInjectionContext(createTimelineProcedures);
  for (const name of ['timeline.play', 'timeline.pause']) {
    procedures.find(({ procName }) => procName === name)!.actionFn({}, vi.fn());
  }
  // Gives pending microtasks a turn, so the empty list shows that the calls wait for the chapter
  // and aren't merely a tick late.
  await Promise.resolve();
  expect(steps).toEqual([]);
  store.dispatch(new ChapterActions.SetReadyState('c1', { model: true }));
  // Stands for what the viewer does as soon as the chapter is ready. The procedures go through
  // asapScheduler, so they must land behind this entry although the chapter became ready before
  // it.
  steps.push('begins by itself');
  // That scheduler flushes in a microtask, so one awaited promise lets both calls through.
  await Promise.resolve();
  expect(steps).toEqual(['begins by itself', 'play', 'pause']);
});

it('leads to no other chapter while a quiz asks about one', () => {
  TestBed.configureTestingModule({
    providers: [provideTestStore([StoryChaptersState, QuizState])],
  });
  TestBed.overrideProvider(PendoService, { useValue: {} });
  const store = TestBed.inject(Store);
  const chapters = ['c1', 'c2'].map((id) => new StoryChapter({ id }));
  // With c1 selected and the quiz active, a request for c2 names a chapter other than the one to
  // keep.
  store.dispatch([
    new ChapterActions.SetChapters(chapters),
    new ChapterActions.SelectChapterById('c1'),
    new SetQuizActive(true),
  ]);
  const procedures = TestBed.runInInjectionContext(createTimelineProcedures);
  const lead = (name: string) => {
    const { actionFn } = procedures.find(({ procName }) => procName === name)!;
    // Holding back is no error: the procedure answers true at once, where a real change of chapter
    // would return an Observable.
    expect(actionFn({ chapterId: 'c2' }, vi.fn())).toBe(true);
  };
  lead('timeline.set');
  lead('timeline.play');
  expect(store.selectSnapshot(getSelectedChapterId)).toBe('c1');
});
