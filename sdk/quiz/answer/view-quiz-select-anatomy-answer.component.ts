/*
 * Shows which objects were selected for a question and whether that was right. After a wrong
 * answer, outside the summary, two buttons lead to the given or the correct objects on the model.
 * Both run through the same method, which moves the camera, fades the rest and tells screen
 * readers what is now highlighted.
 */
import { LiveAnnouncer } from '@angular/cdk/a11y';
import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  input,
} from '@angular/core';
import { Store } from '@ngxs/store';
import { getViewGraphNode } from '../../engine-bridge/engine/engine.selectors';
import { FadeService } from '../../engine-bridge/paint/fade.service';
import { getCorrectAnswer, isAnswerCorrect } from '../../story/quiz/is-answer-correct';
import { QuizQuestion } from '../../story/quiz/quiz-question';
import { ButtonComponent } from '../../ui/kit/button.component';
import { ViewService } from '../../ui/view-service/view.service';
import { QuizService } from '../quiz.service';
import { ViewQuizObjectTreeComponent } from '../view-quiz-object-tree.component';
import { ViewQuizAnswerOptionComponent } from './view-quiz-answer-option.component';

/**
 * The visible verdict is hidden from screen readers because the option component already puts the
 * same word before its content.
 */
@Component({
  selector: 'app-view-quiz-select-anatomy-answer',
  imports: [ButtonComponent, ViewQuizAnswerOptionComponent, ViewQuizObjectTreeComponent],
  template: `
    <app-view-quiz-answer-option [correct]="correct()">
      <span aria-hidden="true">{{ correct() ? 'Correct' : 'Incorrect' }}!</span> You selected:
      <app-view-quiz-object-tree [objectIds]="answer()" />
    </app-view-quiz-answer-option>
    @if (!summary() && !correct()) {
      <button
        app-button
        buttonType="outline"
        buttonSize="large"
        expanded
        (click)="highlightNodes(answer())"
      >
        Highlight My Answer
      </button>
      <button
        app-button
        buttonType="outline"
        buttonSize="large"
        expanded
        (click)="highlightNodes(getCorrectAnswer(question()))"
      >
        Highlight Correct Answer
      </button>
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(
        auto-fit,
        minmax(min(max(9.5rem, 50% - var(--space-s)), 100%), 1fr)
      );
      gap: var(--space-s);
    }
    app-view-quiz-answer-option {
      grid-column: 1 / -1;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewQuizSelectAnatomyAnswerComponent {
  /**
   * Templates reach only members of their component, so the imported function needs this field.
   */
  protected readonly getCorrectAnswer = getCorrectAnswer;

  readonly question = input.required<QuizQuestion>();
  readonly answer = input.required<string[]>();
  readonly summary = input(false, { transform: booleanAttribute });

  private readonly announcer = inject(LiveAnnouncer);
  private readonly fadeService = inject(FadeService);
  private readonly quizService = inject(QuizService);
  private readonly store = inject(Store);
  private readonly viewService = inject(ViewService);

  protected readonly correct = computed(() => isAnswerCorrect(this.question(), this.answer()));

  /** Goes there, and fades everything else until the quiz goes on. */
  protected highlightNodes(ids: string[]): void {
    // Empty ids are dropped first, since the count below decides how the camera moves.
    const objectIds = ids.filter(Boolean);
    // What an earlier highlight faded has to come back first; otherwise, going from one answer to
    // the other could leave the objects now wanted faded.
    this.viewService.clearFadedNodes();
    // A single object is shown closely. Several, or none at all, get the camera's reset view
    // instead.
    if (objectIds.length === 1) this.quizService.showClosely(objectIds[0]);
    else this.viewService.resetCamera();

    this.store.dispatch(this.fadeService.fadeOthers(objectIds));
    this.viewService.checkInXray(objectIds);

    // The selector yields a function, so one snapshot serves to look up all the names.
    const getNode = this.store.selectSnapshot(getViewGraphNode);
    // An id without a node gives undefined, which join turns into an empty string instead of
    // failing.
    const names = objectIds.map((id) => getNode(id)?.label);
    void this.announcer.announce(`${names.join(', ')} highlighted`);
  }
}
