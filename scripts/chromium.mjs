import { spawnSync } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome'];

/** The browser that tests run in: `CHROME_BIN`, or the first Chromium on the path. */
export function findChromium() {
  if (process.env.CHROME_BIN) return process.env.CHROME_BIN;
  for (const folder of (process.env.PATH ?? '').split(delimiter)) {
    const found = NAMES.map((name) => join(folder, name)).find(isExecutable);
    if (found) return found;
  }
  return undefined;
}

/** Brings Chromium from Debian's packages where that is possible, and says what to do where it isn't. */
export function installChromium() {
  const mayInstall = process.getuid?.() === 0 && spawnSync('apt-get', ['--version']).status === 0;
  if (mayInstall) {
    console.log('Installing Chromium for the tests …');
    const options = { stdio: ['ignore', 'ignore', 'inherit'] };
    const environment = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
    spawnSync('apt-get', ['update'], options);
    spawnSync('apt-get', ['install', '--yes', 'chromium'], { ...options, env: environment });
  }
  const chromium = findChromium();
  if (!chromium) {
    throw new Error(
      'The tests need Chromium: install it so that it is on the path, or name it in CHROME_BIN.',
    );
  }
  return chromium;
}

function isExecutable(file) {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
