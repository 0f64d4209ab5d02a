import { ApplicationRef, inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { isUnfinished } from '../../quiz/question/get-quiz-validation';
import { QuizService } from '../../quiz/quiz.service';
import { hasSameContent } from '../../shell/store/has-same-content';
import * as QuizActions from '../../story/quiz/quiz.actions';
import { QuestionType, QuizQuestion } from '../../story/quiz/quiz-question';
import { QuizLifecycle } from '../../story/quiz/quiz.model';
import {
  getActiveExplained,
  getActiveQuestionId,
  getAllQuestions,
  getAllSubmissions,
  getLifecycle,
  getQuizModeActive,
  getQuizReviewEnabled,
  getQuizSettings,
  getStoryQuestions,
  hasQuestionRemaining,
  hasQuiz,
} from '../../story/quiz/quiz.selectors';
import { acknowledge, ApiProcedureDescriptor, extend, toProcedures } from '../api-procedure';
import { Action, required, taking, toFlag, toId, toMembers, toNumber, Warn } from '../params';
import { getApiQuizState, getCurrentQuestion } from '../records/quiz-records';
import { describeUnknown } from '../unknown-ids';

const SETTINGS = {
  ...{ enabled: toFlag, showSummary: toFlag, showExplanation: toFlag },
  ...{ showSubmit: toFlag, showProgress: toFlag },
};
const QUIZ = {
  settings: toMembers(SETTINGS),
  ...{ startNumber: toNumber, endNumber: toNumber, locked: toFlag },
};

/** Whether people could give this answer, too. */
function isThere({ type, data }: QuizQuestion, answerId: string): boolean {
  if (type === QuestionType.Instructions) return true;
  if (type === QuestionType.SelectAnatomy) return !!Orvex.scene.objects[answerId];
  return !!data?.options?.some(({ value }) => value === answerId);
}

export function createQuizProcedures(): ApiProcedureDescriptor[] {
  const store = inject(Store);
  const quizService = inject(QuizService);
  const app = inject(ApplicationRef);
  const getState = () => store.selectSnapshot(getApiQuizState);
  const getQuestion = () => store.selectSnapshot(getCurrentQuestion);

  /** For what has no sense outside of a running quiz. */
  const inQuiz = <W extends Action['wanted'] & {}, Result>(action: Action<W, Result>) =>
    extend(action, (params, warn) =>
      store.selectSnapshot(getQuizModeActive)
        ? action(params, warn)
        : { error: 'quiz mode is not active' },
    );

  /** Its screen goes before the page can begin the quiz for the next pupil. */
  const end = (leave: () => void) => {
    leave();
    app.tick();
  };

  const findQuestion = (questionId: string | null | undefined) =>
    store.selectSnapshot(getAllQuestions).find(({ id }) => id === questionId);
  /** As by a double click. Once the question is asked anew, the same answer counts again. */
  const isRepeated = (questionId: string, answer: string[]) => {
    const submissions = store.selectSnapshot(getAllSubmissions);
    const isAsked =
      questionId === store.selectSnapshot(getActiveQuestionId) &&
      !store.selectSnapshot(getActiveExplained);
    return !isAsked && submissions.some((one) => hasSameContent(one, { questionId, answer }));
  };
  const activate = (questionId: string) =>
    store.dispatch(new QuizActions.SetActiveQuestion(questionId));

  const isOver = () => {
    const goesOn =
      store.selectSnapshot(hasQuestionRemaining) || store.selectSnapshot(getQuizReviewEnabled);
    return !goesOn || store.selectSnapshot(getLifecycle) === QuizLifecycle.Review;
  };

  /** A range without questions would leave no quiz: it counts as not given. */
  const setQuestionRange = (warn: Warn, start?: number, end?: number) => {
    const questions = store.selectSnapshot(getStoryQuestions);
    const range = questions.slice(Math.max((start ?? 1) - 1, 0), Math.max(end ?? Infinity, 0));
    const isGiven = start !== undefined || end !== undefined;
    const isRange = isGiven && range.length > 0;
    if (isGiven && !isRange) warn(`There are no such questions: the story has ${questions.length}`);
    if (isRange) store.dispatch(new QuizActions.LimitQuestions(range));
    const isRestricted = isRange && start !== undefined && end !== undefined;
    store.dispatch(new QuizActions.SetQuizQuestionsMode(isRestricted ? 'restricted' : 'all'));
    const activeId = store.selectSnapshot(getActiveQuestionId);
    if (!isRange || !activeId || (findQuestion(activeId) && !isOver())) return;
    if (store.selectSnapshot(getQuizModeActive)) quizService.startQuiz();
    else activate(range[0].id);
  };

  return toProcedures({
    /**
     * Tells the questions, and the answers so far. `null` where the story has no quiz.
     * @example viewer.send('quiz.info', console.log);
     */
    'quiz.info': () => (store.selectSnapshot(hasQuiz) ? getState() : null),
    /**
     * Submits an answer, by its id from `quiz.info`. Where `quiz.set` has taken the button for it away, with
     * `settings: { showSubmit: false }`, only your page can: `quiz.answerSelected` tells what people have chosen. An answer
     * of which a part is missing isn’t taken, and people go on choosing. A whole one is explained until `quiz.next`. Where
     * there is nothing to explain, after a question that only tells something or with `showExplanation: false`, the next
     * question comes at once, and the `questionId` that you get back is the next one’s.
     * @example viewer.send('quiz.submit', { questionId: 'question-chambers', answerIds: '2' });
     */
    'quiz.submit': inQuiz(({ questionId, answerIds }, warn) => {
      const names = [answerIds ?? []].flat().map((id) => toId(id) ?? '');
      const question = findQuestion(questionId);
      // A spot without a name keeps its place.
      const hasSpots = question?.type === QuestionType.LabelAnatomy;
      const answer = hasSpots ? names : names.filter(Boolean);
      if (question) {
        const unknown = names.filter((name) => name && !isThere(question, name));
        if (unknown.length) {
          const isOnModel = question.type === QuestionType.SelectAnatomy;
          warn(describeUnknown(isOnModel ? 'structure' : 'answer', ...unknown));
          return getState();
        }
        if (isRepeated(questionId, answer)) return getState();
        if (question.type !== QuestionType.Instructions && isUnfinished(question, answer)) {
          warn(`It needs a whole answer, not ${JSON.stringify(answerIds)}`);
          return getState();
        }
        activate(questionId);
        // There may be no screen of the quiz that does.
        quizService.showQuestion(question);
      }
      quizService.submitQuestion(questionId, answer);
      return getState();
    }),
    'quiz.currentQuestion': inQuiz(getQuestion),
    /**
     * Begins the quiz of the story, or goes on with the one that runs. Until `quiz.exit`, `timeline.set`, `timeline.play`,
     * `timeline.nextChapter` and `timeline.previousChapter` lead to no other chapter than that of the question. Where
     * somebody has drawn on the model, the quiz only begins once they close their drawing: wait for `quiz.entered` before
     * you ask more of it.
     * @example viewer.send('quiz.enter');
     */
    'quiz.enter': () => {
      if (!store.selectSnapshot(hasQuiz)) return { error: 'quiz not found' };
      if (!store.selectSnapshot(getQuizModeActive) || isOver()) quizService.startQuiz();
      return true;
    },
    /**
     * Goes back to the story, and forgets the answers.
     * @example viewer.send('quiz.exit');
     */
    'quiz.exit': acknowledge(() => end(() => quizService.exitQuiz())),
    /**
     * Shows a question of the running quiz, by its id.
     * @example viewer.send('quiz.select', 'question-pulse');
     */
    'quiz.select': inQuiz(
      taking(required(toId), (questionId, warn) => {
        if (questionId && findQuestion(questionId)) {
          quizService.ask(new QuizActions.SetActiveQuestion(questionId));
        } else if (questionId) {
          warn(describeUnknown('question', questionId));
        }
        return getState();
      }),
    ),
    /**
     * Shows the next question of the running quiz. One that only tells something counts as read then. Where `quiz.submit`
     * has gone on by itself, this would skip one.
     * @example viewer.send('quiz.next');
     */
    'quiz.next': inQuiz(() => {
      quizService.nextQuestion();
      return getQuestion();
    }),
    /**
     * Shows the question before, to be answered anew.
     * @example viewer.send('quiz.previous');
     */
    'quiz.previous': inQuiz(() => {
      quizService.ask(new QuizActions.PreviousQuestion());
      return getQuestion();
    }),
    /**
     * Forgets all answers, and ends the quiz in the chapter that it is about. `quiz.exit` leads back to the one before.
     * @example viewer.send('quiz.reset');
     */
    'quiz.reset': () => {
      end(() => quizService.resetQuiz());
      return getState();
    },
    /**
     * Asks only some of the questions, counted from 1, and sets how the quiz goes. With `settings: { showSummary: false }`,
     * only your page learns the results, from `quiz.completed`. People can't leave a `locked` quiz. Where that shows no
     * results, or `startNumber` and `endNumber` leave it a single question, it stays with the explanation of the last
     * answer, and `quiz.completed` only comes once you send `quiz.next`.
     * @example viewer.send('quiz.set', { startNumber: 1, endNumber: 2 });
     */
    'quiz.set': taking(QUIZ, ({ settings, startNumber, endNumber, locked }, warn) => {
      const current = store.selectSnapshot(getQuizSettings);
      store.dispatch(new QuizActions.SetQuizSettings({ ...current, ...settings }));
      if (locked !== undefined) store.dispatch(new QuizActions.SetQuizLocked(locked));
      setQuestionRange(warn, startNumber, endNumber);
      return getState();
    }),
  });
}
