import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { PendoService } from '../../shell/analytics/pendo.service';
import { provideTestStore } from '../../shell/testing/test-store';
import { AnimationService } from '../../story/animation/animation.service';
import { StoryChapter } from '../../story/chapters/story-chapter';
import * as ChapterActions from '../../story/chapters/story-chapters.actions';
import { StoryChaptersState } from '../../story/chapters/story-chapters.state';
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
    own.mockImplementation(() => void steps.push(step));
  }
  const procedures = TestBed.runInInjectionContext(createTimelineProcedures);
  for (const name of ['timeline.play', 'timeline.pause']) {
    procedures.find(({ procName }) => procName === name)!.actionFn({}, vi.fn());
  }
  await Promise.resolve();
  expect(steps).toEqual([]);
  store.dispatch(new ChapterActions.SetReadyState('c1', { model: true }));
  steps.push('begins by itself');
  await Promise.resolve();
  expect(steps).toEqual(['begins by itself', 'play', 'pause']);
});
