/*
 * Builds once, then serves. With `--watch`, builders and server run side by side, and the first of
 * them to fail ends the whole command.
 */
import { endWithSentence, run } from './run.mjs';
import { prepare } from './setup.mjs';

const isWatching = process.argv.includes('--watch');
const hasPages = process.argv.includes('--pages');

try {
  const { buildAll, buildPages, watchAll } = await prepare();
  console.log('Building …');
  await buildAll();
  if (hasPages) await buildPages();
  await (isWatching
    ? Promise.all([watchAll(), run('tsx watch backend/serve.ts')])
    : run('tsx backend/serve.ts'));
} catch (error) {
  endWithSentence(error);
}
