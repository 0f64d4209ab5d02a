/*
 * Judges selected objects against two right ones. Without a selectType both are wanted, in
 * whatever order; with "any" one is enough, but a wrong one beside it or an empty answer fails.
 */
import { isAnswerCorrect } from './is-answer-correct';
import { QuestionType, QuizQuestion } from './quiz-question';

it.each([
  { selectType: undefined, answer: ['vein', 'aorta'], isCorrect: true },
  { selectType: null, answer: ['vein', 'aorta'], isCorrect: true },
  { selectType: null, answer: ['aorta'], isCorrect: false },
  { selectType: 'any', answer: ['aorta'], isCorrect: true },
  { selectType: 'any', answer: ['aorta', 'heart'], isCorrect: false },
  { selectType: 'any', answer: [], isCorrect: false },
] as const)('judges $answer where $selectType is wanted', ({ selectType, answer, isCorrect }) => {
  const data = { correctAnswer: ['aorta', 'vein'], selectType };
  const question = { type: QuestionType.SelectAnatomy, data } as QuizQuestion;
  expect(isAnswerCorrect(question, [...answer])).toBe(isCorrect);
});
