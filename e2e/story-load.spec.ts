/*
 * Drives the story viewer in a real browser and checks what it shows and does while it loads, and
 * when files, sockets, the network or the graphics context fail. Many tests share one page, opened
 * before the first and closed after the last, so they depend on their order and on the address,
 * routes and state left by the test before. Where a test needs its own load or connection, it
 * opens another page and hands the closing to onTestFinished. A data-progress of 1.00 is awaited
 * as the sign of a finished load, with waitForRest after it where pictures or views are compared.
 */
import type { Route } from 'playwright';
import { pictures } from '../sdk/ui/help/help-topics';
import {
  compare,
  HEART,
  openPage,
  openStory,
  readPicture,
  waitForRest,
  type OpenPage,
} from './story-page';

/**
 * Some tests go on without loading anew, such as the one on drawings and help, which clicks in the
 * menu straight away. A test that blocks routes, goes offline or resizes this page has to undo it
 * before it ends.
 */
let viewer: OpenPage;

beforeAll(async () => {
  viewer = await openPage(`/sdk/?id=${HEART}`);
});
// When openPage fails there is no viewer, and the optional call keeps a second error from hiding
// the first.
afterAll(() => viewer?.close());

it('opens a story by its id and shows its first chapter', async () => {
  const { page, problems } = viewer;
  await page.waitForSelector('[data-progress="1.00"]');
  await waitForRest(page);
  await page.screenshot({ path: '.cache/test-artefacts/story-load.png' });

  // The function runs in the browser and can't see variables of this module, so the id goes in as
  // an argument.
  const shown = await page.evaluate((id) => {
    const { modules, scene, timeline } = Orvex;
    const leaves = scene.getEnabledLeaves();
    // The count of leaves guards the check after it, because every() is also true for an empty
    // list.
    return {
      modules: Object.keys(modules.modules),
      chapter: timeline.activeRoot?._nowBranch?.id === `${id}_0`,
      hasAssets: leaves.length > 10 && leaves.every((leaf) => scene.objects[leaf].isRenderable()),
    };
  }, HEART);
  expect(shown).toEqual({ modules: [HEART], chapter: true, hasAssets: true });
  // An empty or plain canvas would give very few distinct values, so more than 50 means that
  // something has been drawn.
  expect(new Set(await readPicture(page)).size).toBeGreaterThan(50);
  // Later tests break connections on this page on purpose, so the list is compared here, while
  // nothing has been blocked yet.
  expect(problems).toEqual([]);
});

it('goes on with the ground where a panel has gone, until the canvas follows', async () => {
  const { page } = viewer;
  const look = () => page.screenshot({ clip: { x: 150, y: 300, width: 8, height: 8 } });
  const hide = (selector: string) =>
    page.addStyleTag({ content: `${selector} { opacity: 0 !important }` });
  // With the column hidden, the patch of 8 by 8 pixels shows what lies under it. If hiding .engine
  // as well then changes the patch, the ground seen there came from .engine. Were both pictures
  // equal, it would have come from something further back.
  const hidden = [await hide('app-view-column-container')];
  const ground = await look();
  hidden.push(await hide('.engine'));
  expect(ground.equals(await look())).toBe(false);
  // The shared page needs its panels back, so both style elements are taken out again.
  for (const style of hidden) await style.evaluate((element) => (element as HTMLElement).remove());
});

