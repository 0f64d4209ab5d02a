import { createCanvas } from './image-utils';

/** Beside what the picture has to show. As a share of the view's width. */
const MARGIN = 0.02;
/** Fainter ones are shadows, from 0 to 255. */
const LEAST_ALPHA = 32;
/** Enough to tell how far the model reaches: points of a small copy. */
const SAMPLES = 200;

/**
 * How much of the view's width, around its middle, the model and the names of its labels take up, from 0 to 1. The model
 * can be read only until the browser draws the page.
 */
export function getUsedWidth(canvas: HTMLCanvasElement, labels: HTMLElement | null): number {
  const reach = Math.max(getModelReach(canvas), labels ? getTextReach(labels) : 0);
  return Math.min(reach + 2 * MARGIN, 1);
}

/** 1 is the edge of the canvas. */
function getModelReach(canvas: HTMLCanvasElement): number {
  const context = createCanvas(SAMPLES, SAMPLES).getContext('2d')!;
  context.imageSmoothingQuality = 'high';
  context.drawImage(canvas, 0, 0, SAMPLES, SAMPLES);
  const { data } = context.getImageData(0, 0, SAMPLES, SAMPLES);
  let reach = 0;
  for (let at = 0; at < data.length / 4; at++) {
    if (data[4 * at + 3] < LEAST_ALPHA) continue;
    reach = Math.max(reach, Math.abs(((at % SAMPLES) + 0.5) / (SAMPLES / 2) - 1));
  }
  return reach;
}

function getTextReach(layer: HTMLElement): number {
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
  return reach;
}
