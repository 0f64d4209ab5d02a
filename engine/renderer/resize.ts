import { events } from '../core/events';
import { draw } from '../painting/draw';
import { camera } from './camera';
import { canvas } from './canvas';
import { postprocess } from './postprocess';
import { renderer } from './renderer';
import { sharpness } from './sharpness';

let isBufferLate = false;

/**
 * Fits the canvases to the element that holds them, and tells everybody. With `later`, the drawing buffer keeps its size
 * until a frame is drawn: the browser waits until the graphics card has done all else before it gives it another one.
 */
export function resize({ later = false } = {}): void {
  const parent = canvas.canvas?.parentElement;
  if (!parent) return;
  canvas.width = parent.clientWidth;
  canvas.height = parent.clientHeight;
  isBufferLate = later;
  if (!later) fitDrawingBuffer();
  if (canvas.annotationCanvas) {
    canvas.annotationCanvas.width = canvas.width;
    canvas.annotationCanvas.height = canvas.height;
  }
  renderer.viewportDirty = true;
  camera.updateCanvas();
  postprocess.updateCanvas();
  draw.updateCanvas();
  events.fire('canvas.resized', { canvasWidth: canvas.width, canvasHeight: canvas.height });
}

/** Hot: called before each frame is drawn. */
export function finishResize(): void {
  if (!isBufferLate) return;
  isBufferLate = false;
  fitDrawingBuffer();
  renderer.viewportDirty = true;
  postprocess.updateCanvas();
}

function fitDrawingBuffer(): void {
  sharpness.fit();
  const density = renderer.getScene()?.engine.canvas.resolutionScaling ?? 1;
  fit(canvas.canvas!, Math.floor(canvas.width * density), Math.floor(canvas.height * density));
}

/** Only what changes is set: the browser builds the drawing buffer anew each time, even in the same size. */
function fit(canvas: HTMLCanvasElement, width: number, height: number): void {
  if (canvas.width !== width) canvas.width = width;
  if (canvas.height !== height) canvas.height = height;
}
