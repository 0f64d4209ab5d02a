import { PROPERTY_FLAGS } from '../core/flags';
import type { Plexora_Display } from './display';
import type { FrameContext } from './frame-context';
import { drawObjectChunks, drawVisibleObject, startDrawing } from './frame-passes';
import type { Plexora_Object } from './object';

// Where a plane fades structures out, one sees many surfaces behind one another, of the same structure and of others.
// The nearest ones of each pixel are drawn in their order, as layers; what lies behind them comes first.

const { PARTIALLY_OPAQUE, FORCE_TRANSPARENT, XRAY } = PROPERTY_FLAGS;

/** Whether a fading plane runs through it. */
export function isCutSoftly({ addBlend, properties }: Plexora_Object): boolean {
  return (
    !addBlend &&
    properties.getFlag(FORCE_TRANSPARENT) &&
    properties.getFlag(PARTIALLY_OPAQUE) &&
    !properties.getFlag(XRAY)
  );
}

/** Finds out how far away each layer lies. Other framebuffers are no longer bound then. */
export function measureLayers(display: Plexora_Display, frameCtx: FrameContext): void {
  const { depthLayers } = display.postprocessing;
  for (let index = 0; index < depthLayers.length; index++) {
    const { framebuffer, target } = depthLayers[index];
    framebuffer.bind();
    framebuffer.clear();
    frameCtx.startStretch('depth');
    drawCut(display, frameCtx, true);
    framebuffer.unbind();
    frameCtx.layerStart = target;
  }
  frameCtx.layerStart = null;
}

export function drawLayers(display: Plexora_Display, frameCtx: FrameContext): void {
  const { depthLayers } = display.postprocessing;
  for (let index = depthLayers.length; index >= 0; index--) {
    frameCtx.layerStart = depthLayers[index - 1]?.target ?? null;
    frameCtx.layerEnd = depthLayers[index]?.target ?? null;
    startDrawing(frameCtx);
    drawCut(display, frameCtx, false);
  }
  frameCtx.layerEnd = null;
  startDrawing(frameCtx);
}

function drawCut(
  { transparentObjects }: Plexora_Display,
  frameCtx: FrameContext,
  isDepth: boolean,
) {
  for (let index = 0; index < transparentObjects.length; index++) {
    const object = transparentObjects[index];
    if (!isCutSoftly(object)) continue;
    if (isDepth) drawObjectChunks(frameCtx, object, 'depth');
    else drawVisibleObject(frameCtx, object);
  }
}
