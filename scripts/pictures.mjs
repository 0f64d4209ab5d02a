import { buildAll } from './build.mjs';
import { findChromium, installChromium } from './chromium.mjs';
import { endWithSentence, run } from './run.mjs';

try {
  process.env.CHROME_BIN = findChromium() ?? installChromium();
  console.log('Building …');
  await buildAll();
  console.log('Taking pictures …');
  await run('tsx e2e/take-pictures.ts');
} catch (error) {
  endWithSentence(error);
}
