/*
 * Checks which parts of the viewer's interface show up for wishes made in the address, by the page
 * around it, by the chapter or through a quiz. Each row loads a lesson page with the viewer in a
 * frame, brings up a structure's name and the menu where it can, and compares what is visible with
 * the usual set. The route handlers read the shared wishes while the page loads, so the test sets
 * them before goto.
 */
import type { Frame } from 'playwright';
import { HEART, openPage, type OpenPage } from './story-page';

/**
 * Lives in the lesson page's own script, so only code that evaluate runs there can use it.
 */
declare const api: {
  send(procedure: string, params: unknown, callback: (answer: unknown) => void): void;
};

/** All who have a say in what the viewer shows. */
interface Wishes {
  /**
   * Become query parameters of the frame, so false arrives as text.
   */
  address?: Record<string, any>;
  /**
   * Sent with ui.setDisplay once the scene has loaded.
   */
  page?: object;
  /**
   * Written into the first chapter of the story as its ui.config.
   */
  chapter?: object;
  quiz?: boolean;
}

/**
 * The order of these keys is the order of the names in the expected strings.
 */
const ELEMENTS = {
  audio: 'app-engine-audio button',
  camera: 'app-engine-camera-bar button',
  column: 'app-view-column-container app-view-column',
  drawer: 'app-view-drawer .view-drawer',
  labelList: 'app-view-labels button',
  legend: 'app-view-legend li',
  logo: 'app-view-logo .view-logo',
  undo: 'app-view-undo button',
  // On the model
  labels: 'app-story-label .label__pin',
  name: '.context-label__header',
  nameActions: '.context-label app-node-actions button',
  nameInfo: '.context-label__more',
  // In the toolbar
  chapters: '[aria-label="Next Chapter"]',
  play: '[aria-label$=" Animation"]',
  mediaBar: '[aria-label="Open Media Bar"]',
  tools: '[aria-label="Explore"]',
  // In the menu
  menu: 'app-view-menu button',
  draw: '[role=menuitem]:has-text("Draw")',
  fullscreen: '[role=menuitem]:has-text("Fullscreen")',
  help: '[role=menuitem]:has-text("Help")',
  hideLabels: '[role=menuitem]:has-text("Hide Labels")',
  layers: '[role=menuitem]:has-text("Layers")',
  search: '[role=menuitem]:has-text("Search")',
};
/** They come only when they are asked for. */
const UNASKED = ['drawer', 'labelList', 'nameInfo', 'mediaBar'];
/**
 * A point in the window. The frame fills it without margin or border, so the same point holds
 * inside the viewer.
 */
const HEART_MUSCLE = [700, 530] as const;
const SLOWLY = { interval: 500, timeout: 60_000 };

let lesson: OpenPage;
let wishes: Wishes;

beforeAll(async () => {
  lesson = await openPage('/orvex-api.min.js');
  await lesson.page.route('**/lesson', (route) =>
    route.fulfill({
      contentType: 'text/html',
      body: `
        <style>body { margin: 0 } iframe { border: 0; width: 100vw; height: 100vh }</style>
        <iframe id="viewer" src="/sdk/?${new URLSearchParams({ id: HEART, ...wishes.address })}"></iframe>
        <script src="/orvex-api.min.js"></script>
        <script>
          const api = new OrvexAPI({ iframeId: 'viewer' });
          const loaded = new Promise((resolve) => api.on('scene.loaded', resolve));
        </script>`,
    }),
  );
  // A chapter with something for every element, and another one to go to.
  await lesson.page.route('**/heart.json', async (route) => {
    const response = await route.fetch();
    const story = await response.json();
    const [first, , second, { visibilityLayers }] = story.chapters;
    // Leaves two chapters, the first and the third, and the first borrows the layers of the
    // fourth. Without a wish for the chapter, config is undefined and drops out of the JSON.
    story.chapters = [{ ...first, visibilityLayers, ui: { config: wishes.chapter } }, second];
    await route.fulfill({ response, json: story });
  });
});
afterAll(() => lesson?.close());

const call = (procedure: string, params: unknown) =>
  lesson.page.evaluate(
    ([name, value]) => new Promise((resolve) => api.send(name as string, value, resolve)),
    [procedure, params] as const,
  );

/**
 * For example, off('ui-info ui-menu') gives { 'ui-info': false, 'ui-menu': false }.
 */
const setAll = (names: string, isOn: boolean) =>
  Object.fromEntries(names.split(' ').map((name) => [name, isOn]));
const on = (names: string) => setAll(names, true);
const off = (names: string) => setAll(names, false);

