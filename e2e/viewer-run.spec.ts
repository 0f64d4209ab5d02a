import type { Frame, JSHandle, Page } from 'playwright';
import { createTools } from './page-tools';
import { visitRandomly } from './random-visit';
import { compare, HEART, openPage, readPicture, waitForRest } from './story-page';

/** `SEED=2 npx vitest run …` does other things, and may find other faults. */
const SEED = Number(process.env['SEED'] ?? 1);
const COUNT = 1000;
const BODY = 'production/maleAdult/maleAdult_standard';
const SIZE = { width: 640, height: 320 };
/** Most pictures are left out: they take longest where there is no graphics card. */
const TICKS_PER_PICTURE = 10;
/** Only what hangs takes so long. In ms. */
const PATIENCE = { timeout: 100_000 };
/** What the console tells when requests fail, and when pages ask for what isn't there. */
const EXPECTED = /^(Failed to load resource|No answer|\[Orvex(?!.*TypeError))/;
const NO_CHANGE = 0.001;
/** The viewer loads more of its code during the visit. A story that stayed each time would take far more. */
const LARGEST_GROWTH = 2;

/** An embedding page, on the viewer's own origin: the visit reaches it from inside the frame. */
const LESSON = `
  <iframe id="viewer" src="/sdk/?id=${HEART}" width="${SIZE.width}" height="${SIZE.height}"></iframe>
  <script src="/orvex-api.min.js"></script>
  <script>
    var api = new OrvexAPI('viewer');
    var steps = [];
  </script>`;

interface Store {
  snapshot(): Record<string, any>;
}

it('bears a thousand things that people and pages do, and opens a story as a new page does', async () => {
  const { page, problems, close } = await openPage('/orvex-api.min.js', {
    width: 1050,
    height: 650,
  });
  onTestFinished(close);
  await page.setContent(LESSON);
  const viewer = page.frames()[1];
  const store = await viewer.evaluateHandle(findStore);
  await waitForStory(viewer, store);
  const first = await readStart(viewer, store);
  const heap = await measureHeap(page);

  const tools = await viewer.evaluateHandle(createTools, SEED);
  await viewer.evaluate((ticks) => Orvex.renderer.setTicksPerRender(ticks), TICKS_PER_PICTURE);
  const visit = { tools, count: COUNT, stories: [HEART, BODY] };
  const failure = await viewer
    .evaluate(visitRandomly, visit)
    .catch((error: Error) => error.message);
  const steps: string[] = await page.evaluate('steps');
  const replay = `Seed ${SEED}, at the end of: ${steps.slice(-20).join(', ')}`;
  expect(failure, replay).toBeUndefined();

  await viewer.evaluate(() => {
    Orvex.renderer.setTicksPerRender(1);
    if (document.fullscreenElement) void document.exitFullscreen();
  });
  await waitForStory(viewer, store);
  await expect.poll(() => viewer.evaluate(findStrayLabels, store), PATIENCE).toEqual([]);
  expect(problems.filter((text) => !EXPECTED.test(text)).join('\n'), replay).toBe('');

  const isWholeSetLoaded = await viewer.evaluate(() =>
    [...document.fonts].some(
      ({ family, unicodeRange, status }) =>
        family.includes('Awesome') && unicodeRange === 'U+0-10FFFF' && status !== 'unloaded',
    ),
  );
  expect(isWholeSetLoaded, 'It showed an icon that "npm run icons" has to bring in').toBe(false);

  const record = await viewer.evaluateHandle((store) => store.snapshot()['story'].story, store);
  const taller = { ...SIZE, height: 2 * SIZE.height };
  await viewer.evaluate((size) => Object.assign(frameElement!, size), taller);
  await page.evaluate((id) => (window as any).api.send('scene.load', id), HEART);
  await viewer.waitForFunction(
    ({ store, record }) => store.snapshot()['story'].story !== record,
    { store, record },
    PATIENCE,
  );
  await waitForStory(viewer, store);
  await viewer.evaluate(closeWhiteboard);
  // The drawer may still be open. A new size closes it.
  await viewer.evaluate((size) => Object.assign(frameElement!, size), SIZE);
  const last = await readStart(viewer, store);
  expect(findChanges(first.state, last.state), replay).toEqual([]);
  expect(compare(first.picture, last.picture), replay).toBeLessThan(NO_CHANGE);
  await record.dispose();
  expect((await measureHeap(page)) / heap, replay).toBeLessThan(LARGEST_GROWTH);
});

/** Angular keeps its services to itself, but tells tests of the application. */
function findStore(): Store {
  const [application] = (window as any).getAllAngularTestabilities();
  const services = [...application._destroyRef.records.values()].map((record) => record?.value);
  return services.find((service) => service?.selectSnapshot);
}

/** Until all of it is there, and no cover lies over it. */
async function waitForStory(viewer: Frame, store: JSHandle<Store>): Promise<void> {
  const findCovers = (store: Store) => {
    const { story, view } = store.snapshot();
    const LAST_COVER = 2; // the others are opened by people
    return [
      ...(story.storyId ? [] : ['There is no story']),
      ...story.loadChunksRemaining.map((chunk: any) => `${chunk.chapterId} is loading`),
      ...view.openWindows.filter((window: number) => window <= LAST_COVER),
    ];
  };
  await expect.poll(() => viewer.evaluate(findCovers, store), PATIENCE).toEqual([]);
}

/** It stays until those who draw close it, and asks first if there is a drawing to lose. */
function closeWhiteboard(): void {
  for (const name of ['Clear', 'Close Whiteboard']) {
    document.querySelector<HTMLElement>(`app-view-whiteboard [aria-label="${name}"]`)?.click();
  }
}

/** The first chapter, shortly after its beginning. */
async function readStart(viewer: Frame, store: JSHandle<Store>) {
  const findObstacles = () => {
    const box = document.querySelector('.view-page--drawer-push .view-page__engine');
    const obstacles = {
      'The picture is of another size': box?.clientHeight !== Orvex.renderer.canvas.height,
      'The drawer is open, or not there': !document.querySelector('[aria-label="Open Info Panel"]'),
      'Something is moving': document.getAnimations().some((one) => one instanceof CSSTransition),
      'The chapter is not playing': !Orvex.timeline.playing,
    };
    return Object.entries(obstacles).flatMap(([name, stands]) => (stands ? [name] : []));
  };
  await expect.poll(() => viewer.evaluate(findObstacles), PATIENCE).toEqual([]);
  await viewer.evaluate(() => {
    Orvex.timeline.pause();
    Orvex.timeline.scrub({ time: 0.7 });
  });
  await waitForRest(viewer);
  const picture = await readPicture(viewer);
  return { picture, state: JSON.parse(await viewer.evaluate(readStory, store)) };
}

/** All that the store holds of the story. The people's settings stay as they are. */
function readStory(store: Store): string {
  const { engineNodes, storyChapters, labels, quiz, undo, ...slices } = store.snapshot();
  const { story, engineParticles, engineProgress } = slices;
  const { chapters, selectedChapter } = storyChapters;
  const state = {
    ...{ story, chapters, selectedChapter, labels, quiz, undo },
    ...{ engineParticles, engineProgress, nodes: engineNodes.nodeState },
  };
  const madeId = /^(\w+-[0-9a-f]{24}|\d+)$/;
  return JSON.stringify(state, (_, value) => {
    if (value instanceof Map) return [...value];
    return typeof value === 'string' && madeId.test(value) ? 'id' : value;
  });
}

/** The places where two records differ, with what stands there. */
function findChanges(one: any, other: any, path = ''): string[] {
  const isRecord = (value: any) => value !== null && typeof value === 'object';
  if (!isRecord(one) || !isRecord(other)) {
    return one === other ? [] : [`${path}: ${JSON.stringify([one, other])}`];
  }
  const keys = new Set([one, other].flatMap(Object.keys));
  return [...keys].flatMap((key) => findChanges(one[key], other[key], `${path}/${key}`));
}

/** Labels on the model whose structure can't be seen. */
function findStrayLabels(store: Store): string[] {
  const { labels, storyChapters } = store.snapshot();
  const own = labels.labels.filter((one: any) => one.chapterId === storyChapters.selectedChapter);
  const elements = [...document.querySelectorAll('app-story-label .label')];
  const enabled = new Set(Orvex.scene.getEnabledLeaves());
  return elements.flatMap((element, index) => {
    const { id, objectId } = own[index] ?? {};
    const leaves = Orvex.scene.objects[objectId]?.getLeafObjects() ?? [];
    const isStray = !!objectId && !leaves.some((leaf) => enabled.has(leaf.objectId));
    return isStray && element.checkVisibility({ visibilityProperty: true }) ? [`${id}`] : [];
  });
}

async function measureHeap(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page);
  await session.send('HeapProfiler.collectGarbage');
  const { usedSize, backingStorageSize } = await session.send('Runtime.getHeapUsage');
  await session.detach();
  return usedSize + backingStorageSize;
}
