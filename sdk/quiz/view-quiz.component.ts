import { LiveAnnouncer } from '@angular/cdk/a11y';
import {
  afterRenderEffect,
  ChangeDetectionStrategy,
  Component,
  computed,
  createEnvironmentInjector,
  ElementRef,
  EnvironmentInjector,
  inject,
  input,
  OnDestroy,
  OnInit,
  runInInjectionContext,
  viewChild,
} from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { Store } from '@ngxs/store';
import { distinctUntilChanged, observeOn, queueScheduler } from 'rxjs';
import { EngineEvent } from '../engine-bridge/engine-event';
import { EngineService } from '../engine-bridge/engine.service';
import { UIElement } from '../shell/elements/ui-elements';
import { createListener } from '../shell/store/create-listener';
import { hasSameContent } from '../shell/store/has-same-content';
import { ComposedAnswer, QuestionType, QuizQuestion } from '../story/quiz/quiz-question';
import * as QuizActions from '../story/quiz/quiz.actions';
import { QuizLifecycle } from '../story/quiz/quiz.model';
import * as QuizSelectors from '../story/quiz/quiz.selectors';
import { ButtonComponent } from '../ui/kit/button.component';
import { focusInSight } from '../ui/kit/focus-in-sight';
import { PinButtonComponent } from '../ui/kit/pin-button.component';
import { scrollToTop } from '../ui/kit/scroll-to-top';
import { ViewService } from '../ui/view-service/view.service';
import { showOutcome } from './answer/show-outcome';
import { ViewQuizAnswerComponent } from './answer/view-quiz-answer.component';
import { watchPicks } from './picking';
import { createQuestionBackgrounds } from './question-backgrounds';
import { getQuizValidation } from './question/get-quiz-validation';
import { ViewQuizQuestionComponent } from './question/view-quiz-question.component';
import { QuizService } from './quiz.service';
import { ViewQuizReviewComponent } from './review/view-quiz-review.component';
import { ViewQuizProgressComponent } from './view-quiz-progress.component';

