import { createCanvas } from './image-utils';

/** Beside what the picture has to show. As a share of its width. */
const MARGIN = 0.02;
/** Fainter ones are shadows, from 0 to 255. */
const LEAST_ALPHA = 32;
/** Enough to tell how far the model reaches: points of a small copy. */
const SAMPLES = 200;
/** What is thinner seems to end where it is cut off. As a share of the view's width. */
const BROAD = 0.1;

/**
 * How much of a picture is left, around its middle, when nothing is cut away that shows the model: from `least` to 1.
 * The scene takes up `sceneShare` of its height. Where the model goes on above or below, it would end there in a straight
 * line: then no more is left than the scene, and the sides of the model are cut off. The scene can be read only until the
 * browser draws the page.
 */
export function findUncutShare(
  scene: HTMLCanvasElement,
  sceneShare: number,
  least: number,
): number {
  const rows = readModel(scene);
  let share = least;
  // From the middle on: each row may widen the part, and so let in the next.
  for (let below = SAMPLES / 2; below < SAMPLES; below++) {
    if (getDistance(below) * sceneShare > share) break;
    const reach = Math.max(0, ...rows[below], ...rows[SAMPLES - 1 - below]);
    share = Math.max(share, addMargin(reach));
  }
  const goesOn = [rows[0], rows[SAMPLES - 1]].some(({ length }) => length > BROAD * SAMPLES);
  return goesOn ? Math.min(share, sceneShare) : share;
}

/** By row, how far each point of the model lies from the middle. 1 is the edge of the canvas. */
function readModel(canvas: HTMLCanvasElement): number[][] {
  const context = createCanvas(SAMPLES, SAMPLES).getContext('2d')!;
  context.imageSmoothingQuality = 'high';
  context.drawImage(canvas, 0, 0, SAMPLES, SAMPLES);
  const { data } = context.getImageData(0, 0, SAMPLES, SAMPLES);
  const rows = Array.from({ length: SAMPLES }, (): number[] => []);
  for (let at = 0; at < data.length / 4; at++) {
    if (data[4 * at + 3] < LEAST_ALPHA) continue;
    rows[Math.floor(at / SAMPLES)].push(getDistance(at % SAMPLES));
  }
  return rows;
}
/** Of a row or column from the middle. */
function getDistance(sample: number): number {
  return Math.abs((sample + 0.5) / (SAMPLES / 2) - 1);
}

/** How much of the layer's width, around its middle, the names of its labels take up. */
export function getNamesShare(layer: HTMLElement): number {
  const { left, width } = layer.getBoundingClientRect();
  const texts = document.createTreeWalker(layer, NodeFilter.SHOW_TEXT);
  const range = document.createRange();
  let reach = 0;
  for (let text = texts.nextNode(); text; text = texts.nextNode()) {
    range.selectNodeContents(text);
    const box = range.getBoundingClientRect();
    if (!box.width || getComputedStyle(text.parentElement!).visibility !== 'visible') continue;
    for (const x of [box.left, box.right]) {
      reach = Math.max(reach, Math.abs((x - left) / (width / 2) - 1));
    }
  }
  return addMargin(reach);
}

function addMargin(reach: number): number {
  return reach && Math.min(reach + 2 * MARGIN, 1);
}
