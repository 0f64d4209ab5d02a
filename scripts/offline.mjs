import { endWithSentence } from './run.mjs';
import { prepare } from './setup.mjs';

try {
  const { buildAll, buildOffline } = await prepare();
  console.log('Building …');
  await buildAll();
  await buildOffline();
  console.log('\nThe viewer for local files is ready: dist/offline/index.html');
} catch (error) {
  endWithSentence(error);
}
