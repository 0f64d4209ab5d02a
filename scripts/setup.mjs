import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { findChromium, installChromium } from './chromium.mjs';
import { endWithNpm, ROOT, run } from './run.mjs';

const OLDEST_NODE = [20, 19];

/**
 * What every command begins with: brings the dependencies, and the browser where one is needed.
 * Answers with the build, which can't be imported before its dependencies are there.
 */
export async function prepare({ browser = false } = {}) {
  endWithNpm();
  await installDependencies();
  if (browser) process.env.CHROME_BIN = findChromium() ?? installChromium();
  return import('./build.mjs');
}

/** Those that the lock file names, unless they are there already. */
async function installDependencies() {
  const [major, minor] = process.versions.node.split('.').map(Number);
  if (major < OLDEST_NODE[0] || (major === OLDEST_NODE[0] && minor < OLDEST_NODE[1])) {
    throw new Error(
      `This needs Node ${OLDEST_NODE.join('.')} or later; here is ${process.version}.`,
    );
  }
  if (dependenciesMatch()) return;
  console.log('Installing dependencies …');
  await run('npm ci --no-audit --no-fund --loglevel=error');
}

/** npm leaves a copy of the lock file beside what it installed; it lacks packages for other platforms. */
function dependenciesMatch() {
  try {
    const wanted = readPackages('package-lock.json');
    const present = readPackages('node_modules/.package-lock.json');
    return Object.entries(wanted).every(
      ([path, { version, optional }]) =>
        path === '' || present[path]?.version === version || (optional && !present[path]),
    );
  } catch {
    return false;
  }
}

function readPackages(file) {
  return JSON.parse(readFileSync(join(ROOT, file), 'utf8')).packages;
}
