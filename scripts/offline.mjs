/*
 * Makes the normal build first, because the offline one copies scripts out of `dist/scripts`, then
 * prints the page's address as a file URL.
 */
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { endWithSentence, ROOT } from './run.mjs';
import { prepare } from './setup.mjs';

try {
  const { buildAll, buildOffline } = await prepare();
  console.log('Building …');
  await buildAll();
  await buildOffline();
  const page = pathToFileURL(join(ROOT, 'dist/offline/index.html'));
  console.log(`\nThe viewer for local files is ready: ${page}`);
} catch (error) {
  endWithSentence(error);
}
