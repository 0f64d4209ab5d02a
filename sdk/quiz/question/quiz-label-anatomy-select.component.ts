/*
 * Shows the title of the chosen option as a caption, with a native select element that makes the
 * choice. The value comes in from the parent, and a change only goes out again as an event:
 * nothing is kept here, so the caption changes once the parent passes the new value back. Choosing
 * the first entry emits an empty string, which clears the spot.
 */
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { StoryLanguageDirective } from '../../story/load/story-language.directive';
import { getOptionTitle } from '../../story/quiz/option-title';
import { QuizOption } from '../../story/quiz/quiz-question';
import { IconComponent } from '../../ui/kit/icon.component';

/** Chooses the name of a numbered spot, with the device's own list. */
@Component({
  selector: 'app-quiz-label-anatomy-select',
  imports: [IconComponent, StoryLanguageDirective],
  template: `
    <label class="label-select">
      <span
        appStoryLanguage
        class="label-select__caption"
        [class.label--empty]="!value()"
        [attr.aria-hidden]="!disabled()"
        >{{ caption() }}</span
      >
      <app-icon icon="caret-down" />
      @if (!disabled()) {
        <select
          appStoryLanguage
          #select
          [attr.aria-label]="'Select Option ' + spot()"
          (change)="valueChange.emit(select.value)"
        >
          <option value="" [selected]="!value()">Select</option>
          @for (option of sortedOptions(); track option.value) {
            <option [value]="option.value" [selected]="option.value === value()">
              {{ getOptionTitle(option) }}
            </option>
          }
        </select>
      }
    </label>
  `,
  styleUrl: './quiz-label-anatomy-select.component.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class QuizLabelAnatomySelectComponent {
  protected readonly getOptionTitle = getOptionTitle;

  /** The number of its pin. */
  readonly spot = input.required<number>();
  readonly options = input.required<QuizOption[]>();
  /** Of an option, or nothing. */
  readonly value = input<string | null>();
  /**
   * Without the select, screen readers get the caption instead, which is hidden from them
   * otherwise.
   */
  readonly disabled = input(false);
  readonly valueChange = output<string>();

  /**
   * Sorts a copy, as the array belongs to the parent and its order may matter there.
   */
  protected readonly sortedOptions = computed(() =>
    this.options().toSorted((a, b) => getOptionTitle(a).localeCompare(getOptionTitle(b))),
  );
  /**
   * An empty string or null matches no option as a rule, and then the prompt is shown.
   */
  protected readonly caption = computed(() => {
    const chosen = this.options().find(({ value }) => value === this.value());
    return chosen ? getOptionTitle(chosen) : 'Select';
  });
}
