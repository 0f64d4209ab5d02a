import { ChangeDetectionStrategy, Component, input } from '@angular/core';

@Component({
  selector: 'app-view-quiz-answer-number',
  template: `{{ number() }}`,
  styles: `
    :host {
      display: grid;
      place-items: center;
      width: 20px;
      height: 20px;
      border: 1px solid;
      border-radius: 50%;
      font: var(--type-caption);
      font-size: 10px;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewQuizAnswerNumberComponent {
  readonly number = input.required<number>();
}
