import { createSelector, StateToken } from '@ngxs/store';

interface QuizStateModel {
  quizModeActive: boolean;
}

const QUIZ = new StateToken<QuizStateModel>('quiz');

export const getQuizModeActive = createSelector(
  [QUIZ],
  (state: QuizStateModel = { quizModeActive: false }) => state.quizModeActive,
);
