/*
 * Drives the heart story in a browser page and judges it mostly by comparing pictures of the
 * canvas from before and after an action. The tests share one page, so each first opens the
 * chapter it needs, and several scrub to a fixed moment to make their pictures comparable. The
 * helpers at the end click buttons, move the timeline and check label pins, mostly through the
 * page's Orvex object.
 */
import { mkdirSync } from 'node:fs';
import type { Page } from 'playwright';
import { CHAPTERS } from './heart-chapters';
import { compare, openStory, readPicture, waitForRest, type OpenPage } from './story-page';

/** Pictures to look at. */
const ARTEFACTS = '.cache/test-artefacts';
/** Moments in which the heart is wide and drawn together, in seconds of each chapter. */
const WIDE = 0.7;
const CONTRACTED = 3.2;
/** A place on the canvas that the right ventricle covers while the heart beats. */
const VENTRICLE = [480, 455] as const;
/**
 * Limits for the result of compare: below this one two pictures count as the same, above the next
 * as different. A result between them, such as 0.005, fails both kinds of check.
 */
const NO_CHANGE = 0.001;
const CLEAR_CHANGE = 0.01;

let story: OpenPage;

beforeAll(async () => {
  mkdirSync(ARTEFACTS, { recursive: true });
  story = await openStory('heart');
});
afterEach(() => expect(story.problems).toEqual([]));
// The story is still undefined if opening it failed; the optional call keeps that first error from
// being followed by a second.
afterAll(() => story?.close());

it.each(CHAPTERS)('plays and scrubs $name', async ({ name, labels, moves }) => {
  const { page } = story;
  await openChapter(name);
  expect(await chapterButton(name).getAttribute('class')).toBe('current');
  // Playback must get past 2.5 seconds of the chapter without any scrubbing: with a chapter start
  // of 10, the wait ends once the time exceeds 12.5.
  await page.waitForFunction(() => Orvex.timeline.time > Orvex.timeline._time1 + 2.5);
  expect(await page.locator('.label:visible').count()).toBe(labels);
  const place = CHAPTERS.findIndex((chapter) => chapter.name === name) + 1;
  await page.screenshot({ path: `${ARTEFACTS}/heart-${place}.png` });

  await scrub(WIDE);
  const wide = await readPicture(page);
  expect(await findMisplacedPins(page)).toEqual([]);
  // A blank canvas holds a single value. Without this check, two blank pictures would pass as a
  // chapter that rests.
  expect(new Set(wide).size).toBeGreaterThan(50);
  await scrub(CONTRACTED);
  const change = compare(wide, await readPicture(page));
  expect(await findMisplacedPins(page)).toEqual([]);
  if (moves) expect(change).toBeGreaterThan(CLEAR_CHANGE);
  else expect(change).toBeLessThan(NO_CHANGE);

  // Pins must stay in view from other angles than the chapter's own.
  for (const degrees of [30, -60]) {
    await page.evaluate((angle) => Orvex.renderer.camera.rotateY(angle), degrees);
    await waitForRest(page);
    expect(await findHiddenPins(page)).toEqual([]);
  }
});

it('plays the whole story, chapter after chapter, and stops at its end', async () => {
  await openChapter(CHAPTERS[0].name);
  const shown = await story.page.evaluate(async () => {
    const { events, timeline } = Orvex;
    const current = () => document.querySelector('#chapters .current')!.textContent!;
    // The first chapter is already open before the listener is added, so its name is noted by
    // hand.
    const names = [current()];
    const note = () => {
      // Repeated events for one chapter add one name, but a jump back to an earlier chapter adds
      // another and fails the final comparison.
      if (current() !== names.at(-1)) names.push(current());
    };
    events.on('timeline.chapters.activated', note);
    timeline.scale = 8;
    timeline.play();
    await new Promise<void>((resolve) => events.once('timeline.completed', () => resolve()));
    // Later tests use the same page, so the speed and the listener are put back.
    timeline.scale = 1;
    events.off('timeline.chapters.activated', note);
    return names;
  });
  expect(shown).toEqual(CHAPTERS.map(({ name }) => name));
});

it('turns the heart under the mouse', async () => {
  const { page } = story;
  const before = await openHeart();
  await page.mouse.move(450, 400);
  await page.mouse.down();
  await page.mouse.move(700, 430, { steps: 5 });
  await page.mouse.up();
  await waitForRest(page);
  expect(compare(before, await readPicture(page))).toBeGreaterThan(0.1);
});

it('picks a structure, makes the others x-rays, and hides it', async () => {
  const { page } = story;
  const before = await openHeart();
  const structure = page.locator('#structure');
  await page.mouse.click(...VENTRICLE);
  expect(await structure.textContent()).toContain('Right ventricle');
  const picked = await readPicture(page);
  expect(compare(before, picked)).toBeGreaterThan(CLEAR_CHANGE);

  await press('X-ray');
  await page.screenshot({ path: `${ARTEFACTS}/heart-x-ray.png` });
  expect(compare(picked, await readPicture(page))).toBeGreaterThan(CLEAR_CHANGE);
  await press('X-ray');
  // A second press must bring back the picture from before the first.
  expect(compare(picked, await readPicture(page))).toBeLessThan(NO_CHANGE);

  await press('Hide');
  expect(await structure.isHidden()).toBe(true);
  await page.mouse.click(...VENTRICLE);
  // An empty text would also lack the ventricle's name, so some name has to be there: the click
  // must reach what lay behind.
  expect(await structure.textContent()).toMatch(/\w/);
  expect(await structure.textContent()).not.toContain('Right ventricle');

  await press('Reset');
  await waitForRest(page);
  // The first picture was taken at this moment of the chapter, so the heart must be equally wide
  // again.
  await scrub(WIDE);
  expect(compare(before, await readPicture(page))).toBeLessThan(NO_CHANGE);
});

