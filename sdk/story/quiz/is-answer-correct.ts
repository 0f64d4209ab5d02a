/*
 * Judges an answer by comparing lists of strings, with a lone correct answer wrapped in a list
 * first. Order counts for labels, but not for choices and selections.
 */
import { QuestionType, QuizQuestion } from './quiz-question';

/** No verdict where there is nothing to answer. */
export function isAnswerCorrect(question: QuizQuestion, answer: string[]): boolean | undefined {
  const correct = getCorrectAnswer(question);
  const selectType = question.data?.selectType ?? 'all';
  switch (question.type) {
    case QuestionType.LabelAnatomy:
      return isSameList(answer, correct);
    case QuestionType.MultipleChoice:
      // Copies are sorted, because sort would reorder the lists of the question and the caller.
      return isSameList([...answer].sort(), [...correct].sort());
    case QuestionType.SelectAnatomy:
      if (selectType === 'all') return isSameList([...answer].sort(), [...correct].sort());
      if (selectType === 'any') {
        // On an empty list every is true, hence the check of the length.
        return answer.length > 0 && answer.every((objectId) => correct.includes(objectId));
      }
      return undefined;
    default:
      return undefined;
  }
}

export function getCorrectAnswer({ data }: QuizQuestion): string[] {
  const correct = data?.correctAnswer ?? [];
  return Array.isArray(correct) ? correct : [correct];
}

function isSameList(one: string[], other: string[]): boolean {
  return one.length === other.length && one.every((entry, index) => entry === other[index]);
}
