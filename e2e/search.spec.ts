/*
 * Checks in a browser what people see once they choose structures of the heart model by name: what
 * lies before them fades, a cut may leave them whole, and the camera comes near and goes back.
 * Each test opens a page of its own and waits for progress 1.00 before it chooses anything.
 * Keyboard and mouse then drive the page, while the outcome is read from the rendered picture or
 * from the page's global Orvex. The shared readings begin with waitForRest, since values taken
 * during a flight or a fade would only be passing ones.
 */
import type { Page } from 'playwright';
import { HEART, openPage, readPicture, waitForRest } from './story-page';

type Colour = [red: number, green: number, blue: number];

/** Which structures no plane cuts. */
async function findUncut(page: Page) {
  await waitForRest(page);
  // Runs in the page, where Orvex is a global. Only what can be serialised comes back, hence names
  // and not the leaves themselves.
  return page.evaluate(() => {
    const { scene } = Orvex;
    const leaves = scene.getLeaves().map((id) => scene.objects[id]);
    // Without the check for the property, a leaf that has no clippable would count as uncut, as
    // undefined is falsy. Hidden leaves are left out too.
    return leaves
      .filter((leaf) => 'clippable' in leaf && !leaf.clippable && leaf.shown)
      .map((leaf) => leaf.displayName);
  });
}

/** The third one. */
async function openCutChapter(page: Page) {
  // Waiting for each count keeps the second click from coming while the first change of chapters
  // is under way. It takes a page that is still in its first chapter.
  for (const count of ['2 of 6', '3 of 6']) {
    await page.getByRole('button', { name: 'Next Chapter' }).click();
    await page.getByText(count, { exact: true }).waitFor();
  }
  // The count may change before the cut is in place, and callers would then choose something in a
  // model that is still whole.
  await page.waitForFunction(() => Orvex.renderer.clip.isEnabled('front'));
}

/**
 * Length of the line from the eye to the point it looks at: 5 for an eye at (0, 3, 4) and a point
 * at the origin. Rounding lets tests compare two flights with toBe, even if they end a fraction
 * apart.
 */
async function measureDistance(page: Page) {
  await waitForRest(page);
  return page.evaluate(() => {
    const { eye, look } = Orvex.renderer.camera.getLookAt();
    return Math.round(Math.hypot(eye.x - look.x, eye.y - look.y, eye.z - look.z));
  });
}

/**
 * Yellow is what counts as selected. [200, 150, 60] passes, as 60 is less than 75, while [200,
 * 150, 80] is too pale.
 */
const isYellow = ([red, green, blue]: Colour) => red > 180 && green > 140 && blue < 0.5 * green;
/**
 * Only the ratio counts, so darker shades pass too: [90, 40, 40] does, as 90 exceeds 72. The
 * yellow [200, 150, 60] does not, as 200 is below 270.
 */
const isRed = ([red, green]: Colour) => red > 1.8 * green;
/** Whether one sees something selected, and something of the red heart. */
async function findColours(page: Page) {
  await waitForRest(page);
  const picture = await readPicture(page);
  const points = Array.from({ length: picture.length / 3 }, (_, index) => {
    return picture.slice(3 * index, 3 * index + 3) as Colour;
  });
  // The expectations rely on this order, first yellow and then red. More than 100 points are
  // needed, so a few stray ones do not make a colour seen.
  return [isYellow, isRed].map((matches) => points.filter(matches).length > 100);
}

