/*
 * Checks that controls, labels, panels and the tutorial find their place in small, low or enlarged
 * windows and with larger text. Each test opens a page, sets a window size, brings the page into
 * the state in question and then looks at where things lie or whether they are seen. As panels and
 * labels take time to move, many readings run within expect.poll, which repeats them until they
 * fit or time runs out. The functions at the end do the common measuring. An empty list from
 * findOutside also results when there are no buttons at all, so these have to be there before it
 * means anything.
 */
import type { Locator, Page } from 'playwright';
import { HEART, openPage } from './story-page';

type Point = { x: number; y: number };

it('keeps all controls in the window, and nothing below it, on a phone that lies on its side', async () => {
  const address = `/sdk/?id=${HEART}&initial.button=true`;
  const { page, close } = await openPage(address, { width: 640, height: 360 });
  onTestFinished(close);
  await page.getByText('Opened chapter').waitFor({ state: 'attached' });
  expect(await page.evaluate(() => document.documentElement.scrollHeight)).toBe(360);

  await page.getByRole('button', { name: 'Interact in 3D' }).click();
  await page.getByRole('button', { name: 'Toggle Chapter List' }).click();
  await expect.poll(() => isAboveToolbar(page.getByRole('menu'))).toBe(true);
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Open Info Panel' }).click();
  await page.getByRole('button', { name: 'Close Info Panel' }).waitFor();
  await expect.poll(() => findOutside(page)).toEqual([]);
});

it('has the model in its place with the first picture after a window has changed its size', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}`, { width: 1366, height: 768 });
  onTestFinished(close);
  await page.getByRole('button', { name: 'Zoom Out' }).waitFor();
  await page.evaluate(() => {
    const places: number[][] = [];
    Object.assign(window, { places });
    const note = () => {
      const { x, y, width, height } = document.querySelector('#theCanvas')!.getBoundingClientRect();
      places.push([x, y, width, height]);
    };
    // A frame callback requested during the resize event runs before that frame is painted. The
    // box it reads is thus the one people see first at the new size, not one that a later step has
    // corrected.
    addEventListener('resize', () => requestAnimationFrame(note));
  });
  const readPlaces = () => page.evaluate(() => (window as any).places as number[][]);
  // The canvas leaves 64 pixels below it in the narrow windows (768 - 64 = 704, 1024 - 64 = 960)
  // and 320 at its left in the wide one (1024 - 320 = 704).
  const sizes = [
    { width: 560, height: 768, place: [0, 0, 560, 704] },
    { width: 1024, height: 768, place: [320, 0, 704, 768] },
    { width: 768, height: 1024, place: [0, 0, 768, 960] },
  ];
  for (const [index, { place, ...size }] of sizes.entries()) {
    await page.setViewportSize(size);
    // Polling only waits for the entry to appear. Once noted, it does not change, so a wrong first
    // picture is not forgiven. The index relies on one resize event for each size.
    await expect.poll(async () => (await readPlaces())[index]).toEqual(place);
  }
});

// A window of 1280 by 1024 pixels has 320 by 256 left for its page at 400 %.
it('keeps all bars in a window that is enlarged to 400 %', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}`, { width: 320, height: 256 });
  onTestFinished(close);
  await page.getByRole('button', { name: 'Zoom Out' }).waitFor();
  await expect.poll(() => findOutside(page)).toEqual([]);

  await page.getByRole('button', { name: 'Open Info Panel' }).click();
  await page.getByRole('button', { name: 'Close Info Panel' }).waitFor();
  const aim = page.getByRole('button', { name: 'Select the structure in the middle' });
  await expect.poll(() => isAboveToolbar(aim)).toBe(true);
  await aim.press('Enter');
  const name = page.locator('.label--context .label__tag');
  await expect.poll(() => isAboveToolbar(name)).toBe(true);
  expect(await name.evaluate((card) => card.scrollHeight - card.clientHeight)).toBe(0);
  // Tells whether the card lies over an element, by what is topmost 9 pixels inside its upper left
  // corner. Such a hit depends on place and not on opacity, so it also finds the card while that
  // is transparent. The function is serialised for the page and may use nothing from around it.
  const liesBelowName = (button: Element) => {
    const { left, top } = button.getBoundingClientRect();
    return !!document.elementFromPoint(left + 9, top + 9)?.closest('.label--context');
  };
  const sound = page.locator('app-engine-audio');
  await expect.poll(() => sound.evaluate(liesBelowName)).toBe(true);
  // With checkOpacity, a card of opacity 0 counts as unseen although it keeps its box.
  const isSeen = () => name.evaluate((card) => card.checkVisibility({ checkOpacity: true }));
  expect(await isSeen()).toBe(false); // The model and the aim have the room to themselves.
  await page.keyboard.press('Tab');
  expect(await isSeen()).toBe(true);
  await page.keyboard.press('Shift+Tab');
  await page.keyboard.press('Delete');
  const undo = page.getByRole('button', { name: 'Undo' });
  const toolbar = await page.getByRole('toolbar').boundingBox();
  expect(Math.round((await undo.boundingBox())!.height)).toBeLessThanOrEqual(
    Math.round(toolbar!.height),
  );
  // A negative lower edge means that the button has moved out above the window. The press below
  // still reaches it, since it focuses the element and needs no pointer, and the focus then has to
  // stay with the undo.
  await expect
    .poll(() => undo.evaluate((bar) => bar.getBoundingClientRect().bottom))
    .toBeLessThan(0);
  await undo.press('Enter');
  await page.locator('app-view-undo:focus').waitFor(); // It can be seen.
  const pin = page.getByRole('button', { name: 'Left ventricle' });
  await pin.focus();
  await expect.poll(() => isAboveToolbar(pin)).toBe(true);
  await page.getByRole('button', { name: 'Close Info Panel' }).click();

  await page.setViewportSize({ width: 200, height: 150 });
  await expect.poll(() => findOutside(page)).toEqual([]);

  await page.getByRole('button', { name: 'View Menu' }).click();
  await page.getByRole('menuitem', { name: 'Draw' }).click();
  await page.getByRole('button', { name: 'Eraser' }).waitFor();
  expect(await findOutside(page)).toEqual([]);
});