/** Asks the questions of the story one by one, explains the answers, and looks back in the end. */
@Component({
  selector: 'app-view-quiz',
  imports: [
    ButtonComponent,
    PinButtonComponent,
    ReactiveFormsModule,
    ViewQuizAnswerComponent,
    ViewQuizProgressComponent,
    ViewQuizQuestionComponent,
    ViewQuizReviewComponent,
  ],
  templateUrl: './view-quiz.component.html',
  styleUrl: './view-quiz.component.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewQuizComponent implements OnInit, OnDestroy {
  protected readonly QuizLifecycle = QuizLifecycle;

  readonly showHeader = input(true);
  /** Whether what it lies in is open. */
  readonly isOpen = input(true);

  /** Lives until the quiz ends here, or goes on in another place. */
  private readonly run = createEnvironmentInjector([], inject(EnvironmentInjector));
  private readonly announcer = inject(LiveAnnouncer);
  private readonly engineService = inject(EngineService);
  private readonly listener = runInInjectionContext(this.run, createListener);
  private readonly quizService = inject(QuizService);
  private readonly backgrounds = createQuestionBackgrounds();
  private readonly store = inject(Store);
  private readonly viewService = inject(ViewService);

  private readonly control = new FormControl<ComposedAnswer>('', getQuizValidation(this.store));
  protected readonly form = new FormGroup({ question: this.control });
  private readonly status = toSignal(this.form.statusChanges);
  protected readonly invalid = computed(() => this.status() === 'INVALID');

  protected readonly question = this.store.selectSignal(QuizSelectors.getActiveQuestion);
  protected readonly progress = this.store.selectSignal(QuizSelectors.getQuizProgress);
  protected readonly questionTotal = this.store.selectSignal(QuizSelectors.getQuestionTotal);
  protected readonly hasNext = this.store.selectSignal(QuizSelectors.hasQuestionRemaining);
  protected readonly submitted = this.store.selectSignal(QuizSelectors.getActiveSubmitted);
  protected readonly settings = this.store.selectSignal(QuizSelectors.getQuizSettings);
  protected readonly locked = this.store.selectSignal(QuizSelectors.getQuizModeLocked);
  protected readonly reviewEnabled = this.store.selectSignal(QuizSelectors.getQuizReviewEnabled);
  private readonly lifecycle = this.store.selectSignal(QuizSelectors.getLifecycle);

  /** What was read or answered last, where no results follow. */
  private readonly isLastKept = computed(
    () =>
      this.lifecycle() === QuizLifecycle.Review &&
      !this.reviewEnabled() &&
      this.settings().showExplanation === true,
  );
  /** An embedding page may turn to a question that has no answer to explain yet. */
  protected readonly stage = computed(() => {
    const lifecycle = this.isLastKept() ? QuizLifecycle.Explanation : this.lifecycle();
    const isUnanswered = lifecycle === QuizLifecycle.Explanation && !this.submitted();
    return isUnanswered ? QuizLifecycle.Question : lifecycle;
  });
  protected readonly nextLabel = computed(() => this.question()?.nextLabel || 'Next Question');
  protected readonly submitLabel = computed(() =>
    this.question()?.type === QuestionType.Instructions ? this.nextLabel() : 'Submit',
  );
  /** Nothing else tells that the quiz is over. */
  protected readonly isClosed = computed(
    () => !this.hasNext() && !this.reviewEnabled() && this.settings().showExplanation !== true,
  );

  private readonly content = viewChild.required<ElementRef<HTMLElement>>('content');
  private isNew = true;
  /** It has only come here from another place in the window. */
  private hasMoved = false;
  private askedId: string | undefined;
  private toldAnswer: ComposedAnswer = null;
  private hasEnded = false;

  constructor() {
    afterRenderEffect(() => {
      this.stage();
      this.question();
      // The drawer opens once the model is there. Until then, nothing in it can have the focus.
      if (this.isNew && !this.isOpen()) return;
      this.beginStep(this.content().nativeElement);
    });
  }

  ngOnInit(): void {
    this.quizService.screenTaken.next();
    this.hasMoved = this.quizService.isUnderWay;
    this.listener.follow(this.quizService.screenTaken, () => this.end());
    if (!this.store.selectSnapshot(QuizSelectors.getActiveQuestion)) {
      const [first] = this.store.selectSnapshot(QuizSelectors.getAllQuestions);
      if (first) this.store.dispatch(new QuizActions.SetActiveQuestion(first.id));
    }
    // Whoever turns the device or draws on the model meanwhile isn't asked again.
    if (!this.store.selectSnapshot(QuizSelectors.getActiveSubmitted)) {
      this.store.dispatch(new QuizActions.SetQuizLifecycle(QuizLifecycle.Question));
    }

    // Taken again, a quiz of one question leaves it and comes back to it at once: only a stream tells both. A label that
    // is dragged on the model changes the question, but asks no other one.
    const questions = this.store
      .select(QuizSelectors.getActiveQuestion)
      .pipe(distinctUntilChanged((one, other) => one?.id === other?.id));
    this.listener.follow(questions, (question) => {
      if (question) this.loadQuestion(question);
    });
    // The answer may be put right while others hear of it: they hear of that next, not first.
    const answers = this.control.valueChanges.pipe(observeOn(queueScheduler));
    this.listener.follow(answers, (answer) => this.handleAnswerChange(answer));
    runInInjectionContext(this.run, watchPicks);
    this.quizService.tellEntered();
  }

  ngOnDestroy(): void {
    this.end();
  }

  private end(): void {
    if (this.hasEnded) return;
    this.hasEnded = true;
    this.backgrounds.restore();
    this.quizService.tellExited();
    this.quizService.putToolAway(); // The tour lets people select meanwhile.
    this.run.destroy();
  }

  /** Each step is taken once: a second click may come before the button of the first has gone. */
  protected handleSubmit(): void {
    const question = this.question();
    if (!question || this.stage() !== QuizLifecycle.Question) return;
    if (this.form.invalid && question.type !== QuestionType.Instructions) return;
    this.quizService.submitQuestion(question.id, [this.control.value].flat() as string[]);
  }

  protected handleExitClick(): void {
    void this.quizService.leaveQuiz();
  }

  protected nextQuestion(): void {
    if (this.stage() === QuizLifecycle.Explanation) this.quizService.nextQuestion();
  }

  protected handleViewSummaryClick(): void {
    this.quizService.viewSummary();
  }

  private beginStep(content: HTMLElement): void {
    if (this.stage() === QuizLifecycle.Explanation) showOutcome(content);
    else scrollToTop(content);
    if (this.isFocusDue()) focusInSight(content);
    this.tellQuestion(content);
    this.isNew = false;
  }
  /**
   * At first, and when the button that was pressed has gone or can't be pressed, whoever uses the keyboard goes on from
   * here. Where the quiz moves under a menu or a dialog, people stay in that.
   */
  private isFocusDue(): boolean {
    const { activeElement } = document;
    if (!this.isNew) return !!activeElement?.matches('body, :disabled');
    return !this.hasMoved || !activeElement?.closest('.cdk-overlay-container');
  }

  /** The page around the viewer may ask it while people are in that, or elsewhere in here. Their focus stays there. */
  private tellQuestion(content: HTMLElement): void {
    const id = this.stage() === QuizLifecycle.Question ? this.question()?.id : undefined;
    const isAsked = id && id !== this.askedId && !(this.isNew && this.hasMoved);
    this.askedId = id;
    if (!isAsked || content.matches(':focus')) return;
    const prompt = content.querySelector<HTMLElement>('app-view-quiz-prompt')!;
    void this.announcer.announce(`Quiz: ${prompt.innerText}`);
  }

  private loadQuestion(question: QuizQuestion): void {
    this.quizService.showQuestion(question);
    this.backgrounds.setBackground(question);
    const isAsked = this.stage() === QuizLifecycle.Question;
    if (question.type === QuestionType.SelectAnatomy && isAsked) {
      this.viewService.toggleToolbar(UIElement.Tools);
    }
    const draft = this.store.selectSnapshot(QuizSelectors.getActiveDraft);
    if (draft) {
      // It was begun on another screen: the device was turned, or the column folded.
      this.control.setValue(draft.answer);
      this.quizService.showAnswer(question, draft.answer);
    } else {
      this.control.reset();
      this.store.dispatch(new QuizActions.SetActiveSubmission());
    }
    this.engineService.fireEvent(EngineEvent.QuizQuestionLoaded, question);
    if (question.type === QuestionType.Instructions) this.control.setValue('-');
  }

  private handleAnswerChange(answer: ComposedAnswer): void {
    const question = this.store.selectSnapshot(QuizSelectors.getActiveQuestion);
    if (!question || this.store.selectSnapshot(QuizSelectors.getActiveExplained)) return;
    const submission = this.store.selectSnapshot(QuizSelectors.getActiveSubmission);
    const submitted = this.store.selectSnapshot(QuizSelectors.getActiveSubmitted);
    // The model is cleared before the next question is asked, or this one anew.
    if (submission && submission === submitted) return;
    if (!submission || !hasSameContent(submission.answer, answer)) {
      this.store.dispatch(new QuizActions.SetActiveSubmission({ questionId: question.id, answer }));
    }
    const isTold = hasSameContent(answer, this.toldAnswer);
    this.toldAnswer = answer;
    if (answer === null || isTold) return;
    this.engineService.fireEvent(EngineEvent.QuizAnswerSelected, {
      questionId: question.id,
      answerId: answer,
    });
  }
}
