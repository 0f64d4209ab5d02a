/*
 * Lays out one ticker item per picture of the block and passes the block's loop setting to each of
 * them; pictures without urls are left out.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { TickerBlock } from '../../../story/chapters/content-block';
import { TickerBlockItemComponent } from './ticker-block-item.component';

/** Strips that run past a marker as the chapter plays. */
@Component({
  selector: 'app-ticker-block',
  imports: [TickerBlockItemComponent],
  template: `
    @if (tickerBlock(); as block) {
      <div class="ticker-block">
        @for (image of block.images; track $index) {
          @if (image.urls) {
            <app-ticker-block-item
              [imageUrl]="image.urls.default"
              [alt]="image.alt"
              [label]="image.caption"
              [loopImage]="block.loopImage ?? false"
            />
          }
        }
      </div>
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class TickerBlockComponent {
  /**
   * Nothing is rendered while this is undefined. Items are tracked by position, so another block
   * reuses them with new inputs.
   */
  readonly tickerBlock = input<TickerBlock>();
}
