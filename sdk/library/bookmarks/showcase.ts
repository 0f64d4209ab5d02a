/*
 * Plain data shape for a titled list of content items; `loading` may be absent.
 */
import { ContentItem } from '../../shell/content-items/content-item';

/** A row of content. */
export interface Showcase {
  title: string;
  description: string;
  url: string;
  bookmarks: ContentItem[];
  loading?: boolean;
}
