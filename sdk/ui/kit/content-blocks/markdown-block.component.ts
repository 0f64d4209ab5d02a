/*
 * Hands a block's markdown to the shared HTML component, which decodes and compiles it, and adds a
 * wrapper element around the result.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { MarkdownBlock } from '../../../story/chapters/content-block';
import { ContentBlockLayout } from './content-block-layout';
import { HtmlComponent } from './html.component';

@Component({
  selector: 'app-markdown-block',
  imports: [HtmlComponent],
  template: `
    <div class="markdown-block"><app-html [markdownText]="markdownBlock().markdown" /></div>
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class MarkdownBlockComponent {
  /**
   * Required, since the template reads its markdown without checking that there is a block.
   */
  readonly markdownBlock = input.required<MarkdownBlock>();
  /** Texts look the same in every layout. */
  readonly layout = input<`${ContentBlockLayout}`>(ContentBlockLayout.Normal);
}
