import type { Browser } from 'playwright';
import { startBrowser } from '../e2e/browser';
import type { ModuleRecord } from '../engine/modules/module-record';
import { median, type Figure } from './measure';
import { createNodes, LEVELS } from './node-tree';
import { ENGINE_PAGE, SETTLING_FRAMES, StoryPage, VIEWER } from './story-page';

const MODEL = 'maleAdult_standard';
const ROUNDS = 24;
/** Things take longer until the browser has compiled them. */
const WARM_UP_ROUNDS = 8;
const CLICKED_STRUCTURES = 32;
/** How long a click takes differs with each start of the browser. */
const STARTS = 3;
/** What a click may cost. */
const MOVING_FRAMES = 5;
/** Which of the five systems the chapters show. */
const CHAPTERS = [
  [0, 1, 2],
  [2, 3, 4],
];
const CAMERA = {
  eye: { x: 0, y: 0, z: 45 },
  look: { x: 0, y: 0, z: 0 },
  up: { x: 0, y: 1, z: 0 },
};

/** The viewer with a story of 3,000 structures, beside the plain engine page. */
export async function measureStructures(browser: Browser, address: string): Promise<Figure[]> {
  const story = createStory();
  const clicks: number[] = [];
  for (let start = 0; start < STARTS; start++) clicks.push(await measureClick(address, story));
  const viewer = await StoryPage.open(browser, address, VIEWER, story);
  const engine = await StoryPage.open(browser, address, ENGINE_PAGE, story);
  const figures = [
    {
      name: 'Checking one of 3,000 structures by a click, to five moving frames',
      measured: median(clicks),
      bound: 1,
    },
    {
      name: 'Entering a chapter with them, to the engine alone',
      measured: await compareChapters(viewer, engine),
      bound: 2,
    },
  ];
  await Promise.all([viewer.close(), engine.close()]);
  return figures;
}

async function measureClick(address: string, story: ModuleRecord): Promise<number> {
  const browser = await startBrowser();
  try {
    return await compareClick(await StoryPage.open(browser, address, VIEWER, story));
  } finally {
    await browser.close();
  }
}

async function compareClick(viewer: StoryPage): Promise<number> {
  const { mouse } = viewer.page;
  const places = await findStructures(viewer);
  return compareWork(
    async (round) => {
      const { x, y } = places[round % places.length];
      await viewer.paintOnly(x, y);
      await mouse.move(x, y);
      // A mouse that comes to rest looks for what lies under it. That is no part of the click.
      await viewer.runFrames(SETTLING_FRAMES);
      return viewer.measureStep(async () => {
        await mouse.down();
        await mouse.up();
      });
    },
    async () => {
      const { milliseconds } = await viewer.measure(() => viewer.runFrames(MOVING_FRAMES, 1));
      // Back, so that the next click meets its structure.
      await viewer.runFrames(MOVING_FRAMES, -1);
      return milliseconds;
    },
  );
}

function compareChapters(viewer: StoryPage, engine: StoryPage): Promise<number> {
  const keys = ['.', ','];
  return compareWork(
    (round) => viewer.measureStep(() => viewer.page.keyboard.press(keys[round % 2])),
    (round) =>
      engine.measureStep(() =>
        engine.page.evaluate(
          (index) => {
            const { timeline } = Orvex;
            timeline.scrub({ chapterId: timeline.activeRoot!._chapters[index].id });
          },
          1 - (round % 2),
        ),
      ),
  );
}

interface Place {
  x: number;
  y: number;
}

type Sample = (round: number) => Promise<number>;

/** How many times as much one thing takes as the other. They take turns. */
async function compareWork(one: Sample, other: Sample): Promise<number> {
  const times: number[][] = [[], []];
  for (let round = 0; round < WARM_UP_ROUNDS + ROUNDS; round++) {
    for (const [index, sample] of [one, other].entries()) times[index].push(await sample(round));
  }
  const [time, otherTime] = times.map((samples) => median(samples.slice(WARM_UP_ROUNDS)));
  return time / otherTime;
}

/** A place for each of some structures that can be clicked. The canvas covers the page. */
async function findStructures(viewer: StoryPage): Promise<Place[]> {
  const centers = await viewer.page.evaluate(() => {
    const { renderer, scene } = Orvex;
    return scene.getEnabledLeaves().map((id) => {
      const [x, y] = renderer.worldPositionToCanvas(scene.objects[id].center, [0, 0]);
      return { x: Math.round(x), y: Math.round(y) };
    });
  });
  const step = Math.floor(centers.length / (4 * CLICKED_STRUCTURES));
  const places = new Map<string, Place>();
  for (let index = 0; places.size < CLICKED_STRUCTURES; index += step) {
    const { x, y } = centers[index];
    await viewer.paintOnly(x, y);
    const id = await viewer.page.evaluate(
      ([column, row]) => Orvex.renderer.pick.corePick(column, row)?.objectId,
      [x, y],
    );
    if (id) places.set(id, { x, y });
  }
  return [...places.values()];
}

function createStory(): ModuleRecord {
  const assets = { geometryId: `${MODEL}/Pisiform`, materialId: `${MODEL}/Bone_Surface` };
  const sceneGraph = createNodes(LEVELS, `${MODEL}-`, (displayName) => ({
    ...assets,
    displayName,
  }));
  return {
    displayName: 'Many structures',
    stateId: MODEL,
    sceneGraph,
    assetLibraries: { lights: [`${MODEL}/studio`] },
    chapters: CHAPTERS.map((systems) => ({
      jumpTo: CAMERA,
      showObjects: Object.fromEntries(systems.map((index) => [sceneGraph[index].objectId, true])),
      // There is nothing to play.
      timelineMap: [{ start: 0, end: 1, data: { timeline: 'dummy', start: 0, end: 1, fit: true } }],
      ui: { play: { autoplay: false } },
    })),
  };
}
