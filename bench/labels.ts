import type { Browser } from 'playwright';
import type { ModuleRecord } from '../engine/modules/module-record';
import type { NodeRecord } from '../engine/scene/node-record';
import { median, type Figure } from './measure';
import { StoryPage, VIEWER } from './story-page';

const BODY = '/content/modules/production/maleAdult/maleAdult_standard.json';
const LABELS = 100;
const ROUNDS = 5;
const FRAMES = 10;
const TURN_PER_FRAME = 1;

/** The whole body, turning, with a hundred labels and without. */
export async function measureLabels(browser: Browser, address: string): Promise<Figure[]> {
  const body: ModuleRecord = await (await fetch(`${address}${BODY}`)).json();
  const viewer = await StoryPage.open(browser, address, VIEWER, createStory(body));
  const times: number[][] = [[], []];
  const layouts: number[][] = [[], []];
  const { page } = viewer;
  for (let round = 0; round < ROUNDS; round++) {
    for (const [index, key] of [',', '.'].entries()) {
      await page.keyboard.press(key);
      await page.waitForFunction(
        (count) => document.querySelectorAll('app-story-label').length === count,
        index * LABELS,
      );
      await viewer.runFrames(FRAMES, TURN_PER_FRAME);
      const work = await viewer.measure(() => viewer.runFrames(FRAMES, TURN_PER_FRAME));
      times[index].push(work.milliseconds);
      layouts[index].push(work.layouts / FRAMES);
    }
  }
  await viewer.close();
  const [without, withLabels] = times.map(median);
  return [
    {
      name: 'Each of 100 labels in a moving frame of the body, in ms',
      measured: (withLabels - without) / (LABELS * FRAMES),
      bound: 0.04,
    },
    { name: 'Layouts in such a frame', measured: median(layouts[1]), bound: 1 },
  ];
}

/** One chapter without labels, and the same one with them. */
function createStory(body: ModuleRecord): ModuleRecord {
  const chapter = { ...body.chapters![0], ui: { play: { autoplay: false } } };
  const shown = findLeaves(body.sceneGraph!).filter(
    ({ objectId }) => chapter.showObjects![objectId!] !== false,
  );
  const hotspots = Array.from({ length: LABELS }, (_, index) => {
    const { objectId, displayName } = shown[Math.floor((index * shown.length) / LABELS)];
    const side = index % 2 ? 'left' : 'right';
    return {
      shown: true,
      objectId,
      primitiveIndex: 0,
      barycentric: [0.3, 0.3, 0.4],
      labelOffset: [60, -40],
      theme: 'classic-annotation',
      title: displayName,
      className: `sequential numerical leader-line label collapsible ${side}`,
      actions: [],
    };
  });
  return { ...body, chapters: [chapter, { ...chapter, hotspots }] };
}

function findLeaves(nodes: NodeRecord[]): NodeRecord[] {
  return nodes.flatMap((node) => (node.objects ? findLeaves(node.objects) : [node]));
}
