import { build } from 'esbuild';
import { join } from 'node:path';
import { ROOT, run } from './run.mjs';

/** The plain scripts and pages: what each is made from, and where the browser finds it. */
const SCRIPTS = {
  orvex: 'api/main.ts',
  'orvex-api.min': 'api/client/main.ts',
  viewerFrame: 'viewerFrame/viewer-frame.ts',
  'sdk/auth': 'sdk/auth/auth.ts',
  'draco/worker': 'engine/assets/draco-worker.ts',
  highlighter: 'highlighter/highlighter.ts',
  page: 'backend/page/page.ts',
};
const PAGES = { viewerFrame: 'viewerFrame/viewerFrame.html', 'sdk/auth': 'sdk/auth/auth.html' };

/** Builds everything that a page loads into `dist/`, and the sample anatomy. */
export async function buildAll() {
  // Keys and addresses of a deployment, as JSON. Services without a key stay off.
  const settings = process.env.VIEWER_SETTINGS ?? '{}';
  await Promise.all([
    buildScripts(),
    run('ng build', {
      quiet: true,
      args: [`--define=VIEWER_SETTINGS=${settings}`],
      // All that comes before the first picture arrives as one script.
      env: { NG_BUILD_OPTIMIZE_CHUNKS: 'true' },
    }),
    run('tsx backend/anatomy/generate.ts'),
  ]);
}

/** Pages that only tests and developers open. */
export async function buildTestPages() {
  for (const page of ['account', 'library']) {
    await run(`ng build --configuration ${page}`, { quiet: true });
  }
}

export async function buildScripts() {
  const outdir = join('dist', 'scripts');
  const pages = build({
    absWorkingDir: ROOT,
    entryPoints: PAGES,
    outdir,
    loader: { '.html': 'copy' },
    logLevel: 'warning',
  });
  await build({
    absWorkingDir: ROOT,
    entryPoints: SCRIPTS,
    outdir,
    bundle: true,
    minify: true,
    sourcemap: true,
    target: 'es2022',
    loader: { '.wasm': 'binary' },
    // The decoder asks for these only outside browsers.
    external: ['node:*'],
    logLevel: 'warning',
  });
  await pages;
}
