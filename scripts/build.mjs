import { build, context } from 'esbuild';
import { readFileSync } from 'node:fs';
import { cp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { build as bundle } from 'rolldown';
import { minify } from 'rolldown/utils';
import { ROOT, run } from './run.mjs';

const ENGINE = 'api/main.ts';
/** The other plain scripts, and pages: what each is made from, and where the browser finds it. */
const SCRIPTS = {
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
 * is still coming in. The viewer's own script goes without: it would begin later than it does with the few functions that
 * the first picture needs.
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

/** A page without an origin may read no other file. */
const READ_FILES = `<script>
      if (origin === 'null' && location.protocol === 'file:') {
        document.write('<script src="local-files.js"><\\/script>');
      }
    </script>
    `;

/** What a deployment sets, given as JSON: see `sdk/shell/environment/environment.ts`. */
const SETTINGS = JSON.parse(process.env.VIEWER_SETTINGS ?? '{}');

/** Builds everything that a page loads into `dist/`, and the sample anatomy. */
export async function buildAll() {
  await Promise.all([buildScripts(), buildViewer(), run('tsx backend/anatomy/generate.ts')]);
}

function buildApp(configuration, settings) {
  return run(`ng build --configuration ${configuration}`, {
    quiet: true,
    args: toArguments(settings),
    // All that comes before the first picture arrives as one script.
    env: { NG_BUILD_OPTIMIZE_CHUNKS: 'true' },
  });
}

function toArguments(settings) {
  const { root = '/' } = settings;
  return [`--define=VIEWER_SETTINGS=${JSON.stringify(settings)}`, `--base-href=${root}sdk/`];
}

async function buildViewer() {
  await buildApp('production', SETTINGS);
  const folder = join(ROOT, 'dist', 'viewer');
  await renameForCompression(folder);
  // Servers that only know files find the error page here.
  await cp(join(folder, 'index.html'), join(folder, 'error', 'index.html'));
}

/**
 * The app's builder gives short names, but others in each function. Where all functions begin with the same ones, the
 * compressed scripts are smaller by 12 KB.
 */
async function renameForCompression(folder) {
  const scripts = (await readdir(folder)).filter((file) => file.endsWith('.js'));
  for (const script of scripts) {
    const path = join(folder, script);
    const source = await readFile(path, 'utf8');
    const { code, errors } = await minify(script, source, { module: true, compress: false });
    if (errors.length) throw new Error(`${script}: ${errors[0].message}`);
    await writeFile(path, code);
  }
}

/**
 * Builds a viewer that is opened as a file, with the sample's own package beside it. From files, browsers load neither
 * modules nor parts of a script, and let a page change its address only behind the hash: one plain script, and no base.
 */
export async function buildOffline() {
  const folder = join(ROOT, 'dist', 'offline');
  await buildApp('offline', { ...SETTINGS, offline: true });
  const script = join(folder, 'main.js');
  await build({
    entryPoints: [script],
    outfile: script,
    allowOverwrite: true,
    bundle: true,
    minify: true,
    format: 'iife',
  });
  await inlinePictures(script, folder);
  const parts = (await readdir(folder)).filter((file) => /^chunk-.*\.js$/.test(file));
  await Promise.all(parts.map((file) => rm(join(folder, file))));

  const page = join(folder, 'index.html');
  const html = await readFile(page, 'utf8');
  await writeFile(
    page,
    html
      .replace(/<base .*?>|<link rel="modulepreload".*?>/g, '')
      .replaceAll('type="module"', 'defer')
      .replace('<script src="../orvex.js"', `${READ_FILES}<script src="orvex.js"`),
  );
  await cp(join(ROOT, 'dist/scripts/orvex.js'), join(folder, 'orvex.js'));
  await cp(join(ROOT, 'dist/scripts/draco'), join(folder, 'draco'), { recursive: true });
  await run('tsx backend/local-package.ts dist/offline');
}

/** Browsers let no file be the mask of another, so the styles bring their pictures along. */
async function inlinePictures(script, folder) {
  const code = await readFile(script, 'utf8');
  const inline = (address) =>
    `data:image/svg+xml;base64,${readFileSync(join(folder, address), 'base64')}`;
  await writeFile(script, code.replace(/\.\/media\/[\w-]+\.svg/g, inline));
}

/** Builds again whatever changes, until the process ends. */
export async function watchAll() {
  const scripts = { ...SCRIPT_BUILD, entryPoints: { ...SCRIPTS, orvex: ENGINE } };
  for (const options of [scripts, PAGE_BUILD]) {
    const files = await context(options);
    await files.watch();
  }
  await Promise.all([
    run('ng build --watch --configuration development --delete-output-path=false', {
      args: toArguments(SETTINGS),
    }),
    // Until its sources have changed, it imports none of them.
    run('tsx watch --include backend/anatomy/**/*.ts backend/anatomy/generate.ts'),
  ]);
}

/** They are no part of the viewer. */
export async function buildPages() {
  for (const page of ['account', 'library', 'kit']) {
    await run(`ng build --configuration ${page}`, { quiet: true });
  }
}

async function buildScripts() {
  await Promise.all([build(SCRIPT_BUILD), build(PAGE_BUILD), buildEngine()]);
}

/** This builder also leaves out what the engine uses nowhere of a library: that makes 9 KB. */
async function buildEngine() {
  await bundle({
    cwd: ROOT,
    input: ENGINE,
    platform: 'browser',
    external: [/^node:/],
    transform: { target: SCRIPT_BUILD.target },
    output: {
      file: join('dist', 'scripts', 'orvex.js'),
      format: 'iife',
      minify: true,
      sourcemap: true,
      postBanner: COMPILE_AT_ONCE,
    },
  });
}
