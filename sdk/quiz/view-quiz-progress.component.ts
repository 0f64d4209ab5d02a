/*
 * Tells how far the quiz is: index 0 and total 3 read "Question 1 of 3", while a total of 0 or 1
 * leaves "Question 1".
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';

@Component({
  selector: 'app-view-quiz-progress',
  template: `Question {{ index() + 1 }}{{ total() > 1 ? ' of ' + total() : '' }}`,
  styles: `
    :host {
      color: var(--text-muted);
      font: var(--type-control);
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewQuizProgressComponent {
  /** Of the active question, from 0. */
  readonly index = input(0);
  readonly total = input(0);
}
