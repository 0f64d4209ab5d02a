/*
 * Builds everything before the pictures are taken; a failing step ends the command with code 1.
 */
import { endWithSentence, run } from './run.mjs';
import { prepare } from './setup.mjs';

try {
  const { buildAll } = await prepare({ browser: true });
  console.log('Building …');
  await buildAll();
  console.log('Taking pictures …');
  await run('tsx e2e/take-pictures.ts');
} catch (error) {
  endWithSentence(error);
}
