import { endWithSentence, run } from './run.mjs';
import { installDependencies } from './setup.mjs';

try {
  await installDependencies();
  console.log('Building …');
  const { buildAll } = await import('./build.mjs');
  await buildAll();
  await run('tsx backend/serve.ts');
} catch (error) {
  endWithSentence(error);
}
