import { ValidatorFn } from '@angular/forms';
import { Store } from '@ngxs/store';
import { getCorrectAnswer } from '../../story/quiz/is-answer-correct';
import { QuestionType, QuizQuestion } from '../../story/quiz/quiz-question';
import { getActiveQuestion } from '../../story/quiz/quiz.selectors';

/** Where an answer can be wrong, none of its parts may be missing, nor all that was chosen on the model. */
export function getQuizValidation(store: Store): ValidatorFn {
  return ({ value }) => {
    const question = store.selectSnapshot(getActiveQuestion);
    const parts = [value].flat();
    const isMissing = !parts.length || parts.some((part) => part == null || part === '');
    return question && isCheckable(question) && isMissing ? { invalidValues: true } : null;
  };
}

function isCheckable(question: QuizQuestion): boolean {
  return question.type === QuestionType.Instructions || getCorrectAnswer(question).some(Boolean);
}
