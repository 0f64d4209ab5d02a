/*
 * Puts one spot of a quiz question on the model as a label whose body follows the mode: a list of
 * names in "edit" and "view", a line about the answer in "summary". It keeps no answer of its own.
 * A choice or a dragged pin goes out as an event, and the label changes once the parent passes new
 * inputs back. What it does hold is whether the focus is inside, which marks the pin.
 */
import { ChangeDetectionStrategy, Component, computed, input, output, signal } from '@angular/core';
import { QuizLabelAnatomySelectComponent } from '../../../quiz/question/quiz-label-anatomy-select.component';
import { StoryLabel } from '../../../story/labels/story-label';
import { getOptionTitle } from '../../../story/quiz/option-title';
import { QuizOption } from '../../../story/quiz/quiz-question';
import { IconComponent } from '../../../ui/kit/icon.component';
import { GenericLabelComponent } from '../generic-label.component';

/** "edit" is the editor's, where pins and tags can be dragged; "summary" tells what was right. */
export type QuizLabelMode = 'edit' | 'view' | 'summary';

/** One numbered spot of a question that asks what is where. */
@Component({
  selector: 'app-quiz-label',
  imports: [GenericLabelComponent, IconComponent, QuizLabelAnatomySelectComponent],
  template: `
    <app-generic-label
      class="theme-light"
      [label]="label()"
      [fit]="mode() === 'summary' ? 'fixed' : 'auto'"
      [opaque]="true"
      [pinDraggable]="mode() === 'edit'"
      [tagDraggable]="mode() === 'edit'"
      [isCollapsed]="collapsed()"
      [hasContent]="true"
      [sequence]="sequence()"
      [marked]="hasFocus()"
      (focusin)="hasFocus.set(true)"
      (focusout)="hasFocus.set(false)"
      (labelUpdated)="labelUpdated.emit($event.label)"
      (offsetUpdated)="labelUpdated.emit({ ...label(), offset: $event.offset })"
    >
      <ng-container label-body>
        @if (mode() !== 'summary') {
          <app-quiz-label-anatomy-select
            [spot]="sequence()"
            [options]="options()"
            [value]="value()"
            [disabled]="disabled()"
            (valueChange)="valueChange.emit($event)"
          />
        } @else if (correct() === true) {
          <div class="label__summary">
            <app-icon class="label__icon--correct" icon="check-circle" />
            <span class="visually-hidden">{{ sequence() }} Correct: </span>
            <em>{{ title() }}</em>
            <span class="visually-hidden">. </span>
          </div>
        } @else if (correct() === false) {
          <div class="label__summary">
            <app-icon class="label__icon--incorrect" icon="times-circle" />
            <span>
              <span class="visually-hidden">{{ sequence() }} Incorrect: </span>
              @if (chosenTitle(); as chosen) {
                You selected <em>{{ chosen.trim() }}</em>. <br />
              }
              This is the <em>{{ title().trim() }}</em>.
            </span>
          </div>
        }
      </ng-container>
    </app-generic-label>
  `,
  styleUrl: './quiz-label.component.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class QuizLabelComponent {
  readonly mode = input.required<QuizLabelMode>();
  readonly option = input.required<QuizOption>();
  /**
   * The whole question's options, not just this spot's: the list offers them, and the title of a
   * wrong choice is looked up here.
   */
  readonly options = input.required<QuizOption[]>();
  /** What was chosen for this spot. */
  readonly value = input<string | null>();
  readonly disabled = input(false);
  /**
   * Counted from 1 by the parent, so the first option has 1. Screen readers hear it before the
   * verdict in a summary.
   */
  readonly sequence = input(0);
  /**
   * The template compares it with true and with false, so a summary without a verdict has an empty
   * body.
   */
  readonly correct = input<boolean>();
  readonly collapsed = input(false);
  readonly valueChange = output<string>();
  /**
   * Carries the whole label, also when just the tag was dragged: the new offset is then laid over
   * the current label, so the parent can replace the old one as it is.
   */
  readonly labelUpdated = output<StoryLabel>();

  /** People see for which pin they choose. */
  protected readonly hasFocus = signal(false);
  /** A question shows all its spots, also those of labels that were hidden. */
  protected readonly label = computed((): StoryLabel => ({
    ...(this.option().label as StoryLabel),
    shown: true,
  }));
  /**
   * The right name for this spot, whatever was chosen. A summary tells it in both cases.
   */
  protected readonly title = computed(() => getOptionTitle(this.option()));
  /**
   * If no option has the chosen value, as for a spot left open, there is no title, and the summary
   * drops "You selected" and tells just the right name.
   */
  protected readonly chosenTitle = computed(() => {
    const chosen = this.options().find(({ value }) => value === this.value());
    return chosen ? getOptionTitle(chosen) : '';
  });
}
