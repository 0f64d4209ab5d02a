import { fileURLToPath } from 'node:url';
import { readContent } from './content-folder';

/** Holds a folder a story, in it one a size, and in these a picture a chapter. `e2e/take-pictures.ts` fills it. */
export const PICTURES = fileURLToPath(new URL('pictures/', import.meta.url));

/**
 * The chapters of the sample stories have no ids of their own: they are counted. The cover looks for its picture beside
 * the viewer.
 */
const ADDRESS =
  /^(?:\/sdk)?\/thumbs\/(?:modules|bookmarks)\/(?:.+\/)?([^/]+)\/(small|large)\/(?:index|chapters\/.+_(\d+))\.jpg$/;

/** The picture of a chapter, or of a whole story, for which its first chapter stands. */
export async function readPicture(path: string): Promise<Buffer | undefined> {
  const [, story, size, chapter = '0'] = path.match(ADDRESS) ?? [];
  return story ? readContent(PICTURES, `${story}/${size}/${chapter}.jpg`) : undefined;
}
