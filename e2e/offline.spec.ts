/*
 * Opens the built viewer straight from its file, so dist/offline has to exist before these tests
 * run. Each test opens its own page, with the story and options after the #, and afterEach closes
 * it. The last test walks through CHAPTERS in order and compares labels and movement with that
 * table.
 */
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { CHAPTERS } from './heart-chapters';
import { compare, HEART, openPage, readPicture, waitForRest, type OpenPage } from './story-page';

const { href } = pathToFileURL(resolve('dist/offline/index.html'));
let viewer: OpenPage;

afterEach(() => viewer?.close());

it('opens the sample on a double click, in any language', async () => {
  viewer = await openPage(href);
  const { page, problems } = viewer;
  await page.waitForSelector('[data-progress="1.00"]');
  await page.getByText('The beating heart').first().waitFor();
  expect(new Set(await readPicture(page)).size).toBeGreaterThan(50);

  // Only the part after the # changes, which by itself loads no new document, so goto alone may
  // return too early. The load event is awaited from before the change.
  await Promise.all([page.waitForEvent('load'), page.goto(`${href}#/?id=${HEART}&lang=de`)]);
  await page.locator('[data-test=viewChaptersButton]:visible').first().click();
  await page.getByText('Die großen Gefäße').waitFor();
  expect(problems).toEqual([]);
});

it('has a picture for a story that waits for a press', async () => {
  viewer = await openPage(`${href}#/?id=${HEART}&auto-load=false`);
  const picture = viewer.page.locator('.story-picture');
  const getAddress = () => picture.evaluate((element) => getComputedStyle(element).backgroundImage);
  await expect.poll(getAddress).toContain('file://');
  // Takes the address out of url("…"): 5 characters go at the front and 2 at the end.
  const address = (await getAddress()).slice(5, -2);
  const loaded = await viewer.page.evaluate(async (src) => {
    const image = Object.assign(new Image(), { src });
    await image.decode();
    return image.width;
  }, address);
  expect(loaded).toBeGreaterThan(0);
});

it('finds all files of the whole body', async () => {
  viewer = await openPage(`${href}#/?id=production/maleAdult/maleAdult_standard`);
  await viewer.page.waitForSelector('[data-progress="1.00"]');
  expect(viewer.problems).toEqual([]);
});

it('shows a whole story without a server', async () => {
  viewer = await openPage(`${href}#/?id=${HEART}`, undefined, ['--allow-file-access-from-files']);
  const { page, problems } = viewer;
  await page.waitForSelector('[data-progress="1.00"]');

  for (const [index, { labels, moves }] of CHAPTERS.entries()) {
    // The first chapter is there after loading, and each press of the key leads one further, so
    // index and chapter stay in step.
    if (index) await page.keyboard.press('.');
    await page.waitForFunction((chapter) => {
      const { timeline } = Orvex;
      const { _chapters: chapters, _nowBranch: shown } = timeline.activeRoot!;
      return shown === chapters[chapter] && timeline.time > timeline._time1 + 0.5;
    }, index);
    await page.evaluate(() => Orvex.timeline.pause());
    await waitForRest(page);
    await vi.waitFor(async () =>
      expect(await page.locator('app-label-pin:visible').count()).toBe(labels),
    );
    const pictures = [];
    // The moments lie 2.5 seconds apart. A difference above 0.005 counts as movement, which has to
    // agree with the table in both directions.
    for (const moment of [0.7, 3.2]) {
      await page.evaluate((time) => {
        const { timeline } = Orvex;
        timeline.scrub({ time: timeline._time1 + time });
      }, moment);
      pictures.push(await readPicture(page));
    }
    expect(new Set(pictures[0]).size).toBeGreaterThan(50);
    expect(compare(pictures[0], pictures[1]) > 0.005).toBe(moves);
  }
  // The menu shows the picture of every chapter: whatever is missing is a problem.
  await page.locator('[data-test=viewChaptersButton]:visible').first().click();
  await page.locator('.view-chapters__thumb').last().waitFor();
  expect(problems).toEqual([]);
});
