import type { Frame, Locator, Page, Route } from 'playwright';
import { startBackend } from '../backend/server';
import { startBrowser } from './browser';

export const HEART = 'production/maleAdult/heart';

export interface OpenPage {
  page: Page;
  /** Whatever went wrong on the page so far: exceptions, errors on the console, fatal reports, missing files. */
  problems: string[];
  /** The error reports that the back end has received. */
  reports: string[];
  close(): Promise<void>;
}

/** A small copy of what the canvas shows: red, green and blue of each point, row by row. */
export type Picture = number[];

const VIEWPORT = { width: 1280, height: 800 };
/** On a busy machine, a story can take this long to come, in ms. */
const PATIENCE = 100_000;
/** The engine warns of the browser that tests run in. */
const EXPECTED = /software renderer/;
/** The browser only warns of WebGL calls that do nothing. */
const INVALID_CALL = /INVALID_\w+/;

/** Opens an address of the viewer, or a file, in a browser and with a back end of its own. */
export async function openPage(
  path: string,
  viewport = VIEWPORT,
  flags: string[] = [],
): Promise<OpenPage> {
  const backend = await startBackend();
  const browser = await startBrowser(flags);
  const page = await browser.newPage({ viewport });
  page.setDefaultTimeout(PATIENCE);
  const problems: string[] = [];
  page.on('pageerror', (error) => problems.push(error.stack ?? error.message));
  page.on('requestfailed', (request) => problems.push(`No answer: ${request.url()}`));
  page.on('console', (message) => {
    const text = message.text();
    const isProblem = message.type() === 'error' || INVALID_CALL.test(text);
    if (isProblem && !EXPECTED.test(text)) problems.push(text);
  });
  await page.goto(new URL(path, backend.address).href);
  return {
    page,
    problems,
    reports: backend.reports,
    async close() {
      await browser.close();
      backend.close();
    },
  };
}

/** Opens the plain engine page with a story. */
export async function openStory(story: string, viewport = VIEWPORT): Promise<OpenPage> {
  const open = await openPage(`/?story=${story}`, viewport);
  await open.page.evaluate(() => {
    Plexora_error.setFatalErrorHandler((record) => console.error('Fatal', JSON.stringify(record)));
  });
  await open.page.waitForSelector('body[data-ready]');
  return open;
}

/** Takes the story away with all that it has loaded. */
export async function destroyStory(page: Page, moduleId: string): Promise<void> {
  await page.evaluate((id) => {
    const { modules } = Orvex;
    const kinds = ['tweens', 'reflections', 'lights', 'geometries', 'materials', 'morphs'];
    modules.unload(id, modules.modules[id].rootObjects, kinds);
    modules.deactivate(id);
    modules.destroy(id);
  }, moduleId);
}

/** Brings a story in, and shows its first chapter. */
export async function loadStory(page: Page, moduleId: string): Promise<void> {
  await page.evaluate(async (id) => {
    const { modules, renderer } = Orvex;
    const types = ['tweens', 'reflections', 'lights', 'geometry', 'material', 'transform', 'morph'];
    const finish = (step: (done: () => void) => void) => new Promise<void>(step);
    await finish((done) => modules.fetch(id, done));
    await finish((done) => modules.create(id, modules.moduleData[id], done));
    await finish((done) => modules.activate(id, 0, {}, done));
    await finish((done) => modules.load(id, modules.modules[id].rootObjects, types, done));
    renderer.enableRender();
  }, moduleId);
}

/** Waits until no flight moves the camera, and the last frame shows where it stands. */
export async function waitForRest(page: Page | Frame): Promise<void> {
  await page.waitForFunction(() => {
    const { camera } = Orvex.renderer;
    return !camera.lock && !camera.changed && camera.rested;
  });
}

/** Whether the window shows it from top to bottom. */
export function isInView(element: Locator): Promise<boolean> {
  return element.evaluate((box) => {
    const { top, bottom } = box.getBoundingClientRect();
    return top >= 0 && Math.floor(bottom) <= innerHeight;
  });
}

/** Presses a button, and once more by keyboard before the back end answers at that address. */
export async function pressWhileBusy(button: Locator, address: string): Promise<void> {
  const page = button.page();
  const pressAgain = async (route: Route) => {
    await page.locator('[aria-disabled=true]:enabled:focus').waitFor();
    await page.keyboard.press('Enter');
    await route.continue();
  };
  await page.route(address, pressAgain, { times: 1 });
  await button.click();
}

/** Draws a frame and copies it. */
export function readPicture(page: Page | Frame): Promise<Picture> {
  return page.evaluate(() => {
    const copy = new OffscreenCanvas(96, 64);
    const context = copy.getContext('2d')!;
    Orvex.renderer.prepareFrame();
    Orvex.renderer.forceRenderFrame();
    context.drawImage(Orvex.renderer.getScene().getCanvas(), 0, 0, copy.width, copy.height);
    const { data } = context.getImageData(0, 0, copy.width, copy.height);
    return [...data].filter((_, index) => index % 4 < 3);
  });
}

/** The share of the picture that differs visibly, from 0 to 1. */
export function compare(one: Picture, other: Picture): number {
  let differing = 0;
  for (let at = 0; at < one.length; at += 3) {
    const isDifferent = [0, 1, 2].some((channel) => {
      return Math.abs(one[at + channel] - other[at + channel]) > 12;
    });
    if (isDifferent) differing++;
  }
  return differing / (one.length / 3);
}