it('shows the same although the connection breaks at every file of the story', async () => {
  const { page, close } = await openStory('heart', { width: 700, height: 400 });
  onTestFinished(close);
  const readContents = () =>
    page.evaluate(() => {
      const { renderer, timeline } = Orvex;
      // Both loads are brought to the same moment before anything is read. The picture taken after
      // this call depends on it too, so readContents has to come before readPicture each time.
      timeline.scrub({ time: 1 });
      const nodes = Object.values(renderer.getScene().engine._nodeFactory.nodes.items);
      return {
        lights: Object.keys(renderer.lights.lights),
        animations: Object.keys(timeline.animations).sort(),
        textures: nodes.filter(({ type }) => type === 'texture').length,
      };
    });
  await waitForRest(page);
  const contents = await readContents();
  const picture = await readPicture(page);

  const tries = new Map<string, number>();
  await page.route('**/content/states/**', (route) => {
    const url = route.request().url();
    // Tries are counted for each address: the first and second are cut off, and the third, with a
    // count of 3, goes through. The viewer has to ask three times for each file to get the whole
    // story.
    tries.set(url, (tries.get(url) ?? 0) + 1);
    return tries.get(url)! > 2 ? route.continue() : route.abort('connectionreset');
  });
  await page.reload();
  await page.waitForSelector('body[data-ready]');
  await waitForRest(page);
  // If the pattern matched nothing, the comparisons below would pass without a single broken
  // connection.
  expect(tries.size).toBeGreaterThan(4);
  expect(await readContents()).toEqual(contents);
  expect(compare(await readPicture(page), picture)).toBe(0);
});

it('says that it is loading until the story comes', async () => {
  const { page } = viewer;
  // A handler that neither continues nor aborts leaves the request open, so the story neither
  // comes nor fails and the message has time to be seen.
  await page.route('**/heart.json', () => {});
  await page.reload();
  await page.waitForSelector('app-view-page', { state: 'attached' });
  await page.getByText('Loading...').waitFor();
  await page.unroute('**/heart.json');
});

it('has its icons before the first button needs one', async () => {
  const { page } = viewer;
  await page.route('**/main-*.js', () => {});
  // The load event can wait for the script that is held back, so the reload may count as done as
  // soon as the new document has begun.
  await page.reload({ waitUntil: 'commit' });
  await page.waitForFunction(() =>
    [...document.fonts].some(
      ({ family, status }) => family.includes('Awesome') && status === 'loaded',
    ),
  );
  await page.unroute('**/main-*.js');
});

it('draws the first picture as it stays', async () => {
  const { page } = viewer;
  const readView = () =>
    page.evaluate(() => [Orvex.renderer.camera.eye, document.querySelector('canvas')!.clientWidth]);
  // Waiting for the full load would miss the first picture. From the commit on, the page is polled
  // until the renderer can draw.
  await page.reload({ waitUntil: 'commit' });
  await page.waitForFunction(() => 'Orvex' in window && Orvex.renderer.canIRender());
  // The camera's eye and the canvas width are taken at the first possible picture and again at
  // rest. A late camera move or a shift in the layout would make the two differ.
  const first = await readView();
  await page.waitForSelector('[data-progress="1.00"]');
  await waitForRest(page);
  expect(first).toEqual(await readView());
});

it.each(['initial.button=true', 'ui-loader=circle'])(
  'shows the picture of the story until the model comes (%s)',
  async (cover) => {
    // A page made by the browser gets a context of its own, so it shares neither cache nor routes
    // with the viewer's page.
    const page = await viewer.page.context().browser()!.newPage();
    onTestFinished(() => page.close());
    await page.routeWebSocket('**', () => {}); // No model comes.
    await page.goto(new URL(`/sdk/?id=${HEART}&${cover}`, viewer.page.url()).href);
    await page.waitForFunction(() => {
      // The list runs from the topmost element down, so a smaller index lies further in front.
      // Picture 2 and model 5 pass; a missing one gives -1, and either -1 makes the condition
      // false.
      const layers = document.elementsFromPoint(innerWidth / 2, innerHeight / 2);
      const [picture, model] = ['.story-picture', '.engine'].map((name) =>
        layers.findIndex((layer) => layer.matches(name)),
      );
      return picture >= 0 && picture < model;
    });
  },
);

