/*
 * Holds the quiz part of the NGXS store: handlers turn actions into patches of the questions, the
 * settings and the run through them. The questions lie in one flat list, where those of a chapter
 * stand side by side in their own order; adding, removing and copying regroup the list to keep it
 * so. Moving on or back reads the list and the active index through selectors, then writes only
 * the id of the new active question.
 */
import { inject, Injectable } from '@angular/core';
import { Action, State, StateContext, Store } from '@ngxs/store';
import { InitNodeState } from '../../engine-bridge/nodes/engine-nodes.actions';
import { makeId } from '../../shell/ids/make-id';
import { QuizQuestion } from './quiz-question';
import * as QuizActions from './quiz.actions';
import { QUIZ, QuizStateDefaults, QuizStateModel } from './quiz.model';
import { getActiveQuestionIndex, getAllQuestions } from './quiz.selectors';

type Context = StateContext<QuizStateModel>;

@State<QuizStateModel>({ name: QUIZ, defaults: QuizStateDefaults })
@Injectable()
export class QuizState {
  private readonly store = inject(Store);

  @Action(QuizActions.SetQuizState)
  setQuizState(ctx: Context, { quizState }: QuizActions.SetQuizState) {
    // What the given state leaves out falls back to the defaults, not to what was there before.
    ctx.setState({ ...QuizStateDefaults, ...quizState });
  }
  /** A quiz ends with its story, before the next one selects a chapter: a quiz would keep the name of that to itself. */
  @Action([QuizActions.ResetQuizState, InitNodeState])
  resetQuizState(ctx: Context) {
    ctx.setState(QuizStateDefaults);
  }

  // Settings

  @Action(QuizActions.SetQuizSettings)
  setQuizSettings(ctx: Context, { quizSettings }: QuizActions.SetQuizSettings) {
    ctx.patchState({ quizSettings });
  }
  @Action(QuizActions.SetQuizEnabled)
  setQuizEnabled(ctx: Context, { enabled }: QuizActions.SetQuizEnabled) {
    // patchState merges only the top level, so the other settings have to be spread in or they
    // would be lost.
    ctx.patchState({ quizSettings: { ...ctx.getState().quizSettings, enabled } });
  }
  @Action(QuizActions.SetQuizLocked)
  setQuizLocked(ctx: Context, { locked }: QuizActions.SetQuizLocked) {
    ctx.patchState({ quizModeLocked: locked });
  }
  @Action(QuizActions.SetEnableQuizRetake)
  setEnableQuizRetake(ctx: Context, { enable }: QuizActions.SetEnableQuizRetake) {
    ctx.patchState({ enableQuizRetake: enable });
  }
  @Action(QuizActions.SetQuizQuestionsMode)
  setQuizQuestionsMode(ctx: Context, { mode }: QuizActions.SetQuizQuestionsMode) {
    ctx.patchState({ quizQuestionsMode: mode });
  }

  // Questions

  @Action(QuizActions.SetQuestions)
  setQuestions(ctx: Context, { questions }: QuizActions.SetQuestions) {
    // Earlier askedIds would belong to the former list, so a limit has to be set after the
    // questions, not before.
    ctx.patchState({ questions: groupByChapter(questions), askedIds: null });
  }
  @Action(QuizActions.LimitQuestions)
  limitQuestions(ctx: Context, { asked }: QuizActions.LimitQuestions) {
    ctx.patchState({ askedIds: asked.map(({ id }) => id) });
  }
  @Action(QuizActions.AddQuestion)
  addQuestion(ctx: Context, { question }: QuizActions.AddQuestion) {
    ctx.patchState({ questions: groupByChapter([...ctx.getState().questions, question]) });
  }
  @Action(QuizActions.SetQuestion)
  setQuestion(ctx: Context, { question }: QuizActions.SetQuestion) {
    // The question keeps its place, and an unknown id changes nothing. As nothing is regrouped,
    // its chapter has to be the same as before.
    const questions = ctx.getState().questions.map((other) => {
      return other.id === question.id ? question : other;
    });
    ctx.patchState({ questions });
  }
  @Action(QuizActions.RemoveQuestions)
  removeQuestions(ctx: Context, { questionIds }: QuizActions.RemoveQuestions) {
    // Without a list of ids the condition fails for every question and all of them go; an empty
    // list removes none.
    const questions = ctx
      .getState()
      .questions.filter(({ id }) => questionIds && !questionIds.includes(id));
    ctx.patchState({ questions: groupByChapter(questions) });
  }
  @Action(QuizActions.CopyQuestions)
  copyQuestions(ctx: Context, { sourceChapterId, targetChapterId }: QuizActions.CopyQuestions) {
    const { questions } = ctx.getState();
    // The deep clone keeps nested data apart from the original's. A new id is needed because
    // submissions and the active question refer to questions by id.
    const copies = questions
      .filter(({ chapterId }) => chapterId === sourceChapterId)
      .map((question) => ({
        ...structuredClone(question),
        id: makeId('question'),
        chapterId: targetChapterId,
      }));
    ctx.patchState({ questions: groupByChapter([...questions, ...copies]) });
  }
  @Action(QuizActions.ReorderQuestions)
  reorderQuestions(ctx: Context, { chapterIds }: QuizActions.ReorderQuestions) {
    ctx.patchState({ questions: takeChapters(ctx.getState().questions, chapterIds) });
  }

