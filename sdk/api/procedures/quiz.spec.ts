import { TestBed } from '@angular/core/testing';
import { QuizService } from '../../quiz/quiz.service';
import { provideTestStore } from '../../shell/testing/test-store';
import { QuestionType, QuizQuestion } from '../../story/quiz/quiz-question';
import { QuizStateDefaults } from '../../story/quiz/quiz.model';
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
