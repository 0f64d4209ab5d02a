import { build } from 'esbuild';
import { join } from 'node:path';
import { ROOT, run } from './run.mjs';

/** The plain scripts of a page: what each is made from, and where the page finds it. */
const SCRIPTS = {
  highlighter: 'highlighter/highlighter.ts',
};

/** Builds everything that a page loads into `dist/`. */
export async function buildAll() {
  await Promise.all([buildScripts(), run('ng build', { quiet: true })]);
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
    logLevel: 'warning',
  });
}
