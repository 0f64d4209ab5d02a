import type { Browser, Page } from 'playwright';
import type { ModuleRecord } from '../engine/modules/module-record';

const STORY = 'production/maleAdult/heart';
export const VIEWER = { path: `/sdk/?id=${STORY}`, ready: '[data-progress="1.00"]' };
export const ENGINE_PAGE = { path: '/?story=heart', ready: '[data-ready]' };
const SIZE = { width: 1280, height: 800 };
/** After so many, all that a click or a key has started is done. */
export const SETTLING_FRAMES = 8;

/** What a page's main thread has done. Of its time, only that counts in which it had the processor. */
export interface Work {
  milliseconds: number;
  layouts: number;
  frames: number;
}

/** A page that shows a made-up story in place of the sample's. */
export class StoryPage {
  private constructor(
    readonly page: Page,
    private readonly readWork: () => Promise<Work>,
  ) {}

  static async open(
    browser: Browser,
    address: string,
    { path, ready }: typeof VIEWER,
    story: ModuleRecord,
  ): Promise<StoryPage> {
    const page = await browser.newPage({ viewport: SIZE });
    // Functions that come from here call it.
    await page.addInitScript('globalThis.__name = (value) => value');
    await page.route(`**/content/modules/${STORY}*`, (route) => route.fulfill({ json: story }));
    await page.goto(`${address}${path}`);
    await page.waitForSelector(ready, { state: 'attached' });
    // Otherwise the engine would leave out every second frame as soon as they take long.
    await page.evaluate(() => {
      const { events, renderer } = Orvex;
      renderer.resetFrameThrottling();
      renderer.frameRateThrottled = true;
      globalThis.passedFrames = 0;
      events.on('tick', () => globalThis.passedFrames++);
    });
    const opened = new StoryPage(page, await watchMainThread(page));
    await opened.paintOnly(0, 0);
    return opened;
  }

  /**
   * Leaves out the painting of all pixels but this one, counted from the canvas's top left: in software it takes far
   * longer than everything that is measured here.
   */
  async paintOnly(x: number, y: number): Promise<void> {
    await this.page.evaluate(
      ([column, row]) => {
        const gl = Orvex.renderer.getScene().engine.canvas.gl!;
        gl.enable(gl.SCISSOR_TEST);
        gl.scissor(column, gl.drawingBufferHeight - row, 1, 1);
      },
      [x, y],
    );
  }

  async measure(run: () => Promise<unknown>): Promise<Work> {
    const before = await this.readWork();
    await run();
    const after = await this.readWork();
    return {
      milliseconds: after.milliseconds - before.milliseconds,
      layouts: after.layouts - before.layouts,
      frames: after.frames - before.frames,
    };
  }

  /** What something costs with all that follows from it. The still frames that pass meanwhile don't count. */
  async measureStep(step: () => Promise<unknown>): Promise<number> {
    const still = await this.measure(() => this.runFrames(SETTLING_FRAMES));
    const work = await this.measure(async () => {
      await step();
      await this.runFrames(SETTLING_FRAMES);
    });
    // While the browser passes on what the step does, a varying number of them goes by.
    return work.milliseconds - (still.milliseconds / still.frames) * work.frames;
  }

  /** Lets some frames pass, in which the camera turns or stands still. */
  async runFrames(count: number, degrees = 0): Promise<void> {
    await this.page.evaluate(
      ([frames, turn]) =>
        new Promise<void>((resolve) => {
          const { events, renderer } = Orvex;
          const onTick = () => {
            if (frames-- > 0) {
              // Any turn draws the scene anew, also one by nothing.
              if (turn) renderer.camera.rotateY(turn);
              return;
            }
            events.off('tick', onTick);
            resolve();
          };
          events.on('tick', onTick);
        }),
      [count, degrees],
    );
  }

  close(): Promise<void> {
    return this.page.close();
  }
}

async function watchMainThread(page: Page): Promise<() => Promise<Work>> {
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  return async () => {
    const { metrics } = await session.send('Performance.getMetrics');
    const read = (name: string) => metrics.find((metric) => metric.name === name)!.value;
    const frames = await page.evaluate(() => globalThis.passedFrames);
    return { milliseconds: 1000 * read('TaskDuration'), layouts: read('LayoutCount'), frames };
  };
}

declare global {
  /** Of a page that is measured. */
  var passedFrames: number;
}
