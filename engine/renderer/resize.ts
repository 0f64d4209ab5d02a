import { events } from '../core/events';
import { camera } from './camera';
import { canvas } from './canvas';
import { draw } from '../painting/draw';
import { postprocess } from './postprocess';
import { renderer } from './renderer';

/** Fits the canvases to the element that holds them, and tells everybody. */
export function resize(): void {
  const parent = canvas.canvas?.parentElement;
  if (!parent) return;
  canvas.width = parent.clientWidth;
  canvas.height = parent.clientHeight;
  // A chapter may draw at a multiple of the size.
  const scaling = renderer.getScene()?.engine.canvas.resolutionScaling ?? 1;
  canvas.canvas!.width = canvas.width * scaling;
  canvas.canvas!.height = canvas.height * scaling;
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
