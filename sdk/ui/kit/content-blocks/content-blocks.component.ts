/*
 * Picks the blocks to be shown by their type and hands each to the component for its kind. The
 * selection is computed from the inputs, so changing the list or a filter renders anew. When
 * nothing is left, not even the wrapper is rendered.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { ContentBlock, ContentBlockType } from '../../../story/chapters/content-block';
import { ContentBlockLayout } from './content-block-layout';
import { ImagesBlockComponent } from './images-block.component';
import { MarkdownBlockComponent } from './markdown-block.component';
import { TickerBlockComponent } from './ticker-block.component';

/**
 * One type or several; a single one may also be written as plain text in a template.
 */
type Types = ContentBlockType | ContentBlockType[] | `${ContentBlockType}`;

/** What content has to tell: texts, pictures and strips, in their order. */
@Component({
  selector: 'app-content-blocks',
  imports: [ImagesBlockComponent, MarkdownBlockComponent, TickerBlockComponent],
  template: `
    @if (blocks().length) {
      <div class="content-blocks">
        @for (block of blocks(); track $index) {
          <div class="content-blocks__block">
            @switch (block.type) {
              @case (ContentBlockType.Ticker) {
                <app-ticker-block [tickerBlock]="block" />
              }
              @case (ContentBlockType.Markdown) {
                <app-markdown-block [markdownBlock]="block" [layout]="layout()" />
              }
              @case (ContentBlockType.Images) {
                <app-images-block [imagesBlock]="block" [layout]="layout()" />
              }
            }
          </div>
        }
      </div>
    }
  `,
  styles: `
    .content-blocks__block + .content-blocks__block:not(:empty) {
      margin-top: var(--space-m);
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ContentBlocksComponent {
  /**
   * The cases of the template's switch need the enum as a member of the class.
   */
  protected readonly ContentBlockType = ContentBlockType;

  readonly contentBlocks = input<ContentBlock[] | null>();
  readonly layout = input<`${ContentBlockLayout}`>(ContentBlockLayout.Normal);
  readonly include = input<Types>([]);
  readonly exclude = input<Types>([]);

  protected readonly blocks = computed(() => {
    // Brings both forms to a list: 'ticker' becomes ['ticker'], and a list stays as it is.
    const [included, excluded] = [this.include(), this.exclude()].map((types) => [types].flat());
    // An empty include lets all types through, and exclude wins over include: with 'ticker' in
    // both, no ticker is shown. A type without a case in the template passes too, and leaves an
    // empty block, which the styles give no margin.
    return (this.contentBlocks() ?? []).filter(
      ({ type }) => (!included.length || included.includes(type)) && !excluded.includes(type),
    );
  });
}