// The pairs tell whether something selected and whether the red heart is seen. The aorta leaves
// the heart in its colours, [true, true]; for the valve, what lies before it has to fade, [true,
// false].
it('shows what people choose by name, also behind others, which fade as long as it is selected', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}&ui-tutorial=false`);
  onTestFinished(close);
  await page.waitForSelector('[data-progress="1.00"]');
  const look = () => findColours(page);
  // A plain click replaces the selection, one with Shift adds the name or takes it out. The name
  // must lead to a single label, as Playwright refuses to click when a locator matches several
  // elements.
  const choose = async (name: string, ...modifiers: 'Shift'[]) => {
    await page.getByRole('searchbox').fill(name);
    await page.locator('.tree-node__label', { hasText: name }).click({ modifiers });
    return look();
  };
  const command = async (entries: string[]) => {
    await page.getByRole('button', { name: 'Mitral valve menu' }).first().click();
    // Exact, because Fade alone would also match Fade This and Fade Everything Else.
    for (const name of entries) await page.getByRole('menuitem', { name, exact: true }).click();
    await page.getByRole('menu').first().waitFor({ state: 'detached' }); // Until then, it has the keys.
  };
  await page.keyboard.press('/');
  expect(await choose('Ascending aorta')).toEqual([true, true]);
  expect(await choose('Mitral valve')).toEqual([true, false]);
  expect(await choose('Ascending aorta')).toEqual([true, true]);
  expect(await choose('Mitral valve')).toEqual([true, false]);
  await page.keyboard.press('Delete');
  expect(await look()).toEqual([false, true]);
  await page.keyboard.press('Control+z');
  expect(await look()).toEqual([true, false]);
  for (const entries of [['Isolate'], ['Fade', 'Fade This'], ['Fade', 'Fade Everything Else']]) {
    await command(entries);
    expect(await look()).toEqual([false, false]);
    await page.keyboard.press('Control+z');
    expect(await look()).toEqual([true, false]);
  }
  // One more, and one less, as long as there is one
  const distance = await measureDistance(page);
  // The selection goes from the valve to valve and right ventricle, then right ventricle, both
  // ventricles, and left ventricle. It is never empty, so yellow stays in the picture throughout.
  for (const name of ['Right ventricle', 'Mitral valve', 'Left ventricle', 'Right ventricle']) {
    expect(await choose(name, 'Shift')).toEqual([true, false]);
    // From as near as the valve, people would face a yellow wall.
    expect(await measureDistance(page)).toBeGreaterThan(distance);
  }
  // On what has faded, as if beside the model
  await page.mouse.click(1000, 650);
  expect(await look()).toEqual([false, true]);
  await page.getByRole('searchbox').fill('Mitral valve');
  await command(['Fade', 'Fade Everything Else']);
  // The aorta is chosen on top of the fading that was asked for, so the red stays away. A single
  // undo then goes back to before that fading, when nothing was selected.
  expect(await choose('Ascending aorta')).toEqual([true, false]);
  await page.keyboard.press('Control+z');
  expect(await look()).toEqual([false, true]);
  expect(await choose('Mitral valve')).toEqual([true, false]);
  await command(['Fade', 'Fade Everything Else']);
  await page.mouse.click(800, 400); // on the valve, through what has faded before it
  expect(await look()).toEqual([true, false]);
});

it('shows all that people choose by name with Shift, also behind each other', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}&ui-tutorial=false`);
  onTestFinished(close);
  await page.waitForSelector('[data-progress="1.00"]');
  const choose = async (name: string, ...modifiers: 'Shift'[]) => {
    await page.getByRole('searchbox').fill(name);
    await page.locator('.tree-node__label', { hasText: name }).click({ modifiers });
    await page.locator('.context-label__header', { hasText: name }).waitFor();
  };
  const names = ['Superior vena cava', 'Left ventricle', 'Mitral valve'];
  /** Which of them one sees through. */
  const look = async () => {
    await waitForRest(page);
    // The names are handed over because the function is serialised for the page and cannot see the
    // variables around it. The result keeps their order, whatever was chosen first.
    return page.evaluate((names) => {
      const leaves = Object.values(Orvex.scene.enabledObjects);
      return names.filter((name) => {
        return leaves.find((leaf) => leaf.displayName === name)!.opacity !== 1;
      });
    }, names);
  };
  await page.keyboard.press('/');
  await choose('Superior vena cava');
  expect(await look()).toEqual([]);
  await choose('Mitral valve', 'Shift');
  expect(await look()).toEqual(['Left ventricle']);
  await choose('Mitral valve');
  const near = await measureDistance(page);
  await choose('Superior vena cava', 'Shift');
  expect(await measureDistance(page)).toBeGreaterThan(near);
  // Being selected does not spare the ventricle: it still lies before the valve.
  await choose('Left ventricle', 'Shift');
  expect(await look()).toEqual(['Left ventricle']);
  // This click takes the valve out, so choose would wait in vain for a label with its name. The
  // ventricle is then opaque again, and the valve is what fades.
  await page.getByRole('searchbox').fill('Mitral valve');
  await page.locator('.tree-node__label').click({ modifiers: ['Shift'] });
  expect(await look()).toEqual(['Mitral valve']);
});

