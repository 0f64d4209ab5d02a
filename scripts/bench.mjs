/*
 * Builds everything, then runs the measurements, handing them whatever arguments the command
 * itself was given.
 */
import { endWithSentence, run } from './run.mjs';
import { prepare } from './setup.mjs';

try {
  const { buildAll } = await prepare({ browser: true });
  console.log('Building …');
  await buildAll();
  console.log('Measuring …');
  await run('tsx bench/run.ts', { args: process.argv.slice(2) });
} catch (error) {
  endWithSentence(error);
}
