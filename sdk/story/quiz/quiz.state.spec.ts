/*
 * Runs the quiz state in a test store and reads it back through the selectors, so that actions,
 * handlers and selectors are checked together. Scoring needs no store: the last test calls
 * scoreQuiz directly.
 */
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { provideTestStore } from '../../shell/testing/test-store';
import { QuestionType, QuizQuestion } from './quiz-question';
import * as QuizActions from './quiz.actions';
import * as QuizSelectors from './quiz.selectors';
import { QuizState } from './quiz.state';
import { scoreQuiz } from './score-quiz';

/**
 * The first letter of an id is its chapter: 'a1' and 'a2' belong to 'a'.
 */
const ask = (id: string, fields: Partial<QuizQuestion> = {}): QuizQuestion => ({
  id,
  chapterId: id[0],
  type: QuestionType.MultipleChoice,
  questionPrompt: [],
  data: { correctAnswer: 'x' },
  ...fields,
});

describe('the quiz', () => {
  let store: Store;
  const getIds = () => store.selectSnapshot(QuizSelectors.getAllQuestions).map(({ id }) => id);

  beforeEach(() => {
    TestBed.configureTestingModule({ providers: [provideTestStore([QuizState])] });
    store = TestBed.inject(Store);
    store.dispatch(new QuizActions.SetQuestions([ask('a1'), ask('b1'), ask('a2')]));
  });

  it('keeps its questions by chapter', () => {
    expect(getIds()).toEqual(['a1', 'a2', 'b1']);
    store.dispatch(new QuizActions.CopyQuestions('a', 'c'));
    // The copies of a1 and a2 come after the three questions that were there, as 'c' is a new
    // chapter.
    expect(getIds().slice(3)).toEqual([expect.stringMatching(/^question-/), expect.anything()]);
    // Chapter 'c' isn't in this list, so its copies are gone afterwards.
    store.dispatch(new QuizActions.ReorderQuestions(['b', 'a']));
    expect(getIds()).toEqual(['b1', 'a1', 'a2']);
  });

  it('goes from question to question, and stays at the ends', () => {
    const goTo = (action: object) => {
      store.dispatch(action);
      return store.selectSnapshot(QuizSelectors.getActiveQuestionId);
    };
    const next = new QuizActions.NextQuestion();
    const previous = new QuizActions.PreviousQuestion();
    // With nothing active, going back does nothing and going on starts at a1. The last two steps
    // both give b1, as no question follows it.
    expect([previous, next, previous, next, next, next].map(goTo)).toEqual([
      null,
      'a1',
      'a1',
      'a2',
      'b1',
      'b1',
    ]);
    expect(goTo(new QuizActions.SetQuizActive(false))).toBeNull();
  });

  it.each([
    [[['x'], undefined, ['x']], { score: 67, correctTotal: 2, incorrectTotal: 2 }],
    [[undefined, undefined, undefined], { score: 0, correctTotal: 0, incorrectTotal: 4 }],
  ])('scores the answers %j', (answers, score) => {
    const questions = [ask('1'), ask('2'), ask('3'), ask('4', { type: QuestionType.Instructions })];
    // A skipped question has no submission at all. Two right of three scorable ones give 67, and
    // the two incorrect ones are the skipped one and the instructions.
    const submissions = answers.flatMap((answer, index) =>
      answer ? [{ questionId: `${index + 1}`, answer }] : [],
    );
    expect(scoreQuiz(questions, submissions)).toMatchObject({ ...score, scorableTotal: 3 });
    expect(scoreQuiz([], []).score).toBe(0);
  });
});
