import { spawn } from 'node:child_process';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const ROOT = dirname(dirname(fileURLToPath(import.meta.url)));
const TERMINATED = 143;

/**
 * Runs one of the project's tools. What it prints appears at once, or with `quiet` only when it fails.
 * `args` may hold blanks. `command` begins with the name of a program in node_modules, or with "node" or "npm".
 */
export function run(command, { quiet = false, env = {}, args = [] } = {}) {
  const [program, ...words] = command.split(' ');
  return new Promise((resolve, reject) => {
    const child = spawn(program, [...words, ...args], {
      cwd: ROOT,
      shell: process.platform === 'win32',
      stdio: ['ignore', quiet ? 'pipe' : 'inherit', quiet ? 'pipe' : 'inherit'],
      env: { ...process.env, ...env, PATH: toolPath() },
    });
    const end = () => child.kill();
    process.on('exit', end);
    child.on('close', () => process.off('exit', end));
    const output = [];
    child.stdout?.on('data', (data) => output.push(data));
    child.stderr?.on('data', (data) => output.push(data));
    child.on('error', reject);
    child.on('close', (code) => {
      if (code === 0) return resolve();
      process.stdout.write(Buffer.concat(output));
      reject(new Error(`This step failed: ${command}`));
    });
  });
}

/**
 * Lets `kill` end all that runs here, as Ctrl-C does. It reaches only npm, or the shell between npm and this process:
 * then another parent takes over.
 */
export function endWithNpm() {
  const end = () => process.exit(TERMINATED);
  process.on('SIGTERM', end);
  const parent = process.ppid;
  if (process.env.npm_command) setInterval(() => process.ppid !== parent && end(), 200).unref();
}

/** Ends the process with the error's sentence alone: whoever reads it wants to know what to do. */
export function endWithSentence(error) {
  console.error(`\n${error.message}`);
  process.exit(1);
}

function toolPath() {
  const separator = process.platform === 'win32' ? ';' : ':';
  return join(ROOT, 'node_modules', '.bin') + separator + process.env.PATH;
}
