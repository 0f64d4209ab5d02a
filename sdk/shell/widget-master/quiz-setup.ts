import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { combineLatest, filter, take, timer } from 'rxjs';
import { getSelectedBookmark } from '../../library/bookmarks/bookmarks.selectors';
import { QuizService } from '../../quiz/quiz.service';
import * as QuizActions from '../../story/quiz/quiz.actions';
import { getAllQuestions } from '../../story/quiz/quiz.selectors';
import { ContentViewMode } from '../content-items/content-item';
import { createListener } from '../store/create-listener';
import { WidgetUrlConfig } from '../url/widget-url-config';

/** The quiz that the address asks for, once the story has told its questions and the library how it is to be seen. */
export function setUpQuiz(config: WidgetUrlConfig): void {
  const store = inject(Store);
  const quizService = inject(QuizService);
  const listener = createListener();
  const known = combineLatest([store.select(getAllQuestions), store.select(getSelectedBookmark)]);
  const first = known.pipe(
    filter(([questions, bookmark]) => questions.length > 0 && !!bookmark),
    take(1),
  );

  listener.follow(first, ([questions, bookmark]) => {
    const isEnabled = config['ui-quiz'];
    if (isEnabled != null) store.dispatch(new QuizActions.SetQuizEnabled(isEnabled !== false));

    const isLocked = config['ui-quiz-locked'] === true;
    const isQuizOnly = isLocked || bookmark?.viewMode === ContentViewMode.Quiz;
    store.dispatch(new QuizActions.SetQuizLocked(isQuizOnly));
    if (isLocked) store.dispatch(new QuizActions.SetEnableQuizRetake(false));

    const [start, end] = [config['ui-quiz-start'], config['ui-quiz-end']].map(readNumber);
    const [from, to] = [start ?? 1, end ?? questions.length];
    if (from !== 1 || to !== questions.length) {
      store.dispatch(
        new QuizActions.LimitQuestions(
          questions.filter((_, index) => index + 1 >= from && index < to),
        ),
      );
    }
    const isRestricted = start !== null || end !== null;
    store.dispatch(new QuizActions.SetQuizQuestionsMode(isRestricted ? 'restricted' : 'all'));

    if (isQuizOnly) listener.follow(timer(0), () => quizService.startQuiz());
  });
}

function readNumber(value: WidgetUrlConfig[string]): number | null {
  const number = parseInt(`${value}`, 10);
  return Number.isNaN(number) ? null : number;
}
