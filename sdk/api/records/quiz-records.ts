/*
 * Describes quiz questions and submissions as plain records for pages. The two selectors at the
 * end combine the quiz state and pass it through the helpers above, so a question looks the same
 * in the whole list and as the current one. Correctness is worked out anew from question and
 * answer whenever a submission is described.
 */
import { createSelector } from '@ngxs/store';
import { ContentBlock, getPictureAddresses } from '../../story/chapters/content-block';
import { getCorrectAnswer, isAnswerCorrect } from '../../story/quiz/is-answer-correct';
import { getOptionTitle } from '../../story/quiz/option-title';
import { QuestionType, QuizQuestion, QuizSubmission } from '../../story/quiz/quiz-question';
import {
  getActiveQuestion,
  getActiveQuestionId,
  getActiveSubmitted,
  getAllQuestions,
  getAllSubmissions,
  getQuizEnabled,
  getQuizModeActive,
} from '../../story/quiz/quiz.selectors';

/**
 * Blocks other than text and pictures keep their type but have empty content.
 */
const describeBlock = (block: ContentBlock) => ({
  type: block.type,
  content:
    block.type === 'markdown'
      ? block.markdown
      : block.type === 'images'
        ? getPictureAddresses(block)
        : '',
});

function getAnswers(question: QuizQuestion): { answerId: string; displayText: string }[] {
  // Such a question offers no options to list, so its correct ids stand in as answers, each id
  // being its own text.
  if (question.type === QuestionType.SelectAnatomy) {
    return getCorrectAnswer(question).map((id) => ({ answerId: id, displayText: id }));
  }
  return (question.data?.options ?? []).map((option) => ({
    answerId: option.value,
    displayText: getOptionTitle(option),
  }));
}

function toQuizQuestion(question: QuizQuestion) {
  // The single `answerId` is filled for multiple choice only; other types get an empty string.
  const isChoice = question.type === QuestionType.MultipleChoice;
  return {
    questionId: question.id,
    questionType: question.type,
    questionPrompt: (question.questionPrompt ?? []).map(describeBlock),
    answerExplanation: (question.explanation ?? []).map(describeBlock),
    answers: question.type === QuestionType.Instructions ? [] : getAnswers(question),
    answerId: isChoice ? (question.data?.correctAnswer ?? '') : '',
  };
}

export function getCorrectAnswerIds(question: QuizQuestion): string[] {
  // Instructions have nothing to answer, and `-` fills the list. Types besides multiple choice
  // count all their listed answers as correct.
  if (question.type === QuestionType.Instructions) return ['-'];
  return question.type === QuestionType.MultipleChoice
    ? getCorrectAnswer(question)
    : getAnswers(question).map(({ answerId }) => answerId);
}

/**
 * `answerIds` goes back in the form it came in, while the check needs a list: `'a'` and `['a']`
 * both become `['a']`.
 */
export function toQuizSubmission(question: QuizQuestion, answerIds: string | string[]) {
  return {
    questionId: question.id,
    answerIds,
    correctAnswerIds: getCorrectAnswerIds(question),
    correct: isAnswerCorrect(question, [answerIds].flat()),
  };
}

const describeSubmissions = (questions: QuizQuestion[], submissions: QuizSubmission[]) =>
  submissions.flatMap(({ questionId, answer }) => {
    // A submission whose question is no longer in the list is left out: with questions `a` and
    // `b`, answers to `a` and `c` give one record.
    const question = questions.find(({ id }) => id === questionId);
    return question ? [toQuizSubmission(question, answer)] : [];
  });

/** The quiz, as pages are told of it. */
export const getApiQuizState = createSelector(
  [getQuizEnabled, getQuizModeActive, getAllQuestions, getActiveQuestionId, getAllSubmissions],
  (enabled, active, questions, questionId, submissions) => ({
    enabled,
    active,
    questions: questions.map(toQuizQuestion),
    questionId: questionId ?? undefined,
    submissions: describeSubmissions(questions, submissions),
  }),
);

/**
 * Without an active question both fields hold that empty value, and without a submission only the
 * second does.
 */
export const getCurrentQuestion = createSelector(
  [getActiveQuestion, getActiveSubmitted],
  (question, submitted) => ({
    question: question && toQuizQuestion(question),
    submission: question && submitted && toQuizSubmission(question, submitted.answer),
  }),
);
