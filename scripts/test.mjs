/*
 * Runs the project's tests through several runners and judges them together. Paths from the
 * command line choose the runners and what has to be built; without paths, types, lint and format
 * are checked as well. The runners go one after another, and the verdict comes from both their
 * exit codes and the JSON reports they leave in `REPORTS`.
 */
import { mkdirSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { join, relative } from 'node:path';
import { endWithSentence, ROOT, run } from './run.mjs';
import { prepare } from './setup.mjs';

const REPORTS = join(ROOT, '.cache', 'test-reports');

/** Who runs which tests. Given files or folders (`npm test -- sdk/quiz`), only those below them. */
const RUNNERS = [
  {
    command:
      'vitest run --reporter=default --reporter=json --outputFile.json=.cache/test-reports/rooms.json',
    runs: (path) => !/^(sdk|e2e)\b/.test(path),
  },
  {
    command: 'ng test',
    runs: (path) => /^sdk\b/.test(path),
    toArgument: (path) => `--include=${path}`,
  },
  {
    command: 'vitest run --config vitest.e2e.config.ts',
    runs: (path) => /^e2e\b/.test(path),
    needsBuild: true,
  },
];

try {
  const build = await prepare({ browser: true });
  // Strips a leading `./` and a trailing slash, so `./sdk/quiz/` becomes `sdk/quiz` and meets the
  // anchored patterns in `RUNNERS`.
  const paths = process.argv.slice(2).map((path) => path.replace(/^\.\/|\/$/g, ''));
  const runners = RUNNERS.filter(({ runs }) => !paths.length || paths.some(runs));
  if (!paths.length) await checkAndBuild(build);
  else if (runners.some(({ needsBuild }) => needsBuild)) await buildForTests(build);

  // Every file in this folder is counted later, so a report left by an earlier run would add its
  // tests to this one.
  rmSync(REPORTS, { recursive: true, force: true });
  mkdirSync(REPORTS, { recursive: true });
  const outcomes = [];
  for (const { command, runs, toArgument = (path) => path } of runners) {
    // Without paths the list is empty, and the runner takes all its tests.
    outcomes.push(await attempt(command, paths.filter(runs).map(toArgument)));
  }
  const files = readReports();
  const tests = files.flatMap((file) => file.assertionResults);
  const [passed, failed] = ['passed', 'failed'].map((wanted) =>
    tests.filter(({ status }) => status === wanted),
  );
  // Busy machines now and then break a test that is right. Each has a second try.
  const passedLater = passed.filter(({ failureMessages }) => failureMessages.length);
  for (const [name, reason] of passedLater.map(describeFailure)) {
    console.log(`\nPassed only when run again: ${name}\n${reason}`);
  }
  for (const [name, reason] of files.flatMap(listFailures)) {
    console.log(`\nFailed: ${name}\n${reason}`);
  }
  console.log(`\n${passed.length} passed, ${failed.length} failed`);
  // A runner can break without reporting a failed test, so its exit code counts too. A run in
  // which nothing passed is also a failure.
  process.exitCode = outcomes.every(Boolean) && passed.length && !failed.length ? 0 : 1;
} catch (error) {
  endWithSentence(error);
}

async function checkAndBuild(build) {
  console.log('Checking types, lint and format, and building …');
  await Promise.all([
    run('tsc --noEmit', { quiet: true }),
    run('eslint --cache --cache-location .cache/eslint .', { quiet: true }),
    run('prettier --check --cache --cache-location .cache/prettier .', { quiet: true }),
    buildForTests(build),
  ]);
}

async function buildForTests({ buildAll, buildOffline, buildPages }) {
  // Has to come before the offline build, which copies `orvex.js` and the decoder from what this
  // writes.
  await buildAll();
  await buildPages();
  await buildOffline();
}

/**
 * Turns a failure into false, so that the remaining runners still have their turn and the reports
 * are read.
 */
async function attempt(command, args) {
  try {
    await run(command, { args });
    return true;
  } catch {
    return false;
  }
}

/** What became of each file with tests. Every runner leaves its report in one folder. */
function readReports() {
  return readdirSync(REPORTS)
    .map((file) => JSON.parse(readFileSync(join(REPORTS, file), 'utf8')))
    .flatMap(({ testResults }) => testResults);
}

/** A file fails as a whole when something breaks outside its tests. */
function listFailures({ name, message, assertionResults }) {
  const tests = assertionResults.filter(({ status }) => status === 'failed').map(describeFailure);
  return message ? [[relative(ROOT, name), message], ...tests] : tests;
}

function describeFailure({ fullName, failureMessages }) {
  return [fullName, failureMessages.join('\n')];
}