it('shows what people chose first through what they add before it, and names it once that is taken out', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}&ui-tutorial=false`);
  onTestFinished(close);
  await page.waitForSelector('[data-progress="1.00"]');
  await page.keyboard.press('/');
  await page.getByRole('tab', { name: 'Tree' }).click();
  await page.getByRole('button', { name: 'Select Heart' }).click();
  await page.getByRole('button', { name: 'Expand Muscles' }).click();
  const muscles = page.getByRole('button', { name: 'Select Muscles of the trunk' });
  await muscles.click({ modifiers: ['Shift'] });
  await page.waitForFunction(() =>
    Object.values(Orvex.scene.enabledObjects).some((leaf) => leaf.opacity !== 1),
  );
  await muscles.click({ modifiers: ['Shift'] });
  await page.locator('.context-label__header', { hasText: 'Heart' }).waitFor();
});

it('keeps what people choose by name on the way to another chapter', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}&ui-tutorial=false`);
  onTestFinished(close);
  await page.waitForSelector('[data-progress="1.00"]');
  const next = page.getByRole('button', { name: 'Next Chapter' });
  await next.click();
  await page.getByText('2 of 6', { exact: true }).waitFor();
  await page.keyboard.press('/');
  await page.getByRole('searchbox').fill('Left ventricle');
  const name = page.locator('.tree-node__label', { hasText: 'Left ventricle' });
  // The result has to be there beforehand, as querySelector in the next step does not wait and a
  // null would throw.
  await name.waitFor();
  // Together: a transition leads there, and a busy page would be too late.
  await page.evaluate(() => {
    // Both clicks run in one task, first the chapter and then the name, so the choice falls into
    // the change of chapters. Only the first label in the document is clicked, so the search must
    // have put the right one there.
    for (const selector of ['[aria-label="Next Chapter"]', '.tree-node__label']) {
      document.querySelector<HTMLElement>(selector)!.click();
    }
  });
  await page.getByText('3 of 6', { exact: true }).waitFor();
  await waitForRest(page);
  expect(await name.getAttribute('aria-current')).toBe('true');
  await page.locator('.context-label__header', { hasText: 'Left ventricle' }).waitFor();
});

it('frames the chosen name on all sides where people have their own colours', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}&ui-tutorial=false`);
  onTestFinished(close);
  await page.emulateMedia({ forcedColors: 'active' });
  await page.waitForSelector('[data-progress="1.00"]');
  await page.keyboard.press('/');
  await page.getByRole('searchbox').fill('Aortic arch');
  await page.locator('.tree-node__label', { hasText: 'Aortic arch' }).click();
  const name = page.locator('.tree-node__label[aria-current=true]');
  const look = async (overflow: string) => {
    await name.evaluate((label, value) => (label.style.overflow = value), overflow);
    return page.locator('.tree-node--selected').screenshot();
  };
  // The two pictures of the selected row differ only in the overflow of its label. If letting it
  // overflow changes no byte, no side of the frame was cut off. They are taken in turn, as both
  // change the same element.
  const isWhole = async () => (await look('')).equals(await look('visible'));
  await expect.poll(isWhole).toBe(true);
});

it('shows what people choose by name while an animation fades it away, until they let go of it', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}&ui-tutorial=false`);
  onTestFinished(close);
  await page.waitForSelector('[data-progress="1.00"]');
  /** Whether one sees the skin once the chapter has come to its end. */
  const isSkinLeft = async () => {
    // This button is back once the animation has stopped. Asked earlier, the skin might only be on
    // its way out.
    await page.getByRole('button', { name: 'Play Animation' }).waitFor();
    return page.evaluate(() => Orvex.scene.objects['maleAdult_standard-Skin_ID'].isSeen());
  };
  await page.keyboard.press('PageDown');
  await page.getByText('2 of 6', { exact: true }).waitFor();
  await page.keyboard.press('/');
  await page.getByRole('searchbox').fill('Skin');
  await page.locator('.tree-node__label', { hasText: 'Skin' }).click();
  expect(await isSkinLeft()).toBe(true);
  await page.mouse.click(1100, 200);
  expect(await isSkinLeft()).toBe(false);
});

