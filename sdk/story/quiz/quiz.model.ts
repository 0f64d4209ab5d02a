import { StateToken } from '@ngxs/store';
import { ComposedAnswer, QuizQuestion, QuizSettings, QuizSubmission } from './quiz-question';

export enum QuizLifecycle {
  Question,
  Explanation,
  Review,
}

export enum QuizLaunchMode {
  /** Explains the answers. */
  Learning,
  Assessment,
}

/** How many objects clicks on the model select. */
export type QuizPickMode = 'none' | 'single' | 'multi';

/** "restricted" when a range of questions was asked for. */
export type QuizQuestionsMode = 'all' | 'restricted';

export interface QuizStateModel {
  quizModeActive: boolean;
  quizModeLocked: boolean;
  quizQuestionsMode: QuizQuestionsMode;
  enableQuizRetake: boolean;
  launchMode: QuizLaunchMode;
  /** Of the whole story, grouped by chapter. */
  questions: QuizQuestion[];
  /** The ids of those that are asked, unless all are. */
  askedIds: string[] | null;
  activeQuestionId: string | null;
  activeSubmission: { questionId: string; answer: ComposedAnswer } | null;
  questionSubmissions: QuizSubmission[];
  quizSettings: QuizSettings;
  pickMode: QuizPickMode;
  lifecycle: QuizLifecycle;
}

export const QUIZ = new StateToken<QuizStateModel>('quiz');

export const QuizStateDefaults: QuizStateModel = {
  quizModeActive: false,
  quizModeLocked: false,
  quizQuestionsMode: 'all',
  enableQuizRetake: true,
  launchMode: QuizLaunchMode.Learning,
  questions: [],
  askedIds: null,
  activeQuestionId: null,
  activeSubmission: null,
  questionSubmissions: [],
  quizSettings: {
    enabled: true,
    showSummary: true,
    showExplanation: true,
    showSubmit: true,
    showProgress: true,
  },
  pickMode: 'single',
  lifecycle: QuizLifecycle.Question,
};
