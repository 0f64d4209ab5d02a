/*
 * Drives the library page, mostly in one browser page that all tests here share from beforeAll to
 * afterAll. Each test finds the search, the list and the camera as the one before left them, so
 * their order matters, and the numbers they expect count on earlier views having been deleted.
 * misbehave makes the server delay or refuse its answers until it is called again, while
 * page.route holds, fakes or drops single requests in the browser. Since saving, searching and
 * deleting answer later, the tests wait for texts to appear before they go on.
 */
import type { Page } from 'playwright';
import { isInView, openPage, pressWhileBusy, type OpenPage } from './story-page';

/**
 * Has quotation marks, an ampersand and the start of a tag, so that a place that forgets to escape
 * it shows up in a title, an address or the code to embed.
 */
const NAME = 'My "heart" & <b>lung';

let library: OpenPage;

beforeAll(async () => {
  library = await openPage('/library.html');
  await library.page.getByRole('button', { name: 'Save view', disabled: false }).waitFor();
});
afterAll(() => library?.close());

/** The stand-in then answers late, or not at all. */
const misbehave = (changes: { delay?: number; fails?: string }) =>
  library.page.request.post(new URL('/behaviour', library.page.url()).href, { data: changes });

/**
 * Returns once Save is pressed, without waiting for the answer, so callers wait for the outcome
 * they expect. The exact name is needed because 'Save' alone would also match 'Save view'.
 */
const saveView = async (page: Page, name: string) => {
  await page.getByRole('button', { name: 'Save view' }).click();
  await page.getByRole('dialog').getByRole('textbox').fill(name);
  await page.getByRole('button', { name: 'Save', exact: true }).click();
};