it('leaves the corner of the logo to labels where an open text takes most of a low window', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}`, { width: 480, height: 270 });
  onTestFinished(close);
  const logo = page.locator('.view-logo');
  // Seen first, as a logo that is not there yet would also count as hidden.
  await logo.waitFor();
  await page.getByRole('button', { name: 'Open Info Panel' }).click();
  await logo.waitFor({ state: 'hidden' });
});

it('lets a name be read in a low window also when there is something to undo', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}`, { width: 427, height: 227 });
  onTestFinished(close);
  const aim = page.getByRole('button', { name: 'Select the structure in the middle' });
  const name = page.locator('.label--context .label__tag');
  const undo = page.locator('.view-undo__bar');
  // Lower edge of the undo bar: above 0 it reaches into the window, below 0 the bar lies wholly
  // above it.
  const getEnd = () => undo.evaluate((bar) => bar.getBoundingClientRect().bottom);
  // While its description is on its way, the card keeps room for that: only then, it has no place but on the bar.
  await page.route('**/search/descriptions?*', () => {});
  await aim.press('Enter');
  await name.waitFor();
  await page.keyboard.press('Delete');
  // Makes sure that the bar is in the window after something was hidden. Only then does its
  // leaving, further down, show that it makes room for the next name.
  await expect.poll(getEnd).toBeGreaterThan(0);
  await aim.press('Enter');
  await name.waitFor();
  await expect.poll(getEnd).toBeLessThan(0);
});