it('lets the keyboard reach nothing behind its cover, and everything after it', async () => {
  const { page } = viewer;
  // The parameter is added with an ampersand, so the address left by the tests before must already
  // have a query.
  await page.goto(`${page.url()}&initial.button=true`);
  await page.locator('app-view-logo a').waitFor();
  await page.keyboard.press('Tab');
  await page.locator('app-view-loader button:focus').waitFor();

  await page.keyboard.press('Enter');
  await page.locator('app-view-loader').waitFor({ state: 'detached' });
  await page.locator('app-engine button').first().waitFor({ state: 'attached' });
  await page.waitForTimeout(500); // By then the focus has been handed on.
  await page.keyboard.press('Tab');
  await page.locator('app-engine button:focus').waitFor({ timeout: 5000 });
});

it.each(['initial.button=true', 'auto-load=false'])(
  'leads the keys from the page around it to the model once its cover has been pressed (%s)',
  async (cover) => {
    const { page } = viewer;
    // The frame's address is relative, so the outer page has to be one of the same site.
    // setContent then replaces what it holds but keeps its address.
    await page.goto(new URL('/descriptions.html', page.url()).href);
    await page.setContent(`<iframe src="/sdk/?id=${HEART}&${cover}" width="900" height="600">`);
    const frame = page.frames()[1];
    await frame.getByRole('button', { name: 'Interact in 3D' }).click();
    await frame.locator('app-button-loader').waitFor({ state: 'detached' });
    await frame.waitForFunction(() => 'Orvex' in window && Orvex.timeline.playing);
    await frame.getByRole('button', { name: 'Pause Animation' }).waitFor();
    await page.waitForTimeout(500); // By then the focus would have gone on.
    // The key goes to whatever has the focus in the whole page. It can pause the animation in the
    // frame only if pressing the cover has moved the focus in there.
    await page.keyboard.press('Space');
    await frame.waitForFunction(() => !Orvex.timeline.playing);
  },
);

it('waits for a broken connection, and says so', async () => {
  const { page } = viewer;
  await page.route('**', (route) => {
    // The page's own address can match the pattern too, so navigations are let through first. Of
    // the other requests, those with "heart" in the address or with "/sdk/" at its end are cut
    // off.
    const isPage =
      route.request().isNavigationRequest() || !/heart|\/sdk\/$/.test(route.request().url());
    return isPage ? route.continue() : route.abort('connectionreset');
  });
  await page.goto(new URL(`/sdk/?id=${HEART}`, page.url()).href);
  await page.getByText('Waiting for the network...').waitFor();
  // Nothing reloads the page after this, so the viewer has to try again by itself to reach full
  // progress.
  await page.unroute('**');
  await page.waitForSelector('[data-progress="1.00"]');
  await page.getByText('Waiting for the network...').waitFor({ state: 'detached' });
});

it('says that it waits also where the network lets no models through, and covers nothing', async () => {
  const { page } = viewer;
  let isOpen = false;
  // The handler runs for each new socket and reads isOpen at that moment, so setting it to true
  // lets the viewer's next try through. The route stays on the page, and later tests connect
  // through it.
  await page.routeWebSocket('**', (socket) => {
    if (isOpen) socket.connectToServer();
    else void socket.close();
  });
  await page.reload();
  const message = page.getByText('Waiting for the network...');
  await message.waitFor();
  const stageMessage = page.getByText('Loading...');
  await stageMessage.waitFor();
  const { height } = (await message.boundingBox())!;
  const view = page.locator('.view-page__engine');
  // The view has to begin at or below the lower edge of a message at the top: with a height of 40,
  // its y must be at least 40. It is polled because the layout may take a moment to move.
  await expect.poll(async () => (await view.boundingBox())!.y).toBeGreaterThanOrEqual(height);
  isOpen = true;
  await page.waitForSelector('[data-progress="1.00"]');
  await message.waitFor({ state: 'detached' });
  await stageMessage.waitFor({ state: 'detached' });
});

