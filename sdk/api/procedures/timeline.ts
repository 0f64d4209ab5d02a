import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { asapScheduler, map, Observable, observeOn, tap } from 'rxjs';
import { EngineService } from '../../engine-bridge/engine.service';
import { AnimationService } from '../../story/animation/animation.service';
import { awaitChapter } from '../../story/chapters/await-chapter';
import * as ChapterActions from '../../story/chapters/story-chapters.actions';
import {
  getChapter,
  getSelectedChapterId,
  getStoryChapters,
} from '../../story/chapters/story-chapters.selectors';
import { getLabels } from '../../story/labels/labels.selectors';
import { getQuizModeActive } from '../../story/quiz/quiz.selectors';
import { ViewService } from '../../ui/view-service/view.service';
import { acknowledge, ApiProcedureDescriptor, toProcedures } from '../api-procedure';
import { taking, toFlag, toId, toNumber, Warn } from '../params';
import { describeUnknown } from '../unknown-ids';

/** Playing from the very end would end at once. */
const BEFORE_END = 0.001; // s
/** Between two stories. */
const NO_TIME = { firstTime: 0, lastTime: 0 };

export function createTimelineProcedures(): ApiProcedureDescriptor[] {
  const store = inject(Store);
  const animationService = inject(AnimationService);
  const engineService = inject(EngineService);
  const viewService = inject(ViewService);

  const getTimeFrame = () => animationService.getTimeFrame() || NO_TIME;
  const clamp = (time: number, margin = 0): number =>
    Math.min(Math.max(0, time), Math.max(getTimeFrame().lastTime - margin, 0));
  /** None between two stories. */
  const findChapter = (time: number, tie?: 'later'): string | undefined =>
    animationService.getTimeFrame()
      ? animationService.mapGlobalTimeToLocal(time, { tie }).branch?.id
      : undefined;
  const check = (chapterId: string, warn: Warn): string | undefined => {
    const chapter = store.selectSnapshot(getChapter(chapterId));
    if (!chapter) warn(describeUnknown('chapter', chapterId));
    return chapter?.id;
  };
  /** Comes after whatever the viewer itself does when the chapter is there. */
  const onceThere = (act: () => void) =>
    void awaitChapter(store).pipe(observeOn(asapScheduler)).subscribe(act);
  /** A quiz needs the chapter that it asks about. */
  const isKept = (chapterId: string) =>
    store.selectSnapshot(getQuizModeActive) &&
    chapterId !== store.selectSnapshot(getSelectedChapterId);
  /** Goes on once the chapter shows. Without one there is nothing to go on with. */
  const selectThen = (chapterId: string | undefined, next?: () => void): Observable<true> | true =>
    !chapterId ||
    isKept(chapterId) ||
    store.dispatch(new ChapterActions.SelectChapterById(chapterId)).pipe(
      tap(() => next && onceThere(next)),
      map((): true => true),
    );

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
      /**
       * Tells the ids of the chapters, and which second of the whole story is shown. `timeline.set` and `timeline.play` count
       * from its beginning, too, and `timeline.chapterTransition` tells with which second a chapter begins.
       * @example viewer.send('timeline.info', console.log);
       */
      'timeline.info': () => {
        const { firstTime, lastTime } = getTimeFrame();
        return {
          time: animationService.getTime(),
          startTime: firstTime,
          endTime: lastTime,
          chapters: store.selectSnapshot(getStoryChapters).map(({ id }) => id),
          playing: animationService.isPlaying(),
        };
      },
      /**
       * Plays a chapter from its start: the one that is open, or the one that you name. With a `time`, it plays on from
       * that second of the whole story instead, whichever chapter you name. It stops at the end of the chapter: with
       * `loop`, a heart goes on beating.
       * @example viewer.send('timeline.play', { loop: true });
       */
      'timeline.play': taking(
        { time: toNumber, chapterId: toId, loop: toFlag },
        ({ time, chapterId, loop = false }, warn) => {
          const common = { numChapters: 1, loop, queue: false };
          if (time === undefined && !chapterId) {
            onceThere(() => {
              // People, or the page, may have gone on meanwhile.
              const startChapterId = store.selectSnapshot(getSelectedChapterId) ?? undefined;
              animationService.play({ ...common, startChapterId });
            });
            return true;
          }
          const startTime = time === undefined ? undefined : clamp(time, BEFORE_END);
          const start = startTime === undefined ? { startChapterId: chapterId } : { startTime };
          const target = chapterId ? check(chapterId, warn) : findChapter(startTime!, 'later');
          return selectThen(target, () => animationService.play({ ...common, ...start }));
        },
      ),
      /**
       * Holds the animation. `timeline.play` goes on with the `time` that `timeline.info` tells. After `timeline.completed`,
       * the next chapter begins at that time.
       * @example viewer.send('timeline.pause');
       */
      'timeline.pause': acknowledge(() =>
        onceThere(() => {
          animationService.pause();
          engineService.pauseFreeAnimations();
        }),
      ),
      /**
       * Goes to another chapter, whose animation begins by itself. Without a chapter, it holds the animation at a time in
       * seconds. `timeline.play` begins the open chapter anew. Particles, such as blood, begin to flow with the animation:
       * a picture of a chapter that hasn't played shows none.
       * @example viewer.send('timeline.set', { chapterId: 'production/maleAdult/heart_1' });
       */
      'timeline.set': taking({ time: toNumber, chapterId: toId }, ({ time, chapterId }, warn) => {
        if (chapterId && time !== undefined) {
          warn('A chapter begins at its start. For a time, name no chapter');
        }
        if (chapterId) return selectThen(check(chapterId, warn));
        if (time === undefined) return true;
        const target = clamp(time);
        const isStart = target === 0;
        return selectThen(findChapter(target, isStart ? 'later' : undefined), () => {
          animationService.scrub({ time: target, which: isStart ? 'second' : 'first' });
          engineService.pauseFreeAnimations();
        });
      }),
      /**
       * Goes to the next chapter.
       * @example viewer.send('timeline.nextChapter');
       */
      'timeline.nextChapter': acknowledge(() => viewService.nextChapter('API')),
      /**
       * Goes back to the chapter before.
       * @example viewer.send('timeline.previousChapter');
       */
      'timeline.previousChapter': acknowledge(() => viewService.previousChapter('API')),
    }),
  ];
}
