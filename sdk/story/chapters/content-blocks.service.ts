/*
 * Joins the markdown of content blocks in their order, with nothing in between; a missing list
 * gives an empty string.
 */
import { Injectable } from '@angular/core';
import { ContentBlock, ContentBlockType } from './content-block';

@Injectable({ providedIn: 'root' })
export class ContentBlocksService {
  /** The text, without the pictures. */
  getOnlyText(blocks: ContentBlock[] = []): string {
    return blocks
      .map((block) => (block.type === ContentBlockType.Markdown ? block.markdown : ''))
      .join('');
  }
}
