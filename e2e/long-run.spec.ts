/*
 * Puts one story through 1000 random operations and then judges the engine by its pictures. The
 * picture has to survive the loss of the graphics context, and the first chapter has to look as at
 * the start once the story is destroyed and loaded again.
 */
import type { Page } from 'playwright';
import { createTools } from './page-tools';
import { runRandomOperations } from './random-operations';
import {
  compare,
  destroyStory,
  HEART,
  loadStory,
  openStory,
  readPicture,
  waitForRest,
} from './story-page';

const SEED = 1;
const COUNT = 1000;
const NO_CHANGE = 0.001;

it('bears a thousand random operations, and shows a new story as it showed the first', async () => {
  const { page, problems, close } = await openStory('heart', { width: 700, height: 400 });
  onTestFinished(close);
  const first = await readStart(page);
  // Functions can't be sent out of the page, so the tools stay there behind a handle, which
  // evaluate turns back into the object.
  const tools = await page.evaluateHandle(createTools, SEED);
  const run = { tools, count: COUNT, moduleId: HEART };
  const { operations, failure } = await page.evaluate(runRandomOperations, run);
  const replay = `Seed ${SEED}, at the end of: ${operations.slice(-20).join(', ')}`;
  expect(problems, replay).toEqual([]);
  expect(failure, replay).toBeNull();

  // Whatever moves by itself has to stop, or the two pictures around the lost context would differ
  // merely because time has passed.
  await page.evaluate(() => {
    Orvex.timeline.stop();
    Orvex.timeline.pauseFreeAnimations();
    Orvex.renderer.camera.fly.cancelAnimation();
  });
  const last = await readPicture(page);
  await page.evaluate(({ loseContext }) => loseContext(), tools);
  await page.evaluate(() => new Promise<void>((done) => Orvex.renderer.onTasksComplete(done)));
  expect(compare(last, await readPicture(page)), replay).toBeLessThan(NO_CHANGE);

  await destroyStory(page, HEART);
  await loadStory(page, HEART);
  expect(compare(first, await readStart(page)), replay).toBeLessThan(NO_CHANGE);
});

/** The first chapter, shortly after its beginning. */
async function readStart(page: Page) {
  await page.evaluate(() => Orvex.timeline.scrub({ time: 0.7 }));
  await waitForRest(page);
  return readPicture(page);
}