it('saves, finds, publishes, shares and deletes a view, whatever the back end does', async () => {
  const { page, problems } = library;
  const { origin } = new URL(page.url());
  const see = (text: string) => page.getByText(text).waitFor();
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  const press = (name: string) => button(name).click();
  const pressTwice = (name: string) => button(name).dblclick();
  // Presses a button whose request is set to fail, in a window so small that the message may lie
  // outside it. The position is polled because scrolling there can take a moment, and the old size
  // is put back for the steps that follow.
  const failInSmallWindow = async (name: string, reason: string) => {
    const viewport = page.viewportSize()!;
    await page.setViewportSize({ width: 320, height: 200 });
    await press(name);
    await see(reason);
    await expect.poll(() => isInView(page.getByRole('alert'))).toBe(true);
    await page.setViewportSize(viewport);
  };
  const titles = () => page.getByRole('heading', { level: 2 }).allInnerTexts();
  // Gathers the origin of whatever the page requests from here on. The end of the test expects
  // only the page's own.
  const origins = new Set<string>();
  page.on('request', (request) => origins.add(new URL(request.url()).origin));

  // Refused, and then kept by a back end that doesn't show it at once
  await see('press “Save view” to keep it here');
  // The second click comes while the dialog opens. If it opened another one, the locator below
  // would match two dialogs and fail.
  await pressTwice('Save view');
  const saving = page.getByRole('dialog', { name: 'Save view' });
  await saving.getByRole('textbox').fill(NAME);
  await misbehave({ fails: '/bookmark/v4/save' });
  await failInSmallWindow('Save', 'The view may not have been saved.');
  // Starts waiting while the dialog is still open, and the route below holds the request until it
  // has gone. The refusal thus reaches a page without its dialog, which still has to show the
  // message.
  const isClosed = saving.waitFor({ state: 'detached' });
  await page.route('**/bookmark/v4/save', (route) => isClosed.then(() => route.continue()));
  await press('Save');
  await saving.getByRole('button', { name: 'Saving' }).waitFor();
  await page.keyboard.press('Escape');
  await isClosed;
  await see('The view may not have been saved.');
  await page.unroute('**/bookmark/v4/save');
  await misbehave({});
  await press('Save view');
  await saving.getByRole('textbox').fill(NAME);
  const savedView = /\/ws\/search\/bookmarks\?/;
  // Searches for bookmarks fail from here until the route is removed, yet the page has to report
  // the view as saved and count it.
  await page.route(savedView, (route) => route.fulfill({ status: 500 }));
  await pressWhileBusy(button('Save'), '**/bookmark/v4/save');
  await saving.waitFor({ state: 'detached' });
  await see('View saved');
  await see('1 found');
  expect(await page.title()).toBe('The library'); // whatever chapter it shows
  await page.unroute(savedView);
  await misbehave({ delay: 300 });

  // Found by words that mean something in addresses
  const words = page.getByRole('textbox', { name: 'Search' });
  await misbehave({ fails: '/ws/search/' });
  await press('Find');
  await see('The library could not be searched.');
  await misbehave({ delay: 300 });
  // Sent without encoding, this would search for 'lung' and add a second parameter, and the view
  // would be found. As plain words it matches nothing.
  await words.fill('lung&q=');
  await press('Find');
  await see('0 found');
  await words.fill('" & <b');
  await press('Find');
  await see('1 found');
  expect(await titles()).toEqual([NAME]);

  await misbehave({ fails: '/inapp/publish' });
  await press(`Publish ${NAME}`);
  await see('The view could not be published.');
  await misbehave({});
  await pressWhileBusy(button(`Publish ${NAME}`), '**/inapp/publish*');
  const code = page.getByRole('dialog', { name: 'Copy to Clipboard' });
  // The [^"]+ parts admit no quotation mark, so nothing in the address can end the src attribute
  // early.
  expect(await code.getByRole('textbox').inputValue()).toMatch(
    /^<iframe id="embedded-orvex" .* src="[^"]+\/viewer\/\?id=view-1&[^"]+"><\/iframe>$/,
  );
  await press('Copy to Clipboard');
  await code.waitFor({ state: 'detached' });
  await see('Copied to clipboard.');

  await press(`Share ${NAME}`);
  const sharing = page.getByRole('dialog', { name: 'Share Dialog' });
  const emails = sharing.getByRole('textbox');
  // Encoded as a whole, so that its own ? and & stay inside the url parameter. Otherwise lang and
  // ref would become parameters of the network's address.
  const link = encodeURIComponent(`${origin}/view?id=view-1&lang=en&ref=linkedin`);
  const network = sharing.getByRole('link', { name: 'Share via Linkedin' });
  expect(await network.getAttribute('href')).toContain(`?url=${link}`);
  await emails.fill('ada');
  await see('Please enter a valid email address.');
  // Every address ends with a comma, so an empty piece follows the last one. It must not count:
  // the message says 51, not 52.
  await emails.fill('ada@harbour.example,'.repeat(51));
  await see('Maximum email addresses excceeded, 51 of 50 max.');
  // These are 20 + 1 = 21 addresses, fewer than the 50 allowed, so the form sends them and it is
  // the back end that refuses. The message has to name the one that is unknown.
  await emails.fill('ada@harbour.example, '.repeat(20) + 'x@nowhere.example');
  await failInSmallWindow('Send Email', 'Nobody is known as x@nowhere.example.');
  await page.locator('textarea:focus').waitFor();
  await emails.fill('ada@harbour.example');
  await misbehave({ fails: '/siteverify' });
  await press('Send Email');
  await see('There was an error sending the email.');
  await misbehave({});
  // Listens before the button is pressed, or the request could be over before anybody waits for
  // it.
  const sent = page.waitForRequest('**/ws/user/share/email');
  await pressWhileBusy(button('Send Email'), '**/ws/user/share/email');
  await see('Your email was successfully sent.');
  expect((await sent).postDataJSON()).toMatchObject({
    ...{ share_title: NAME, share_link_path: '/view?id=view-1&lang=en&ref=share' },
    share_emails: ['ada@harbour.example'],
  });
  await page.waitForFunction(() => document.activeElement?.matches('textarea')); // the form again
  expect(await emails.inputValue()).toBe('');
  await press('Close');

  // Kept by those who think again, and by a back end that refuses
  const asking = page.getByRole('alertdialog', { name: 'Delete view' });
  const thinkAgain = async () => {
    await asking.getByRole('button', { name: 'Cancel' }).click();
    await asking.waitFor({ state: 'detached' });
  };
  // The second click must not confirm the question that the first one opens: thinkAgain can press
  // Cancel only while the dialog is still there.
  await pressTwice(`Delete ${NAME}`);
  await thinkAgain();
  await page.getByRole('button', { name: `Delete ${NAME}` }).focus();
  // The first press opens the question, and the focus moves into it. Pressing a key that is
  // already down sends a repeated keydown, as a held key does, and this must not press the button
  // that now has the focus.
  await page.keyboard.down('Enter');
  await asking.locator(':focus').waitFor();
  await page.keyboard.down('Enter'); // still held
  await page.keyboard.up('Enter');
  await thinkAgain();
  await misbehave({ fails: '/bookmark/v4/delete' });
  await press(`Delete ${NAME}`);
  await asking.getByRole('button', { name: 'Delete' }).click();
  await see('The view could not be deleted.');
  expect(await titles()).toEqual([NAME]);
  await misbehave({ delay: 300 });
  await press(`Delete ${NAME}`);
  await asking.getByRole('button', { name: 'Delete' }).click();
  await see('Successfully deleted 3D model');
  await see('0 found');
  const old = await page.request.get(`${origin}/search/bookmarks/data?be=view-1`);
  expect(old.status()).toBe(404); // also for those who have its link

  expect([...origins]).toEqual([origin]);
  // The browser logs each refused request with these words, and this test has provoked several.
  // Other problems still count.
  expect(problems.filter((problem) => !problem.includes('the server responded'))).toEqual([]);
});