it('shows the buttons of the camera beside what is named, or again once that is hidden', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}`, { width: 320, height: 256 });
  onTestFinished(close);
  const zoom = page.getByRole('button', { name: 'Zoom Out' });
  await page.getByRole('button', { name: 'Select the structure in the middle' }).press('Enter');
  await page.locator('.label--context.label--shown').waitFor();
  expect(await zoom.isVisible()).toBe(true);
  // Narrower, but higher: here the buttons of the camera have to give way to the label, and they
  // come back once hiding the structure has removed it.
  await page.setViewportSize({ width: 256, height: 300 });
  await zoom.waitFor({ state: 'hidden' });
  await page.keyboard.press('Delete');
  await zoom.waitFor();
});

it('shows what a label says below its picture, also above an open text', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}`, { width: 844, height: 390 });
  onTestFinished(close);
  await page.getByRole('button', { name: 'Toggle Chapter List' }).click();
  await page.getByRole('menuitem', { name: 'Vessels of its own' }).click();
  await page.getByRole('button', { name: 'Open Info Panel' }).click();
  await page.getByRole('button', { name: 'Close Info Panel' }).waitFor();
  await page.getByRole('button', { name: 'Anterior interventricular artery' }).first().click();
  const text = page.locator('.label--selected .label__body');
  await text.getByText('Runs down between the ventricles.').waitFor();
  // scrollHeight exceeds clientHeight by what does not fit: 30 for a text of 120 pixels in a box
  // of 90. At 0, all of it can be read without scrolling.
  await expect.poll(() => text.evaluate((box) => box.scrollHeight - box.clientHeight)).toBe(0);
});

it('keeps search, tree and help within the enlarged page of a phone', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}`, { width: 195, height: 400 });
  onTestFinished(close);
  const choose = (name: string) => page.getByRole('menuitem', { name }).click();
  await page.getByRole('button', { name: 'Select the structure in the middle' }).press('Enter');
  await page.getByRole('button', { name: 'View Menu' }).click();
  await choose('Anatomy Tree');
  const chosen = '.tree-node:has(.marked)';
  await page.locator(`${chosen} app-node-actions`).waitFor();
  await expect.poll(() => findOutside(page, `.view-search__header, ${chosen}`)).toEqual([]);
  await page.getByRole('button', { name: 'Close Search' }).click();

  await page.getByRole('button', { name: 'View Menu' }).click();
  await choose('Help');
  await choose('3D Navigation Basics');
  await page.getByRole('heading', { name: 'Rotate' }).waitFor();
  const help = page.locator('.help-dialog');
  // scrollWidth grows with what sticks out at the right, so the window's own 195 means that
  // nothing does.
  await expect.poll(() => help.evaluate((dialog) => dialog.scrollWidth)).toBe(195);
  await page.getByRole('tab', { name: 'Keyboard Shortcuts' }).click();
  await page.getByRole('heading', { name: 'Tools' }).waitFor();
  const around = page.locator('.mat-mdc-dialog-surface');
  // Tries to scroll what surrounds the dialog. It has to stay at 0, or the dialog as a whole could
  // be pushed out of its place.
  await around.evaluate((surface) => surface.scrollTo(0, 1000));
  expect(await around.evaluate((surface) => surface.scrollTop)).toBe(0);
});

it('shows a result whole also when people give their browser larger text', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}`, { width: 320, height: 256 });
  onTestFinished(close);
  await page.getByRole('button', { name: 'View Menu' }).click();
  await page.getByRole('menuitem', { name: 'Search' }).click();
  await setTextSize(page, 24);
  const measure = async () => {
    const row = await page.locator('.tree-node').first().boundingBox();
    const drawer = await page.locator('.view-drawer').boundingBox();
    // The row is whole if it ends where the drawer begins, or above. Its height is checked
    // together with that, as a row that had not grown with the text would fit more easily.
    return { height: row!.height, isWhole: row!.y + row!.height <= drawer!.y };
  };
  await expect.poll(measure).toEqual({ height: 85, isWhole: true });
});