it('says that it is loading also in the next chapters, each on its own ground', async () => {
  const page = await viewer.page.context().browser()!.newPage();
  onTestFinished(() => page.close());
  let count = 0;
  await page.routeWebSocket('**', (socket) => {
    const server = socket.connectToServer();
    // Taking over this direction stops the automatic forwarding from server to page, while
    // messages from the page still reach the server. The count runs over all sockets of the page:
    // 0 to 9 pass, which makes ten messages, and the rest are dropped.
    server.onMessage((message) => {
      if (count++ < 10) socket.send(message); // Too little for a picture
    });
  });
  await page.goto(new URL(`/sdk/?id=${HEART}`, viewer.page.url()).href);
  const next = page.getByRole('button', { name: 'Next Chapter' });
  await next.click();
  await next.click();
  await page.waitForFunction(() => document.title.startsWith('Four chambers'));
  // The fade has to be gone first, as isVisible below looks once and doesn't wait. The null stands
  // in the place of the function's argument, because the options come third.
  await page.waitForFunction(
    () => getComputedStyle(document.querySelector('.engine-fade')!).opacity === '0',
    null,
    { timeout: 10_000 },
  );
  expect(await page.getByText('Loading...').isVisible()).toBe(true);
});

it('says that it waits for what people switch on, for as long as they want it', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}`);
  onTestFinished(close);
  const message = page.getByText('Waiting for the network...');
  await page.waitForSelector('[data-progress="1.00"]');
  await page.getByRole('button', { name: 'View Menu' }).click();
  await page.getByRole('menuitem', { name: 'Anatomy Tree' }).click();
  const row = page.locator('app-tree-nested-node', { hasText: 'Digestive system' });
  const pressEye = async () => {
    await row.hover();
    await row.locator('.tree-node__eye').click();
  };
  // Offline, switching something on brings the message, and switching it off takes it away
  // although the network is still gone. The last press leaves the structure wanted, so there the
  // message may go only once the network is back.
  await page.context().setOffline(true);
  await pressEye();
  await message.waitFor();
  await pressEye();
  await message.waitFor({ state: 'detached' });
  await page.getByRole('button', { name: 'Play Audio' }).click();
  await message.waitFor();
  await page.getByRole('button', { name: 'Stop Audio' }).click();
  await message.waitFor({ state: 'detached' });
  await pressEye();
  await message.waitFor();
  await page.context().setOffline(false);
  await message.waitFor({ state: 'detached' });
});

it('shows no labels without the model, and brings both back when the graphics card stays away', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}`);
  onTestFinished(close);
  await page.waitForSelector('[data-progress="1.00"]', { state: 'attached' });
  // The wait begins before the context is lost, so a quick reload can't be missed. It is awaited
  // only after the labels have been checked in the old document.
  const reload = page.waitForEvent('load');
  await page.evaluate(() => {
    // Asking a canvas again for the same kind of context returns the one it already has, so this
    // takes away the context the renderer draws with.
    const context = Orvex.renderer.getScene().getCanvas().getContext('webgl')!;
    context.getExtension('WEBGL_lose_context')!.loseContext();
  });
  await page.waitForFunction(() => {
    const label = document.querySelector('.label__tag')!;
    return !label.checkVisibility({ opacityProperty: true });
  });
  await reload;
  await page.waitForSelector('[data-progress="1.00"]', { state: 'attached' });
  expect(new Set(await readPicture(page)).size).toBeGreaterThan(50);
});

