import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  inject,
  input,
  OnInit,
} from '@angular/core';
import { Store } from '@ngxs/store';
import { StoryLanguageDirective } from '../../story/load/story-language.directive';
import { QuestionType, QuizQuestion } from '../../story/quiz/quiz-question';
import * as QuizActions from '../../story/quiz/quiz.actions';
import { ContentBlocksComponent } from '../../ui/kit/content-blocks/content-blocks.component';
import { ViewQuizPromptComponent } from '../view-quiz-prompt.component';
import { ViewQuizLabelAnatomyAnswerComponent } from './view-quiz-label-anatomy-answer.component';
import { ViewQuizMultipleChoiceAnswerComponent } from './view-quiz-multiple-choice-answer.component';
import { ViewQuizSelectAnatomyAnswerComponent } from './view-quiz-select-anatomy-answer.component';

/** A question with the answer that was given, the right one, and why. */
@Component({
  selector: 'app-view-quiz-answer',
  imports: [
    ContentBlocksComponent,
    StoryLanguageDirective,
    ViewQuizLabelAnatomyAnswerComponent,
    ViewQuizMultipleChoiceAnswerComponent,
    ViewQuizPromptComponent,
    ViewQuizSelectAnatomyAnswerComponent,
  ],
  templateUrl: './view-quiz-answer.component.html',
  styleUrl: './view-quiz-answer.component.css',
  host: { '[class.view-quiz-answer--summary]': 'summary()' },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewQuizAnswerComponent implements OnInit {
  protected readonly QuestionType = QuestionType;

  readonly question = input.required<QuizQuestion>();
  readonly questionNumber = input<number>();
  /** Embedding pages can show questions that nobody has answered. */
  readonly answer = input([], { transform: (answer: string[] | undefined) => answer ?? [] });
  /** One of many, in the review. */
  readonly summary = input(false, { transform: booleanAttribute });

  private readonly store = inject(Store);

  ngOnInit(): void {
    this.initAnswerConfig();
  }

  /** Clicks on the model leave an answer that is made of objects alone. */
  private initAnswerConfig(): void {
    const isOnModel = this.question().type === QuestionType.SelectAnatomy;
    this.store.dispatch(new QuizActions.SetQuizPickMode(isOnModel ? 'none' : 'single'));
  }
}