it('brings back what was hidden by mistake', async () => {
  const { page } = library;
  await page.waitForSelector('[data-progress="1.00"]');
  // The menu is named after the structure under the pointer. Finding it again at the same point
  // after undoing shows that the aorta is back, since a hidden one could not be hit there.
  const aorta = page.getByRole('menu', { name: 'Ascending aorta' });
  const openMenu = async () => {
    await page.mouse.click(790, 250, { button: 'right' });
    await aorta.waitFor();
  };
  await openMenu();
  await aorta.getByRole('menuitem', { name: 'Hide', exact: true }).click();
  await page.getByRole('button', { name: 'Undo', exact: true }).waitFor();
  await page.keyboard.press('Control+z');
  await openMenu();
  await page.keyboard.press('Escape');
  await aorta.waitFor({ state: 'detached' });
});

it('shows what has been kept and deleted in another tab, and leaves alone who is busy here', async () => {
  const { page } = library;
  const { request } = page;
  const { href } = new URL('/ws/user/bookmark/v4/', page.url());
  // Goes to the server past the page's own scripts, as another tab would, so the page can't know
  // of the change until it asks.
  const keep = async (name: string): Promise<string> => {
    const answer = await request.post(`${href}save`, { data: { name } });
    return (await answer.json()).results.id;
  };
  const drop = (id: string) => request.delete(`${href}delete?eid=${id}`);
  const comeBack = () => page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  const see = (text: string) => page.getByText(text, { exact: true }).waitFor();
  const findDelete = (name: string) => page.getByRole('button', { name: `Delete ${name}` });
  const asking = page.getByRole('alertdialog', { name: 'Delete view' });
  const ids: string[] = [];
  // View 10 gets ids[0], View 11 ids[1] and View 12 ids[2]. With two digits throughout, no name is
  // the beginning of another, which matters because buttons are found by a part of their name.
  for (let n = 10; n < 40; n++) ids.push(await keep(`View ${n}`));
  await page.getByRole('textbox', { name: 'Search' }).fill('');
  await page.getByRole('button', { name: 'Find' }).click();
  await see('30 found');
  await page.getByRole('button', { name: 'More' }).click();

  // Asked about one that goes meanwhile
  await findDelete('View 11').click();
  await asking.waitFor();
  await drop(ids[1]);
  await comeBack();
  await see('29 found');
  await asking.getByRole('button', { name: 'Cancel' }).click();
  // The button that asked has gone with its view, so the focus needs another place. The beginning
  // 'Delete View 1' accepts the buttons of View 10 to View 19.
  await page.waitForFunction(() => document.activeElement?.ariaLabel?.startsWith('Delete View 1'));

  // The page still lists View 12, which the server has already dropped, because its search fails.
  // Deleting View 13 takes its own count from 29 to 28. Deleting View 12 is then answered with 'no
  // such view', and the count comes to 27.
  await misbehave({ fails: '/ws/search/' });
  await drop(ids[2]);
  await comeBack();
  await findDelete('View 13').click();
  await asking.getByRole('button', { name: 'Delete' }).click();
  await see('28 found'); // though nobody could search for them
  await misbehave({});
  await findDelete('View 12').click();
  await asking.getByRole('button', { name: 'Delete' }).click();
  await see('There is no such view.');
  await see('27 found');
  await page.locator('h2:focus').waitFor(); // Enter pressed on and on deletes no other.

  // Some of these are gone already. A request that is answered with an error status doesn't throw
  // here, so the loop goes on.
  for (const id of ids) await drop(id);
  await comeBack();
  await see('0 found');
});

