/*
 * Draws a number in the middle of a small circle, 1.25rem wide and high; the number is a required
 * input, so whoever uses it must bind one.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';

@Component({
  selector: 'app-view-quiz-answer-number',
  template: `{{ number() }}`,
  styles: `
    :host {
      display: grid;
      place-items: center;
      width: 1.25rem;
      height: 1.25rem;
      border: 1px solid;
      border-radius: 50%;
      font: var(--type-caption);
      font-size: 0.625rem;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewQuizAnswerNumberComponent {
  readonly number = input.required<number>();
}
