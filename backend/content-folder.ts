import { readFile } from 'node:fs/promises';
import { join, normalize, sep } from 'node:path';

/** A file of the folder, or nothing when it isn't there or lies outside. */
export async function readContent(folder: string, path: string): Promise<Buffer | undefined> {
  const root = normalize(folder + sep);
  const file = join(root, path);
  if (!file.startsWith(root) || path.includes('\0')) return undefined;
  try {
    return await readFile(file);
  } catch {
    return undefined;
  }
}
