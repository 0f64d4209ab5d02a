/*
 * Draws a label for each spot of the active question and works out from the store whether these
 * are edited, asked or summed up. State comes in through signals, goes down as inputs, and returns
 * as events that are dispatched as actions, so no answer is kept here. The index of an option ties
 * everything together: its number is one more, and its choice has the same place in the answer
 * array. Reordering the options without the answer would therefore mix up the spots.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { Router } from '@angular/router';
import { Store } from '@ngxs/store';
import { getEnginePosition } from '../../../engine-bridge/engine/engine.selectors';
import { getLabelsBreakpoint } from '../../../shell/view/view.selectors';
import { getLabelsCollapsed } from '../../../story/labels/labels.selectors';
import { StoryLabel } from '../../../story/labels/story-label';
import * as QuizActions from '../../../story/quiz/quiz.actions';
import * as QuizSelectors from '../../../story/quiz/quiz.selectors';
import { TextRoom } from '../../../ui/layout/text-scale';
import { QuizLabelComponent, QuizLabelMode } from './quiz-label.component';

/** The numbered spots of a question that asks what is where. What is chosen here is the quiz's active answer. */
@Component({
  selector: 'app-quiz-labels',
  imports: [QuizLabelComponent],
  template: `
    @for (option of options(); track option.value) {
      <app-quiz-label
        [mode]="mode()"
        [option]="option"
        [options]="options()"
        [value]="values()[$index]"
        [disabled]="!isRunning()"
        [sequence]="$index + 1"
        [correct]="submitted() && submitted()!.answer[$index] === option.value"
        [collapsed]="collapsed()"
        (valueChange)="choose($index, $event)"
        (labelUpdated)="handleLabelUpdated($event, $index)"
      />
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class QuizLabelsComponent {
  private readonly router = inject(Router);
  private readonly store = inject(Store);

  private readonly question = this.store.selectSignal(QuizSelectors.getActiveQuestion);
  private readonly activeAnswer = this.store.selectSignal(QuizSelectors.getActiveSubmission);
  /**
   * Once this is there, it goes before the active answer, locks the choices and, in a running
   * quiz, turns the labels into a summary.
   */
  protected readonly submitted = this.store.selectSignal(QuizSelectors.getActiveExplained);
  protected readonly options = this.store.selectSignal(QuizSelectors.getActiveQuestionLabels);
  protected readonly isRunning = this.store.selectSignal(QuizSelectors.getQuizModeActive);
  private readonly labelsCollapsed = this.store.selectSignal(getLabelsCollapsed);
  private readonly narrowest = this.store.selectSignal(getLabelsBreakpoint);
  private readonly canvas = this.store.selectSignal(getEnginePosition);
  private readonly textScale = inject(TextRoom).scale;
  /** Boxes would cover the model, as on a phone that lies on its side. The panel has the same ones. */
  protected readonly collapsed = computed(() => {
    // Until the canvas has a size, infinity is less than no breakpoint, so size alone folds
    // nothing.
    const { width, height } = this.canvas() ?? { width: Infinity, height: Infinity };
    // The shorter side counts. With a breakpoint of 500, a canvas of 900 by 400 folds the names.
    // One of 720 by 800 keeps them at scale 1, but folds them at 1.5, as 720 is less than 750.
    return this.labelsCollapsed() || Math.min(width, height) < this.narrowest() * this.textScale();
  });

  protected readonly mode = computed((): QuizLabelMode => {
    // Both signals are read before the router's address, which is no signal. If the early return
    // came first, a mode of "edit" would depend on nothing and stay for good.
    const isRunning = this.isRunning();
    const submitted = this.submitted();
    if (this.router.url.includes('/edit')) return 'edit';
    return isRunning && submitted ? 'summary' : 'view';
  });
  /** One choice a spot. Outside a quiz, each is the right one. */
  protected readonly values = computed(() => {
    const options = this.options();
    // This is what an editor sees: each list shows the name that belongs to its spot.
    if (!this.isRunning()) return options.map(({ value }) => value);
    const { questionId, answer } = this.submitted() ?? this.activeAnswer() ?? {};
    // An answer to another question is ignored. Without a question and an answer, both ids are
    // undefined and thus equal, so the check for an array is needed as well.
    const isOfQuestion = questionId === this.question()?.id && Array.isArray(answer);
    // The result is as long as the options, even if the stored answer is shorter. choose() relies
    // on that, since with() throws for an index beyond the end.
    return options.map((_, index) => (isOfQuestion ? (answer[index] ?? '') : ''));
  });

  protected choose(index: number, value: string): void {
    const question = this.question();
    if (!question || this.submitted()) return;
    // A copy, as the array in the store must not be changed in place. With three open spots,
    // choosing "b" for the second fills index 1 and leaves the others open.
    const answer = this.values().with(index, value);
    this.store.dispatch(new QuizActions.SetActiveSubmission({ questionId: question.id, answer }));
  }

  protected handleLabelUpdated(label: StoryLabel, index: number): void {
    const question = this.question();
    if (!question) return;
    // Copies the list, the option and, below, the question's data, so that other fields stay and
    // the store's objects are left untouched.
    const options = this.options().with(index, { ...this.options()[index], label });
    const data = { ...question.data, options };
    this.store.dispatch(new QuizActions.SetQuestion({ ...question, data }));
  }
}
