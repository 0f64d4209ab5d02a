import type { Browser } from 'playwright';
import { median, type Figure } from './measure';
import { SlowLine } from './slow-line';
import { VIEWER } from './story-page';
import { waitForPicture } from './viewer';

const VISITS = 3;
/** After so long, in ms, no other visit begins: they take as long as the machine is busy. */
const TIME_FOR_VISITS = 60_000;
const LONGEST_VISIT = 120_000; // ms
/** How many times slower a phone's processor is than this one. */
const SLOWDOWN = 4;
const SCREEN = { viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true };
const SECOND = 1000;

/** The first visit to a story on a phone, on a slow line. These figures are seconds. */
export async function measurePhone(browser: Browser, address: string): Promise<Figure[]> {
  const line = await SlowLine.open(address);
  const pictures: number[] = [];
  const stories: number[] = [];
  const end = performance.now() + TIME_FOR_VISITS;
  while (pictures.length < VISITS && performance.now() < end) {
    // Nothing is left of the visit before.
    const context = await browser.newContext(SCREEN);
    context.setDefaultTimeout(LONGEST_VISIT);
    const page = await context.newPage();
    const session = await context.newCDPSession(page);
    await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN });
    await page.goto(`${line.address}${VIEWER.path}`, { waitUntil: 'commit' });
    pictures.push((await waitForPicture(page)).time / SECOND);
    await page.waitForSelector(VIEWER.ready, { state: 'attached' });
    stories.push((await page.evaluate(() => performance.now())) / SECOND);
    await context.close();
  }
  line.close();
  return [
    { name: 'First picture on a phone, in s', measured: median(pictures), bound: 9 },
    { name: 'The whole story there, in s', measured: median(stories), bound: 20 },
  ];
}
