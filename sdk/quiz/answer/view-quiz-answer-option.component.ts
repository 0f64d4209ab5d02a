/*
 * Shows one of three marks beside projected content. The same input picks the icon, the hidden
 * word for screen readers and the class on the host, so they cannot disagree.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { StoryLanguageDirective } from '../../story/load/story-language.directive';
import { IconComponent } from '../../ui/kit/icon.component';

/** A mark, right, wrong or none, beside what it holds. */
@Component({
  selector: 'app-view-quiz-answer-option',
  imports: [IconComponent, StoryLanguageDirective],
  template: `
    @switch (correct()) {
      @case (true) {
        <app-icon icon="check-circle" />
        <span class="visually-hidden">Correct: </span>
      }
      @case (false) {
        <app-icon icon="times-circle" />
        <span class="visually-hidden">Incorrect: </span>
      }
      @default {
        <span class="view-quiz-answer-option__circle"></span>
      }
    }
    <div appStoryLanguage><ng-content /></div>
  `,
  styleUrl: './view-quiz-answer-option.component.css',
  host: {
    '[class.view-quiz-answer-option--correct]': 'correct() === true',
    '[class.view-quiz-answer-option--incorrect]': 'correct() === false',
  },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewQuizAnswerOptionComponent {
  /**
   * Undefined is a state of its own, with an empty circle and no class. The host therefore
   * compares with true and false strictly; a mere negation would style unmarked options as
   * incorrect.
   */
  readonly correct = input<boolean>();
}
