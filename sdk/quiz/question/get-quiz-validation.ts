import { ValidatorFn } from '@angular/forms';
import { Store } from '@ngxs/store';
import { getCorrectAnswer } from '../../story/quiz/is-answer-correct';
import { ComposedAnswer, QuestionType, QuizQuestion } from '../../story/quiz/quiz-question';
import { getActiveQuestion } from '../../story/quiz/quiz.selectors';

export function getQuizValidation(store: Store): ValidatorFn {
  return ({ value }) => {
    const question = store.selectSnapshot(getActiveQuestion);
    return question && isUnfinished(question, value) ? { invalidValues: true } : null;
  };
}

/** Where an answer can be wrong, none of its parts may be missing, nor all that was chosen on the model. */
export function isUnfinished(question: QuizQuestion, answer: ComposedAnswer): boolean {
  const { type, data } = question;
  // A name that is moved stands at two spots for a moment.
  const parts = new Set([answer].flat());
  const total = (type === QuestionType.LabelAnatomy && data?.options?.length) || 1;
  const isMissing = parts.size < total || [...parts].some((part) => part == null || part === '');
  return isCheckable(question) && isMissing;
}

function isCheckable(question: QuizQuestion): boolean {
  return question.type === QuestionType.Instructions || getCorrectAnswer(question).some(Boolean);
}
