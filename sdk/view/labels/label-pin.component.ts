/*
 * Draws a label's pin from its pin type, the theme and two highlight flags. The pin type is turned
 * into an image name first, the theme may then pick the dark variant of that image, and the
 * template shows the result. Only a Sequential pin adds text, and it borrows the plain circle
 * while it has no sequence.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { LabelTheme, PinType, StoryLabel } from '../../story/labels/story-label';

/** The round mark of a label. */
@Component({
  selector: 'app-label-pin',
  template: `
    <div
      class="label-pin"
      [class.label-pin--light]="labelTheme() === LabelTheme.StudioNext"
      [class.label-pin--dark]="labelTheme() === LabelTheme.Annotation"
      [class.label-pin--none]="pinType() === PinType.None"
      [class.label-pin--selected]="selected() || marked()"
    >
      @if (image(); as image) {
        <img
          class="label-pin__image"
          [src]="'./assets/images/labels/' + image + '.svg'"
          alt=""
          draggable="false"
        />
      }
      @if (pinType() === PinType.Sequential) {
        <span
          class="label-pin__text"
          [class.label-pin__text--white]="labelTheme() === LabelTheme.StudioNext"
          [class.label-pin__text--black]="labelTheme() === LabelTheme.Annotation"
        >
          {{ sequence() }}
        </span>
      }
      <span class="label__glow"></span>
    </div>
  `,
  styleUrl: './label-pin.component.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class LabelPinComponent {
  protected readonly LabelTheme = LabelTheme;
  protected readonly PinType = PinType;

  /**
   * With null, the pin type is undefined, so neither image nor text appears.
   */
  readonly label = input<StoryLabel | null>(null);
  readonly labelTheme = input<LabelTheme | undefined>(LabelTheme.StudioNext);
  readonly selected = input(false);
  /** Looks the same, but isn't open. */
  readonly marked = input(false);
  readonly sequence = input<string | number | null>(null);

  protected readonly pinType = computed(() => this.label()?.pinType);
  protected readonly image = computed(() => {
    const name = this.getImageName();
    // A null name stays null, so the template skips the image. Under Annotation, circle-plus
    // becomes circle-plus-dark.
    return name && this.labelTheme() === LabelTheme.Annotation ? `${name}-dark` : name;
  });

  private getImageName(): string | null {
    switch (this.pinType()) {
      case PinType.Default:
        return 'circle';
      case PinType.Sequential:
        // A sequence of 0 counts as text: only null, undefined and an empty string fall back to
        // the circle.
        return this.sequence() == null || this.sequence() === '' ? 'circle' : null;
      case PinType.Plus:
        return 'circle-plus';
      case PinType.Minus:
        return 'circle-minus';
      case PinType.PlusMinus:
        // A pin that is only marked gets the selected look but keeps its plus.
        return this.selected() ? 'circle-minus' : 'circle-plus';
      default:
        return null;
    }
  }
}