it('shows together what is right in a quiz, and why, also with larger text', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}`, { width: 390, height: 844 });
  onTestFinished(close);
  await setTextSize(page, 24);
  const press = (name: string) => page.getByRole('button', { name }).click();
  await press('View Menu');
  await page.getByRole('menuitem', { name: 'Take Quiz' }).click();
  await press('Next Question');
  await page.getByRole('radio', { name: 'Four' }).check();
  await press('Submit');
  const measureGap = async () => {
    const reason = (await page.getByText('Two atria and two ventricles.').boundingBox())!;
    const onwards = (await page.getByRole('button', { name: 'Next Question' }).boundingBox())!;
    // Space between the reason and the button: if the reason starts at 500 and is 40 high, a
    // button at 552 leaves 12. At zero they touch, and below it they overlap.
    return onwards.y - (reason.y + reason.height);
  };
  await expect.poll(measureGap).toBeGreaterThan(0);
});

it('keeps its buttons in the window with text twice as large', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}`, { width: 568, height: 320 });
  onTestFinished(close);
  await setTextSize(page, 32);
  await page.getByRole('button', { name: 'Zoom Out' }).waitFor();
  await expect.poll(() => findOutside(page)).toEqual([]);

  await page.setViewportSize({ width: 740, height: 340 });
  const open = async (name: string) => {
    await page.getByRole('button', { name: 'View Menu' }).click();
    await page.getByRole('menuitem', { name }).click();
  };
  await open('Help');
  await page.getByRole('menuitem', { name: 'Launch Tutorial' }).click();
  const start = page.getByRole('button', { name: 'Start Tutorial' });
  await start.waitFor();
  await expect.poll(() => findOutside(page, '.tour')).toEqual([]);
  await start.click();
  await page.getByRole('button', { name: 'Next Tutorial Step' }).waitFor();
  await expect.poll(() => findOutside(page, '.tour')).toEqual([]);
  await page.getByRole('button', { name: 'Exit Tutorial' }).click();

  await page.setViewportSize({ width: 320, height: 568 });
  await open('Anatomy Tree');
  await expect.poll(() => findOutside(page, '.view-search__header')).toEqual([]);
  await page.getByRole('button', { name: 'Close Search' }).click();

  await open('Draw');
  await page.getByRole('button', { name: 'Eraser' }).waitFor();
  expect(await findOutside(page)).toEqual([]);
});

it('shows the model above the card of the tutorial, or beside it in a low window', async () => {
  const size = { width: 320, height: 568 };
  const { page, close } = await openPage(`/sdk/?id=${HEART}&ui-tutorial=true`, size);
  onTestFinished(close);
  const getTop = async (card: string) => (await page.locator(card).boundingBox())!.y;
  const findMiddle = async () => {
    const { y, height } = (await page.locator('#theCanvas').boundingBox())!;
    return y + height / 2;
  };
  // Takes the heart as centred in the canvas and asks for half its size on both sides: for 200,
  // the card starts at least 100 below the middle, and the middle lies at least 100 below the top
  // of the window. The second check comes after the polling, once the card has found its place.
  const expectRoomFor = async (heart: number, card: string) => {
    await expect
      .poll(async () => (await getTop(card)) - (await findMiddle()))
      .toBeGreaterThanOrEqual(heart / 2);
    expect(await findMiddle()).toBeGreaterThanOrEqual(heart / 2);
  };
  await expectRoomFor(200, '.tour__intro');
  await page.setViewportSize({ width: 1366, height: 620 });
  await expectRoomFor(250, '.tour__intro');
  await page.setViewportSize({ width: 740, height: 340 });
  // In the low window, the card stands at the left of the model. With a canvas from 0 to 740 and a
  // card that ends at 270, 370 - 270 leaves 100, which is enough.
  const getRoomBeside = async () => {
    const card = (await page.locator('.tour__intro').boundingBox())!;
    const canvas = (await page.locator('#theCanvas').boundingBox())!;
    return canvas.x + canvas.width / 2 - (card.x + card.width);
  };
  await expect.poll(getRoomBeside).toBeGreaterThan(90);
  await page.setViewportSize({ width: 1366, height: 620 });
  await page.getByRole('button', { name: 'Start Tutorial' }).click();
  await expectRoomFor(320, '.pages');
});

