import { findChromium, installChromium } from './chromium.mjs';
import { endWithSentence, run } from './run.mjs';
import { installDependencies } from './setup.mjs';

try {
  await installDependencies();
  process.env.CHROME_BIN = findChromium() ?? installChromium();
  console.log('Building …');
  const { buildAll } = await import('./build.mjs');
  await buildAll();
  console.log('Measuring …');
  await run('tsx bench/run.ts', { args: process.argv.slice(2) });
} catch (error) {
  endWithSentence(error);
}
