import { createHash } from 'node:crypto';
import { readdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

const SOURCES = fileURLToPath(new URL('.', import.meta.url));
const TARGET = fileURLToPath(new URL('../../.cache/anatomy/', import.meta.url));
/** Written last: what the content was made from. */
const STAMP = 'made-from';

/** Writes the sample content, unless it is there and nothing has changed since. */
async function generate(): Promise<void> {
  const stamp = await hashSources();
  const made = await readFile(join(TARGET, STAMP), 'utf8').catch(() => '');
  if (made === stamp) return;

  const start = Date.now();
  await rm(TARGET, { recursive: true, force: true });
  // Describing the body takes a moment, which only a new one is worth.
  const { ContentWriter } = await import('./content-writer');
  const { writeContent } = await import('./content');
  const writer = new ContentWriter(TARGET);
  const triangles = await writeContent(writer);
  await writer.write(STAMP, stamp);
  const seconds = ((Date.now() - start) / 1000).toFixed(1);
  console.log(`Sample anatomy: ${triangles.toLocaleString('en')} triangles in ${seconds} s`);
}

async function hashSources(): Promise<string> {
  const hash = createHash('sha256');
  const files = await readdir(SOURCES, { recursive: true });
  for (const file of files.filter((name) => /(?<!\.spec)\.ts$/.test(name)).sort()) {
    hash.update(await readFile(join(SOURCES, file)));
  }
  hash.update(await readFile(join(SOURCES, '..', 'content-paths.ts')));
  return hash.digest('hex');
}

await generate();
