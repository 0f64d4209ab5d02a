import { endWithSentence, run } from './run.mjs';
import { prepare } from './setup.mjs';

const isWatching = process.argv.includes('--watch');

try {
  const { buildAll, watchAll } = await prepare();
  console.log('Building …');
  await buildAll();
  await (isWatching
    ? Promise.all([watchAll(), run('tsx watch backend/serve.ts')])
    : run('tsx backend/serve.ts'));
} catch (error) {
  endWithSentence(error);
}
