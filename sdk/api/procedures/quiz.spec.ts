import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { QuizService } from '../../quiz/quiz.service';
import { provideTestStore } from '../../shell/testing/test-store';
import { QuestionType, QuizQuestion } from '../../story/quiz/quiz-question';
import * as QuizActions from '../../story/quiz/quiz.actions';
import { QuizLifecycle, QuizStateDefaults } from '../../story/quiz/quiz.model';
import { QuizState } from '../../story/quiz/quiz.state';
import { createQuizProcedures } from './quiz';

const { LabelAnatomy, SelectAnatomy } = QuestionType;

it.each([
  { type: LabelAnatomy, answerIds: ['a', '', null, 4], answer: ['a', '', '', '4'] },
  { type: SelectAnatomy, answerIds: ['a', '', null, 4], answer: ['a', '4'] },
  { type: LabelAnatomy, answerIds: 'a', answer: ['a'] },
  { type: LabelAnatomy, answer: [] },
])(
  'takes the answer of a page, with every name at its spot where there are any: $type $answerIds',
  ({ type, answerIds, answer }) => {
    const submitQuestion = vi.fn();
    const questions = [{ id: 'parts', type } as QuizQuestion];
    const quiz = { ...QuizStateDefaults, quizModeActive: true, questions };
    TestBed.configureTestingModule({ providers: [provideTestStore([], { quiz })] });
    TestBed.overrideProvider(QuizService, { useValue: { showQuestion: vi.fn(), submitQuestion } });
    const procedures = TestBed.runInInjectionContext(createQuizProcedures);
    const submit = procedures.find(({ procName }) => procName === 'quiz.submit')!;
    submit.actionFn({ questionId: 'parts', answerIds }, vi.fn());
    expect(submitQuestion).toHaveBeenCalledWith('parts', answer);
  },
);

it('begins with the questions that a page sets where they are others, or the quiz is over', () => {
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
  const begins = (startNumber: number, endNumber: number, ...before: object[]) => {
    startQuiz.mockClear();
    store.dispatch(before);
    set.actionFn({ startNumber, endNumber }, vi.fn());
    return startQuiz.mock.calls.length === 1;
  };
  const { Explanation, Review } = QuizLifecycle;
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
});
