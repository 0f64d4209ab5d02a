/*
 * Shows the options of a question, each with the mark that the given answer earns it. The marks
 * are worked out per option while the template renders, from the two inputs alone.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { isAnswerCorrect } from '../../story/quiz/is-answer-correct';
import { QuizOption, QuizQuestion } from '../../story/quiz/quiz-question';
import { ViewQuizAnswerOptionComponent } from './view-quiz-answer-option.component';

@Component({
  selector: 'app-view-quiz-multiple-choice-answer',
  imports: [ViewQuizAnswerOptionComponent],
  template: `
    @for (option of question().data?.options; track option.value) {
      <app-view-quiz-answer-option [correct]="isOptionAnswerCorrect(option)">
        {{ option.label }}
      </app-view-quiz-answer-option>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--answer-gap, var(--space-s));
    }
    @container panel (max-height: 12.4375rem) {
      :host {
        display: flex;
        flex-wrap: wrap;
      }
      app-view-quiz-answer-option {
        flex: auto;
      }
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewQuizMultipleChoiceAnswerComponent {
  readonly question = input.required<QuizQuestion>();
  readonly answer = input.required<string[]>();

  /** Only the right option and the chosen one have a mark. */
  protected isOptionAnswerCorrect({ value }: QuizOption): boolean | undefined {
    // Each option is tested as if it were the whole answer. With b right and a chosen, a gives
    // false, b gives true, and c gives undefined, hence no mark. Without an answer, only b is
    // marked.
    const isCorrect = isAnswerCorrect(this.question(), [value]);
    return isCorrect || this.answer()[0] === value ? isCorrect : undefined;
  }
}
