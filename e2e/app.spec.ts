/*
 * Opens the viewer once and takes it through a fatal error, its tab icon and a start without the
 * engine. The tests share this page: the first leaves it on the error page, and the last reloads
 * it.
 */
import { openPage, type OpenPage } from './story-page';

let app: OpenPage;

beforeAll(async () => {
  // The report must turn the escaped ampersand into a plain one and the bare percent sign into
  // 50%25.
  app = await openPage('/sdk/?id=production/maleAdult/heart&amp;ui-info=false&sale=50%');
});
afterAll(() => app?.close());

it('starts, and turns a fatal error into a page with a report', async () => {
  const { page, problems, reports } = app;
  await page.waitForSelector('app-view-page', { state: 'attached' });
  expect(problems).toEqual([]);
  await page.evaluate(() => {
    // Once the browser leaves the page, nothing answers any more.
    setTimeout(() => Plexora_error.fatalError(9, 'No memory for “textures”'));
  });

  await page.waitForSelector('app-error-page');
  expect(new URL(page.url()).pathname).toBe('/sdk/error');
  await page.getByRole('button', { name: 'See Details' }).click();
  expect(JSON.parse(await page.getByRole('textbox').inputValue())).toMatchObject({
    contentId: '/?id=production/maleAdult/heart&ui-info=false&sale=50%25',
    error: { errorName: 'OUT_OF_VRAM', messageFromCaller: 'No memory for “textures”' },
  });
  const download = page.waitForEvent('download');
  await page.getByRole('button', { name: 'Download' }).click();
  expect((await download).suggestedFilename()).toBe('Quorvane_Error_Report.txt');

  expect(reports.map((report) => JSON.parse(report).category)).toEqual(['OUT_OF_VRAM']);
});

it('has a picture for its tab', async () => {
  // Decoding fails if the picture is missing or broken.
  await app.page.locator('link[rel=icon]').evaluate(async (link: HTMLLinkElement) => {
    const { href: src } = link;
    await Object.assign(new Image(), { src }).decode();
  });
});

it('says that it is loading before the engine has come', async () => {
  const { page } = app;
  // Leaves the request for the engine unanswered. The page might then never finish loading, so the
  // reload waits for commit alone.
  await page.route('**/orvex.js', () => {});
  await page.reload({ waitUntil: 'commit' });
  await page.getByText('Loading...').waitFor();
});
