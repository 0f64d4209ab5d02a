import { cp, readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { PICTURES } from './chapter-pictures';
import { LOCAL_PACKAGE } from './content-paths';

/** Puts the sample's content where a viewer without a server reads it: into the folder that the command names. */

const CONTENT = fileURLToPath(new URL('../.cache/anatomy/', import.meta.url));
const MODELS = 'production/maleAdult';

const [, , target] = process.argv;
await cp(join(CONTENT, LOCAL_PACKAGE), target, { recursive: true });
for (const file of await readdir(PICTURES, { recursive: true })) {
  const [, story, size, chapter] = file.match(/^(\w+).(\w+).(\d+)\.jpg$/) ?? [];
  if (!chapter) continue;
  const folder = `thumbs/modules/${MODELS}/${story}/${size}/chapters/${MODELS}`;
  await cp(join(PICTURES, file), join(target, folder, `${story}_${chapter}.jpg`));
}
