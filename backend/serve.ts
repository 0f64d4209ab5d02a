/*
 * Starts the backend on the port and root folder that the environment names, then prints its
 * address, or says why it failed and sets the exit code.
 */
import { startBackend } from './server';

const port = Number(process.env['PORT'] ?? 4200);
const { root = '/' } = JSON.parse(process.env['VIEWER_SETTINGS'] ?? '{}');

try {
  const { address } = await startBackend(port, root);
  console.log(`\nThe viewer is ready: ${address}${root}\nCtrl-C ends it.`);
} catch (error) {
  const isTaken = (error as NodeJS.ErrnoException).code === 'EADDRINUSE';
  console.error(
    isTaken
      ? `Port ${port} is taken: end what uses it, or name another one in PORT.`
      : (error as Error).message,
  );
  process.exitCode = 1;
}
