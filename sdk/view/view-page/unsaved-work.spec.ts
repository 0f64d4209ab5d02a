/*
 * Sends cancelable "beforeunload" events to the window and checks when the guard for unsaved work
 * holds them back. The store and the listener are shared by all steps, so each expectation builds
 * on the state before it.
 */
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { ErrorService } from '../../shell/errors/error.service';
import { provideTestStore } from '../../shell/testing/test-store';
import * as ViewActions from '../../shell/view/view.actions';
import { ViewState } from '../../shell/view/view.state';
import { QuestionType } from '../../story/quiz/quiz-question';
import * as QuizActions from '../../story/quiz/quiz.actions';
import { QuizLifecycle } from '../../story/quiz/quiz.model';
import { QuizState } from '../../story/quiz/quiz.state';
import { keepUnsavedWork } from './unsaved-work';

it('lets nobody leave the page unasked with a drawing or answers, unless it has failed or stands in a frame', () => {
  const errorService = { isErrorShown: () => false };
  TestBed.configureTestingModule({
    providers: [
      provideTestStore([ViewState, QuizState]),
      { provide: ErrorService, useValue: errorService },
    ],
  });
  const store = TestBed.inject(Store);
  const canLeaveAfter = (action: object) => {
    store.dispatch(action);
    // Gives false when a listener has prevented the default, which is when the browser would ask.
    return window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  };
  const type = QuestionType.MultipleChoice;
  const question = { id: 'a1', chapterId: 'a', type, questionPrompt: [] };
  store.dispatch(new QuizActions.SetQuestions([question]));
  const answer = new QuizActions.SubmitQuestionAnswer({ questionId: 'a1', answer: ['x'] });

  TestBed.runInInjectionContext(keepUnsavedWork); // Tests run in a frame.
  expect(canLeaveAfter(answer)).toBe(true);

  // The frame is checked once, when the guard is set up, so the window needs to be its own parent
  // only for that call.
  const parent = vi.spyOn(window, 'parent', 'get').mockReturnValue(window);
  TestBed.runInInjectionContext(keepUnsavedWork);
  parent.mockRestore();
  expect(canLeaveAfter(answer)).toBe(false);
  expect(canLeaveAfter(new QuizActions.SetQuizLifecycle(QuizLifecycle.Review))).toBe(true);
  expect(canLeaveAfter(new ViewActions.SetWhiteboardHasText(true))).toBe(false);
  expect(canLeaveAfter(new ViewActions.SetWhiteboardHasText(false))).toBe(true);
  // The guard asks for errors at each event, so this takes effect without setting it up again.
  errorService.isErrorShown = () => true;
  expect(canLeaveAfter(new ViewActions.SetWhiteboardHasText(true))).toBe(true);
});
