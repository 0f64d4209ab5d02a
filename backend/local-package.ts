/*
 * Fills the target folder in steps: the content is copied, the chapter pictures are added under
 * the paths that the page asks for, and each story is written in each language. `writeScript` must
 * come last, since it reads the target folder back and packs what it finds there into one script.
 */
import { build } from 'esbuild';
import { cp, mkdir, readdir, readFile, writeFile } from 'node:fs/promises';
import { dirname, join, relative } from 'node:path';
import { fileURLToPath } from 'node:url';
import { PICTURES } from './chapter-pictures';
import { LOCAL_PACKAGE } from './content-paths';
import { answerStory, LANGUAGES, STORIES } from './story-answers';

/** Puts the sample's content where a viewer without a server reads it: into the folder that the command names. */

const CONTENT = fileURLToPath(new URL('../.cache/anatomy/', import.meta.url));
const MODELS = 'production/maleAdult';

/**
 * Node puts its own path and that of the script first.
 */
const [, , target] = process.argv;
await cp(join(CONTENT, LOCAL_PACKAGE), target, { recursive: true });
for (const file of await readdir(PICTURES, { recursive: true })) {
  // The bare dots match either kind of path separator. `heart/small/2.jpg` ends up in
  // `heart/small/chapters/production/maleAdult/heart_2.jpg`, a cover in `heart/small/index.jpg`.
  const [, story, size, picture] = file.match(/^(\w+).(\w+).(cover|\d+)\.jpg$/) ?? [];
  // The recursive listing names folders too; they don't match and are passed over.
  if (!picture) continue;
  const name = picture === 'cover' ? 'index' : `chapters/${MODELS}/${story}_${picture}`;
  await cp(
    join(PICTURES, file),
    join(target, `thumbs/modules/${MODELS}/${story}/${size}/${name}.jpg`),
  );
}
for (const language of LANGUAGES.keys()) {
  for (const story of STORIES) {
    const path = `/tr/${language}/${story.replace('.json', '')}.json`;
    const translation = await answerStory(CONTENT, path, new URLSearchParams());
    await mkdir(dirname(join(target, path)), { recursive: true });
    await writeFile(join(target, path), JSON.stringify(translation));
  }
}
await writeScript();

/** All of it once more, for browsers that let no file read another. */
async function writeScript(): Promise<void> {
  const files: Record<string, string> = {};
  for (const entry of await readdir(target, { recursive: true, withFileTypes: true })) {
    // Files directly in the target folder stay out, and with them the `local-files.js` of an
    // earlier run.
    if (!entry.isFile() || entry.parentPath === target) continue;
    const file = join(entry.parentPath, entry.name);
    const path = relative(target, file).replaceAll('\\', '/');
    // Browsers draw an SVG image only under its own type.
    const type = path.endsWith('.svg') ? 'image/svg+xml' : ';charset=utf-8';
    files[path] = `data:${type};base64,${await readFile(file, 'base64')}`;
  }
  // `define` replaces the name LOCAL_FILES with the JSON, so the script carries the files within
  // itself.
  await build({
    entryPoints: [fileURLToPath(new URL('page/local-files.ts', import.meta.url))],
    outfile: join(target, 'local-files.js'),
    bundle: true,
    minify: true,
    define: { LOCAL_FILES: JSON.stringify(files) },
  });
}
