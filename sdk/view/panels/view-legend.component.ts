/*
 * Lists the given legend entries, each with a coloured dot, its label and, if there is one, a
 * description. The entries come from the parent, so the component needs no store. Rows are tracked
 * by position, which lets entries do without an id and occur twice.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { ColorUtils } from '../../shell/colors/color-utils';
import { LegendEntry } from '../../story/chapters/story-chapter';

/** What the colours of the model mean. */
@Component({
  selector: 'app-view-legend',
  template: `
    <aside class="view-legend" role="complementary" aria-label="Legend">
      <ul class="view-legend__list">
        @for (entry of legend(); track $index) {
          <li class="view-legend__item">
            <span
              class="view-legend__color"
              [style.background]="getComputedColor(entry.colors)"
            ></span>
            <span class="view-legend__content">
              {{ entry.label }}
              @if (entry.description) {
                <span class="view-legend__description">{{ entry.description }}</span>
              }
            </span>
          </li>
        }
      </ul>
    </aside>
  `,
  styles: `
    .view-legend__list {
      display: grid;
      gap: var(--space-s);
      margin: 0;
      padding: 0;
      font: var(--type-control);
      list-style: none;
    }
    .view-legend__item {
      display: flex;
      gap: var(--space-m);
    }
    .view-legend__color {
      flex: none;
      width: 1rem;
      height: 1rem;
      margin-top: 0.125rem;
      border-radius: 50%;
      forced-color-adjust: none;
    }
    .view-legend__content {
      overflow-wrap: anywhere;
    }
    .view-legend__description {
      display: block;
      color: var(--text-muted);
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewLegendComponent {
  /**
   * Without a binding the list is empty but still rendered, so it is up to the parent to leave out
   * the panel around it.
   */
  readonly legend = input<LegendEntry[]>([]);

  /**
   * The template calls this for each entry whenever it is checked, so it has to stay quick and
   * free of side effects. Channels run from 0 to 1: [1, 0.5, 0] shows as rgb(255, 128, 0).
   */
  getComputedColor(colors: number[]): string {
    return ColorUtils.rgbToHex(colors, true);
  }
}
