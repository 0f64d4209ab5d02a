import { build } from 'esbuild';
import type { Browser } from 'playwright';
import { startBackend } from '../backend/server';
import { startBrowser } from '../e2e/browser';
import { measureCalls } from './calls';
import { measureLabels } from './labels';
import type { Figure } from './measure';
import { measurePhone } from './phone';
import { measureStructures } from './structures';
import { measureViewer } from './viewer';

/** Files of figures. Each runs in a page of its own … */
const GROUPS = ['drawing', 'scene', 'loading', 'particles'];
/** … but for these, which open the viewer as a whole. */
const VIEWER_GROUPS: Record<string, (browser: Browser, address: string) => Promise<Figure[]>> = {
  viewer: measureViewer,
  phone: measurePhone,
  structures: measureStructures,
  labels: measureLabels,
  calls: measureCalls,
};
/** Pages that are isolated like this have an exact clock. */
const HEADERS = {
  'Cross-Origin-Opener-Policy': 'same-origin',
  'Cross-Origin-Embedder-Policy': 'require-corp',
};
const ENGINE_PAGE = `<!doctype html>
  <body style="margin: 0; height: 100vh">
    <canvas id="theCanvas" width="800" height="600"></canvas>
    <canvas id="annotationCanvas" hidden></canvas>
    <script src="/orvex.js"></script>
  </body>`;

const groups =
  process.argv.length > 2 ? process.argv.slice(2) : [...GROUPS, ...Object.keys(VIEWER_GROUPS)];
const backend = await startBackend();
try {
  const figures: Figure[] = [];
  for (const group of groups) figures.push(...(await measureGroup(group)));
  print(figures);
} finally {
  backend.close();
}

/** In a browser of its own: one that has worked for long is slower. */
async function measureGroup(group: string): Promise<Figure[]> {
  const browser = await startBrowser(['--enable-precise-memory-info', '--js-flags=--expose-gc']);
  try {
    const measure = VIEWER_GROUPS[group];
    return await (measure ? measure(browser, backend.address) : measureInPage(browser, group));
  } finally {
    await browser.close();
  }
}

async function measureInPage(browser: Browser, group: string): Promise<Figure[]> {
  const { outputFiles } = await build({
    entryPoints: [`bench/${group}.ts`],
    bundle: true,
    write: false,
    format: 'iife',
    globalName: 'bench',
  });
  const page = await browser.newPage({
    viewport: { width: 1000, height: 2000 },
    // To the browser, a page that a test makes up comes from elsewhere.
    permissions: ['local-network-access'],
  });
  page.on('pageerror', (error) => console.error(error));
  await page.route('**/bench/*.html', (route) => {
    const body = route.request().url().endsWith('engine.html') ? ENGINE_PAGE : '<!doctype html>';
    return route.fulfill({ contentType: 'text/html', headers: HEADERS, body });
  });
  await page.goto(`${backend.address}/bench/index.html`);
  await page.addScriptTag({ content: outputFiles[0].text });
  return page.evaluate(() => bench.measure());
}

function print(figures: Figure[]): void {
  const rows = figures.map(({ name, measured, bound }) => [
    name,
    `≤ ${format(bound)}`,
    format(measured),
    measured <= bound ? 'met' : 'missed',
  ]);
  rows.unshift(['', 'bound', 'measured', '']);
  const widths = rows[0].map((_, column) => Math.max(...rows.map((row) => row[column].length)));
  for (const [name, ...others] of rows) {
    const cells = others.map((text, index) => text.padStart(widths[index + 1]));
    console.log([name.padEnd(widths[0]), ...cells].join('   '));
  }
}

function format(value: number): string {
  if (Number.isInteger(value)) return `${value}`;
  return value < 0.001 ? '< 0.001' : value.toFixed(value < 0.1 ? 3 : 2);
}

/** What the script of a group leaves on the page. */
declare const bench: { measure(): Promise<Figure[]> };
