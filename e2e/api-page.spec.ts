/*
 * Holds docs/api.md to the code: the page must equal what the script generates, and its examples
 * must run in a browser. findCode pulls the fenced examples out, and the tests serve the HTML ones
 * through page.route, on another origin than the viewer's. Code inside evaluate uses the viewer
 * object that the example itself creates. The second test records answers and console complaints,
 * while the last one moves a fake clock to play visitors who come and go.
 */
import { readFileSync } from 'node:fs';
import { createApiPage } from '../scripts/api-page';
import { openPage, waitForRest } from './story-page';

const PAGE = readFileSync('docs/api.md', 'utf8');
/**
 * Matches lazily up to the next fence, with [^] taking line breaks too. The blocks come in page
 * order, so callers pick the html ones by position.
 */
const findCode = (language: string) =>
  [...PAGE.matchAll(new RegExp(`\`\`\`${language}\\n([^]+?)\`\`\``, 'g'))].map(([, code]) => code);

declare const viewer: InstanceType<typeof import('../api/client/orvex-api').OrvexAPI>;
declare const answers: Record<string, any>;

it('describes the calls and events as they are', async () => {
  expect(PAGE, 'Run `npm run api-page`, and commit what it writes').toBe(await createApiPage());
});

it('shows lines that all run in a page of another origin', async () => {
  const { page, close } = await openPage('/orvex-api.min.js');
  const complaints: string[] = [];
  page.on('pageerror', ({ message }) => complaints.push(message));
  page.on('console', (message) => {
    // The viewer's log begins with who speaks.
    if (/^\[/.test(message.text())) complaints.push(message.text());
  });
  const { origin } = new URL(page.url());
  const [shortest] = findCode('html');
  const body = shortest.replaceAll('http://localhost:4200', origin);
  await page.route('http://school.test/', (route) =>
    route.fulfill({ contentType: 'text/html', body }),
  );
  await page.goto('http://school.test/');

  await page.evaluate(() => {
    const send = viewer.send.bind(viewer);
    // While the browser prints, it drops what the frame says.
    Object.assign(window, { answers: {}, print: () => {} });
    // Notes the answer under the name of the call, then hands it to the line's own callback if
    // there is one. When a callback is all that was given, nothing is left after the pop and the
    // parameters are undefined.
    viewer.send = (name: string, ...given: any[]) => {
      const callback = typeof given.at(-1) === 'function' ? given.pop() : () => {};
      return send(name, given[0], (answer) => {
        answers[name] = answer;
        callback(answer);
      });
    };
  });
  const silent = ['ui.resetDisplay', 'labels.setScale', 'clip.set', 'clip.reset'];
  for (const line of findCode('js')) {
    const [, method, name] = line.match(/^viewer\.(\w+)\('(.+?)'/)!;
    const isLoading = name === 'scene.load';
    // Listens before the line runs, as the scene might be ready before a later listener is in
    // place. For other calls this is false, and awaiting it does nothing.
    const loaded =
      isLoading &&
      page.evaluate(() => new Promise<unknown>((resolve) => viewer.once('scene.ready', resolve)));
    await page.evaluate(line);
    await loaded;
    if (method === 'send' && !silent.includes(name)) {
      const answered = page.waitForFunction((call) => call in answers, name);
      await expect(answered, `An answer to ${name}`).resolves.toBeTruthy();
    }
  }
  const all = await page.evaluate(() => answers);
  // The wait above ends on a null answer too, as it looks for the key alone; here null counts as
  // failed.
  const failed = Object.entries(all).filter(([, answer]) => !answer || answer.error);
  expect(failed).toEqual([]);
  expect(complaints).toEqual([]);

  await page.evaluate(() => {
    viewer.send('scene.load', { id: 'production/maleAdult/heart' });
    viewer.send('timeline.set', { chapterID: 'production/maleAdult/heart_1' });
    viewer.send('scene.selectObjects', { trunk: true });
    viewer.send('camera.zoom', 97);
    viewer.send('clip.set', { clip: { clipId: 'front', enabled: false, progress: 50 } });
    viewer.send('annotations.create', { title: 'Look', text: 'here' });
  });
  // Waits for the refusal of the last call. It adds two complaints where the five before it add
  // one each: seven in all, compared in order.
  await page.waitForFunction(() => answers['annotations.create'] === null);
  expect(complaints).toEqual([
    expect.stringMatching(/^\[scene.load .* takes id, not {"id":/),
    expect.stringMatching(
      /^\[timeline.set .* takes { time\?: number, chapterId\?: id }, not {"chapterID":/,
    ),
    expect.stringMatching(/^\[scene.selectObjects .* no structure "trunk"/),
    expect.stringMatching(/^\[camera.zoom .* from 0 to 1, not to 97/),
    expect.stringMatching(/^\[clip.set .* progress from 0 to 1/),
    expect.stringMatching(
      /^\[annotations.create .* takes { objectId\?: id, .*, not {.*"text":"here"}/,
    ),
    expect.stringMatching(
      /^\[annotations.create .* needs the objectId of a structure, or a position/,
    ),
  ]);
  await close();
});

it('begins anew when the viewer did not come, and after each visitor', async () => {
  const { page, close } = await openPage('/orvex-api.min.js');
  onTestFinished(close);
  const { origin } = new URL(page.url());
  const [shortest, forVisitors] = findCode('html');
  // Both examples make one page. Without allow-same-origin the sandboxed frame gets an opaque
  // origin, so the viewer is a stranger even to its own host.
  const body = (shortest + forVisitors)
    .replaceAll('http://localhost:4200', origin)
    .replace('<iframe', '<iframe sandbox="allow-scripts"');
  await page.route('http://museum.test/', (route) =>
    route.fulfill({ contentType: 'text/html', body }),
  );
  // Comes before goto, so that the page's timers run on the fake clock from the start.
  await page.clock.install();
  const waitTwoMinutes = () => page.clock.fastForward(120_000);
  const waitForAnswer = () => page.clock.fastForward(30_000);
  const hear = (event: string) =>
    page.evaluate((name) => new Promise<void>((done) => viewer.once(name, () => done())), event);

  await page.route(`${origin}/**`, (route) => route.abort());
  await page.goto('http://museum.test/');
  await page.unroute(`${origin}/**`);
  // Begins to wait before the clock moves, or the reload could be missed.
  const secondTry = page.waitForEvent('load');
  await waitTwoMinutes();
  await secondTry;

  await hear('orvex.ready');
  // A reload makes a new window without this mark, so reading it later tells whether the page was
  // replaced.
  await page.evaluate(() => Object.assign(window, { isSame: true }));
  await waitForRest(page.frames()[1]);
  await waitTwoMinutes();
  await page.evaluate(() => new Promise((resolve) => viewer.send('timeline.info', resolve)));
  expect(await page.evaluate('window.isSame'), 'Nobody was there').toBe(true);

  for (const yaw of [30, 60]) {
    const rest = hear('camera.updated');
    await page.evaluate((degrees) => viewer.send('camera.orbit', { yaw: degrees }), yaw);
    await rest;
  }
  // After a visitor, two quiet minutes bring the question, and 30 more seconds without an answer
  // bring the reload.
  const nextVisit = page.waitForEvent('load');
  await waitTwoMinutes();
  await waitForAnswer();
  await nextVisit;

  await hear('orvex.ready');
  await waitForRest(page.frames()[1]);
  await page.evaluate(() => Object.assign(window, { isSame: true }));
  await page.clock.runFor(3_000);
  await page.frames()[1].locator('app-view-menu button').click(); // turns nothing
  await waitTwoMinutes();
  await page.evaluate(() => {
    const question = document.querySelector('dialog')!;
    const end = new Promise((resolve) => question.addEventListener('close', resolve));
    question.querySelector('button')!.click();
    return end.then(() => {});
  });
  await waitForAnswer();
  expect(await page.evaluate('window.isSame'), 'Somebody was there').toBe(true);

  await page.evaluate(() => visualViewport!.dispatchEvent(new Event('resize')));
  // Since the question was answered 30 + 100 seconds have passed, more than two minutes, but only
  // 100 since the page was enlarged. So the question must not be there yet.
  await page.clock.fastForward(100_000);
  expect(await page.locator('dialog').isVisible(), 'Somebody enlarges the page').toBe(false);
  await page.route(`${origin}/**`, (route) => route.abort());
  await waitTwoMinutes();
  // With the back end out of reach, a request fails and the page stays as it is. Once the route is
  // free again, the next 30 seconds bring the reload.
  const lost = page.waitForEvent('requestfailed');
  await waitForAnswer();
  await lost;
  expect(await page.evaluate('window.isSame'), 'Nothing else would come').toBe(true);
  await page.unroute(`${origin}/**`);
  const visitAfterThat = page.waitForEvent('load');
  await waitForAnswer();
  await visitAfterThat;
});
