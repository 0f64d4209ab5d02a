import { ContentBlock } from '../chapters/content-block';

/** Is there more to say than a title? */
export function hasContent(label: {
  description?: string;
  contentBlocks?: ContentBlock[];
}): boolean {
  return !!label.description || !!label.contentBlocks?.length;
}