it('lets a whole body stand on the card of the tutorial on a laptop', async () => {
  const body = '/sdk/?id=production/maleAdult/maleAdult_standard&ui-tutorial=true';
  const { page, close } = await openPage(body, { width: 1366, height: 768 });
  onTestFinished(close);
  const expectFeetOn = async (card: string) => {
    await page.locator(card).waitFor();
    /** Whether the body reaches down to 40 pixels above the card, and to its upper edge, once all has its place. */
    const findFeet = () =>
      page.evaluate(() => {
        const view = document.querySelector('.view-page__engine')!;
        const { top, width, height } = document
          .querySelector('#theCanvas')!
          .getBoundingClientRect();
        // While the view still moves, or the canvas has not taken its height, the answer is empty.
        // That never equals the expected pair, so the poll goes on instead of accepting a passing
        // state.
        if (view.getAnimations().length || view.getBoundingClientRect().height !== height)
          return [];
        const edge = document.querySelector('.tour__box')!.getBoundingClientRect().top - top;
        // Feet stand apart, so a single probe in the middle could pass between them. Nine probes,
        // 15 pixels apart, cover 60 pixels to either side, and one hit is enough.
        const ways = [-60, -45, -30, -15, 0, 15, 30, 45, 60];
        return [edge - 40, edge].map((y) =>
          ways.some((way) => Orvex.renderer.pick.corePick(width / 2 + way, y)?.objectId),
        );
      });
    // The body is met 40 pixels above the edge, but not at the edge itself: the feet end in
    // between, neither floating higher nor hidden behind the card.
    await expect.poll(findFeet).toEqual([true, false]);
  };
  await expectFeetOn('.tour__intro');
  await page.getByRole('button', { name: 'Start Tutorial' }).click();
  await expectFeetOn('.pages');
});

it('keeps the arrows of the tutorial apart from the button that closes it', async () => {
  const size = { width: 455, height: 496 };
  const { page, close } = await openPage(`/sdk/?id=${HEART}&ui-tutorial=true`, size);
  onTestFinished(close);
  await page.getByRole('button', { name: 'Start Tutorial' }).click();
  const next = (await page.getByRole('button', { name: 'Next Tutorial Step' }).boundingBox())!;
  const exit = (await page.getByRole('button', { name: 'Exit Tutorial' }).boundingBox())!;
  // The lower edge of the exit button is its y plus its height. The arrow has to begin below that,
  // wherever the two lie from left to right.
  expect(next.y).toBeGreaterThan(exit.y + exit.height);
});

it('shows the aim also where the name of what it chose lies on it', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}`, { width: 568, height: 320 });
  onTestFinished(close);
  await setTextSize(page, 24);
  // A model in motion would make the two pictures differ even if the card covered nothing.
  await page.getByRole('button', { name: 'Pause Animation' }).click();
  const aim = page.getByRole('button', { name: 'Select the structure in the middle' });
  await aim.press('Enter');
  const name = page.locator('.label--context .label__tag');
  await name.waitFor();
  const { x, y } = (await aim.boundingBox())!;
  const look = () => page.screenshot({ clip: { x: x + 8, y: y + 8, width: 24, height: 24 } });
  const isSeen = async () => {
    // Compares the aim as people see it with the aim while the card is transparent. Equal pictures
    // mean that the card takes nothing from it. The first one has to be taken before the opacity
    // is changed.
    const picture = await look();
    await name.evaluate((card) => (card.style.opacity = '0'));
    const whole = await look();
    await name.evaluate((card) => (card.style.opacity = ''));
    return picture.equals(whole);
  };
  await expect.poll(isSeen).toBe(true);
});

it('leaves the model to those who practise on it, however small the window', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}`, { width: 568, height: 320 });
  onTestFinished(close);
  await page.getByRole('button', { name: 'View Menu' }).click();
  await page.getByRole('menuitem', { name: 'Help' }).click();
  await page.getByRole('menuitem', { name: 'Launch Tutorial' }).click();
  await page.getByRole('button', { name: 'Start Tutorial' }).click();
  // The card covers the middle if it crosses the middle line and begins in the upper half. In a
  // window of 568 by 320, a card from 100 to 400 does so with its top at 150, but not at 170.
  const coversMiddle = () =>
    page.locator('.pages').evaluate((card) => {
      const { left, right, top } = card.getBoundingClientRect();
      return left < innerWidth / 2 && right > innerWidth / 2 && top < innerHeight / 2;
    });
  await expect.poll(coversMiddle).toBe(false);
  await page.setViewportSize({ width: 195, height: 400 });
  await expect.poll(coversMiddle).toBe(false);

  // Nor does a button's name cover what the tour says
  await page.getByRole('button', { name: 'Next Tutorial Step' }).hover();
  const name = page.locator('.mat-mdc-tooltip-show');
  // Without waiting for the tooltip, isVisible would be false simply because it had not come yet.
  await name.waitFor({ state: 'attached' });
  expect(await name.isVisible()).toBe(false);
  await page.keyboard.press('Escape');
  await page.locator('.pages').waitFor({ state: 'detached' });
});

