import { createHash } from 'node:crypto';
import { mkdir, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { deserialize, serialize } from 'node:v8';
import type { Mesh } from './formats/quantize';

const SOURCES = fileURLToPath(new URL('.', import.meta.url));
const TARGET = fileURLToPath(new URL('../../.cache/anatomy/', import.meta.url));
/** Written last: what the content was made from. */
const STAMP = 'made-from';
const MESHES = fileURLToPath(new URL('../../.cache/anatomy-meshes', import.meta.url));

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
  const triangles = await writeContent(writer, await getMeshes());
  await writer.write(STAMP, stamp);
  const seconds = ((Date.now() - start) / 1000).toFixed(1);
  console.log(`Sample anatomy: ${triangles.toLocaleString('en')} triangles in ${seconds} s`);
}

/** They take longest, and no story changes them: they are kept until anything else does. */
async function getMeshes(): Promise<Mesh[]> {
  const stamp = await hashSources((file) => !file.startsWith('stories'));
  const kept = await readFile(MESHES)
    .then(deserialize)
    .catch(() => null);
  if (kept?.stamp === stamp) return kept.meshes;

  const { body } = await import('./body/body');
  const { createBodyMeshes } = await import('./mesh/mesh-workers');
  const meshes = await createBodyMeshes(body);
  await mkdir(dirname(MESHES), { recursive: true });
  // A build that breaks off leaves no half a file under this name.
  await writeFile(`${MESHES}.part`, serialize({ stamp, meshes }));
  await rename(`${MESHES}.part`, MESHES);
  return meshes;
}

async function hashSources(isMeant: (file: string) => boolean = () => true): Promise<string> {
  const hash = createHash('sha256');
  const files = await readdir(SOURCES, { recursive: true });
  const sources = files.filter((name) => /(?<!\.spec)\.ts$/.test(name) && isMeant(name));
  for (const file of sources.sort()) {
    hash.update(await readFile(join(SOURCES, file)));
  }
  hash.update(await readFile(join(SOURCES, '..', 'content-paths.ts')));
  return hash.digest('hex');
}

await generate();
