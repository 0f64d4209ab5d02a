import { build } from 'esbuild';
import { join } from 'node:path';
import { ROOT, run } from './run.mjs';

/** The plain scripts of a page: what each is made from, and where the page finds it. */
const SCRIPTS = {
  orvex: 'engine/main.ts',
  'draco/worker': 'engine/assets/draco-worker.ts',
  highlighter: 'highlighter/highlighter.ts',
  page: 'backend/page/page.ts',
};

/** Builds everything that a page loads into `dist/`, and the sample anatomy. */
export async function buildAll() {
  // Keys and addresses of a deployment, as JSON. Services without a key stay off.
  const settings = process.env.VIEWER_SETTINGS ?? '{}';
  await Promise.all([
    buildScripts(),
    run('ng build', { quiet: true, args: [`--define=VIEWER_SETTINGS=${settings}`] }),
    run('tsx backend/anatomy/generate.ts'),
  ]);
}

export async function buildScripts() {
  await build({
    absWorkingDir: ROOT,
    entryPoints: SCRIPTS,
    outdir: join('dist', 'scripts'),
    bundle: true,
    minify: true,
    sourcemap: true,
    target: 'es2022',
    loader: { '.wasm': 'binary' },
    // The decoder asks for these only outside browsers.
    external: ['node:*'],
    logLevel: 'warning',
  });
}