it('tells those who practise by keyboard in a small window that a step is done', async () => {
  const size = { width: 320, height: 256 };
  const { page, close } = await openPage(`/sdk/?id=${HEART}&ui-tutorial=true`, size);
  onTestFinished(close);
  await page.getByRole('button', { name: 'Start Tutorial' }).click();
  const aim = page.getByRole('button', { name: 'Select the structure in the middle' });
  const card = page.locator('.pages');
  const isSeen = () => card.evaluate((box) => box.checkVisibility({ checkOpacity: true }));
  await aim.focus();
  expect(await isSeen()).toBe(false);
  // Presses the key anew with each attempt of the poll, until one press counts and the card
  // appears.
  const turn = async () => {
    await aim.press('ArrowLeft'); // What people do before the camera has arrived doesn't count.
    return isSeen();
  };
  await expect.poll(turn).toBe(true);
  expect(await card.textContent()).toContain('Done');
});

it('names the buttons in the corner beside those of the camera', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}`, { width: 700, height: 600 });
  onTestFinished(close);
  const endsBesideCamera = async (button: string, name: string) => {
    await page.getByRole('button', { name: button, exact: true }).hover();
    // Filtered by its text, as the tooltip of the button before may still be on the page. Its
    // right end must not pass the left end of the camera's buttons.
    const tooltip = page.locator('.mat-mdc-tooltip-show').filter({ hasText: name });
    const { x, width } = (await tooltip.boundingBox())!;
    return x + width <= (await page.locator('.view-page__camera').boundingBox())!.x;
  };
  expect(await endsBesideCamera('View Menu', 'Menu')).toBe(true);
  await page.getByRole('button', { name: 'Explore', exact: true }).click();
  expect(await endsBesideCamera('Close Explore Tools', 'Close')).toBe(true);
});

it('stays on the page when a finger swipes across a panel', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}`, { width: 360, height: 740 });
  onTestFinished(close);
  await page.getByRole('button', { name: 'Open Info Panel' }).click();
  await page.getByRole('button', { name: 'Close Info Panel' }).waitFor();

  const input = await page.context().newCDPSession(page);
  // The gesture is sent through the DevTools protocol, step by step, as a finger would make it. A
  // touchEnd goes without points, since no finger is left on the screen.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: Point[]) =>
    input.send('Input.dispatchTouchEvent', { type, touchPoints });
  await touch('touchStart', { x: 14, y: 556 });
  // Crosses most of the width of 360 from near the left edge, as a browser may take such a swipe
  // for going back. The panel's buttons would then be gone.
  for (const x of [100, 200, 312]) await touch('touchMove', { x, y: 556 });
  await touch('touchEnd');

  await page.getByRole('button', { name: 'Close Info Panel' }).click();
  await page.getByRole('button', { name: 'Open Info Panel' }).waitFor();
});

