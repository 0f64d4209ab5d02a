/*
 * Shows one text as markup: markdown is decoded and compiled first, while html goes to the
 * innerHTML binding as it was given.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { decodeHtml } from '../../markdown/decode-html';
import { MarkdownService } from '../../markdown/markdown.service';

/** Text from content, as HTML or markdown. Scripts in it stay behind. */
@Component({
  selector: 'app-html',
  template: `<div class="html" [innerHTML]="safeHtml()"></div>`,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class HtmlComponent {
  readonly html = input<string | null>();
  readonly markdownText = input<string | null>();

  private readonly markdownService = inject(MarkdownService);
  protected readonly safeHtml = computed(() => {
    const markdown = this.markdownText();
    // Markdown wins when both are set. Null and undefined count as missing, and with neither text
    // the element stays empty.
    return markdown == null
      ? (this.html() ?? '')
      : this.markdownService.compile(decodeHtml(markdown));
  });
}