it('cuts the heart open, and picks what the cut lays bare', async () => {
  const { page } = story;
  const before = await openHeart();
  const pickDepth = () =>
    page.evaluate(([x, y]) => {
      // The function runs in the page and can't see the constants here, so the place is passed in.
      // The third coordinate of the hit serves as depth.
      return Orvex.renderer.pick.pick(x, y, { rayPick: true })!.worldPos![2];
    }, VENTRICLE);
  const depth = await pickDepth();
  await page.evaluate(() => {
    Orvex.renderer.clip.setClip({ clipId: 'front', enabled: true, progress: 0.5 });
  });
  expect(compare(before, await readPicture(page))).toBeGreaterThan(CLEAR_CHANGE);
  await page.screenshot({ path: `${ARTEFACTS}/heart-cut.png` });
  expect(await pickDepth()).toBeGreaterThan(depth + 1);
});

it('cuts off the blood with the aorta', async () => {
  const { page } = story;
  await openChapter('Blood in the aorta');
  await page.waitForFunction(() => Orvex.particles.systems['blood'].numParticles > 20);
  const whole = await readPicture(page);
  await page.evaluate(() => {
    Orvex.renderer.clip.setClip({ clipId: 'top', enabled: true, progress: 1 });
  });
  const empty = await readPicture(page);
  // Shows that there was something to cut off; otherwise a canvas blank from the start would pass
  // the next check.
  expect(new Set(whole).size).toBeGreaterThan(50);
  expect(new Set(empty).size).toBe(1);
});

it('restores a bookmark in the same page and in a new one', async () => {
  const { page } = story;
  await openHeart();
  await page.mouse.click(...VENTRICLE);
  await press('Hide');
  const captured = await readPicture(page);
  // As text, the bookmark can leave this page and be handed to another.
  const bookmark = await page.evaluate(() => JSON.stringify(Orvex.bookmarks.capture()));

  await page.evaluate(() => {
    const { renderer, scene } = Orvex;
    renderer.camera.rotateY(60);
    for (const id of scene.getEnabledLeaves().slice(0, 5)) {
      scene.setEnabledObjects({ objects: { [id]: false } });
    }
  });
  // Makes sure the view has really changed, so that the restore has something to undo.
  expect(compare(captured, await readPicture(page))).toBeGreaterThan(0.1);
  await restore(page, bookmark);
  expect(compare(captured, await readPicture(page))).toBeLessThan(NO_CHANGE);

  // This page starts with another story, so the heart has to come from the bookmark.
  const other = await openStory('body');
  try {
    await restore(other.page, bookmark);
    expect(compare(captured, await readPicture(other.page))).toBeLessThan(NO_CHANGE);
    // The check after each test covers the shared page only.
    expect(other.problems).toEqual([]);
  } finally {
    await other.close();
  }
});

/** The labels whose pins lie on something else than they name. */
function findMisplacedPins(page: Page): Promise<string[]> {
  return page.evaluate(() => {
    const { renderer, scene, timeline } = Orvex;
    const labels = timeline.activeRoot!._nowBranch!.hotspots as { objectId: string }[];
    return labels.flatMap(({ objectId }, place) => {
      // Markers are numbered like the hotspots: the first hotspot belongs to label0.
      const [x, y] = scene.markers.markers[`label${place}`].canvasPos;
      const hit = renderer.pick.pick(x, y, { rayPick: true });
      // A pin over empty space is reported too, with undefined as the object found.
      return hit?.objectId === objectId ? [] : [`${hit?.objectId} in place of ${objectId}`];
    });
  });
}

function findHiddenPins(page: Page): Promise<string[]> {
  return page.evaluate(() => {
    const markers = Object.values(Orvex.scene.markers.markers);
    return markers.filter(({ occluded }) => occluded).map(({ object }) => object!.objectId);
  });
}

/**
 * Matches part of a name as well, unlike press, which needs the whole name.
 */
const chapterButton = (name: string) => story.page.getByRole('button', { name });
const press = (name: string) => story.page.getByRole('button', { name, exact: true }).click();

async function openChapter(name: string): Promise<void> {
  await chapterButton(name).click();
  await waitForRest(story.page);
}

/** Shows the whole heart, at rest. */
async function openHeart() {
  await openChapter('The beating heart');
  await scrub(WIDE);
  return readPicture(story.page);
}

async function restore(page: Page, bookmark: string): Promise<void> {
  await page.evaluate((text) => {
    // Turns the two callbacks into a promise, so that a failed restore fails the test.
    return new Promise<void>((resolve, reject) => {
      Orvex.bookmarks.restore(JSON.parse(text), resolve, reject);
    });
  }, bookmark);
  await waitForRest(page);
}

async function scrub(secondsIntoChapter: number): Promise<void> {
  await story.page.evaluate((seconds) => {
    const { timeline } = Orvex;
    // Counts from the start of the active chapter: 0.7 in a chapter that starts at 20 leads to
    // 20.7.
    timeline.scrub({ time: timeline._time1 + seconds });
  }, secondsIntoChapter);
}
