/*
 * Lists the numbered labels of a question with the outcome for each. The question and the given
 * answer are joined by position into slots, which the template renders: a right slot shows its
 * title alone, a wrong one what was chosen and what it really is.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { getCorrectAnswer } from '../../story/quiz/is-answer-correct';
import { getOptionTitle } from '../../story/quiz/option-title';
import { QuizQuestion } from '../../story/quiz/quiz-question';
import { ViewQuizAnswerNumberComponent } from '../view-quiz-answer-number.component';
import { ViewQuizAnswerOptionComponent } from './view-quiz-answer-option.component';

@Component({
  selector: 'app-view-quiz-label-anatomy-answer',
  imports: [ViewQuizAnswerNumberComponent, ViewQuizAnswerOptionComponent],
  template: `
    @for (slot of slots(); track $index) {
      <div class="view-quiz-slot">
        <app-view-quiz-answer-number [number]="$index + 1" />
        <app-view-quiz-answer-option [correct]="slot.isCorrect">
          @if (slot.isCorrect) {
            {{ slot.title }}
          } @else {
            @if (slot.chosenTitle) {
              <div class="view-quiz-slot__line">
                You selected <em>{{ slot.chosenTitle }}</em>.
              </div>
            }
            <div class="view-quiz-slot__line">
              This is the <em>{{ slot.title }}</em>.
            </div>
          }
        </app-view-quiz-answer-option>
      </div>
    }
  `,
  styles: `
    .view-quiz-slot__line {
      font: var(--type-control);
    }
    .view-quiz-slot__line > em {
      font-weight: 600;
      font-style: normal;
    }
  `,
  styleUrl: '../slot.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewQuizLabelAnatomyAnswerComponent {
  readonly question = input.required<QuizQuestion>();
  readonly answer = input.required<string[]>();

  /**
   * Position ties everything together: the option, the given value and the correct value at one
   * index belong to the same slot. Reordering one of the three lists alone would mark the wrong
   * slots. A question without data gives no slots.
   */
  protected readonly slots = computed(() => {
    const { data } = this.question();
    const options = data?.options ?? [];
    const correct = getCorrectAnswer(this.question());
    return options.map((option, index) => {
      const given = this.answer()[index];
      // Given values are looked up among the same options. With options a and b and b given in the
      // first slot, where a is correct, the slot is wrong, its title is that of a and the chosen
      // title that of b. A slot left empty finds nothing, so the line about the selection is left
      // out.
      const chosen = options.find(({ value }) => value === given);
      return {
        isCorrect: given === correct[index],
        title: getOptionTitle(option).trim(),
        chosenTitle: chosen && getOptionTitle(chosen).trim(),
      };
    });
  });
}
