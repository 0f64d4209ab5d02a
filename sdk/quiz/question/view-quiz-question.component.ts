/*
 * Holds the answer to one question in a signal and passes it on to the surrounding form. Answers
 * given in the panel come through the two handlers, those given on the model or by merely reading
 * come through a stream that is chosen by question type. Both paths meet in one check that the
 * question is still the active one, and then in the value setter, which tells the form.
 */
import {
  ChangeDetectionStrategy,
  Component,
  effect,
  inject,
  Input,
  input,
  signal,
  untracked,
} from '@angular/core';
import { ControlValueAccessor, NG_VALUE_ACCESSOR } from '@angular/forms';
import { Store } from '@ngxs/store';
import { distinctUntilChanged, EMPTY, map, Observable, skip, timer } from 'rxjs';
import { getCheckedNodeIds } from '../../engine-bridge/nodes/engine-nodes.selectors';
import { hasSameContent } from '../../shell/store/has-same-content';
import { StoryLanguageDirective } from '../../story/load/story-language.directive';
import { getCorrectAnswer } from '../../story/quiz/is-answer-correct';
import { ComposedAnswer, QuestionType, QuizQuestion } from '../../story/quiz/quiz-question';
import { getActiveQuestionId } from '../../story/quiz/quiz.selectors';
import { ViewQuizObjectTreeComponent } from '../view-quiz-object-tree.component';
import { ViewQuizPromptComponent } from '../view-quiz-prompt.component';
import { ViewQuizLabelAnatomyComponent } from './view-quiz-label-anatomy.component';

/** The field of a form that asks one question, and composes the answer as its type wants it. */
@Component({
  selector: 'app-view-quiz-question',
  imports: [
    StoryLanguageDirective,
    ViewQuizLabelAnatomyComponent,
    ViewQuizObjectTreeComponent,
    ViewQuizPromptComponent,
  ],
  providers: [{ provide: NG_VALUE_ACCESSOR, useExisting: ViewQuizQuestionComponent, multi: true }],
  templateUrl: './view-quiz-question.component.html',
  styleUrl: './view-quiz-question.component.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewQuizQuestionComponent implements ControlValueAccessor {
  protected readonly QuestionType = QuestionType;
  protected readonly getCorrectAnswer = getCorrectAnswer;

  readonly question = input.required<QuizQuestion>();
  /** Whoever sets it, the form is told. */
  @Input()
  set value(value: ComposedAnswer) {
    // The signal comes first, so whoever reacts to the report already reads the new value. Writes
    // by the form pass here too, but Angular does not write a reported value back, so this cannot
    // loop.
    this.current.set(value);
    this.report(value);
  }
  get value(): ComposedAnswer {
    return this.current();
  }
  private readonly current = signal<ComposedAnswer>(null);
  protected readonly disabled = signal(false);

  private readonly store = inject(Store);
  /**
   * Does nothing until a form registers, so a value can be set before that.
   */
  private report: (value: ComposedAnswer) => void = () => {};
  protected touch: () => void = () => {};

  constructor() {
    // Only the question is tracked. What the subscription reads from the store must not start the
    // effect again. The cleanup runs before the next question is followed and on destruction, so
    // no answer arrives from an old subscription.
    effect((onCleanup) => {
      const question = this.question();
      untracked(() => {
        const answers = this.followAnswers(question).subscribe((answer) => this.answer(answer));
        onCleanup(() => answers.unsubscribe());
      });
    });
  }

  writeValue(value: ComposedAnswer): void {
    this.value = value;
  }
  registerOnChange(report: (value: ComposedAnswer) => void): void {
    this.report = report;
  }
  registerOnTouched(touch: () => void): void {
    this.touch = touch;
  }
  setDisabledState(isDisabled: boolean): void {
    this.disabled.set(isDisabled);
  }

  protected handleMultipleChoiceChange(value: string): void {
    this.answer(value);
  }
  protected handleLabelAnatomyChanges(values: string[]): void {
    this.answer(values);
  }
  /** An embedding page may have asked the next question while this one is still in sight. */
  private answer(value: ComposedAnswer): void {
    const activeId = this.store.selectSnapshot(getActiveQuestionId);
    if (activeId === this.question().id) this.value = value;
  }

  /** Those that are not given in here. */
  private followAnswers({ type }: QuizQuestion): Observable<ComposedAnswer> {
    // A text needs no choice, but validation wants some value: the dash counts as one, where null
    // would count as missing. It comes in a later task, not while the effect runs.
    if (type === QuestionType.Instructions) return timer(0).pipe(map(() => '-'));
    if (type !== QuestionType.SelectAnatomy) return EMPTY;
    // What is checked already is no answer.
    return this.store.select(getCheckedNodeIds).pipe(distinctUntilChanged(hasSameContent), skip(1));
  }
}
