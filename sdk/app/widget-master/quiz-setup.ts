/*
 * Applies the address's quiz settings each time a story's questions arrive: whether the quiz is
 * enabled, which questions remain and whether it is locked. A story whose bookmark is in quiz view
 * gets locked as well, by a second listener. Both ways meet in lock(), which starts the quiz.
 */
import { inject } from '@angular/core';
import { createSelector, Store } from '@ngxs/store';
import { timer } from 'rxjs';
import { getSelectedBookmarkViewMode } from '../../library/bookmarks/bookmarks.selectors';
import { QuizService } from '../../quiz/quiz.service';
import { ContentViewMode } from '../../shell/content-items/content-item';
import { createListener } from '../../shell/store/create-listener';
import { WidgetUrlConfig } from '../../shell/url/widget-url-config';
import * as QuizActions from '../../story/quiz/quiz.actions';
import { getQuizModeLocked, getStoryQuestions, hasQuiz } from '../../story/quiz/quiz.selectors';

/** The library may know a story as nothing but its quiz. */
const isQuizOnly = createSelector(
  [hasQuiz, getSelectedBookmarkViewMode],
  (isThere, viewMode) => isThere && viewMode === ContentViewMode.Quiz,
);

/** Each story has the quiz that the address asks for, whether or not the library can be reached. */
export function setUpQuiz(config: WidgetUrlConfig): void {
  const store = inject(Store);
  const quizService = inject(QuizService);
  const listener = createListener();

  // Both listeners may ask for the lock, and the check keeps the quiz from being started twice.
  // The timer puts the start into a later task, after the running handlers have finished with the
  // questions.
  const lock = () => {
    if (store.selectSnapshot(getQuizModeLocked)) return;
    store.dispatch(new QuizActions.SetQuizLocked(true));
    listener.follow(timer(0), () => quizService.startQuiz());
  };

  listener.onHandled(QuizActions.SetQuestions, () => {
    const questions = store.selectSnapshot(getStoryQuestions);
    if (!questions.length) return;
    const isEnabled = config['ui-quiz'];
    // Without the parameter the quiz keeps its own setting. With it, nothing but false disables.
    if (isEnabled != null) store.dispatch(new QuizActions.SetQuizEnabled(isEnabled !== false));

    const [start, end] = [config['ui-quiz-start'], config['ui-quiz-end']].map(readNumber);
    const [from, to] = [start ?? 1, end ?? questions.length];
    // Positions count from 1 and include both ends: of five questions, start 2 and end 3 keep
    // indexes 1 and 2. A start of 9 leaves none.
    if (from !== 1 || to !== questions.length) {
      store.dispatch(
        new QuizActions.LimitQuestions(
          questions.filter((_, index) => index + 1 >= from && index < to),
        ),
      );
    }
    // Naming a limit is enough: start 1 keeps all questions, yet the mode is "restricted".
    const isRestricted = start !== null || end !== null;
    store.dispatch(new QuizActions.SetQuizQuestionsMode(isRestricted ? 'restricted' : 'all'));

    if (config['ui-quiz-locked'] !== true) return;
    // Retakes are ruled out by the address's lock alone. The lock that comes from the library
    // leaves them as they were.
    store.dispatch(new QuizActions.SetEnableQuizRetake(false));
    lock();
  });
  listener.select(isQuizOnly, (isLocked) => {
    if (isLocked) lock();
  });
}

/**
 * Takes leading digits, so "3x" gives 3. An absent value or true gives null, which is kept apart
 * from 0.
 */
function readNumber(value: WidgetUrlConfig[string]): number | null {
  const number = parseInt(`${value}`, 10);
  return Number.isNaN(number) ? null : number;
}
