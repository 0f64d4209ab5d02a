import { inject, Injectable, signal } from '@angular/core';
import { MatDialog } from '@angular/material/dialog';
import { createSelector, Store } from '@ngxs/store';
import { filter, firstValueFrom, race, Subject, takeUntil, timer } from 'rxjs';
import * as CameraActions from '../engine-bridge/camera/engine-camera.actions';
import { EngineEvent } from '../engine-bridge/engine-event';
import { EngineService } from '../engine-bridge/engine.service';
import * as EngineActions from '../engine-bridge/engine/engine.actions';
import { EngineTool } from '../engine-bridge/engine/engine.model';
import { getActiveTool } from '../engine-bridge/engine/engine.selectors';
import * as NodeActions from '../engine-bridge/nodes/engine-nodes.actions';
import { getCheckedNodeIds, getNodesState } from '../engine-bridge/nodes/engine-nodes.selectors';
import { produceNodesRestoration } from '../engine-bridge/nodes/node-updates';
import { switchXray } from '../engine-bridge/paint/switch-xray';
import { UIElement, ViewWindow } from '../shell/elements/ui-elements';
import { createListener } from '../shell/store/create-listener';
import { hasSameContent } from '../shell/store/has-same-content';
import { Redo, UndoAll } from '../shell/undo/undo.actions';
import { StatePatch, UNDO, UndoStateModel } from '../shell/undo/undo.model';
import { canUndo } from '../shell/undo/undo.selectors';
import { hasDrawing, shouldWindowOpen } from '../shell/view/view.selectors';
import { SelectChapterById } from '../story/chapters/story-chapters.actions';
import { getChapterCamera, getSelectedChapterId } from '../story/chapters/story-chapters.selectors';
import * as LabelActions from '../story/labels/labels.actions';
import { ComposedAnswer, QuestionType, QuizQuestion } from '../story/quiz/quiz-question';
import * as QuizActions from '../story/quiz/quiz.actions';
import { QuizLaunchMode, QuizLifecycle } from '../story/quiz/quiz.model';
import {
  getActiveExplained,
  getActiveQuestion,
  getActiveQuestionId,
  getActiveQuestionIndex,
  getAllQuestions,
  getLaunchMode,
  getLifecycle,
  getQuizModeActive,
  getQuizSettings,
  getStoryQuestions,
  getUnansweredQuestions,
  hasAnswersToLose,
} from '../story/quiz/quiz.selectors';
import { LayoutService } from '../ui/layout/layout.service';
import { PartsService } from '../ui/parts/parts.service';
import { ViewService } from '../ui/view-service/view.service';

type QuestionStep = QuizActions.SetActiveQuestion | QuizActions.PreviousQuestion;

const FLIGHT_TIME = 1; // second
const TIME_TO_MOVE = 500; // ms
/** For its screen, which may still have to load. */
const LONGEST_WAIT = 2000; // ms

const EXIT_QUESTION = {
  titleText: 'Exit quiz',
  bodyText: 'Exiting deletes your answers.',
  confirmText: 'Exit',
};

/** Somebody draws on the model, until they close their drawing. */
const isDrawnOn = createSelector(
  [hasDrawing, shouldWindowOpen(ViewWindow.Whiteboard)],
  (isThere, isOpen) => isThere || isOpen,
);