it('fades again what lies before a structure once people have isolated that, and undo it', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}&ui-tutorial=false`);
  onTestFinished(close);
  await page.waitForSelector('[data-progress="1.00"]');
  await page.keyboard.press('.');
  const measureYellow = async () => {
    await waitForRest(page);
    const picture = await readPicture(page);
    // Counts points, not values: only every third index starts a point, so index 3 is judged by
    // the values 3 to 5.
    return picture.filter((_, at) => at % 3 === 0 && isYellow(picture.slice(at, at + 3) as Colour))
      .length;
  };
  await page.keyboard.press('/');
  await page.getByRole('searchbox').fill('Ascending aorta');
  await page.locator('.tree-node__label', { hasText: 'Ascending aorta' }).click();
  const whole = await measureYellow();
  await page.getByRole('button', { name: 'Ascending aorta menu' }).first().click();
  await page.getByRole('menuitem', { name: 'Isolate', exact: true }).click();
  await page.getByRole('menu').first().waitFor({ state: 'detached' });
  expect(await measureYellow()).toBe(0);
  await page.keyboard.press('Control+z');
  // Were the aorta back but still covered, less yellow would be seen. The share allows for small
  // differences: of 1000 points, more than 800 must return.
  expect(await measureYellow()).toBeGreaterThan(0.8 * whole);
});

it('leads people back who hide or let go of what lies behind others', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}&ui-tutorial=false`);
  onTestFinished(close);
  await page.waitForSelector('[data-progress="1.00"]');
  const hide = async (name: string) => {
    await page.getByRole('searchbox').fill(name);
    await page.locator('app-tree-nested-node', { hasText: name }).hover();
    await page.locator('.tree-node__eye').click();
  };
  const start = await measureDistance(page);
  await page.keyboard.press('/');
  await page.getByRole('searchbox').fill('Aortic valve');
  await page.locator('.tree-node__label', { hasText: 'Aortic valve' }).click();
  const near = await measureDistance(page);
  expect(near).toBeLessThan(start);
  await page.keyboard.press('Delete');
  // With the valve hidden there is nothing to stay near for, so the camera returns. The undo
  // brings back the valve and the near view together.
  expect(await measureDistance(page)).toBe(start);
  await page.keyboard.press('Control+z');
  expect(await measureDistance(page)).toBe(near);
  await page.keyboard.press('Delete');
  await page.getByRole('button', { name: 'Reset', exact: true }).click();
  expect(await measureDistance(page)).toBe(start);
  await page.locator('.tree-node__label', { hasText: 'Aortic valve' }).click();
  await page.mouse.click(1000, 650);
  expect(await measureDistance(page)).toBe(start);
  // They stay near where they see past what lies before it.
  await page.getByRole('searchbox').fill('Left atrium');
  await page.locator('.tree-node__label', { hasText: 'Left atrium' }).click();
  const nearAtrium = await measureDistance(page);
  expect(nearAtrium).toBeLessThan(start);
  await page.keyboard.press('Delete');
  expect(await measureDistance(page)).toBe(nearAtrium);
  await page.getByRole('button', { name: 'Reset', exact: true }).click();
  expect(await measureDistance(page)).toBe(start);
  // Also where nothing lay before it until an undo
  const hidden = ['Left ventricle', 'Right ventricle', 'Pulmonary trunk'];
  for (const name of hidden) await hide(name);
  await page.getByRole('searchbox').fill('Mitral valve');
  await page.locator('.tree-node__label', { hasText: 'Mitral valve' }).click();
  expect(await measureDistance(page)).toBeLessThan(start);
  expect(await page.locator('.context-label').count()).toBe(1);
  // One undo for each hidden structure. After the last one, the valve is covered again, and as it
  // was chosen later than they were hidden, its label and the near view go too.
  for (const _ of hidden) await page.keyboard.press('Control+z');
  expect(await measureDistance(page)).toBe(start);
  expect(await page.locator('.context-label').count()).toBe(0);
  // Also where an undo brings back what lies outside the view
  await hide('Left ventricle');
  await page.getByRole('searchbox').fill('Superior vena cava');
  await page.locator('.tree-node__label', { hasText: 'Superior vena cava' }).click();
  expect(await measureDistance(page)).toBeLessThan(start);
  await page.keyboard.press('Control+z');
  expect(await measureDistance(page)).toBe(start);
  // Or only selects that again
  const find = async (name: string) => {
    await page.getByRole('searchbox').fill(name);
    await page.locator('.tree-node__label', { hasText: name }).click();
    expect(await measureDistance(page)).toBeLessThan(start);
  };
  await find('Papillary muscles');
  await page.getByRole('button', { name: 'Papillary muscles menu' }).first().click();
  await page.getByRole('menuitem', { name: 'Fade', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Fade Everything Else' }).click();
  await find('Aortic arch');
  // Goes back to before the fading, when the papillary muscles were selected, so the near view of
  // the aortic arch must not remain.
  await page.keyboard.press('Control+z');
  expect(await measureDistance(page)).toBe(start);
});

