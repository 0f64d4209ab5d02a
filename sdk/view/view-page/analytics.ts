/*
 * Sends what happens in the viewer to the analytics service, with numbers read from the store at
 * the moment of each event. One function sets up listeners for the loaded story and for the start,
 * first answer and end of its quiz, and has to be called where injection works. The other judges a
 * single event, and gets the store and the service from its caller.
 */
import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { filter, take } from 'rxjs';
import { AnalyticsEvent } from '../../shell/analytics/analytics-event';
import { PendoService } from '../../shell/analytics/pendo.service';
import { createListener } from '../../shell/store/create-listener';
import {
  getChapterCount,
  getSelectedChapterModelReady,
} from '../../story/chapters/story-chapters.selectors';
import { getStoryId, getStoryTags } from '../../story/load/story.selectors';
import { getStoryLoadProgress } from '../../story/progress/engine-progress.selectors';
import * as QuizActions from '../../story/quiz/quiz.actions';
import {
  getActiveQuestionIndex,
  getQuestionsRemaining,
  getQuestionTotal,
  getQuizModeActive,
  hasQuiz,
} from '../../story/quiz/quiz.selectors';

/** Reports that a story was opened, and how its quiz went. */
export function trackView(): void {
  const store = inject(Store);
  const pendoService = inject(PendoService);
  const listener = createListener();
  // The total is read with each event, not when the listeners are set up, as there may be no quiz
  // yet.
  const trackQuiz = (event: AnalyticsEvent) =>
    pendoService.track(event, { totalQuestions: store.selectSnapshot(getQuestionTotal) });

  // Waits for the first chapter whose model is ready and then stops, so later chapters don't
  // report the story again.
  const ready = store.select(getSelectedChapterModelReady).pipe(filter(Boolean), take(1));
  listener.follow(ready, () => {
    const tags = store.selectSnapshot(getStoryTags);
    pendoService.trackOncePerPage(AnalyticsEvent.ViewLoaded, {
      id: store.selectSnapshot(getStoryId),
      chapters: store.selectSnapshot(getChapterCount),
      tour: tags.includes('tour'),
      animated: tags.includes('animated'),
      quiz: store.selectSnapshot(hasQuiz),
      edit: false,
    });
  });
  listener.select(getQuizModeActive, (isActive) => {
    // Quiz mode alone doesn't count: the story must have a quiz as well.
    if (isActive && store.selectSnapshot(hasQuiz)) trackQuiz(AnalyticsEvent.QuizEntered);
  });
  // The index is read as the answer is dispatched, while it still points to the question that was
  // answered. What remains is read below only after the answer has been handled, so that the last
  // one counts.
  listener.onDispatched(QuizActions.SubmitQuestionAnswer, () => {
    if (store.selectSnapshot(getActiveQuestionIndex) === 0) {
      trackQuiz(AnalyticsEvent.QuizFirstQuestionAnswered);
    }
  });
  listener.onHandled(QuizActions.SubmitQuestionAnswer, () => {
    if (store.selectSnapshot(getQuestionsRemaining) === 0) trackQuiz(AnalyticsEvent.QuizCompleted);
  });
}

/** Of the first click that found a story. Those on the site's own header are about something else. */
export function trackFirstClick(store: Store, pendoService: PendoService, event: Event): void {
  // The composed path also reaches through open shadow roots. It ends with the document and the
  // window, which have no tag name and so never match.
  const isOnHeader = event
    .composedPath()
    .some((element) => (element as Element).tagName === 'APP-SITE-HEADER');
  // Progress has to be exactly 1. A click at 0.9 is passed over, and a later one can still be the
  // first.
  if (isOnHeader || store.selectSnapshot(getStoryLoadProgress) !== 1) return;
  pendoService.trackOncePerPage(AnalyticsEvent.FirstClick);
}
