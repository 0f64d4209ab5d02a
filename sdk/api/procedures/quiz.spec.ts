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
    TestBed.overrideProvider(QuizService, { useValue: { submitQuestion } });
    const procedures = TestBed.runInInjectionContext(createQuizProcedures);
    const submit = procedures.find(({ procName }) => procName === 'quiz.submit')!;
    submit.actionFn({ questionId: 'parts', answerIds }, vi.fn());
    expect(submitQuestion).toHaveBeenCalledWith('parts', answer);
  },
);

it('begins with other questions that a page sets while the quiz runs, and with any after the results', () => {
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
  const counts = [1, 3, 2].map((startNumber) => {
    if (startNumber === 2) store.dispatch(new QuizActions.SetQuizLifecycle(QuizLifecycle.Review));
    set.actionFn({ startNumber, endNumber: 3 }, vi.fn());
    return startQuiz.mock.calls.length;
  });
  expect(counts).toEqual([0, 1, 2]);
});
