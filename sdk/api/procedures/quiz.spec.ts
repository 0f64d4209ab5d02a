import { TestBed } from '@angular/core/testing';
import { QuizService } from '../../quiz/quiz.service';
import { provideTestStore } from '../../shell/testing/test-store';
import { QuizStateDefaults } from '../../story/quiz/quiz.model';
import { createQuizProcedures } from './quiz';

it.each([
  { answerIds: ['a', '', null, 4], answer: ['a', '', '', '4'] },
  { answerIds: 'a', answer: ['a'] },
  { answer: [] },
])(
  'takes the answer of a page with every name at its spot: $answerIds',
  ({ answerIds, answer }) => {
    const submitQuestion = vi.fn();
    const quiz = { ...QuizStateDefaults, quizModeActive: true };
    TestBed.configureTestingModule({ providers: [provideTestStore([], { quiz })] });
    TestBed.overrideProvider(QuizService, { useValue: { submitQuestion } });
    const procedures = TestBed.runInInjectionContext(createQuizProcedures);
    const submit = procedures.find(({ procName }) => procName === 'quiz.submit')!;
    submit.actionFn({ questionId: 'spots', answerIds }, vi.fn());
    expect(submitQuestion).toHaveBeenCalledWith('spots', answer);
  },
);
