import { build } from 'esbuild';
import { chromium, type Browser } from 'playwright';
import { startBackend } from '../backend/server';
import type { groups } from './groups';
import type { Figure } from './measure';

type GroupName = keyof typeof groups;

const GROUPS: GroupName[] = [
  'measureDrawing',
  'measureScene',
  'measureLoading',
  'measureParticles',
];
const BROWSER_FLAGS = [
  '--no-sandbox',
  '--use-gl=angle',
  '--use-angle=swiftshader',
  '--enable-unsafe-swiftshader',
  '--enable-precise-memory-info',
  '--js-flags=--expose-gc',
];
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

const script = await buildScript();
const backend = await startBackend();
const browser = await chromium.launch({
  executablePath: process.env['CHROME_BIN'],
  args: BROWSER_FLAGS,
});
try {
  const chosen = process.argv[2];
  const figures: Figure[] = [];
  for (const name of GROUPS) {
    if (!chosen || name.toLowerCase().includes(chosen))
      figures.push(...(await measure(browser, name)));
  }
  print(figures);
} finally {
  await browser.close();
  backend.close();
}

async function buildScript(): Promise<string> {
  const { outputFiles } = await build({
    entryPoints: ['bench/groups.ts'],
    bundle: true,
    write: false,
    format: 'iife',
    globalName: 'bench',
  });
  return outputFiles[0].text;
}

async function measure(browser: Browser, name: GroupName): Promise<Figure[]> {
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
  await page.addScriptTag({ content: script });
  const figures = await page.evaluate((name) => bench.groups[name](), name);
  await page.close();
  return figures;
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
  return Number.isInteger(value) ? `${value}` : value.toFixed(value < 0.1 ? 3 : 2);
}

/** What the script leaves on the page. */
declare const bench: { groups: typeof groups };
