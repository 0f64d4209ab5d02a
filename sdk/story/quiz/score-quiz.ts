/*
 * Marks a quiz: finds the submission of each question by id, has the scorable ones judged and
 * returns the totals with a percentage.
 */
import { getCorrectAnswer, isAnswerCorrect } from './is-answer-correct';
import { QuestionType, QuizQuestion, QuizSubmission } from './quiz-question';

export interface QuizScore {
  /** From 0 to 100. */
  score: number;
  total: number;
  /** Those that can be right or wrong. */
  scorableTotal: number;
  correctTotal: number;
  /**
   * All that aren't correct: instructions and unanswered questions count here too, so correct and
   * incorrect add up to the total.
   */
  incorrectTotal: number;
  /** By question, as what follows. */
  questionAnswers: Record<string, string[] | undefined>;
  correctQuestionAnswers: Record<string, string[]>;
}

export function scoreQuiz(questions: QuizQuestion[], submissions: QuizSubmission[]): QuizScore {
  const getAnswer = ({ id }: QuizQuestion) =>
    submissions.find(({ questionId }) => questionId === id)?.answer;
  const byQuestion = <T>(getValue: (question: QuizQuestion) => T) =>
    Object.fromEntries(questions.map((question) => [question.id, getValue(question)]));
  const scorable = questions.filter(({ type }) => type !== QuestionType.Instructions);
  // A single answer and a list both end up as a list: 'x' gives ['x'], and no submission gives [].
  const correct = scorable.filter((question) =>
    isAnswerCorrect(question, [getAnswer(question) ?? []].flat()),
  );
  // Without scorable questions the division would give NaN. Two right of three give 67.
  return {
    score: scorable.length ? Math.round((correct.length / scorable.length) * 100) : 0,
    total: questions.length,
    scorableTotal: scorable.length,
    correctTotal: correct.length,
    incorrectTotal: questions.length - correct.length,
    questionAnswers: byQuestion(getAnswer),
    correctQuestionAnswers: byQuestion(getCorrectAnswer),
  };
}
