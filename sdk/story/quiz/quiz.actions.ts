/*
 * Messages that change the quiz: its settings, its questions, which of them is active and what has
 * been answered. The classes hold no logic. Each carries the values for its handlers, which the
 * store finds by the text in type, so no two may share one.
 */
import { QuizQuestion, QuizSettings, QuizSubmission } from './quiz-question';
import { QuizLifecycle, QuizPickMode, QuizQuestionsMode, QuizStateModel } from './quiz.model';

/** What is left out becomes what it is at the start. */
export class SetQuizState {
  static readonly type = '[Quiz] Set Quiz State';
  constructor(readonly quizState: Partial<QuizStateModel>) {}
}

export class ResetQuizState {
  static readonly type = '[Quiz] Reset Quiz State';
}

/**
 * A setting left out is not read the same way everywhere: getQuizEnabled takes it as on, while a
 * locked quiz has a review only if showSummary is exactly true.
 */
export class SetQuizSettings {
  static readonly type = '[Quiz] Set Quiz Settings';
  constructor(readonly quizSettings: QuizSettings) {}
}

export class SetQuizActive {
  static readonly type = '[Quiz] Set Quiz Active';
  constructor(readonly active: boolean) {}
}

export class SetQuizEnabled {
  static readonly type = '[Quiz] Set Quiz Enabled';
  constructor(readonly enabled: boolean) {}
}

export class SetQuizLocked {
  static readonly type = '[Quiz] Set Quiz Locked';
  constructor(readonly locked: boolean) {}
}

export class SetEnableQuizRetake {
  static readonly type = '[Quiz] Set Enable Quiz Retake';
  constructor(readonly enable: boolean) {}
}

/**
 * In a locked quiz, "restricted" with a single question leaves no review.
 */
export class SetQuizQuestionsMode {
  static readonly type = '[Quiz] Set Quiz Questions Mode';
  constructor(readonly mode: QuizQuestionsMode) {}
}

export class CopyQuestions {
  static readonly type = '[Quiz] Copy Quiz Questions';
  constructor(
    readonly sourceChapterId: string,
    readonly targetChapterId: string,
  ) {}
}

/** The questions of chapters that are not listed go. */
export class ReorderQuestions {
  static readonly type = '[Quiz] Reoder Quiz Questions';
  constructor(readonly chapterIds: string[]) {}
}

/**
 * Selectors look a question up by its id alone and stop at the first, so ids have to differ across
 * the whole story.
 */
export class AddQuestion {
  static readonly type = '[Quiz] Add Quiz Question';
  constructor(readonly question: QuizQuestion) {}
}

export class SetQuestions {
  static readonly type = '[Quiz] Set Quiz Questions';
  constructor(readonly questions: QuizQuestion[]) {}
}

/** The story keeps those that aren't asked. */
export class LimitQuestions {
  /**
   * The selectors filter the story's questions by id, so they are asked in the story's order, not
   * in that of this list.
   */
  static readonly type = '[Quiz] Limit Quiz Questions';
  constructor(readonly asked: QuizQuestion[]) {}
}

/** Without a list, all of them. */
export class RemoveQuestions {
  static readonly type = '[Quiz] Remove Quiz Questions';
  constructor(readonly questionIds?: string[] | null) {}
}

export class SetQuestion {
  static readonly type = '[Quiz] Set Quiz Question';
  constructor(readonly question: QuizQuestion) {}
}

/**
 * For slots, the values have to follow the order of the slots, because isAnswerCorrect compares
 * them entry by entry.
 */
export class SubmitQuestionAnswer {
  static readonly type = '[Quiz] Submit Question Answer';
  constructor(readonly submission: QuizSubmission) {}
}

export class NextQuestion {
  static readonly type = '[Quiz] Advance Question';
}

export class PreviousQuestion {
  static readonly type = '[Quiz] Previous Question';
}

export class ClearSubmissions {
  static readonly type = '[Quiz] Clear Submissions';
}

/**
 * With null, or an id that is not asked, the active index is -1 and no question is found.
 */
export class SetActiveQuestion {
  static readonly type = '[Quiz] Set Active Question';
  constructor(readonly questionId: string | null) {}
}

export class SetQuizPickMode {
  static readonly type = '[Quiz] Set Pick Mode';
  constructor(readonly pickMode: QuizPickMode) {}
}

/**
 * An answer that is null, or belongs to another question than the active one, is no draft to
 * getActiveDraft.
 */
export class SetActiveSubmission {
  static readonly type = '[Quiz] Set Active QuestionAnswer';
  constructor(readonly submission?: QuizStateModel['activeSubmission']) {}
}

/**
 * In Review, getAskedQuestion finds nothing even while a question is active, and hasAnswersToLose
 * is false.
 */
export class SetQuizLifecycle {
  static readonly type = '[Quiz] Set Quiz Lifecycle';
  constructor(readonly lifecycle: QuizLifecycle) {}
}
