import { fileURLToPath } from 'node:url';
import { readContent } from './content-folder';

/**
 * Holds a folder a story, in it one a size, and in these a picture a chapter, among the large ones also a cover.
 * `e2e/take-pictures.ts` fills it.
 */
export const PICTURES = fileURLToPath(new URL('pictures/', import.meta.url));

/** The chapters of the sample stories have no ids of their own: they are counted. */
const ADDRESS =
  /^\/thumbs\/(?:modules|bookmarks)\/(?:.+\/)?([^/]+)\/(small|large)\/(?:index|chapters\/.+_(\d+))\.jpg$/;

/** The picture of a chapter, or of a whole story, for which its first chapter stands where it has no cover. */
export async function readPicture(path: string): Promise<Buffer | undefined> {
  const [, story, size, chapter] = path.match(ADDRESS) ?? [];
  const read = (name: string) => readContent(PICTURES, `${story}/${size}/${name}.jpg`);
  if (!story) return undefined;
  return chapter ? read(chapter) : ((await read('cover')) ?? read('0'));
}