it('folds its labels also when a phone is turned upright with a menu open', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}`);
  onTestFinished(close);
  const device = await page.context().newCDPSession(page);
  // Changes the screen as turning a phone does, with the page shown as on a mobile device and not
  // just in another window size.
  const turn = (width: number, height: number) =>
    device.send('Emulation.setDeviceMetricsOverride', {
      width,
      height,
      deviceScaleFactor: 1,
      mobile: true,
    });
  await turn(568, 320);
  await page.getByRole('button', { name: 'View Menu' }).click();
  await page.getByRole('menuitem', { name: 'Draw' }).click();
  const name = page.locator('.label__tag', { hasText: 'Right atrium' });
  await name.waitFor();
  await page.getByRole('button', { name: 'Color' }).click();
  await page.getByRole('menu').waitFor();
  expect(await findOutside(page, '.view-whiteboard-menu')).toEqual([]);
  // The menu is still open here. The label must fold for the new width without waiting for the
  // menu to be closed.
  await turn(360, 640);
  await name.waitFor({ state: 'hidden' });
});

it('places a text that is begun by keyboard beside the model', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}`, { width: 360, height: 640 });
  onTestFinished(close);
  await page.getByRole('button', { name: 'View Menu' }).click();
  await page.getByRole('menuitem', { name: 'Draw' }).click();
  await page.getByRole('button', { name: 'Text', exact: true }).click();
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Write here' }).focus();
  // The model takes the whole window meanwhile.
  const pickBelow = () =>
    page.locator(':focus').evaluate((place) => {
      const { x, y, width, height } = place.getBoundingClientRect();
      // Ten spots, five along the upper edge of the place for the text and five along the lower
      // one. With x at 100 and a width of 200, they lie at 100, 150, 200, 250 and 300.
      const spots = [0, 0.25, 0.5, 0.75, 1].flatMap((share) =>
        [y, y + height].map((down) => [x + share * width, down]),
      );
      const { canvas, pick } = Orvex.renderer;
      const hits = spots.map(([left, top]) => pick.pick(left, top, { rayPick: true })!.objectId);
      // The height of the canvas comes along so that a model still in a smaller place cannot pass
      // by chance. [640] thus says two things: the canvas is as high as the window, and no spot
      // hits a structure.
      return [canvas.height, ...hits.filter(Boolean)];
    });
  await expect.poll(pickBelow).toEqual([640]);
});

it('goes on telling of the same label after a drawing on a phone, and leaves its text open', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}`, { width: 360, height: 640 });
  onTestFinished(close);
  await page.getByRole('button', { name: 'Right atrium' }).click();
  const title = page.locator('.view-drawer__title');
  await title.getByText('Right atrium').waitFor();
  await page.getByRole('button', { name: 'Open Info Panel' }).click();
  await page.getByRole('button', { name: 'View Menu' }).click();
  await page.getByRole('menuitem', { name: 'Draw' }).click();
  const closing = page.getByRole('button', { name: 'Close Whiteboard' });
  await closing.waitFor();
  await page.keyboard.press('Escape'); // As at the end of a text. Nothing moves under a drawing.
  await closing.click();
  await title.getByText('Right atrium').waitFor();
  await page.getByRole('button', { name: 'Close Info Panel' }).waitFor();
});

it('keeps the focus in sight when a description covers a phone, and leads on when its structure goes', async () => {
  const address = `/sdk/?id=${HEART}&ui-anatomy-descriptions=true`;
  const { page, close } = await openPage(address, { width: 360, height: 640 });
  onTestFinished(close);
  const aim = page.getByRole('button', { name: 'Select the structure in the middle' });
  await aim.press('Enter');
  const readMore = page.getByRole('button', { name: 'Read More' });
  await readMore.waitFor();
  await page.getByRole('button', { name: 'View Menu' }).focus(); // From there, Shift+Tab leads to the card.
  await readMore.press('Enter');
  const description = page.getByRole('dialog');
  // From the link, Tab has to come round to Close instead of leaving for the page behind. Looked
  // up within the dialog, a focus elsewhere would not be found.
  await description.getByRole('link').focus();
  await page.keyboard.press('Tab');
  await expect.poll(() => description.locator(':focus').getAttribute('aria-label')).toBe('Close');
  await page.keyboard.press('Escape');
  // Matches the menu of whatever structure the aim has found. The small m keeps View Menu out.
  await page.getByRole('button', { name: /. menu$/ }).press('Enter');
  await page.getByRole('menuitem', { name: 'Hide' }).press('Enter');
  // The card with its menu button goes with the hidden structure, and the focus must not get lost
  // with it. The two locators are joined on one element, so a count of 1 means that the aim has
  // the focus.
  await expect.poll(() => aim.and(page.locator(':focus')).count()).toBe(1);
});

it('shows a question with all its answers and the way on at once on a phone, also when it is turned', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}`, { width: 360, height: 640 });
  onTestFinished(close);
  await page.getByRole('button', { name: 'View Menu' }).click();
  await page.getByRole('menuitem', { name: 'Take Quiz' }).click();
  await page.getByRole('button', { name: 'Next Question' }).click();
  await page.getByText('Four', { exact: true }).waitFor();
  await page.waitForTimeout(1000); // A press where "Next Question" was counts once people can have read what came there.
  await page.getByText('Four', { exact: true }).click();
  await page.getByRole('button', { name: 'Submit' }).click();
  // Nor does a bar lie on the model that the answer is shown on.
  await page.setViewportSize({ width: 320, height: 256 });
  await expect.poll(() => isAboveToolbar(page.locator('.engine'))).toBe(true);
  await page.getByRole('button', { name: 'Next Question' }).click();
  for (const [width, height] of [
    [360, 640],
    [844, 390],
    [844, 340],
    [568, 320],
    [480, 360],
  ]) {
    await page.setViewportSize({ width, height });
    // Five are the choices of this question together with the button that submits them. The
    // message names the window size, which a bare number would not tell.
    await expect.poll(() => countInSight(page), { message: `${width} by ${height}` }).toBe(5);
  }
});

