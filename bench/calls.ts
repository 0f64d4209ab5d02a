/*
 * Compares calls through OrvexAPI with bare postMessage round trips. measureCalls builds a page
 * with two frames, the viewer and an echo, and runs compareCalls inside it; the median of the
 * ratios per round is the figure. The viewer must have reported that it is ready before the clock
 * starts.
 */
import type { Browser } from 'playwright';
import { median, type Figure } from './measure';

const CALLS = 1000;
const ROUNDS = 25;
const STORY = '/sdk/?id=production/maleAdult/heart';
const CLIENT = '/orvex-api.min.js';
const ECHO = '/bench/echo.html';

/** An embedding page on another origin, with the viewer and with a frame that sends every message back. */
export async function measureCalls(browser: Browser, address: string): Promise<Figure[]> {
  const page = await browser.newPage({
    // To the browser, a page that a test makes up comes from elsewhere.
    permissions: ['local-network-access'],
  });
  await page.addInitScript('globalThis.__name = (value) => value');
  await page.route(`**${ECHO}`, (route) =>
    route.fulfill({
      contentType: 'text/html',
      body: `<script>
        onmessage = ({ data, source, origin }) => source.postMessage(data, origin);
      </script>`,
    }),
  );
  await page.goto(`${address.replace('localhost', '127.0.0.1')}${CLIENT}`);
  await page.setContent(`
    <iframe id="viewer" src="${address}${STORY}" width="900" height="600"></iframe>
    <iframe id="echo" src="${address}${ECHO}"></iframe>
    <script src="${CLIENT}"></script>`);
  const ratios = await page.evaluate(compareCalls, [CALLS, ROUNDS]);
  await page.close();
  return [
    {
      name: '1,000 calls from an embedding page and back, to bare messages',
      measured: median(ratios),
      bound: 3,
    },
  ];
}

/** Runs on the page. Tells for each round how many times as long the calls take. */
async function compareCalls([count, rounds]: number[]): Promise<number[]> {
  const api = new OrvexAPI('viewer');
  await new Promise<void>((resolve) => api.on('orvex.ready', () => resolve()));
  const echo = (document.getElementById('echo') as HTMLIFrameElement).contentWindow!;
  // One listener stays for all rounds, and each message sent sets what it calls. Messages from the
  // viewer are told apart by their source.
  let onEcho = () => {};
  addEventListener('message', ({ source }) => {
    if (source === echo) onEcho();
  });
  const call = (onAnswer: () => void) => api.send('camera.info', {}, onAnswer);
  const sendMessage = (onAnswer: () => void) => {
    onEcho = onAnswer;
    echo.postMessage('{}', '*');
  };
  // Sends all calls at once and stops at the last answer, so this is the time of the whole batch,
  // not of single round trips.
  const clock = async (send: (onAnswer: () => void) => void) => {
    const start = performance.now();
    await new Promise<void>((resolve) => {
      let answers = 0;
      const onAnswer = () => {
        if (++answers === count) resolve();
      };
      for (let i = 0; i < count; i++) send(onAnswer);
    });
    return performance.now() - start;
  };
  const ratios: number[] = [];
  for (let round = 0; round < rounds; round++) {
    const time = await clock(call);
    ratios.push(time / (await clock(sendMessage)));
  }
  return ratios;
}

declare const OrvexAPI: typeof import('../api/client/orvex-api').OrvexAPI;
