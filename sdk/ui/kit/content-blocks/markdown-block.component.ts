import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { MarkdownBlock } from '../../../story/chapters/content-block';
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
  readonly markdownBlock = input.required<MarkdownBlock>();
}
