import { build, context } from 'esbuild';
import { readdir, readFile, writeFile } from 'node:fs/promises';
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

/**
 * Browsers compile each function when it is first called, one by one. After this line they compile all while the script
 * is still coming in.
 */
const COMPILE_AT_ONCE = '//# allFunctionsCalledOnLoad';

const OUTPUT = { absWorkingDir: ROOT, outdir: join('dist', 'scripts'), logLevel: 'warning' };
const PAGE_BUILD = { ...OUTPUT, entryPoints: PAGES, loader: { '.html': 'copy' } };
const SCRIPT_BUILD = {
  ...OUTPUT,
  entryPoints: SCRIPTS,
  bundle: true,
  minify: true,
  sourcemap: true,
  banner: { js: COMPILE_AT_ONCE },
  target: 'es2022',
  loader: { '.wasm': 'binary' },
  // The decoder asks for these only outside browsers.
  external: ['node:*'],
};

/** Keys and addresses of a deployment, as JSON. Services without a key stay off. */
const DEFINE_SETTINGS = `--define=VIEWER_SETTINGS=${process.env.VIEWER_SETTINGS ?? '{}'}`;

/** Builds everything that a page loads into `dist/`, and the sample anatomy. */
export async function buildAll() {
  await Promise.all([buildScripts(), buildViewer(), run('tsx backend/anatomy/generate.ts')]);
}

async function buildViewer() {
  await run('ng build', {
    quiet: true,
    args: [DEFINE_SETTINGS],
    // All that comes before the first picture arrives as one script.
    env: { NG_BUILD_OPTIMIZE_CHUNKS: 'true' },
  });
  const folder = join(ROOT, 'dist', 'viewer');
  const name = (await readdir(folder)).find((file) => /^main-.*\.js$/.test(file));
  const script = join(folder, name);
  await writeFile(script, `${COMPILE_AT_ONCE}\n${await readFile(script)}`);
}

/** Builds again whatever changes, until the process ends. */
export async function watchAll() {
  const scripts = await context(SCRIPT_BUILD);
  await scripts.watch();
  await Promise.all([
    run('ng build --watch --configuration development --delete-output-path=false', {
      args: [DEFINE_SETTINGS],
    }),
    run('tsx watch backend/anatomy/generate.ts'),
  ]);
}

/** Pages that only tests and developers open. */
export async function buildTestPages() {
  for (const page of ['account', 'library']) {
    await run(`ng build --configuration ${page}`, { quiet: true });
  }
}

export async function buildScripts() {
  await Promise.all([build(SCRIPT_BUILD), build(PAGE_BUILD)]);
}