it('keeps drawings and shows its help although the network has gone', async () => {
  const { page } = viewer;
  // The help is opened offline further down, so its pictures must have been fetched by then. The
  // list comes from the help topics themselves and is matched by the end of each address.
  await page.waitForFunction((addresses) => {
    const loaded = performance.getEntriesByType('resource').map(({ name }) => name);
    return addresses.every((address) => loaded.some((name) => name.endsWith(address)));
  }, pictures);
  await page.getByRole('button', { name: 'View Menu' }).click();
  await page.getByRole('menuitem', { name: 'Draw' }).click();
  const download = page.getByRole('button', { name: 'Download' });
  await download.waitFor();
  await page.context().setOffline(true);
  // The wait for the download is set up before the click, or the event could pass unheard.
  await Promise.all([page.waitForEvent('download'), download.click()]);
  await page.getByRole('button', { name: 'Close Whiteboard' }).click();
  await page.waitForSelector('[data-owns-keys]', { state: 'detached' });

  await page.keyboard.press('?');
  // A picture that hasn't loaded has a natural width of 0. The length is checked as well, because
  // every() would accept a dialog without pictures.
  await page.waitForFunction(() => {
    const pictures = document.querySelectorAll<HTMLImageElement>('app-help-dialog img');
    return pictures.length && [...pictures].every(({ naturalWidth }) => naturalWidth);
  });
  await page.keyboard.press('Escape');
  await page.waitForSelector('app-help-dialog', { state: 'detached' });
  await page.context().setOffline(false);
});

it('shows a drawing, and that it can be cleared, also where people have chosen their own colours', async () => {
  const { page } = viewer;
  const readGround = () =>
    page.locator('.engine').evaluate((engine) => getComputedStyle(engine).backgroundImage);
  await page.emulateMedia({ forcedColors: 'active' });
  expect(await readGround()).toBe('none');
  await page.getByRole('button', { name: 'View Menu' }).click();
  await page.getByRole('menuitem', { name: 'Draw' }).click();
  await expect.poll(readGround).toContain('gradient');

  const clear = page.getByRole('button', { name: 'Clear' });
  await expect.poll(() => clear.isDisabled()).toBe(true);
  await page.mouse.move(300, 300);
  await page.mouse.down();
  await page.mouse.move(400, 300, { steps: 5 });
  await page.mouse.up();
  await expect.poll(() => clear.isEnabled()).toBe(true);
  const picture = await clear.screenshot();
  // Hiding the button, reading its box to force a layout and showing it again makes the browser
  // paint it afresh. If the two screenshots differed, the button would have kept an outdated look
  // after it was enabled.
  await clear.evaluate((button) => {
    button.style.display = 'none';
    button.getBoundingClientRect();
    button.style.display = '';
  });
  expect(picture.equals(await clear.screenshot())).toBe(true);

  await page.getByRole('button', { name: 'Text', exact: true }).click();
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Write here' }).press('Enter');
  const text = page.getByRole('textbox', { name: 'Text on the drawing' });
  await text.fill('Aorta');
  await text.press('Tab');
  // One line of the ring is dark, the other light: the ground may be either.
  const ring = page.locator('.whiteboard-label__handle:focus-visible');
  // Forced colours remove box shadows unless an element opts out, so the ring has to survive that.
  // The locator also waits until Tab has brought a visible focus to the handle.
  expect(await ring.evaluate((handle) => getComputedStyle(handle).boxShadow)).not.toBe('none');
  await page.getByRole('button', { name: 'Close Whiteboard' }).click();
  await page.getByRole('button', { name: 'Delete' }).click();
  await expect.poll(readGround).toBe('none');
  await page.emulateMedia({ forcedColors: null });
});

it('shows the maker’s mark on a phone that is turned while the network has gone', async () => {
  const { page } = viewer;
  const size = page.viewportSize()!;
  await page.context().setOffline(true);
  // Upright, at 390 by 844, one picture is expected, and turned, at 844 by 390, the other. The
  // connection is cut before the first change of size.
  for (const [width, height, picture] of [
    [390, 844, 'logo-color'],
    [844, 390, 'powered-by-quorvane-color'],
  ] as const) {
    await page.setViewportSize({ width, height });
    await page.locator(`app-view-logo[style*="${picture}"]`).waitFor();
  }
  await page.context().setOffline(false);
  await page.setViewportSize(size);
});

it('offers what can be done to each structure although the network has gone', async () => {
  const { page } = viewer;
  await page.waitForSelector('[data-owns-keys]', { state: 'hidden' });
  await page.context().setOffline(true);
  await page.keyboard.press('/');
  await page.getByRole('button', { name: 'Aortic valve menu' }).waitFor();
  await page.context().setOffline(false);
});

