/*
 * Plays mouse, finger and key input against the menus over the heart story, with a page and back
 * end of its own for each test. The close function goes to onTestFinished right after opening, so
 * both also end when a check fails. Tests that touch the model first wait for progress 1.00.
 */
import { HEART, openPage } from './story-page';

/**
 * Holds only for the default window of 1280 by 800 and the view in which the story opens.
 */
const VENTRICLE = { clientX: 843, clientY: 500 };

it('opens anew when it is asked for again before it covers the model', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}&ui-tutorial=false`);
  onTestFinished(close);
  await page.waitForSelector('[data-progress="1.00"]');
  const menu = page.getByRole('menu', { name: 'Right ventricle' });
  // Sends the events straight to the canvas, whatever lies over it, and all three in one call.
  const click = () =>
    page.evaluate((place) => {
      const canvas = document.querySelector('#theCanvas')!;
      for (const type of ['mousedown', 'contextmenu', 'mouseup']) {
        canvas.dispatchEvent(new MouseEvent(type, { ...place, button: 2, bubbles: true }));
      }
    }, VENTRICLE);
  await click();
  await menu.waitFor();
  // A handle stays with this one element, whereas the locator would also match the menu that
  // replaces it.
  const first = await menu.elementHandle();
  await click();
  await first!.waitForElementState('hidden');
  await menu.waitFor();
});

it('moves the model, not the page, with fingers beside an open menu, which closes', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}&ui-tutorial=false`);
  onTestFinished(close);
  await page.waitForSelector('[data-progress="1.00"]');
  const input = await page.context().newCDPSession(page);
  // Each number is one finger's x at a height of 300; none means that all fingers have left.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...places: number[]) =>
    input.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: places.map((x) => ({ x, y: 300 })),
    });
  const readView = () =>
    page.evaluate(() => {
      const { eye, lookDistance } = Orvex.renderer.camera;
      return { side: eye.x, distance: lookDistance, scale: visualViewport!.scale };
    });
  const move = async (findPlaces: (way: number) => number[]) => {
    await page.getByRole('button', { name: 'View Menu' }).click();
    await page.getByRole('menu').waitFor();
    await touch('touchStart', ...findPlaces(0));
    for (const way of [40, 80, 120]) await touch('touchMove', ...findPlaces(way));
    await touch('touchEnd');
    await page.getByRole('menu').waitFor({ state: 'detached' });
  };

  const { side, distance } = await readView();
  await move((way) => [600 + way]);
  await expect.poll(async () => (await readView()).side).not.toBeCloseTo(side);
  // The gap between the fingers grows from 100 to 340. Had the page taken the pinch, its own scale
  // would no longer be 1.
  await move((way) => [600 - way, 700 + way]);
  await expect.poll(async () => (await readView()).distance).toBeLessThan(0.9 * distance);
  expect(await readView()).toMatchObject({ scale: 1 });
});

it('opens under a mouse at rest without unfolding anything, until the mouse moves', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}&ui-tutorial=false`);
  onTestFinished(close);
  const button = page.getByRole('button', { name: 'View Menu' });
  const help = page.getByRole('menuitem', { name: 'Help' });
  await button.press('Enter');
  await help.hover();
  await page.getByRole('menuitem', { name: 'Launch Tutorial' }).waitFor();
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  await help.waitFor({ state: 'detached' });

  await button.press('Enter');
  await page.locator('[role=menuitem]:hover').waitFor();
  await page.keyboard.press('ArrowDown');
  expect(await page.locator(':focus').innerText()).toBe('Search');
  // The earlier hover left the mouse at the item's middle, so another point is needed to make it
  // move.
  await help.hover({ position: { x: 9, y: 9 } });
  await page.getByRole('menuitem', { name: 'Launch Tutorial' }).waitFor();
});
