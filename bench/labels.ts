/*
 * Measures what labels cost while the body turns. A story with two chapters is derived from the
 * body and opened in the viewer; each round then times the same turn with nothing added, with
 * plain spans, and with the labels of the second chapter. The medians over the rounds are set
 * against each other. The spans must be gone before the labels are opened, or both would be timed
 * together.
 */
import type { Browser } from 'playwright';
import type { ModuleRecord } from '../engine/modules/module-record';
import type { NodeRecord } from '../engine/scene/node-record';
import { median, type Figure } from './measure';
import { StoryPage, VIEWER, type Work } from './story-page';

const BODY = '/content/modules/production/maleAdult/maleAdult_standard.json';
const LABELS = 100;
const ROUNDS = 7;
const FRAMES = 20;
const TURN_PER_FRAME = 1;

/** The whole body, turning: with nothing on it, with a hundred labels, and with as many bare texts. */
export async function measureLabels(browser: Browser, address: string): Promise<Figure[]> {
  const body: ModuleRecord = await (await fetch(`${address}${BODY}`)).json();
  const viewer = await StoryPage.open(browser, address, VIEWER, createStory(body));
  const { page } = viewer;
  const openChapter = async (key: string, labels: number) => {
    await page.keyboard.press(key);
    await page.waitForFunction(
      (count) => document.querySelectorAll('app-story-label').length === count,
      labels,
    );
  };
  // The first 20 frames run unmeasured, so that work left from opening a chapter or adding the
  // texts weighs less on the result.
  const turn = async () => {
    await viewer.runFrames(FRAMES, TURN_PER_FRAME);
    return viewer.measure(() => viewer.runFrames(FRAMES, TURN_PER_FRAME));
  };
  const works: Record<'empty' | 'texts' | 'labels', Work[]> = { empty: [], texts: [], labels: [] };
  // The three cases alternate, so that a machine that slows down over time affects them alike.
  for (let round = 0; round < ROUNDS; round++) {
    await openChapter(',', 0);
    works.empty.push(await turn());
    const texts = await page.evaluateHandle(addTexts, LABELS);
    works.texts.push(await turn());
    await texts.evaluate((layer) => layer.remove());
    await openChapter('.', LABELS);
    works.labels.push(await turn());
  }
  await viewer.close();
  const readTime = (ofFrames: Work[]) => median(ofFrames.map(({ milliseconds }) => milliseconds));
  const empty = readTime(works.empty);
  // The time of the empty frames is taken off both sides: with 100 ms empty, 130 with labels and
  // 110 with texts, the ratio is 30 to 10, or 3.
  return [
    {
      name: '100 labels on the turning body, to bare texts that move',
      measured: (readTime(works.labels) - empty) / (readTime(works.texts) - empty),
      bound: 3,
    },
    {
      name: 'Layouts in such a frame',
      measured: median(works.labels.map(({ layouts }) => layouts / FRAMES)),
      bound: 1,
    },
  ];
}

/** They stand elsewhere in every frame. */
function addTexts(count: number): HTMLElement {
  const layer = document.createElement('div');
  layer.style.cssText = 'position: fixed; inset: 0; z-index: 1; pointer-events: none';
  const texts = Array.from({ length: count }, (_, index) => {
    const text = document.createElement('span');
    text.style.cssText = 'position: absolute; top: 0; left: 0';
    text.textContent = `Structure ${index}`;
    return text;
  });
  layer.append(...texts);
  document.body.append(layer);
  let frame = 0;
  const move = () => {
    // Once the layer is removed, the next tick unsubscribes, so the texts cost nothing in later
    // turns.
    if (!layer.isConnected) return Orvex.events.off('tick', move);
    frame++;
    for (const [index, { style }] of texts.entries()) {
      // Every frame shifts each text by a pixel both ways, wrapping at the window's edges. In a
      // window large enough, text 2 is at (199, 127) in frame 5.
      const [x, y] = [(97 * index + frame) % innerWidth, (61 * index + frame) % innerHeight];
      style.transform = `translate(${x}px, ${y}px)`;
    }
  };
  Orvex.events.on('tick', move);
  return layer;
}

/** One chapter without labels, and the same one with them. */
function createStory(body: ModuleRecord): ModuleRecord {
  const chapter = { ...body.chapters![0], ui: { play: { autoplay: false } } };
  // Leaves that showObjects does not mention count as shown.
  const shown = findLeaves(body.sceneGraph!).filter(
    ({ objectId }) => chapter.showObjects![objectId!] !== false,
  );
  const hotspots = Array.from({ length: LABELS }, (_, index) => {
    // Spreads the labels evenly: of 350 shown leaves, label 1 takes leaf 3 and label 99 takes leaf
    // 346. With fewer than 100 leaves, some get several labels.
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