  // A run

  @Action(QuizActions.SetQuizActive)
  setQuizActive(ctx: Context, { active }: QuizActions.SetQuizActive) {
    // Spreading false adds nothing, so turning the quiz on leaves the active question as it is.
    ctx.patchState({ quizModeActive: active, ...(!active && { activeQuestionId: null }) });
  }
  @Action(QuizActions.SetActiveQuestion)
  setActiveQuestion(ctx: Context, { questionId }: QuizActions.SetActiveQuestion) {
    ctx.patchState({ activeQuestionId: questionId });
  }
  @Action(QuizActions.NextQuestion)
  nextQuestion(ctx: Context) {
    const questions = this.store.selectSnapshot(getAllQuestions);
    // Past the last question this is undefined and nothing changes. An index of -1 leads to the
    // first question.
    const next = questions[this.store.selectSnapshot(getActiveQuestionIndex) + 1];
    if (next) ctx.patchState({ activeQuestionId: next.id });
  }
  @Action(QuizActions.PreviousQuestion)
  previousQuestion(ctx: Context) {
    const questions = this.store.selectSnapshot(getAllQuestions);
    const index = this.store.selectSnapshot(getActiveQuestionIndex);
    if (index > 0) ctx.patchState({ activeQuestionId: questions[index - 1].id });
  }
  @Action(QuizActions.SetActiveSubmission)
  setActiveSubmission(ctx: Context, { submission }: QuizActions.SetActiveSubmission) {
    ctx.patchState({ activeSubmission: submission ?? null });
  }
  @Action(QuizActions.SubmitQuestionAnswer)
  submitQuestionAnswer(ctx: Context, { submission }: QuizActions.SubmitQuestionAnswer) {
    const { questionSubmissions } = ctx.getState();
    const index = questionSubmissions.findIndex(
      ({ questionId }) => questionId === submission.questionId,
    );
    // A new answer takes the place of the old one to the same question. The check for a missing
    // entry is needed because with(-1, submission) would overwrite the last one. Both branches
    // make a new array, as the state must not be changed in place.
    ctx.patchState({
      questionSubmissions:
        index < 0
          ? [...questionSubmissions, submission]
          : questionSubmissions.with(index, submission),
    });
  }
  @Action(QuizActions.ClearSubmissions)
  clearSubmissions(ctx: Context) {
    ctx.patchState({ questionSubmissions: [] });
  }
  @Action(QuizActions.SetQuizPickMode)
  setQuizPickMode(ctx: Context, { pickMode }: QuizActions.SetQuizPickMode) {
    ctx.patchState({ pickMode });
  }
  @Action(QuizActions.SetQuizLifecycle)
  setQuizLifecycle(ctx: Context, { lifecycle }: QuizActions.SetQuizLifecycle) {
    ctx.patchState({ lifecycle });
  }
}

/** Chapters in the order in which they first appear. */
function groupByChapter(questions: QuizQuestion[]): QuizQuestion[] {
  return takeChapters(questions, [...new Set(questions.map(({ chapterId }) => chapterId))]);
}

/**
 * Keeps the order of the questions within each chapter. A chapter that isn't listed loses its
 * questions, and one listed twice would have them twice. For a1, b1, a2 the list ['b', 'a'] gives
 * b1, a1, a2.
 */
function takeChapters(questions: QuizQuestion[], chapterIds: string[]): QuizQuestion[] {
  return chapterIds.flatMap((id) => questions.filter(({ chapterId }) => chapterId === id));
}
