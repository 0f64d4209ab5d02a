import { inject } from '@angular/core';
import { Actions, ofActionSuccessful, Store } from '@ngxs/store';
import { map, Observable, take, tap } from 'rxjs';
import { AnimationService } from '../../story/animation/animation.service';
import * as ChapterActions from '../../story/chapters/story-chapters.actions';
import {
  getChapter,
  getSelectedChapterId,
  getStoryChapters,
} from '../../story/chapters/story-chapters.selectors';
import { getLabels } from '../../story/labels/labels.selectors';
import { ViewService } from '../../ui/view-service/view.service';
import { acknowledge, ApiProcedureDescriptor, toProcedures } from '../api-procedure';

/** Playing from the very end would end at once. */
const BEFORE_END = 0.001; // s

export function createTimelineProcedures(): ApiProcedureDescriptor[] {
  const store = inject(Store);
  const actions = inject(Actions);
  const animationService = inject(AnimationService);
  const viewService = inject(ViewService);

  const clamp = (time: number, margin = 0): number => {
    const frame = animationService.getTimeFrame();
    const lastTime = frame ? frame.lastTime : 0;
    return Math.min(Math.max(0, Number(time) || 0), Math.max(lastTime - margin, 0));
  };
  const check = (chapterId: string) => {
    if (store.selectSnapshot(getChapter(chapterId))) return chapterId;
    throw new Error(`There is no chapter "${chapterId}"`);
  };
  /** Goes on once the chapter shows. */
  const selectThen = (chapterId: string, next: () => void): Observable<true> =>
    new Observable((subscriber) => {
      const subscription = actions
        .pipe(
          ofActionSuccessful(ChapterActions.SelectChapterById),
          take(1),
          tap(next),
          map((): true => true),
        )
        .subscribe(subscriber);
      store.dispatch(new ChapterActions.SelectChapterById(chapterId));
      return subscription;
    });

  return [
    ...toProcedures(
      {
        'timeline.query': () => ({
          chapters: store.selectSnapshot(getStoryChapters).map(({ id, info }) => ({
            description: info.description,
            displayName: info.displayName,
            annotations: store
              .selectSnapshot(getLabels)
              .filter(({ chapterId }) => chapterId === id)
              .map(({ title, description }) => ({ title, description })),
          })),
        }),
      },
      { hideDefinition: true },
    ),
    ...toProcedures({
      'timeline.info': () => {
        const { firstTime, lastTime } = animationService.getTimeFrame() || {
          firstTime: 0,
          lastTime: 0,
        };
        return {
          time: animationService.getTime(),
          startTime: firstTime,
          endTime: lastTime,
          chapters: store.selectSnapshot(getStoryChapters).map(({ id }) => id),
          playing: animationService.isPlaying(),
        };
      },
      'timeline.play': ({ time, chapterId, loop = false }) => {
        const common = { numChapters: 1, loop, queue: false };
        if (time == null && !chapterId) {
          const startChapterId = store.selectSnapshot(getSelectedChapterId) ?? undefined;
          animationService.play({ ...common, startChapterId });
          return true;
        }
        const startTime = clamp(time, BEFORE_END);
        const start = time == null ? { startChapterId: chapterId } : { startTime };
        const target =
          (chapterId && check(chapterId)) ??
          animationService.mapGlobalTimeToLocal(startTime, { tie: 'later' }).branch.id;
        return selectThen(target, () => animationService.play({ ...common, ...start }));
      },
      'timeline.pause': acknowledge(() => animationService.pause()),
      'timeline.set': ({ time, chapterId }) => {
        if (chapterId) store.dispatch(new ChapterActions.SelectChapterById(check(chapterId)));
        if (chapterId || time == null) return true;
        const target = clamp(time);
        const isStart = target === 0;
        const { branch } = animationService.mapGlobalTimeToLocal(
          target,
          isStart ? { tie: 'later' } : undefined,
        );
        return selectThen(branch.id, () =>
          animationService.scrub({ time: target, which: isStart ? 'second' : 'first' }),
        );
      },
      'timeline.nextChapter': acknowledge(() => viewService.nextChapter('API')),
      'timeline.previousChapter': acknowledge(() => viewService.previousChapter('API')),
    }),
  ];
}
