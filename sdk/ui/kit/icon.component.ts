/*
 * Builds the class names of an icon font from a name and an optional size, and hides the glyph
 * from screen readers.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';

/** One glyph, in the size and colour of the text around it. */
@Component({
  selector: 'app-icon',
  template: `<i [class]="classes()" aria-hidden="true"></i>`,
  styles: `
    :host {
      display: inline-flex;
      justify-content: center;
    }
    /* Forth is where one reads on. */
    :is([class*='fa-chevron-'], [class*='fa-angle-'], .fa-arrow-left) {
      scale: var(--forward) 1;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class IconComponent {
  readonly icon = input.required<string>();
  readonly size = input<string>();

  /**
   * 'times' with size 'lg' gives 'fas fa-times fa-lg'; without a size the last class is left out.
   */
  protected readonly classes = computed(() => {
    const size = this.size();
    return `fas fa-${this.icon()}${size ? ` fa-${size}` : ''}`;
  });
}