/** Comes late enough after another tap not to make a double tap of the two. */
async function tapHeart(): Promise<void> {
  await lesson.page.waitForTimeout(400);
  await lesson.page.mouse.click(...HEART_MUSCLE);
}

/** Taps and deletes until something is gone: a viewer that has just come up may miss the first. */
async function hideStructure(viewer: Frame): Promise<void> {
  const countShown = () => viewer.evaluate(() => Object.keys(Orvex.scene.enabledObjects).length);
  const before = await countShown();
  // Polling repeats the tap and the key together, so more than one structure may go; any drop in
  // the count is enough.
  const hide = async () => {
    await tapHeart();
    await lesson.page.keyboard.press('Delete');
    return countShown();
  };
  await expect.poll(hide, SLOWLY).toBeLessThan(before);
}

/** Elements that came (+) and went (-) by what was wished for. */
async function readChanges(viewer: Frame): Promise<string> {
  const changes = Object.entries(ELEMENTS).map(async ([name, selector]) => {
    const isVisible = await viewer.locator(selector).first().isVisible();
    // Reports only what differs from the usual set. A visible drawer compares true with true and
    // gives +drawer, a hidden logo false with false and gives -logo, and a visible logo gives
    // nothing.
    return isVisible === UNASKED.includes(name) ? [`${isVisible ? '+' : '-'}${name}`] : [];
  });
  return (await Promise.all(changes)).flat().join(' ');
}

// An empty string stands for the usual set. The address spells its wishes with a ui- prefix, while
// the page and the chapter use plain names, some of them different words.
it.each<[Wishes, string]>([
  [{}, ''],

  [
    { address: on('ui-label-list ui-anatomy-descriptions ui-scrubber') },
    '+labelList +nameInfo +mediaBar',
  ],
  [
    {
      address: off(
        'ui-audio ui-nav ui-legend ui-logo ui-undo ui-context-actions ui-tools ui-layers ui-search',
      ),
    },
    '-audio -camera -legend -logo -undo -nameActions -tools -layers -search',
  ],
  [
    { address: off('ui-anatomy-labels ui-tour ui-whiteboard ui-fullscreen ui-help') },
    '-name -nameActions -chapters -draw -fullscreen -help',
  ],
  [
    { address: off('ui-info ui-labels ui-toolbar ui-menu') },
    '-column -legend -labels -name -nameActions -chapters -play -tools -menu -draw -fullscreen -help -hideLabels -layers -search',
  ],
  [{ address: { 'ui-layout': 'drawer', 'ui-media-controls': 'none' } }, '-column +drawer -play'],

  [{ page: on('labelList anatomyDescriptions scrubber') }, '+labelList +nameInfo +mediaBar'],
  [
    { page: off('audio nav legend logo undo contextActions tools visibilityLayers objectTree') },
    '-audio -camera -legend -logo -undo -nameActions -tools -layers -search',
  ],
  [
    { page: off('anatomyLabels tour playPause whiteboard fullscreen help') },
    '-name -nameActions -chapters -play -draw -fullscreen -help',
  ],
  [
    { page: off('info toolbar menu') },
    '-column -legend -chapters -play -tools -menu -draw -fullscreen -help -hideLabels -layers -search',
  ],

  [{ chapter: on('scrubber') }, '+mediaBar'],
  [
    {
      chapter: off(
        'info nav contextActions playPause whiteboard fullscreen visibilityLayers objectTree',
      ),
    },
    '-camera -column -legend -nameActions -play -draw -fullscreen -layers -search',
  ],

  [{ quiz: true }, '-legend -labels -name -nameActions -chapters -hideLabels -search'],
])('%j: %s', async (asked, changes) => {
  wishes = asked;
  const { page } = lesson;
  await page.goto(new URL('/lesson', page.url()).href);
  // This promise is made in the page's script, so it also resolves when the scene was loaded
  // before this line.
  await page.evaluate('loaded');
  if (asked.page) await call('ui.setDisplay', asked.page);
  if (asked.quiz) await call('quiz.enter', {});
  const viewer = page.frames()[1];

  // Something to undo, a structure's name, and all that the menu offers
  if (!changes.includes('-undo')) await hideStructure(viewer);
  await tapHeart();
  const menu = viewer.locator(ELEMENTS.menu);
  // Some wishes take the menu away, and its entries then count as gone.
  if (await menu.isVisible()) {
    await menu.click();
    await viewer.getByRole('menuitem', { name: 'Settings' }).click();
  }
  // Elements may come and go with a delay, so the comparison is repeated until it holds, for up to
  // 60 seconds.
  await expect.poll(() => readChanges(viewer), SLOWLY).toBe(changes);
});
