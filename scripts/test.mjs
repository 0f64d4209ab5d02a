import { mkdirSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { findChromium, installChromium } from './chromium.mjs';
import { endWithSentence, ROOT, run } from './run.mjs';
import { installDependencies } from './setup.mjs';

const REPORTS = join(ROOT, '.cache', 'test-reports');

try {
  await installDependencies();
  process.env.CHROME_BIN = findChromium() ?? installChromium();

  console.log('Checking types, lint and format, and building …');
  const { buildAll, buildTestPages } = await import('./build.mjs');
  await Promise.all([
    run('tsc --noEmit', { quiet: true }),
    run('eslint --cache --cache-location .cache/eslint .', { quiet: true }),
    run('prettier --check --cache --cache-location .cache/prettier .', { quiet: true }),
    buildAll().then(buildTestPages),
  ]);

  rmSync(REPORTS, { recursive: true, force: true });
  mkdirSync(REPORTS, { recursive: true });
  const outcomes = [
    await attempt(
      'vitest run --reporter=default --reporter=json --outputFile.json=.cache/test-reports/rooms.json',
    ),
    await attempt('ng test'),
    await attempt('vitest run --config vitest.e2e.config.ts'),
  ];
  const { passed, failed } = countTests();
  console.log(`\n${passed} passed, ${failed} failed`);
  process.exitCode = outcomes.every(Boolean) && passed > 0 && failed === 0 ? 0 : 1;
} catch (error) {
  endWithSentence(error);
}

async function attempt(command) {
  try {
    await run(command);
    return true;
  } catch {
    return false;
  }
}

/** Every test run leaves its report in one folder. */
function countTests() {
  const reports = readdirSync(REPORTS).map((file) =>
    JSON.parse(readFileSync(join(REPORTS, file), 'utf8')),
  );
  const sum = (key) => reports.reduce((total, report) => total + report[key], 0);
  return { passed: sum('numPassedTests'), failed: sum('numFailedTests') };
}
