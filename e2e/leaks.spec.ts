/*
 * Loads and destroys one story again and again on the same page, and compares what the first
 * watched round leaves behind with what the last one leaves. watchResources has to run before that
 * first round, since only objects created afterwards are tracked. countResources then reads those
 * sets together with the sizes of the engine's own tables, and leftovers adds the browser's count
 * of event listeners.
 */
import type { Page } from 'playwright';
import { destroyStory, HEART, loadStory, openStory, readPicture } from './story-page';

const TIMES = 20;

it(`leaves nothing behind after ${TIMES} stories`, async () => {
  const { page, problems, close } = await openStory('heart', { width: 700, height: 400 });
  onTestFinished(close);
  await page.evaluate(watchResources);
  const session = await page.context().newCDPSession(page);
  // Destroys the story itself, so a story has to be loaded whenever this is called.
  const leftovers = async () => {
    await destroyStory(page, HEART);
    // Nodes go before the next frame.
    await readPicture(page);
    // Listeners of unreachable nodes count until these are collected, so the number would vary
    // without this.
    await session.send('HeapProfiler.collectGarbage');
    const { jsEventListeners } = await session.send('Memory.getDOMCounters');
    return { ...(await countResources(page)), jsEventListeners };
  };

  const showStory = async () => {
    await loadStory(page, HEART);
    await readPicture(page);
  };

  await destroyStory(page, HEART);
  await showStory();
  // Shows that the watch works: if nothing were tracked, equal counts at the end would prove
  // nothing.
  expect((await countResources(page))['createBuffer']).toBeGreaterThan(100);
  const once = await leftovers();
  // Runs for 2 to 19, which is 18 rounds; with one showStory before and one after, that makes 20.
  for (let time = 2; time < TIMES; time++) {
    await showStory();
    await destroyStory(page, HEART);
  }
  await showStory();
  expect(await leftovers()).toEqual(once);
  expect(problems).toEqual([]);
});

/** From now on, the page keeps what it creates of WebGL and of timers, until it gives it back. */
function watchResources(): void {
  const held: Record<string, Set<unknown>> = {};
  const watch = (owner: any, create: string, remove: string) => {
    const objects = (held[create] = new Set());
    const [createIt, removeIt] = [owner[create], owner[remove]];
    owner[create] = function (...args: unknown[]) {
      const object = createIt.apply(this, args);
      objects.add(object);
      return object;
    };
    owner[remove] = function (object: unknown) {
      objects.delete(object);
      removeIt.call(this, object);
    };
  };
  // Each set is named after its creating method, such as createBuffer, and countResources reports
  // it under that name.
  for (const kind of ['Buffer', 'Texture', 'Program', 'Shader', 'Framebuffer', 'Renderbuffer']) {
    watch(WebGLRenderingContext.prototype, `create${kind}`, `delete${kind}`);
  }
  watch(window, 'setInterval', 'clearInterval');
  Object.assign(window, { held });
}

function countResources(page: Page): Promise<Record<string, number>> {
  return page.evaluate(() => {
    const { assets, events, particles, renderer, scene, timeline } = Orvex;
    const { held } = window as unknown as { held: Record<string, Set<unknown>> };
    const { _coreFactory, _nodeFactory } = renderer.getScene().engine;
    const size = (table: object) => Object.keys(table).length;
    const heldCounts = Object.entries(held).map(([name, objects]) => [name, objects.size]);
    return {
      ...Object.fromEntries(heldCounts),
      objects: size(scene.objects),
      nodes: size(_nodeFactory.nodes.items),
      cores: size(_coreFactory._stateMap.items),
      assets: size(assets.loadedAssets),
      leaves: size(timeline.leafTimelines),
      chapters: size(timeline.branchTimelines),
      particles: size(particles.systems),
      handlers: [...events.channels[0].values()].flat().length,
      canvases: document.querySelectorAll('canvas').length,
    };
  });
}
