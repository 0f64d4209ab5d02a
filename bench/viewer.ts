import type { Browser, Page } from 'playwright';
import { promisify } from 'node:util';
import { brotliCompress } from 'node:zlib';
import { median, type Figure } from './measure';

const VIEWER = '/sdk/?id=production/maleAdult/heart';
const ENGINE_PAGE = '/?story=heart';
const OPENINGS = 5;
/** A browser that has just started takes longer to draw anything. */
const WARM_UP_OPENINGS = 2;
const KILOBYTE = 1000;
const compress = promisify(brotliCompress);

/** The viewer as its visitors get it, beside the plain engine page. */
export async function measureViewer(browser: Browser, address: string): Promise<Figure[]> {
  const times: number[][] = [[], []];
  let scripts: string[] = [];
  for (let round = -WARM_UP_OPENINGS; round < OPENINGS; round++) {
    for (const [index, path] of [VIEWER, ENGINE_PAGE].entries()) {
      // Each page has a cache of its own.
      const page = await browser.newPage();
      await page.goto(`${address}${path}`, { waitUntil: 'commit' });
      const opening = await waitForPicture(page);
      if (round >= 0) times[index].push(opening.time);
      if (path === VIEWER) scripts = opening.scripts;
      await page.close();
    }
  }
  return [
    {
      name: 'First picture of a story in the viewer, to the plain engine page',
      measured: median(times[0]) / median(times[1]),
      bound: 1.5,
    },
    {
      name: 'Scripts before the first picture, compressed, in KB',
      measured: await weigh(scripts),
      bound: 450,
    },
  ];
}

/** When the engine first draws, since the address was opened, and which scripts the page has loaded by then. */
export async function waitForPicture(page: Page): Promise<{ time: number; scripts: string[] }> {
  const picture = await page.waitForFunction(() => {
    if (typeof Orvex === 'undefined' || !Orvex.renderer?.canIRender()) return null;
    const addresses = performance.getEntriesByType('resource').map(({ name }) => name);
    const scripts = addresses.filter((name) => new URL(name).pathname.endsWith('.js'));
    return { time: performance.now(), scripts: [...new Set(scripts)] };
  });
  return (await picture.jsonValue())!;
}

async function weigh(scripts: string[]): Promise<number> {
  const sizes = scripts.map(async (address) => {
    const script = await (await fetch(address)).arrayBuffer();
    return (await compress(script)).length;
  });
  return (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0) / KILOBYTE;
}
