/*
 * Switches pages to the print media type and measures where the model, its labels and the text
 * then lie; one test also makes a real PDF. Some tests open the viewer or the library directly,
 * others put the viewer into a frame on an otherwise replaced page, because paper can change the
 * size of a frame. Many tests switch between screen and print several times, and the layout
 * follows with a delay, so most measurements that come right after a switch are polled.
 * findStruckNames runs inside the page and reports names crossed by the line of another label.
 */
import { HEART, openPage, waitForRest } from './story-page';

it('prints the whole model with its labels, and the text beside it, also when the screen has folded it', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}`);
  onTestFinished(close);
  // Folds the text away on the screen, so that finding it on paper shows that printing doesn't
  // depend on the panel.
  await page.getByRole('button', { name: 'Close Info Panel' }).click();
  await page.getByRole('button', { name: 'Open Info Panel' }).waitFor();
  await page.getByRole('button', { name: 'Left ventricle' }).first().waitFor();
  await waitForRest(page);
  const box = async (selector: string) => (await page.locator(selector).first().boundingBox())!;
  const LABEL = '.label__title:has-text("Left ventricle")';
  const { height: heightOnScreen } = await box(LABEL);

  await page.emulateMedia({ media: 'print' });
  const [paper, model, text] = [
    page.viewportSize()!,
    await box('#theCanvas'),
    await box('h1:visible'),
  ];
  // From left to right come the text, the model and the edge of the paper. One pixel is allowed at
  // that edge for rounding.
  expect(text.x + text.width).toBeLessThanOrEqual(model.x);
  expect(model.x + model.width).toBeLessThanOrEqual(paper.width + 1);
  expect(await page.locator(':text-is("Blood rich in oxygen"):visible').count()).toBe(1);
  expect(await page.locator('app-ticker-block:visible').count()).toBe(1);
  expect(await page.getByRole('button', { name: 'View Menu' }).isVisible()).toBe(false);
  // Large enough for a sheet, also where the browser doesn't tell the size of its paper
  const readGrowth = async () => (await box(LABEL)).height / heightOnScreen;
  // Compares with the height measured on the screen before: a name 20 px high there has to be more
  // than 24 px high here.
  await expect.poll(readGrowth).toBeGreaterThan(1.2);
  const label = await box(LABEL);
  expect(label.x).toBeGreaterThan(model.x + model.width / 2);
  expect(label.x + label.width).toBeLessThan(model.x + model.width);

  // Safari prints nothing that the graphics card has drawn, and takes the window for the paper
  const readMiddle = () =>
    page.locator('canvas:visible').evaluate((canvas: HTMLCanvasElement) => {
      const { width, height } = canvas;
      // A canvas that already draws with WebGL gives null for '2d', so this stays undefined until
      // a copy in plain pixels is shown instead. The fourth value is the opacity, and 255 means
      // that the middle of the copy is really painted.
      return canvas.getContext('2d')?.getImageData(width / 2, height / 2, 1, 1).data[3];
    });
  await expect.poll(readMiddle).toBe(255);
  // Stands for paper narrower than the window. With 700 px the text no longer fits beside the
  // model and has to start below it.
  const paperWidth = await page.addStyleTag({ content: 'html { width: 700px }' });
  const upright = await box('#theCanvas');
  expect(upright.x + upright.width).toBeLessThanOrEqual(700);
  // The title has no place while its page is laid out anew
  const readTitle = async () => (await page.locator('h1:visible').first().boundingBox())?.y;
  await expect.poll(readTitle).toBeGreaterThanOrEqual(upright.y + upright.height);
  await paperWidth.evaluate((style) => (style as HTMLElement).remove());

  // What the page has switched in the panel, it has switched on paper
  await page.evaluate(() => {
    Orvex.rpc.call(null, 'ui.setDisplay', { legend: false, labelList: true });
  });
  await page.locator('app-view-labels:visible').waitFor();
  expect(await page.locator(':text-is("Blood rich in oxygen"):visible').count()).toBe(0);

  // and lists only labels that the picture shows
  const lists = { Left_Ventricle_7101: ['Labels', 'Right atrium'], Right_Atrium_7096: [] };
  // Nothing is shown again between the rounds, so the hidden structures add up. Without the left
  // ventricle the heading and 'Right atrium' remain; without both, even the heading has to go. The
  // number of labels on the screen is awaited first, so that the list is printed from the new
  // state.
  for (const [hidden, list] of Object.entries(lists)) {
    await page.emulateMedia({ media: 'screen' });
    const objects = { [`maleAdult_standard-${hidden}_ID`]: false };
    await page.evaluate((params) => Orvex.rpc.call(null, 'scene.showObjects', params), objects);
    const shown = page.locator('.label--shown');
    await expect.poll(() => shown.count()).toBe(list.length ? 1 : 0);
    await page.emulateMedia({ media: 'print' });
    const texts = page.locator('.view-panel__label:visible, .view-labels__title:visible');
    await expect.poll(() => texts.allTextContents()).toEqual(list);
  }

  // Without a text, the model has the paper to itself
  await page.emulateMedia({ media: 'screen' });
  await page.evaluate(() => Orvex.rpc.call(null, 'ui.setDisplay', { all: false }));
  const readWidth = async () => (await box('#theCanvas')).width;
  // Tries the present size and then a narrow, upright one. In both, the model has to be as wide as
  // the window on the screen and on paper alike.
  for (const size of [paper, { width: 600, height: 800 }]) {
    await page.setViewportSize(size);
    await expect.poll(readWidth).toBe(size.width);
    await page.emulateMedia({ media: 'print' });
    await expect.poll(readWidth).toBe(size.width);
    await page.emulateMedia({ media: 'screen' });
  }
});

it('prints the whole text also in a frame, and the model above it', async () => {
  // Only the origin of this address matters: setContent replaces what it shows, and the frame's
  // path is resolved against it.
  const { page, close } = await openPage('/orvex-api.min.js');
  onTestFinished(close);
  await page.setContent(`<iframe src="/sdk/?id=${HEART}" width="900" height="400"></iframe>`);
  // The page itself is frame 0, so the viewer is frame 1.
  const viewer = page.frames()[1];
  await viewer.getByRole('button', { name: 'Left ventricle' }).first().waitFor();
  await waitForRest(viewer);

  await page.emulateMedia({ media: 'print' });
  const measure = (selector: string) =>
    viewer
      .locator(selector)
      .first()
      .evaluate((element) => element.getBoundingClientRect().toJSON() as DOMRect);
  const readNameHeight = async () => (await measure('.label__title')).height;
  await expect.poll(readNameHeight).toBeGreaterThan(15); // 7 pt
  const model = await measure('#theCanvas');
  expect(model.height).toBeGreaterThan(150);
  expect((await measure('h1:visible')).top).toBeGreaterThanOrEqual(model.bottom);
  const readEnd = async () => (await measure(':text-is("Blood poor in oxygen"):visible')).bottom;
  expect(await readEnd()).toBeLessThan(400);

  // A text that would take more than three quarters of it gets smaller
  await page.emulateMedia({ media: 'screen' });
  // The name is 22 px high on the screen. Waiting for that makes sure that the print layout has
  // been undone before the frame gets another height.
  await expect.poll(readNameHeight).toBe(22);
  await page.locator('iframe').evaluate((frame) => (frame.style.height = '250px'));
  await page.emulateMedia({ media: 'print' });
  await expect.poll(readEnd).toBeLessThan(250);

  // and runs on in the next column
  await page.emulateMedia({ media: 'screen' });
  const paragraph = viewer.getByText('First the two atria');
  await paragraph.evaluate((element) => (element.textContent = 'And it beats again. '.repeat(80)));
  await page.emulateMedia({ media: 'print' });
  const readHeight = () => viewer.evaluate(() => document.documentElement.scrollHeight);
  // A text that simply ran on downwards would make the document taller than the frame. Columns
  // side by side leave it at 250 px.
  await expect.poll(readHeight).toBe(250);

  // What people have drawn around a name stays there
  await page.emulateMedia({ media: 'screen' });
  await page.locator('iframe').evaluate((frame) => (frame.style.height = '400px'));
  await viewer.getByRole('button', { name: 'View Menu' }).click();
  await viewer.getByRole('menuitem', { name: 'Draw' }).click();
  await viewer.getByRole('button', { name: 'Close Whiteboard' }).waitFor();
  // Gives the place as a share of the drawing's width, so that it can be compared although
  // printing changes the sizes: 300 px into a drawing 900 px wide is 0.33. With one digit,
  // toBeCloseTo allows a difference of less than 0.05.
  const readPlace = async () => {
    const [name, drawing] = [await measure('.label__title'), await measure('.view-whiteboard')];
    return (name.left - drawing.left) / drawing.width;
  };
  await waitForRest(viewer);
  const place = await readPlace();
  await page.emulateMedia({ media: 'print' });
  await expect.poll(readPlace).toBeCloseTo(place, 1);

  // and what they are writing, without its grips
  await page.emulateMedia({ media: 'screen' });
  await viewer.getByRole('button', { name: 'Text', exact: true }).click();
  await page.keyboard.press('Escape');
  await viewer.locator('.view-whiteboard').click({ position: { x: 60, y: 150 } });
  const grip = viewer.locator('.whiteboard-label__handle').first();
  // The grip has to be there on the screen first, or its absence on paper would show nothing.
  await grip.waitFor();
  await page.keyboard.type('Look');
  await page.emulateMedia({ media: 'print' });
  expect([await viewer.getByText('Look').isVisible(), await grip.isVisible()]).toEqual([
    true,
    false,
  ]);
});

it('prints frames that are small, narrow, or hidden on the screen', async () => {
  const { page, problems, close } = await openPage('/orvex-api.min.js');
  onTestFinished(close);
  await page.setContent(
    `<details><iframe src="/sdk/?id=${HEART}" width="440" height="330"></iframe></details>`,
  );
  // Hides the frame on the screen in a second way, besides the closed details element. This one
  // doesn't apply to paper, so once the details are open the frame appears only in print.
  const hide = await page.addStyleTag({ content: '@media screen { iframe { display: none } }' });
  const viewer = page.frames()[1];
  // Measures inside the frame, so top 0 is the frame's own edge; boundingBox would count from the
  // page around it. With several matches it takes the last one, which suits lists whose end has to
  // fit.
  const box = (selector: string) =>
    viewer
      .locator(selector)
      .last()
      .evaluate((element) => {
        const { top, bottom, width, height } = element.getBoundingClientRect();
        return { top, bottom, width, height };
      });
  const call = (name: string, params?: object) =>
    viewer.evaluate(([name, params]) => void Orvex.rpc.call(null, name, params), [
      name,
      params,
    ] as const);

  // Asks whether the name exists before using it, since the frame's script may not have run yet
  // and evaluate would throw.
  const isThere = () => viewer.evaluate(() => 'Orvex' in window && Orvex.renderer.canIRender());
  await expect.poll(isThere, { timeout: 60_000 }).toBe(true);
  // Forgets what was reported while loading, so that the check below sees only what printing
  // causes. The frame is still hidden at that point.
  problems.splice(0);
  await page.pdf();
  expect(problems).toEqual([]);
  await page.locator('details').evaluate((details) => details.toggleAttribute('open'));
  await page.emulateMedia({ media: 'print' });
  await expect.poll(async () => (await box('#theCanvas')).height).toBeGreaterThan(200);

  // The model stays as large as on the screen, above its title, and has the names for which the screen has no room
  await page.emulateMedia({ media: 'screen' });
  await hide.evaluate((style) => (style as HTMLElement).remove());
  // The frame is 440 by 330 px, and the model takes the upper 266. That leaves 64 px, in which the
  // title has to fit on paper.
  const shown = { top: 0, bottom: 266, width: 440, height: 266 };
  await expect.poll(() => box('#theCanvas')).toEqual(shown);
  const name = viewer.locator('.label__title', { hasText: 'Left ventricle' });
  // The name must be missing on the screen first: its appearance below is then due to printing.
  await name.waitFor({ state: 'hidden' });
  await page.emulateMedia({ media: 'print' });
  await expect.poll(() => box('#theCanvas')).toEqual(shown);
  await name.waitFor();
  const title = await box('h1:visible');
  expect(title.top).toBeGreaterThan(266);
  expect(title.bottom).toBeLessThan(330);

  // No line strikes out a name, also where a page has added some
  await page.emulateMedia({ media: 'screen' });
  // These come on top of the story's own labels and crowd the small picture, so that lines and
  // names are likely to meet.
  const structures = {
    'Right ventricle': 'Right_Ventricle_7098',
    Aorta: 'Aortic_Arch_3768',
    'Pulmonary trunk': 'Pulmonary_Trunk_8612',
    'Pumps to the body': 'Left_Ventricle_7101',
    'Right atrium': 'Right_Atrium_7096',
  };
  for (const [title, id] of Object.entries(structures)) {
    await call('annotations.create', { title, objectId: `maleAdult_standard-${id}_ID` });
  }
  await waitForRest(viewer);
  await page.emulateMedia({ media: 'print' });
  expect(await viewer.locator('.label').evaluateAll(findStruckNames)).toEqual([]);

  // A question has all its answers
  await page.emulateMedia({ media: 'screen' });
  await call('quiz.set', { startNumber: 3, endNumber: 3 });
  await call('quiz.enter');
  await viewer.getByText('Name the numbered parts').first().waitFor();
  await page.emulateMedia({ media: 'print' });
  // The last slot is measured, so if it ends above 330 the ones before it have room too. The model
  // must not pay for that with all of its height, which is checked next.
  await expect.poll(async () => (await box('.view-quiz-slot')).bottom).toBeLessThan(330);
  expect((await box('#theCanvas')).height).toBeGreaterThan(80);

  // Without a text, the model stands in the middle
  await page.emulateMedia({ media: 'screen' });
  await call('quiz.exit');
  await call('ui.setDisplay', { all: false });
  const whole = { top: 0, bottom: 330, width: 440, height: 330 };
  await expect.poll(() => box('#theCanvas')).toEqual(whole);
  await page.emulateMedia({ media: 'print' });
  await page.locator('iframe').evaluate((frame) => (frame.style.height = '530px'));
  // The frame grows to 530 px while printing, but the model keeps its 330. The remaining 200 px
  // are shared equally, so it runs from 100 to 430.
  await expect.poll(() => box('#theCanvas')).toEqual({ ...whole, top: 100, bottom: 430 });
});

it('prints the text below the model where the paper makes a frame narrower', async () => {
  const { page, close } = await openPage('/orvex-api.min.js');
  onTestFinished(close);
  await page.setContent(`
    <style>@media print { iframe { width: 460px } }</style>
    <iframe src="/sdk/?id=${HEART}" width="800" height="520"></iframe>
  `);
  const viewer = page.frames()[1];
  const box = async (selector: string) => (await viewer.locator(selector).last().boundingBox())!;
  await viewer.getByRole('button', { name: 'Left ventricle' }).first().waitFor();
  await viewer.getByRole('button', { name: 'Open Info Panel' }).click();
  await expect.poll(async () => (await box('#theCanvas')).height).toBeLessThan(300);
  await waitForRest(viewer);

  await page.emulateMedia({ media: 'print' });
  await expect.poll(async () => (await box('#theCanvas')).width).toBeCloseTo(460, 0);
  // Gives the space above the model and the space below the last line of text. Both boxes count
  // from the outer page, so the frame's own position is taken off.
  const readMargins = async () => {
    const frame = (await page.locator('iframe').boundingBox())!;
    const end = await box(':text-is("Blood poor in oxygen"):visible');
    return [(await box('#theCanvas')).y - frame.y, frame.y + frame.height - end.y - end.height];
  };
  // Accepts margins that differ by less than 30 px, such as 40 and 60. The limit of 100 for the
  // upper one keeps two large but equal margins from passing.
  const isCentred = ([above, below]: number[]) => Math.abs(above - below) < 30 && above < 100;
  await expect.poll(readMargins).toSatisfy(isCentred);
  // A title beside the model could start near its top. Lying more than 150 px lower, it has to be
  // below.
  expect((await box('h1:visible')).y).toBeGreaterThan((await box('#theCanvas')).y + 150);
});

it.each([600, 400])(
  'prints all of a frame that Firefox narrows in a copy, %i px high',
  async (height) => {
    const { page, close } = await openPage('/orvex-api.min.js');
    onTestFinished(close);
    await page.setViewportSize({ width: 1366, height: 768 });
    await page.setContent(
      `<iframe src="/sdk/?id=${HEART}" width="1334" height="${height}"></iframe>`,
    );
    const viewer = page.frames()[1];
    await viewer.getByRole('button', { name: 'Left ventricle' }).first().waitFor();
    await waitForRest(viewer);

    await page.emulateMedia({ media: 'print' });
    const picture = viewer.locator('canvas.engine__picture');
    const readWidth = () => picture.evaluate((canvas: HTMLCanvasElement) => canvas.width);
    // Waits until the picture for paper has been drawn at its wide size, before the frame is
    // narrowed.
    await expect.poll(readWidth).toBeGreaterThan(800);
    // Narrowing and measuring happen in one synchronous call, so no resize listener or observer
    // can run in between. What is measured is what the style sheets alone make of the 664 px.
    const sizes = await viewer
      .locator(':text-is("Blood poor in oxygen"):visible')
      .evaluate((end) => {
        // No script hears of it there.
        (window.frameElement as HTMLElement).style.width = '664px';
        const model = document.querySelector('canvas.engine__picture')!.getBoundingClientRect();
        const { height, bottom } = end.getBoundingClientRect();
        return { height, bottom, right: model.right, width: innerWidth };
      });
    expect(sizes.width).toBe(664);
    // An element that isn't displayed has an empty box at 0, which would pass the check of its
    // lower edge below.
    expect(sizes.height).toBeGreaterThan(0);
    expect(sizes.right).toBeLessThanOrEqual(sizes.width);
    expect(sizes.bottom).toBeLessThan(height);
  },
);

it('prints the text of a wide frame beside the model, as on the screen', async () => {
  const { page, close } = await openPage('/orvex-api.min.js');
  onTestFinished(close);
  await page.setContent(`<iframe src="/sdk/?id=${HEART}" width="960" height="540"></iframe>`);
  const viewer = page.frames()[1];
  const box = async (selector: string) => (await viewer.locator(selector).last().boundingBox())!;
  await viewer.getByRole('button', { name: 'Left ventricle' }).first().waitFor();
  await waitForRest(viewer);

  await page.emulateMedia({ media: 'print' });
  await expect.poll(async () => (await box('#theCanvas')).width).toBeGreaterThan(550);
  const frame = (await page.locator('iframe').boundingBox())!;
  // Holds when the text ends to the left of the model and above the lower edge of the frame. It
  // measures anew on each call, because the model can still move while this is polled.
  const isBesideModel = async (selector: string) => {
    const { x, y, width, height } = await box(selector);
    return x + width <= (await box('#theCanvas')).x && y + height <= frame.y + frame.height;
  };
  const lastLine = ':text-is("Blood poor in oxygen"):visible';
  await expect.poll(() => isBesideModel(lastLine)).toBe(true);

  await page.emulateMedia({ media: 'screen' });
  await viewer.evaluate(() => {
    void Orvex.rpc.call(null, 'quiz.set', { startNumber: 2, endNumber: 2 });
    void Orvex.rpc.call(null, 'quiz.enter');
  });
  // The question is awaited on the screen before the media type changes, so that printing starts
  // from a finished quiz page.
  await viewer.getByText('How many chambers').first().waitFor();
  await page.emulateMedia({ media: 'print' });
  await expect.poll(() => isBesideModel('.view-quiz-choice')).toBe(true);
});

it("prints the story's own names elsewhere where a page's texts leave them no room", async () => {
  const { page, close } = await openPage('/orvex-api.min.js');
  onTestFinished(close);
  await page.setContent(`
    <style>@media print { iframe { width: 682px } }</style>
    <iframe src="/sdk/?id=${HEART}" width="1000" height="400"></iframe>
  `);
  const viewer = page.frames()[1];
  await viewer.getByRole('button', { name: 'Left ventricle' }).first().waitFor();
  const texts = {
    'Pulmonary trunk': [
      'Leads blood that is poor in oxygen to both lungs.',
      'Pulmonary_Trunk_8612',
    ],
    'Aortic arch': [
      'The largest artery. All blood for the body goes through it.',
      'Aortic_Arch_3768',
    ],
  };
  // With their descriptions these two labels are far larger than plain names, and on paper the
  // frame shrinks from 1000 to 682 px as well.
  for (const [title, [description, id]] of Object.entries(texts)) {
    const label = { title, description, objectId: `maleAdult_standard-${id}_ID` };
    await viewer.evaluate((label) => void Orvex.rpc.call(null, 'annotations.create', label), label);
  }
  await viewer.getByText('Aortic arch').first().waitFor();
  await waitForRest(viewer);

  await page.emulateMedia({ media: 'print' });
  const canvas = viewer.locator('#theCanvas');
  // A model narrower than 500 of the 682 px shows that the layout for paper has taken over. Only
  // then is it worth looking for struck names.
  await expect.poll(async () => (await canvas.boundingBox())!.width).toBeLessThan(500);
  await expect.poll(() => viewer.locator('.label').evaluateAll(findStruckNames)).toEqual([]);
});

it('prints neither the search, nor where the keyboard aims, nor the black behind a full screen', async () => {
  const { page, close } = await openPage(`/sdk/?id=${HEART}`);
  onTestFinished(close);
  await page.getByRole('button', { name: 'Left ventricle' }).first().waitFor();
  await page.keyboard.press('Control+Enter');
  await page.waitForFunction(() => document.fullscreenElement);
  await page.keyboard.press('/');
  const search = page.getByRole('searchbox');
  await search.waitFor();
  const aim = page.getByRole('button', { name: 'Select the structure in the middle' });
  await aim.focus();
  // With this option an element of opacity 0 counts as invisible, which Playwright's isVisible
  // would still call visible.
  const isAimSeen = () => aim.evaluate((it) => it.checkVisibility({ opacityProperty: true }));
  // Has to be seen on the screen while it has the focus, or its absence on paper would show
  // nothing.
  expect(await isAimSeen()).toBe(true);

  await page.emulateMedia({ media: 'print' });
  expect(await search.isVisible()).toBe(false);
  expect(await isAimSeen()).toBe(false);
  // Browsers paint the backdrop of a full screen black by default, and it would cover the sheet.
  // Fully transparent is what is expected here.
  const ground = await page.evaluate(() => {
    return getComputedStyle(document.fullscreenElement!, '::backdrop').backgroundColor;
  });
  expect(ground).toBe('rgba(0, 0, 0, 0)');
});

it('prints the whole model of the library, and below it the whole list', async () => {
  const { page, close } = await openPage('/library.html', { width: 1100, height: 650 });
  onTestFinished(close);
  // The list has to start empty for the nine views posted below to make '9 found'.
  await page.getByText('0 found').waitFor();
  const { href } = new URL('/ws/user/bookmark/v4/save', page.url());
  for (let n = 0; n < 9; n++) await page.request.post(href, { data: { name: `View ${n}` } });
  await page.getByRole('button', { name: 'Find' }).click();
  await page.getByText('9 found').waitFor();
  await page.getByRole('button', { name: 'Left ventricle' }).first().waitFor();

  await page.emulateMedia({ media: 'print' });
  const box = async (selector: string) => (await page.locator(selector).first().boundingBox())!;
  const model = await box('#theCanvas');
  expect(model.x).toBeGreaterThanOrEqual(0);
  expect(model.x + model.width).toBeLessThanOrEqual(1100);
  expect((await box('h1')).y).toBeGreaterThanOrEqual(model.y + model.height);
  const end = await box('li:last-child');
  const length = await page.evaluate(() => document.documentElement.scrollHeight);
  // If the list scrolled in a box of its own, its last entry could lie beyond the end of the
  // document and would be cut off on paper.
  expect(length).toBeGreaterThanOrEqual(end.y + end.height);
});

/**
 * Returns the texts of labels whose title is crossed by the line of another label. evaluateAll
 * sends its source to the page, so it can use nothing from outside itself.
 */
function findStruckNames(labels: Element[]): string[] {
  const find = (label: Element, part: string) =>
    label.querySelector(`.label__${part}`)!.getBoundingClientRect();
  // Turns each line into points from the middle of its pin to the far corner of the wire's box.
  // With the pin at x = 100 and a box from 100 to 160, dx is 260 - 200 = 60; with a box from 40 to
  // 100 it is -60. So the same formula serves lines in any direction.
  const lines = labels.map((label) => {
    const [pin, wire] = [find(label, 'pin'), find(label, 'wire')];
    const [x, y] = [pin.x + pin.width / 2, pin.y + pin.height / 2];
    // It runs from there to the opposite corner of its box.
    const [dx, dy] = [wire.left + wire.right - 2 * x, wire.top + wire.bottom - 2 * y];
    return Array.from({ length: 100 }, (_, step) => [x + (dx * step) / 100, y + (dy * step) / 100]);
  });
  // Skips the label's own line, which may well end at its title. The 2 px taken off above and
  // below let a line graze the title's box without counting.
  const isStruck = (label: Element, index: number) => {
    const { left, right, top, bottom } = find(label, 'title');
    return lines.some(
      (line, other) =>
        other !== index &&
        line.some(([x, y]) => x > left && x < right && y > top + 2 && y < bottom - 2),
    );
  };
  return labels.filter(isStruck).map((label) => label.textContent);
}
