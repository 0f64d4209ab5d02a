import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { ContentBlocksService } from '../story/chapters/content-blocks.service';
import { QuizQuestion } from '../story/quiz/quiz-question';
import { ContentBlocksComponent } from '../ui/kit/content-blocks/content-blocks.component';

/** In characters. What is longer would fill the panel of a phone. */
const LONGEST_HEADING = 100;

/** What a question asks. A few words stand as a heading, more are set to be read. */
@Component({
  selector: 'app-view-quiz-prompt',
  imports: [ContentBlocksComponent],
  template: `<app-content-blocks [contentBlocks]="question().questionPrompt" />`,
  styles: `
    :host {
      display: block;
      margin-bottom: var(--space-m);
      font: var(--type-heading);
      text-wrap: balance;
    }
    @container panel (max-height: 22.4375rem) {
      :host {
        margin-bottom: var(--space-s);
        font-size: 1.125rem;
      }
    }
    @container panel (max-height: 12.4375rem) {
      :host {
        margin-bottom: var(--space-xs);
      }
    }
    :host(.view-quiz-prompt--long) {
      font: var(--type-body);
      text-wrap: pretty;
    }
  `,
  host: { '[class.view-quiz-prompt--long]': 'isLong()' },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewQuizPromptComponent {
  readonly question = input.required<QuizQuestion>();

  protected readonly isLong = computed(
    () => this.blocksService.getOnlyText(this.question().questionPrompt).length > LONGEST_HEADING,
  );

  private readonly blocksService = inject(ContentBlocksService);
}