it('flies to what people have found behind others also with a double click on it', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}&ui-tutorial=false`);
  onTestFinished(close);
  await page.waitForSelector('[data-progress="1.00"]');
  await page.keyboard.press('/');
  await page.getByRole('searchbox').fill('Mitral valve');
  await page.locator('.tree-node__label', { hasText: 'Mitral valve' }).click();
  const near = await measureDistance(page);
  // Together: a busy page would take them for two single ones.
  const { mouse } = page;
  await mouse.move(800, 400);
  // The four calls start without waiting for one another, in the order down, up, down, up. The
  // second pair carries clickCount 2, which makes the browser report a double click.
  const clicks = [1, 2].flatMap((clickCount) => [
    mouse.down({ clickCount }),
    mouse.up({ clickCount }),
  ]);
  await Promise.all(clicks);
  await page.locator('.context-label__header', { hasText: 'Mitral valve' }).waitFor();
  expect(await measureDistance(page)).toBe(near);
  // It is let go of as before.
  await mouse.click(1000, 650);
  await page.locator('.context-label').waitFor({ state: 'detached' });
  expect(await measureDistance(page)).toBeGreaterThan(near);

  // Who flies there much later finds the heart in its colours.
  await page.waitForTimeout(1000);
  await page.evaluate(() => {
    const objectId = 'maleAdult_standard-Mitral_Valve_7235_ID';
    // Goes past search and mouse: selected by a call, the valve stays behind the heart, so no
    // yellow is seen and the red must not have faded.
    Orvex.rpc.call(null, 'scene.selectObjects', { [objectId]: true });
    Orvex.rpc.call(null, 'camera.set', { objectId, animate: true });
  });
  expect(await findColours(page)).toEqual([false, true]);
});

it('shows what people choose by name in the space that a cut has opened, as long as it is selected', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}&ui-tutorial=false`);
  onTestFinished(close);
  await page.waitForSelector('[data-progress="1.00"]');
  const cut = (progress: number) =>
    page.evaluate((progress) => {
      Orvex.renderer.clip.setClip({ clipId: 'front', enabled: true, progress });
    }, progress);
  const choose = async (name: string) => {
    await page.getByRole('searchbox').fill(name);
    await page.locator('.tree-node__label', { hasText: name }).click();
    return findUncut(page);
  };
  const ARTERY = 'Anterior interventricular artery';
  await cut(0.5);
  await page.keyboard.press('/');
  expect(await choose(ARTERY)).toEqual([ARTERY]);
  await page.locator('.context-label__header', { hasText: ARTERY }).waitFor();
  // findUncut does not count a hidden artery, and the undo has to bring it back uncut, not just
  // visible.
  await page.keyboard.press('Delete');
  expect(await findUncut(page)).toEqual([]);
  await page.keyboard.press('Control+z');
  expect(await findUncut(page)).toEqual([ARTERY]);
  // The cut leaves some of it.
  expect(await choose('Left ventricle')).toEqual([]);
  expect(await choose(ARTERY)).toEqual([ARTERY]);
  // Moving the plane ends the exception: although nothing else has been chosen, the artery is cut
  // like the others again.
  await cut(0.1);
  expect(await findUncut(page)).toEqual([]);
});

