/*
 * Checks what the quiz procedures pass on to the quiz service, by running their actionFn directly.
 * TestBed builds them with a mocked QuizService, so a submission or a start is only a recorded
 * call. The table of answers runs on a quiz state given as data, whereas the other two tests use
 * QuizState and bring it to the wanted point by dispatching actions in order.
 */
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { QuizService } from '../../quiz/quiz.service';
import { provideTestStore } from '../../shell/testing/test-store';
import { QuestionType, QuizQuestion } from '../../story/quiz/quiz-question';
import * as QuizActions from '../../story/quiz/quiz.actions';
import { QuizLifecycle, QuizStateDefaults } from '../../story/quiz/quiz.model';
import { QuizState } from '../../story/quiz/quiz.state';
import { createQuizProcedures } from './quiz';

const { Instructions, LabelAnatomy, MultipleChoice, SelectAnatomy } = QuestionType;

// Rows with an answer expect one submission and no warning, rows with a warning the reverse.
// LabelAnatomy keeps empty spots, so ['a', '', null, 4] becomes ['a', '', '', '4'], while
// SelectAnatomy drops them. With ['a', '4'] as correctAnswer, another order goes through, but a
// gap or a repeated name doesn't.
it.each([
  { type: LabelAnatomy, answerIds: ['a', '', null, 4], answer: ['a', '', '', '4'] },
  { type: SelectAnatomy, answerIds: ['heart', '', null], answer: ['heart'] },
  { type: LabelAnatomy, answerIds: 'a', answer: ['a'] },
  { type: LabelAnatomy, answer: [] },
  { type: Instructions, answerIds: '-', answer: ['-'] },
  { type: MultipleChoice, answerIds: 4, answer: ['4'] },
  { type: MultipleChoice, answerIds: 'Four', warning: 'answer "Four"' },
  { type: LabelAnatomy, answerIds: ['a', 'Four'], warning: 'answer "Four"' },
  { type: SelectAnatomy, answerIds: ['heart', 'a'], warning: 'structure "a"' },
  { type: LabelAnatomy, correctAnswer: ['a', '4'], answerIds: ['4', 'a'], answer: ['4', 'a'] },
  { type: LabelAnatomy, correctAnswer: ['a', '4'], answerIds: ['a', ''], warning: 'not ["a",""]' },
  { type: LabelAnatomy, correctAnswer: ['a', '4'], answerIds: 'a', warning: 'not "a"' },
  { type: LabelAnatomy, correctAnswer: ['a', '4'], answerIds: ['a', 'a'], warning: '"a","a"' },
  { type: SelectAnatomy, correctAnswer: ['heart'], answerIds: [], warning: 'not []' },
  { type: Instructions, answer: [] },
])(
  'takes the whole answer of a page where there is such, with every name at its spot: $type $answerIds',
  ({ type, correctAnswer, answerIds, answer, warning }) => {
    // SelectAnatomy wants structures of the scene: 'heart' has to exist there, and 'a', which is
    // only an option, brings the warning.
    Orvex.scene.createObject({ objectId: 'heart' });
    // The scene is global and outlives the test module, so the structure has to go even when an
    // expectation fails.
    onTestFinished(() => void Orvex.scene.destroyObject('heart'));
    const submitQuestion = vi.fn();
    const warn = vi.fn();
    // The shared label differs from both values, so refusing 'Four' shows that answers are matched
    // by value.
    const options = ['a', '4'].map((value) => ({ value, label: 'Four' }));
    const questions = [{ id: 'parts', type, data: { options, correctAnswer } } as QuizQuestion];
    const quiz = { ...QuizStateDefaults, quizModeActive: true, questions };
    TestBed.configureTestingModule({ providers: [provideTestStore([], { quiz })] });
    TestBed.overrideProvider(QuizService, { useValue: { showQuestion: vi.fn(), submitQuestion } });
    const procedures = TestBed.runInInjectionContext(createQuizProcedures);
    const submit = procedures.find(({ procName }) => procName === 'quiz.submit')!;
    submit.actionFn({ questionId: 'parts', answerIds }, warn);
    // An empty array is truthy: rows with answer [] still expect a call.
    expect(submitQuestion.mock.calls).toEqual(answer ? [['parts', answer]] : []);
    expect(warn.mock.calls).toEqual(warning ? [[expect.stringContaining(warning)]] : []);
  },
);

