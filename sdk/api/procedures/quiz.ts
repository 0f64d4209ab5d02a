import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { QuizService } from '../../quiz/quiz.service';
import { getStoryChapters } from '../../story/chapters/story-chapters.selectors';
import { flattenChapterQuestions } from '../../story/quiz/flatten-chapter-questions';
import * as QuizActions from '../../story/quiz/quiz.actions';
import { QuizLifecycle } from '../../story/quiz/quiz.model';
import { getQuizModeActive, getQuizSettings, hasQuiz } from '../../story/quiz/quiz.selectors';
import { acknowledge, ApiProcedureDescriptor, toProcedures } from '../api-procedure';
import { getApiQuizState, getCurrentQuestion } from '../records/quiz-records';

export function createQuizProcedures(): ApiProcedureDescriptor[] {
  const store = inject(Store);
  const quizService = inject(QuizService);
  const getState = () => store.selectSnapshot(getApiQuizState);
  const getQuestion = () => store.selectSnapshot(getCurrentQuestion);

  /** For what has no sense outside of a running quiz. */
  const inQuiz =
    (action: ApiProcedureDescriptor['actionFn']): ApiProcedureDescriptor['actionFn'] =>
    (params) =>
      store.selectSnapshot(getQuizModeActive)
        ? action(params)
        : { error: 'quiz mode is not active' };

  const setQuestionRange = (start: number | null, end: number | null) => {
    if (start !== null || end !== null) {
      const questions = flattenChapterQuestions(store.selectSnapshot(getStoryChapters));
      const range = questions.slice(Math.max((start ?? 1) - 1, 0), end ?? questions.length);
      store.dispatch(new QuizActions.SetQuestions(range));
    }
    const isRestricted = start !== null && end !== null;
    store.dispatch(new QuizActions.SetQuizQuestionsMode(isRestricted ? 'restricted' : 'all'));
  };

  return toProcedures({
    'quiz.info': () => (store.selectSnapshot(hasQuiz) ? getState() : null),
    'quiz.submit': inQuiz(({ questionId, answerIds }) => {
      quizService.submitQuestion(questionId, [answerIds].flat());
      return getState();
    }),
    'quiz.currentQuestion': inQuiz(getQuestion),
    'quiz.enter': () => {
      if (!store.selectSnapshot(hasQuiz)) return { error: 'quiz not found' };
      quizService.startQuiz();
      return true;
    },
    'quiz.exit': acknowledge(() => quizService.exitQuiz()),
    'quiz.select': inQuiz((questionId) => {
      store.dispatch(new QuizActions.SetActiveQuestion(questionId));
      return getState();
    }),
    'quiz.next': inQuiz(() => {
      quizService.nextQuestion();
      return getQuestion();
    }),
    'quiz.previous': inQuiz(() => {
      store.dispatch(new QuizActions.SetQuizLifecycle(QuizLifecycle.Question));
      store.dispatch(new QuizActions.PreviousQuestion());
      return getQuestion();
    }),
    'quiz.reset': () => {
      quizService.resetQuiz();
      return getState();
    },
    'quiz.set': ({ settings, startNumber, endNumber, locked }) => {
      if (settings) {
        const current = store.selectSnapshot(getQuizSettings);
        store.dispatch(new QuizActions.SetQuizSettings({ ...current, ...settings }));
      }
      if (typeof locked === 'boolean') store.dispatch(new QuizActions.SetQuizLocked(locked));
      setQuestionRange(readNumber(startNumber), readNumber(endNumber));
      return getState();
    },
  });
}

const readNumber = (value: unknown) => (typeof value === 'number' ? value : null);