// The three cases cover a connection that breaks and two server errors, for the scripts as well as
// the styles.
it.each<[string, (route: Route) => Promise<void>]>([
  ['main-*.js', (route) => route.abort('connectionreset')],
  ['orvex.js', (route) => route.fulfill({ status: 503 })],
  ['styles-*.css', (route) => route.fulfill({ status: 502 })],
])('starts once %s can be had that was missing at first', async (file, fail) => {
  const { page } = viewer;
  // After two requests the route expires by itself, so the third gets the real file and nothing
  // has to be unrouted.
  await page.route(`**/${file}`, fail, { times: 2 });
  await page.reload();
  await page.waitForSelector('[data-progress="1.00"]');
  // A stylesheet limited to print doesn't style the screen, so no such link may be left once the
  // viewer has started.
  expect(await page.locator('link[media=print]').count()).toBe(0);
});

it('shows and plays also what broke off at first', async () => {
  const { page } = viewer;
  const files = /\.(woff2|svg|wav)$/;
  const asked = new Set<string>();
  await page.route(files, (route) => {
    const url = route.request().url();
    // The first request for an address is cut off and remembered, and the next one for it goes
    // through.
    if (asked.has(url)) return route.continue();
    asked.add(url);
    return route.abort('connectionreset');
  });
  await page.reload();
  await page.waitForSelector('[data-progress="1.00"]');
  // A request that was cut off has no response, so this waits for a try that reached the server.
  // It is set up before the click that asks for the sound.
  const sound = page.waitForResponse(/heartbeat\.wav$/);
  await page.getByRole('button', { name: 'Play Audio' }).click();
  expect((await sound).ok()).toBe(true);
  await page.waitForFunction(() => {
    const icons = [...document.fonts].filter(({ family }) => family.includes('Awesome'));
    const picture = document.querySelector<HTMLImageElement>('img[src*="cardiogram"]');
    return icons.some(({ status }) => status === 'loaded') && picture?.naturalWidth;
  });
  await page.unroute(files);
});

it('stays where people are when the help can’t be had, and opens it at the next press', async () => {
  const { page } = viewer;
  await page.route('**/chunk-*.js', (route) => route.abort('connectionreset'));
  await page.reload();
  await page.waitForSelector('[data-progress="1.00"]');
  await page.waitForSelector('[data-owns-keys]', { state: 'hidden' });
  await page.keyboard.press('?');
  await page.getByText('Unable to load the help').waitFor();
  // The page isn't reloaded here, so the second press has to fetch the missing chunk anew.
  await page.unroute('**/chunk-*.js');
  await page.keyboard.press('?');
  await page.waitForSelector('app-help-dialog');
});

it('promises no story when the address names none', async () => {
  const { page } = viewer;
  await page.goto(new URL('/sdk/', page.url()).href);
  await page.waitForSelector('app-view-page', { state: 'attached' });
  await page.getByText("We're unable to find the model").waitFor();
  // Counting doesn't wait, so it comes after the other message has appeared, when the viewer has
  // already settled what to say.
  expect(await page.getByText('Loading...').count()).toBe(0);
});

it('opens the story that a page asks for while its own waits for a press', async () => {
  const { page, close } = await openPage('/sdk/?m=maleAdult_standard&auto-load=false');
  onTestFinished(close);
  const cover = page.getByRole('button', { name: 'Interact in 3D' });
  await cover.waitFor();
  // The cover is never pressed: the call alone has to load the heart in place of the model named
  // in the address, and take the cover away.
  await page.evaluate((id) => Orvex.rpc.call(null, 'scene.load', id), HEART);
  await page.waitForSelector('[data-progress="1.00"]', { state: 'attached' });
  expect(await page.evaluate(() => Orvex.timeline.activeRoot!.id)).toBe(HEART);
  expect(await cover.count()).toBe(0);
});