it('shows at once what is kept and deleted in a window beside it', async () => {
  const { page } = library;
  // Waits from before the window opens, or its event could be missed. The void below keeps
  // evaluate from trying to return the window.
  const opening = page.waitForEvent('popup');
  await page.evaluate(() => void open('/library.html'));
  const beside = await opening;
  onTestFinished(() => beside.close());
  beside.setDefaultTimeout(100_000);
  await saveView(beside, 'Beside');
  // Nothing tells this page to look again, unlike comeBack in the test above: the news has to come
  // from the other window by itself. The deletion below goes the opposite way.
  await page.getByText('1 found').waitFor();
  await page.getByRole('button', { name: 'Delete Beside' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
  await beside.getByText('0 found').waitFor();
});

it('leaves a name that takes several lines whole where the keyboard is', async () => {
  const { page } = library;
  const { href } = new URL('/ws/user/bookmark/v4/', page.url());
  const data = { name: 'Keys heart for grade seven, and how they beat' };
  const answer = await page.request.post(`${href}save`, { data });
  const find = page.getByRole('button', { name: 'Find' });
  await find.click();
  const link = page.getByRole('link', { name: data.name });
  // A link that wraps has one rectangle for each of its lines, and this is the first. The pictures
  // of it with and without the focus have to be equal byte for byte, so an outline must not cut
  // through the words.
  const clip = await link.evaluate((name) => name.getClientRects()[0].toJSON());
  const look = () => page.screenshot({ clip });
  const before = await look();
  await find.press('Tab');
  await page.waitForFunction(() => document.activeElement?.matches('h2 a:focus-visible'));
  expect((await look()).equals(before)).toBe(true);
  await page.request.delete(`${href}delete?eid=${(await answer.json()).results.id}`);
});

it('shows with each field its label where the keyboard leads in a low window', async () => {
  const { page } = library;
  const viewport = page.viewportSize()!;
  await page.setViewportSize({ width: 320, height: 256 });
  await page.getByRole('button', { name: 'Save view' }).focus();
  for (const name of ['Search', 'In']) {
    await page.keyboard.press('Tab');
    const label = page.locator('.field:focus-within').getByText(name, { exact: true });
    // Looks up what lies one pixel inside the label's upper left corner. Something drawn over the
    // label gives another element, and a label scrolled out of the window gives null, so both
    // count as covered.
    const isUncovered = () =>
      label.evaluate((text) => {
        const { left, top } = text.getBoundingClientRect();
        return document.elementFromPoint(left + 1, top + 1) === text;
      });
    await expect.poll(isUncovered, { message: name }).toBe(true);
  }
  await page.setViewportSize(viewport);
});

it('still shows what it has searched for when the browser brings the page back', async () => {
  const { page } = library;
  const words = page.getByRole('textbox', { name: 'Search' });
  const place = page.getByRole('combobox', { name: 'In' });
  await words.fill('heart');
  await place.selectOption('All models');
  await page.getByRole('button', { name: 'Find' }).click();
  await page.getByText('1 found').waitFor();
  // Stopped at the window, the event never gets to the form, but the fields are reset all the
  // same. The page has to keep them right without hearing of it.
  await words.evaluate(({ form }: HTMLInputElement) => {
    // Some browsers reset the form then, and tell nobody.
    addEventListener('reset', (event) => event.stopPropagation(), { capture: true, once: true });
    form!.reset();
  });
  // A select gives the value of its option and not the label: 'All models' has the value
  // 'Category'.
  expect([await words.inputValue(), await place.inputValue()]).toEqual(['heart', 'Category']);
});

it('narrows the models of the library by their tags', async () => {
  const { page } = library;
  await page.getByRole('textbox', { name: 'Search' }).fill('');
  await page.getByRole('combobox', { name: 'In' }).selectOption('All models');
  await page.getByRole('button', { name: 'Find' }).click();
  await page.getByText('2 found').waitFor();
  await page.getByRole('button', { name: 'Filters' }).click();
  const drawer = page.getByRole('dialog', { name: 'Filters' });
  expect(await drawer.getByRole('button', { name: 'Tissue' }).isDisabled()).toBe(true);
  await drawer.getByRole('button', { name: 'Animated' }).click();
  await page.getByText('1 found').waitFor();
  await page.keyboard.press('Escape');
  await drawer.waitFor({ state: 'detached' });
  await page.getByRole('button', { name: 'Remove filter: Animated' }).click();
  await page.getByText('2 found').waitFor();
});

it('shows a view that was kept although the answer was lost, before people save it again', async () => {
  const { page } = library;
  await page.getByRole('combobox', { name: 'In' }).selectOption('All models');
  await page.route('**/bookmark/v4/save', async (route) => {
    // The server gets the request and keeps the view, and only then does the page see its
    // connection fail. The list has to show the view while the dialog is still open.
    await route.fetch();
    await route.abort();
  });
  await saveView(page, 'Unheard of');
  await page.getByText('If it isn’t in your list, please try again.').waitFor();
  await page.getByText('1 found').waitFor();
  await page.unroute('**/bookmark/v4/save');
  await page.getByRole('button', { name: 'Cancel' }).click();
  await page.getByRole('button', { name: 'Delete Unheard of' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
  await page.getByText('0 found').waitFor();
});

it('shows a new view whatever was searched for, and opens it as it was left', async () => {
  const { page } = library;
  const readCamera = (where: Page) =>
    where.evaluate(() => {
      const { eye, look } = Orvex.renderer.camera.getLookAt();
      // Gives six numbers as texts with two decimals, so that tiny differences in calculation
      // between two windows don't count.
      return [eye, look].flatMap(({ x, y, z }) => [x, y, z].map((value) => value.toFixed(2)));
    });
  await page.evaluate(() => Orvex.renderer.camera.setLookAt({ eye: { x: 9, y: 20, z: -8 } }));
  const camera = await readCamera(page);
  await page.getByRole('textbox', { name: 'Search' }).fill('ventricle');
  await page.getByRole('combobox', { name: 'In' }).selectOption('All models');
  await page.getByRole('button', { name: 'Find' }).click();
  await page.getByText('0 found').waitFor();
  await saveView(page, 'From the side');
  await page.getByText('1 found').waitFor();
  const picture = page.locator('li img');
  expect(await picture.getAttribute('src')).toMatch(/^\/thumbs\/views\//);
  // Rejects if the picture can't be loaded or decoded, so an address that merely looks right is
  // not enough.
  await picture.evaluate((image: HTMLImageElement) => image.decode());
  const { href } = new URL('/ws/user/bookmark/v4/save', page.url());
  for (let n = 0; n < 30; n++) await page.request.post(href, { data: { name: `View ${n}` } });

  await page.getByRole('button', { name: 'Find' }).click();
  // The view saved above and the 30 posted make 31, so Find no longer looks for 'ventricle', which
  // found nothing before.
  await page.getByText('31 found').waitFor();
  const more = page.getByRole('button', { name: 'More' });
  await page.mouse.wheel(0, 10_000);
  await page.waitForTimeout(1500); // Nobody is brought back to what they have pressed before.
  expect((await more.boundingBox())!.y).toBeLessThan(page.viewportSize()!.height);
  await more.click();
  const opening = page.waitForEvent('popup'); // What is being prepared here stays.
  await page.getByRole('link', { name: 'From the side' }).click();
  const beside = await opening;
  onTestFinished(() => beside.close());
  await beside.waitForSelector('[data-progress="1.00"]', { timeout: 100_000 });
  await expect.poll(() => readCamera(beside)).toEqual(camera);
  await page.goto('about:blank');
  await page.goBack();
  await page.getByText('31 found').waitFor();
});