it('leaves whole what a cut has taken away once people isolate it, fade all else or show it', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}&ui-tutorial=false`);
  onTestFinished(close);
  await page.waitForSelector('[data-progress="1.00"]');
  const VALVE = 'Pulmonary valve';
  const choose = async (...entries: string[]) => {
    await page.getByRole('button', { name: `${VALVE} menu` }).click();
    for (const name of entries) await page.getByRole('menuitem', { name, exact: true }).click();
    await page.getByRole('menu').first().waitFor({ state: 'detached' }); // Until then, it has the keys.
    return findUncut(page);
  };
  const undo = async () => {
    await page.keyboard.press('Control+z');
    return findUncut(page);
  };
  await openCutChapter(page);
  await page.keyboard.press('/');
  await page.getByRole('searchbox').fill(VALVE);
  // The entries are awaited from left to right, so the command has run and been read before its
  // undo: the valve is whole first, and cut again afterwards.
  for (const entries of [['Isolate'], ['Fade', 'Fade Everything Else']]) {
    expect([await choose(...entries), await undo()]).toEqual([[VALVE], []]);
  }
  expect([await choose('Hide'), await choose('Show')]).toEqual([[], [VALVE]]);
  // The two empty lists differ in their reason: after the first undo the valve is hidden again,
  // after the second it is shown but cut.
  expect([await undo(), await undo()]).toEqual([[], []]);
});

it('names a group for as long as one sees any of it', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}&ui-tutorial=false`);
  onTestFinished(close);
  await page.waitForSelector('[data-progress="1.00"]');
  // As fast as a scanner
  await Promise.all([...'/Great vessels'].map((key) => page.keyboard.press(key)));
  expect(await page.getByRole('searchbox').inputValue()).toBe('Great vessels');
  await page.locator('.tree-node__label', { hasText: 'Great vessels' }).click();
  await waitForRest(page);
  const name = page.locator('.context-label__header');
  /** From there, one sees the upper ends of the group at most, and not its middle. */
  const lookAbove = (height: number) =>
    page.evaluate((height) => {
      const { renderer, scene } = Orvex;
      const id = Object.keys(scene.objects).find((id) => id.includes('Superior_Vena_Cava'))!;
      const { xmin: x, ymax, zmax: z } = scene.objects[id].getBoundary();
      const y = ymax + height;
      // Looks level along z from 8 units in front, at the given height above the top of the vein.
      // At 60, nothing of the group is left in view; at 4, its upper ends are.
      renderer.camera.setLookAt({
        eye: { x, y, z: z + 8 },
        look: { x, y, z },
        up: { x: 0, y: 1, z: 0 },
      });
    }, height);
  await lookAbove(60);
  // Comes first because the label may be visible to begin with, and waiting for that alone would
  // then prove nothing.
  await name.waitFor({ state: 'hidden' });
  await lookAbove(4);
  await name.waitFor({ state: 'visible' });
});

it('fits the view to what a cut has left of a structure', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}&ui-tutorial=false`);
  onTestFinished(close);
  await page.waitForSelector('[data-progress="1.00"]');
  await openCutChapter(page);
  await page.keyboard.press('/');
  await page.getByRole('searchbox').fill('Right ventricle');
  const choose = () => page.locator('.tree-node__label', { hasText: 'Right ventricle' }).click();
  await choose();
  const near = await measureDistance(page);
  await page.evaluate(() => Orvex.renderer.clip.reset());
  // Choosing it again without the cut has to fit the whole ventricle, which needs more distance
  // than the part that was left.
  await choose();
  expect(await measureDistance(page)).toBeGreaterThan(near);
});
