import { events } from '../core/events';
import { camera } from './camera';
import { canvas } from './canvas';
import { draw } from '../painting/draw';
import { postprocess } from './postprocess';
import { renderer } from './renderer';
import { sharpness } from './sharpness';

/** Fits the canvases to the element that holds them, and tells everybody. */
export function resize(): void {
  const parent = canvas.canvas?.parentElement;
  if (!parent) return;
  canvas.width = parent.clientWidth;
  canvas.height = parent.clientHeight;
  sharpness.fit();
  const density = renderer.getScene()?.engine.canvas.resolutionScaling ?? 1;
  fit(canvas.canvas!, Math.floor(canvas.width * density), Math.floor(canvas.height * density));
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

/** Only what changes is set: the browser builds the drawing buffer anew each time, even in the same size. */
function fit(canvas: HTMLCanvasElement, width: number, height: number): void {
  if (canvas.width !== width) canvas.width = width;
  if (canvas.height !== height) canvas.height = height;
}
