export enum ContentBlockType {
  Markdown = 'markdown',
  Images = 'images',
  /** A wide strip that runs with the chapter's animation. */
  Ticker = 'ticker',
}

export interface ContentImage {
  /** Full size, and small enough to stand in the text. */
  urls?: { default: string; small?: string };
  /** Markdown. */
  caption?: string;
  alt?: string;
}

export interface MarkdownBlock {
  type: ContentBlockType.Markdown;
  markdown: string;
}

export interface ImagesBlock {
  type: ContentBlockType.Images;
  images?: ContentImage[];
}

export interface TickerBlock {
  type: ContentBlockType.Ticker;
  images?: ContentImage[];
  loopImage?: boolean;
}

/** A piece of the text that goes with a chapter, a label or a question. */
export type ContentBlock = MarkdownBlock | ImagesBlock | TickerBlock;

/** Of its pictures in full size. */
export function getPictureAddresses({ images = [] }: ImagesBlock): string[] {
  return images.flatMap(({ urls }) => urls?.default || []);
}