/** Takes people through the questions of the story. */
@Injectable({ providedIn: 'root' })
export class QuizService {
  private readonly dialog = inject(MatDialog);
  private readonly store = inject(Store);
  private readonly engineService = inject(EngineService);
  private readonly layoutService = inject(LayoutService);
  private readonly partsService = inject(PartsService);
  private readonly viewService = inject(ViewService);
  /** Another screen shows the quiz now. The one before ends, though it may still be moving out of the view. */
  readonly screenTaken = new Subject<void>();
  /** The questions are listed below the results. They stay so when the device is turned. */
  readonly isSummaryOpen = signal(false);
  private isClose = false;
  /** An embedding page has begun it while somebody draws. The model stays below the drawing until they close that. */
  private isWaiting = false;
  /** The chapter in which people were, and the one to which the questions have led them. */
  private detour: { from: string | null; to: string } | null = null;
  /** What people had done before. That comes back, but no step of the quiz: it may show an answer. */
  private history: UndoStateModel | undefined;
  /** What the page around the viewer had made of the chapter's structures, which the question shows as they began. */
  private pageChanges: StatePatch[] = [];
  /** The question from whose side the model is seen, unless people have turned it since. */
  private shownId: string | null = null;
  /** A screen has shown the quiz already. The next one shows it in another place of the window. */
  isUnderWay = false;
  /** It is out of sight, and pages will hear that unless it comes back at once. */
  private exit: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    const { onDispatched, select } = createListener();
    // Pages may ask the questions themselves, without a screen of the quiz. The next story ends it, too.
    select(getQuizModeActive, (isActive) => {
      if (isActive) return;
      this.putToolAway();
      this.pageChanges = [];
    });
    // Whoever resets the chapter meanwhile means it for good.
    onDispatched(NodeActions.RestoreNodes, () => (this.pageChanges = []));
    select(isDrawnOn, (isStill) => {
      if (!isStill && this.isWaiting) this.startQuiz();
    });
    // The next story has a quiz of its own.
    onDispatched(QuizActions.ResetQuizState, () => this.stopWaiting());
    // A page may open another chapter while somebody draws. Each has a view of its own.
    select(getSelectedChapterId, (chapterId) => {
      const question = this.store.selectSnapshot(getActiveQuestion);
      if (chapterId !== question?.chapterId) this.shownId = null;
    });
  }

  /** For whoever presses: without a network, they stay where they are. */
  async takeQuiz(): Promise<void> {
    if (await this.partsService.load('quiz')) this.startQuiz();
  }

  /** A story without questions has no quiz to start. Taken again, it still leads back to where people first were. */
  startQuiz(): void {
    const [first] = this.store.selectSnapshot(getAllQuestions);
    if (!first) return;
    this.isWaiting = this.store.selectSnapshot(hasDrawing);
    if (this.isWaiting) return;
    const isTakenAgain = this.store.selectSnapshot(getQuizModeActive);
    if (isTakenAgain) this.resetQuiz();
    else this.detour = null;
    this.history = this.store.selectSnapshot(UNDO);
    this.shownId = null;
    this.isUnderWay = false;
    this.viewService.clearView();
    this.viewService.toggleWhiteboard(false);
    // On a phone they would take the quiz's place.
    this.viewService.clearSelectedLabel();
    this.viewService.toggleNodeInfo(false);
    // It would come back after the quiz, for somebody else.
    this.viewService.toggleSearch(null, false);
    this.viewService.toggleColumn(true);
    // It would look like a hint.
    this.viewService.clearSelectedNodes();
    this.showWhole(first.chapterId, true);
    this.store.dispatch(new QuizActions.SetQuizActive(true));
    this.viewService.toggleToolbar('none');
    this.store.dispatch(new QuizActions.SetActiveQuestion(first.id));
    this.showQuestion(first);
    const panels = [UIElement.Column, UIElement.Drawer];
    if (isTakenAgain || !panels.some((panel) => this.layoutService.isVisible(panel))) return;
    // What a page asks next is about the quiz that people see.
    const isEntered = this.engineService.getEvent(EngineEvent.QuizEntered);
    Orvex.rpc.holdCalls(firstValueFrom(race(isEntered, timer(LONGEST_WAIT))));
  }

  resetQuiz(): void {
    this.stopWaiting();
    this.tidyScene();
    this.bringPageChangesBack();
    this.bringStepsBack();
    this.store.dispatch(new LabelActions.RemoveContextLabel());
    this.store.dispatch(new QuizActions.SetQuizActive(false));
    this.store.dispatch(new QuizActions.SetActiveSubmission());
    this.store.dispatch(new QuizActions.ClearSubmissions());
    this.store.dispatch(new QuizActions.SetQuizLifecycle(QuizLifecycle.Question));
    this.comeBack();
  }

  /** From now on, clicks on the model no longer choose answers. */
  putToolAway(): void {
    const isInHand = this.store.selectSnapshot(getActiveTool) === EngineTool.Quiz;
    if (isInHand) this.viewService.selectTool(EngineTool.Select);
  }

  /** For whoever presses: asks first if there are answers to lose. */
  async leaveQuiz(): Promise<void> {
    if (!this.store.selectSnapshot(hasAnswersToLose)) return this.exitQuiz();
    const { askFor, ConfirmDialogComponent } = await import('../ui/kit/confirm-dialog.component');
    if (this.dialog.openDialogs.length) return; // Some press twice.
    const question = this.dialog.open(ConfirmDialogComponent, askFor(EXIT_QUESTION));
    const answer = question.afterClosed();
    // The page around the viewer may end the quiz meanwhile.
    const ended = this.store.select(getQuizModeActive).pipe(filter((isActive) => !isActive));
    ended.pipe(takeUntil(answer)).subscribe(() => question.close());
    if (await firstValueFrom(answer)) this.exitQuiz();
  }
  /** Back to the chapter where people were, seen as it wants to be. */
  exitQuiz(): void {
    this.stopWaiting();
    if (!this.store.selectSnapshot(getQuizModeActive)) return; // People keep what they see.
    this.resetQuiz();
    this.endDetour();
    setCameraSoon(() => {
      const camera = this.store.selectSnapshot(getChapterCamera);
      this.store.dispatch(new CameraActions.SetCamera(camera, false));
    });
  }

  /** As it wants the model seen. On another screen, the same question leaves the model as people have turned it. */
  showQuestion({ id, chapterId, sceneConfig }: QuizQuestion): void {
    this.showChapter(chapterId);
    if (id === this.shownId) return;
    this.shownId = id;
    const location = sceneConfig?.camera?.location;
    if (!location) return;
    // Its chapter comes first. A page may have gone on to another question by then.
    setCameraSoon(() => {
      if (id !== this.shownId) return;
      this.store.dispatch(new CameraActions.SetCamera(location, true, FLIGHT_TIME));
    });
  }
  /** Neither the drawing nor the network brings the quiz now. */
  private stopWaiting(): void {
    this.isWaiting = false;
    this.partsService.forget('quiz');
  }
  private showChapter(chapterId: string): void {
    const selectedId = this.store.selectSnapshot(getSelectedChapterId);
    if (chapterId === selectedId) return;
    const from = this.detour?.to === selectedId ? this.detour.from : selectedId;
    this.detour = { from, to: chapterId };
    this.bringPageChangesBack();
    this.store.dispatch(new SelectChapterById(chapterId));
    this.viewService.clearSelectedNodes(); // those chosen there before
    // Once the chapter is set up, but before what the page does next.
    Orvex.rpc.holdCalls(Promise.resolve().then(() => this.showWhole(chapterId)));
  }
  /**
   * What people have done to a chapter, or the page around it, may hide what the question is about. Where they have been
   * already, they may also have turned the model.
   */
  private showWhole(chapterId: string, isTurned = false): void {
    if (chapterId !== this.store.selectSnapshot(getSelectedChapterId)) return;
    const hasSteps = this.store.selectSnapshot(canUndo);
    if (hasSteps) this.viewService.clearFadedNodes();
    const { patches = [], inversePatches = [] } =
      produceNodesRestoration(this.store.selectSnapshot(getNodesState)) ?? {};
    this.store.dispatch(new NodeActions.ApplyPatch(patches));
    this.pageChanges = inversePatches;
    // As when another chapter opens.
    switchXray(this.store, this.engineService, false);
    this.engineService.getChapter(chapterId)?.initClippingPlanes();
    if (isTurned || hasSteps || this.pageChanges.length) this.viewService.resetCamera();
  }
  private bringPageChangesBack(): void {
    this.store.dispatch(new NodeActions.ApplyPatch(this.pageChanges));
    this.pageChanges = [];
  }
  /** People find what they had hidden or faded as they left it, and can undo it again. */
  private bringStepsBack(): void {
    for (const [chapterId, { undoStack }] of this.history?.stacksForChapter ?? []) {
      const { stacksForChapter } = this.store.selectSnapshot(UNDO);
      const isAsLeft = !!stacksForChapter.get(chapterId)?.undoStack.length;
      if (!isAsLeft) undoStack.forEach(() => this.store.dispatch(new Redo(chapterId)));
    }
    this.viewService.clearSelectedNodes(); // what the steps have selected again
    this.history = undefined;
  }
  /** Whoever has gone on to another chapter meanwhile stays there. */
  private endDetour(): void {
    const { from, to } = this.detour ?? {};
    this.detour = null;
    const isThere = to === this.store.selectSnapshot(getSelectedChapterId);
    if (from && from !== to && isThere) this.store.dispatch(new SelectChapterById(from));
  }

  /** A quiz that comes to another place in the window goes on: pages hear nothing of that. */
  tellEntered(): void {
    this.isUnderWay = true;
    if (!this.exit) return this.engineService.fireEvent(EngineEvent.QuizEntered, true);
    clearTimeout(this.exit);
    this.exit = undefined;
  }
  tellExited(): void {
    const tell = () => {
      this.exit = undefined;
      this.engineService.fireEvent(EngineEvent.QuizExited, true);
    };
    clearTimeout(this.exit);
    if (this.store.selectSnapshot(getQuizModeActive)) this.exit = setTimeout(tell, TIME_TO_MOVE);
    else tell();
  }

  /** Explains the answer where the quiz teaches, else goes on. */
  submitQuestion(questionId: string, answer: string[]): void {
    const question = this.store.selectSnapshot(getAllQuestions).find(({ id }) => id === questionId);
    if (!question) throw new Error(`The quiz has no question "${questionId}"`);
    const submission = { questionId, answer };
    this.store.dispatch(new QuizActions.SubmitQuestionAnswer(submission));
    this.store.dispatch(new QuizActions.SetActiveSubmission(submission));
    this.engineService.fireEvent(EngineEvent.QuizAnswerSubmitted, submission);

    const { showExplanation } = this.store.selectSnapshot(getQuizSettings);
    const isExplained =
      this.store.selectSnapshot(getLaunchMode) === QuizLaunchMode.Learning &&
      question.type !== QuestionType.Instructions &&
      showExplanation !== false;
    if (!isExplained) return this.nextQuestion();
    this.store.dispatch(new QuizActions.SetQuizLifecycle(QuizLifecycle.Explanation));
    this.showAnswer(question, answer);
  }

  /** On the model, where it may not have been chosen: embedding pages submit answers, too. */
  showAnswer({ type }: QuizQuestion, answer: ComposedAnswer): void {
    const checkedIds = this.store.selectSnapshot(getCheckedNodeIds);
    if (type !== QuestionType.SelectAnatomy || hasSameContent(checkedIds, answer)) return;
    this.viewService.checkOnly([answer ?? []].flat());
  }

  /** Once every question has an answer, comes the review. Whoever goes on from a text has read it. */
  nextQuestion(): void {
    const unanswered = this.store.selectSnapshot(getUnansweredQuestions);
    const active = this.store.selectSnapshot(getActiveQuestion);
    if (active?.type === QuestionType.Instructions && unanswered.includes(active)) {
      return this.submitQuestion(active.id, ['-']);
    }
    if (!unanswered.length) return this.viewSummary();
    this.ask(this.chooseNext(unanswered));
  }
  /** Goes on with the question to which the step leads. */
  ask(step: QuestionStep): void {
    const explained = this.store.selectSnapshot(getActiveExplained);
    this.store.dispatch(new QuizActions.SetQuizLifecycle(QuizLifecycle.Question));
    if (explained || this.leadsOn(step)) {
      this.tidyScene();
      this.store.dispatch(new QuizActions.SetActiveSubmission());
    }
    this.shownId = null;
    this.store.dispatch(step);
    const activeId = this.store.selectSnapshot(getActiveQuestionId);
    if (activeId && activeId === explained?.questionId) this.askAgain(activeId);
    // No screen of the quiz may have heard: somebody draws, or a page asks the same question again.
    const question = this.store.selectSnapshot(getActiveQuestion);
    if (question) this.showQuestion(question);
    this.comeBack();
  }
  /** Else people go on with what they have begun to answer. */
  private leadsOn(step: QuestionStep): boolean {
    const activeId = this.store.selectSnapshot(getActiveQuestionId);
    if (step instanceof QuizActions.SetActiveQuestion) return step.questionId !== activeId;
    return this.store.selectSnapshot(getAllQuestions)[0]?.id !== activeId;
  }
  /** Screens only hear of it when there was another question, or none, meanwhile. */
  private askAgain(questionId: string): void {
    this.store.dispatch(new QuizActions.SetActiveQuestion(null));
    this.store.dispatch(new QuizActions.SetActiveQuestion(questionId));
  }
  /** An embedding page may pass over some. They come once the last one is answered, and none comes again. */
  private chooseNext(unanswered: QuizQuestion[]): QuizActions.SetActiveQuestion {
    const questions = this.store.selectSnapshot(getAllQuestions);
    const index = this.store.selectSnapshot(getActiveQuestionIndex);
    const inTurn = [...questions.slice(index + 1), questions[index], ...questions];
    const next = inTurn.find((question) => unanswered.includes(question))!;
    return new QuizActions.SetActiveQuestion(next.id);
  }

  /** The results come only once. */
  viewSummary(): void {
    if (this.store.selectSnapshot(getLifecycle) === QuizLifecycle.Review) return;
    this.isSummaryOpen.set(false);
    this.comeBack(); // while the last question still says how it is seen
    this.store.dispatch(new QuizActions.SetQuizLifecycle(QuizLifecycle.Review));
    this.tidyScene();
    this.engineService.fireEvent(EngineEvent.QuizCompleted, true);
  }

  /** Flies to an answer, until the quiz goes on. */
  showClosely(objectId: string): void {
    this.isClose = true;
    this.store.dispatch(new EngineActions.FlyToObject(objectId));
  }

  /** What was chosen, faded and shown closely belongs to one question, and so do the tools for it. */
  private tidyScene(): void {
    this.viewService.toggleToolbar('none');
    // A page may have gone on to another chapter meanwhile, or have other questions asked.
    const activeId = this.store.selectSnapshot(getActiveQuestionId);
    const question = this.store.selectSnapshot(getStoryQuestions).find(({ id }) => id === activeId);
    if (question) this.store.dispatch(new UndoAll(question.chapterId, this.history));
    this.viewService.clearSelectedNodes();
  }
  /** From an answer that was shown closely, to whatever comes next. */
  private comeBack(): void {
    if (this.isClose) this.viewService.resetCamera();
    this.isClose = false;
  }
}

/** Once the chapter is set up, but before a page flies elsewhere. */
function setCameraSoon(set: () => void): void {
  const isSet = new Promise<void>((resolve) => setTimeout(resolve)).then(set);
  Orvex.rpc.holdCalls(isSet);
}