/** Names to choose, and the button below them. */
function countInSight(page: Page): Promise<number> {
  return page.locator('app-view-quiz :is(select, [type=submit])').evaluateAll(
    (controls) =>
      controls.filter((control) => {
        const { left, right, top, bottom } = control.getBoundingClientRect();
        // A control counts as uncovered if it is met 2 pixels inside its upper and its lower edge,
        // halfway across. Outside the window, elementFromPoint gives null, and the control does
        // not count.
        const middle = (left + right) / 2;
        // A disabled button lets the pointer through to what is around it.
        const isUncovered = [top + 2, bottom - 2].every((y) =>
          document
            .elementFromPoint(middle, y)
            ?.closest('.view-quiz-slot, .view-quiz__onwards')
            ?.contains(control),
        );
        return isUncovered && bottom <= innerHeight;
      }).length,
  );
}

/** As people can in their browser's settings. */
async function setTextSize(page: Page, standard: number): Promise<void> {
  // Works in Chromium only, as other browsers offer no such session. The new size reaches whatever
  // derives from the browser's standard, which is usually 16: 24 makes it half as large again, 32
  // twice as large.
  const browser = await page.context().newCDPSession(page);
  await browser.send('Page.setFontSizes', { fontSizes: { standard } });
}

async function isAboveToolbar(element: Locator): Promise<boolean> {
  const box = await element.boundingBox();
  const toolbar = await element.page().locator('app-view-toolbar').boundingBox();
  // Rounded, since boxes often end on fractions: an element that ends at 212.3 still passes above
  // a toolbar at 212.1, as both become 212.
  return Math.round(box!.y + box!.height) <= Math.round(toolbar!.y);
}

/** The buttons of some parts of the page, or of its bars. */
function findOutside(
  page: Page,
  parts = '.view-page__scene-base, .view-whiteboard__tools',
): Promise<(string | null)[]> {
  // The list of parts is one condition within :is(). Without it, the selector would split at the
  // comma and take the first part itself instead of the buttons in it.
  return page.locator(`:is(${parts}) button`).evaluateAll((buttons) =>
    buttons
      .filter((button) => {
        const { top, left, right, bottom } = button.getBoundingClientRect();
        // Touching an edge is allowed. A button that is not rendered has a box of zeros and passes
        // as well, so only what is laid out can be reported.
        return top < 0 || left < 0 || right > innerWidth || bottom > innerHeight;
      })
      .map((button) => button.ariaLabel ?? button.textContent),
  );
}