it('counts a repeated answer once, but another one, and the same to the question asked anew', () => {
  const submitQuestion = vi.fn();
  const questions = ['one', 'two'].map((id) => ({ id, type: Instructions }) as QuizQuestion);
  TestBed.configureTestingModule({ providers: [provideTestStore([QuizState])] });
  TestBed.overrideProvider(QuizService, { useValue: { showQuestion: vi.fn(), submitQuestion } });
  const procedures = TestBed.runInInjectionContext(createQuizProcedures);
  const submit = procedures.find(({ procName }) => procName === 'quiz.submit')!;
  TestBed.inject(Store).dispatch([
    new QuizActions.SetQuestions(questions),
    new QuizActions.SetQuizActive(true),
    new QuizActions.SubmitQuestionAnswer({ questionId: 'one', answer: ['a'] }),
    new QuizActions.SetActiveQuestion('two'),
  ]);
  // The first 'a' equals the answer already in the store and is dropped. 'b' differs and goes
  // through, and so does the 'a' that follows it.
  for (const answerIds of ['a', 'b', 'a'])
    submit.actionFn({ questionId: 'one', answerIds }, vi.fn());
  expect(submitQuestion.mock.calls).toEqual([
    ['one', ['b']],
    ['one', ['a']],
  ]);
});

it('begins with the questions that a page sets where they are others, and anew once the quiz is over', () => {
  const startQuiz = vi.fn();
  const questions = ['one', 'two', 'three'].map((id) => ({ id }) as QuizQuestion);
  TestBed.configureTestingModule({ providers: [provideTestStore([QuizState])] });
  TestBed.overrideProvider(QuizService, { useValue: { startQuiz } });
  const procedures = TestBed.runInInjectionContext(createQuizProcedures);
  const store = TestBed.inject(Store);
  store.dispatch([
    new QuizActions.SetQuestions(questions),
    new QuizActions.SetQuizActive(true),
    new QuizActions.SetActiveQuestion('two'),
  ]);
  const set = procedures.find(({ procName }) => procName === 'quiz.set')!;
  // Clearing the mock makes each result count its own call alone, but the store keeps what earlier
  // calls have dispatched, so the order of the cases matters.
  const begins = (startNumber: number, endNumber: number, ...before: object[]) => {
    startQuiz.mockClear();
    store.dispatch(before);
    set.actionFn({ startNumber, endNumber }, vi.fn());
    return startQuiz.mock.calls.length === 1;
  };
  const { Explanation, Review } = QuizLifecycle;
  // The lock and the explanation of the fourth case still hold in the fifth. Alone they don't end
  // the quiz. Once 'two' has an answer, even an empty one, the same range starts it anew.
  expect([
    begins(1, 3),
    begins(3, 3),
    begins(1, 3, new QuizActions.SetQuizLifecycle(Review)),
    // A locked quiz of one question ends with its explanation.
    begins(
      2,
      2,
      new QuizActions.SetQuizLocked(true),
      new QuizActions.SetQuizLifecycle(Explanation),
    ),
    begins(2, 2, new QuizActions.SubmitQuestionAnswer({ questionId: 'two', answer: [] })),
  ]).toEqual([false, true, true, false, true]);

  const enter = procedures.find(({ procName }) => procName === 'quiz.enter')!;
  // The last case above has left a call in the mock, which would fail the next expectation.
  startQuiz.mockClear();
  store.dispatch([
    new QuizActions.SetQuizLocked(false),
    new QuizActions.SetQuizLifecycle(Explanation),
  ]);
  enter.actionFn({}, vi.fn());
  expect(startQuiz, 'It runs, with answers').not.toHaveBeenCalled();
  store.dispatch(new QuizActions.SetQuizLifecycle(Review));
  enter.actionFn({}, vi.fn());
  expect(startQuiz).toHaveBeenCalledOnce();
});
