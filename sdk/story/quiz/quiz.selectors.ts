import { createSelector } from '@ngxs/store';
import { isAnswerCorrect } from './is-answer-correct';
import { QuestionType, QuizOption } from './quiz-question';
import { QUIZ, QuizLifecycle, QuizStateDefaults, QuizStateModel } from './quiz.model';

const NO_OPTIONS: QuizOption[] = [];

const getState = createSelector([QUIZ], (state: QuizStateModel = QuizStateDefaults) => state);

export const getQuizModeActive = createSelector([getState], (state) => state.quizModeActive);
export const getQuizModeLocked = createSelector([getState], (state) => state.quizModeLocked);
export const getEnableQuizRetake = createSelector([getState], (state) => state.enableQuizRetake);
export const getLifecycle = createSelector([getState], (state) => state.lifecycle);
export const getLaunchMode = createSelector([getState], (state) => state.launchMode);
export const getPickMode = createSelector([getState], (state) => state.pickMode);
export const getQuizSettings = createSelector([getState], (state) => state.quizSettings);
export const getQuizEnabled = createSelector([getQuizSettings], ({ enabled }) => enabled !== false);

// Questions

/** Also those that aren't asked. */
export const getStoryQuestions = createSelector([getState], (state) => state.questions);
const getAskedIds = createSelector([getState], (state) => state.askedIds);
/** Of the quiz, as it is asked. */
export const getAllQuestions = createSelector(
  [getStoryQuestions, getAskedIds],
  (questions, askedIds) =>
    askedIds ? questions.filter(({ id }) => askedIds.includes(id)) : questions,
);
export const hasQuiz = createSelector([getAllQuestions], (questions) => questions.length > 0);
export const getQuestionTotal = createSelector([getAllQuestions], ({ length }) => length);
/** What is only there to be read has no number, and no part in the score. */
export const getNumberedQuestions = createSelector([getAllQuestions], (questions) =>
  questions.filter(({ type }) => type !== QuestionType.Instructions),
);
export const getQuizQuestionsByChapter = (id: string) =>
  createSelector([getStoryQuestions], (questions) =>
    questions.filter(({ chapterId }) => chapterId === id),
  );
/** A locked quiz may have nothing to look back on. */
export const getQuizReviewEnabled = createSelector(
  [getState, getQuestionTotal],
  ({ quizModeLocked, quizQuestionsMode, quizSettings }, total) => {
    const isOneQuestion = quizQuestionsMode === 'restricted' && total === 1;
    return !quizModeLocked || (quizSettings.showSummary === true && !isOneQuestion);
  },
);

// The active question

export const getActiveQuestionId = createSelector([getState], (state) => state.activeQuestionId);
/** -1 while there is none. */
export const getActiveQuestionIndex = createSelector(
  [getAllQuestions, getActiveQuestionId],
  (questions, activeId) => questions.findIndex(({ id }) => id === activeId),
);
/** Which of how many is asked. */
export const getQuizProgress = createSelector(
  [getNumberedQuestions, getActiveQuestionId],
  (questions, activeId) => ({
    index: questions.findIndex(({ id }) => id === activeId),
    total: questions.length,
  }),
);
export const getActiveQuestion = createSelector(
  [getAllQuestions, getActiveQuestionId],
  (questions, activeId) => questions.find(({ id }) => id === activeId),
);
/** Once the results are shown, there is none. */
export const getAskedQuestion = createSelector(
  [getActiveQuestion, getLifecycle],
  (question, stage) => (stage === QuizLifecycle.Review ? undefined : question),
);
/** Its slots on the model. */
export const getActiveQuestionLabels = createSelector([getActiveQuestion], (question) => {
  const hasSlots = question?.type === QuestionType.LabelAnatomy;
  return (hasSlots && question.data?.options) || NO_OPTIONS;
});

// Answers

export const getAllSubmissions = createSelector([getState], (state) => state.questionSubmissions);
/** The answer to the active question that is being composed, or has just been submitted. */
export const getActiveSubmission = createSelector([getState], (state) => state.activeSubmission);
/** What was submitted for the active question. */
export const getActiveSubmitted = createSelector(
  [getAllSubmissions, getActiveQuestionId],
  (submissions, activeId) => submissions.find(({ questionId }) => questionId === activeId),
);
/** The same, while people see how right it is. An embedding page may have the question asked anew. */
export const getActiveExplained = createSelector(
  [getActiveSubmitted, getLifecycle],
  (submitted, lifecycle) => (lifecycle === QuizLifecycle.Question ? undefined : submitted),
);
/** What has been answered of the active question before it is submitted. */
export const getActiveDraft = createSelector(
  [getActiveSubmission, getActiveExplained, getActiveQuestionId],
  (answer, explained, activeId) =>
    answer?.questionId === activeId && !explained && answer?.answer != null ? answer : null,
);
export const getUnansweredQuestions = createSelector(
  [getAllQuestions, getAllSubmissions],
  (questions, submissions) =>
    questions.filter(({ id }) => !submissions.some(({ questionId }) => questionId === id)),
);
export const getQuestionsRemaining = createSelector(
  [getUnansweredQuestions],
  ({ length }) => length,
);
export const hasQuestionRemaining = createSelector(
  [getQuestionsRemaining],
  (remaining) => remaining > 0,
);
/** Whoever leaves now loses them, and sees no results. */
export const hasAnswersToLose = createSelector(
  [getNumberedQuestions, getUnansweredQuestions, getLifecycle],
  (questions, unanswered, lifecycle) =>
    lifecycle !== QuizLifecycle.Review &&
    questions.some((question) => !unanswered.includes(question)),
);
export const getCorrectAnswerTotal = createSelector(
  [getAllQuestions, getAllSubmissions],
  (questions, submissions) =>
    submissions.filter(({ questionId, answer }) => {
      const question = questions.find(({ id }) => id === questionId);
      return question && isAnswerCorrect(question, answer);
    }).length,
);
