import { DEPTH_TEST_FLAGS, PROPERTY_FLAGS, TRANSPARENCY_FLAGS } from '../core/flags';
import type { Framebuffer } from '../gl/framebuffer';
import { OUTPUT_FORMATS } from '../shaders/finish';
import type { Plexora_Display } from './display';
import type { FrameContext } from './frame-context';
import {
  drawObjectChunks,
  drawVisibleObject,
  endStages,
  startDrawing,
  startStages,
} from './frame-passes';
import type { Plexora_Object } from './object';
import { drawLayers, isCutSoftly } from './soft-cuts';

const { XRAY, NO_DEPTH_MASK, PARTIALLY_OPAQUE } = PROPERTY_FLAGS;
const { WEIGHTED_OIT, ALPHA_TO_COVERAGE, ADD_ALPHA, ALPHA_BLEND, ALPHA_NO_DEPTH_MASK } =
  TRANSPARENCY_FLAGS;
const { COLOR, WEIGHTED, LIGHT, COVERAGE } = OUTPUT_FORMATS;

/** Draws the transparent objects over the opaque ones, into `main` or what is bound. Those that add light always do. */
export function drawTransparent(
  display: Plexora_Display,
  frameCtx: FrameContext,
  main: Framebuffer | null,
  hasSoftCuts: boolean,
): void {
  const { gl } = frameCtx;
  const { transparencyMode } = display;
  if (transparencyMode === WEIGHTED_OIT) drawWeighted(display, frameCtx);
  main?.bind();
  if (transparencyMode & ALPHA_BLEND) {
    blend(display, frameCtx, true, hasSoftCuts);
  } else if (transparencyMode === ALPHA_TO_COVERAGE) {
    // Where pixels have no samples, none can be covered.
    const hasSamples = gl.getParameter(gl.SAMPLE_BUFFERS) > 0;
    if (hasSamples) drawCoverage(display, frameCtx);
    blend(display, frameCtx, !hasSamples);
  } else if (transparencyMode === WEIGHTED_OIT) {
    blend(display, frameCtx, false);
  }
  main?.unbind();
}

/** Lays one object after the other over what is there, or adds its light. */
function blend(
  display: Plexora_Display,
  frameCtx: FrameContext,
  drawsSurfaces: boolean,
  hasSoftCuts = false,
): void {
  const { gl } = frameCtx;
  const { transparentObjects, transparencyMode } = display;
  const isDepthKept = (transparencyMode & ALPHA_NO_DEPTH_MASK) !== 0;
  const toSurface = transparencyMode === ADD_ALPHA ? gl.ONE : gl.ONE_MINUS_SRC_ALPHA;
  gl.enable(gl.BLEND);
  gl.blendFunc(gl.ONE, toSurface);
  frameCtx.addBlend = false;
  startDrawing(frameCtx);
  if (hasSoftCuts) {
    if (isDepthKept) gl.depthMask(false);
    drawLayers(display, frameCtx);
    if (isDepthKept) gl.depthMask(true);
  }
  for (let index = 0; index < transparentObjects.length; index++) {
    const object = transparentObjects[index];
    const { addBlend } = object;
    if (!addBlend && !drawsSurfaces) continue;
    if (hasSoftCuts && isCutSoftly(object)) continue;
    if (addBlend !== frameCtx.addBlend) {
      frameCtx.addBlend = addBlend;
      frameCtx.outputFormat = addBlend ? LIGHT : COLOR;
      gl.blendFunc(gl.ONE, addBlend ? gl.ONE : toSurface);
      startDrawing(frameCtx);
    }
    const isMasked = isDepthKept || addBlend || object.properties.getFlag(NO_DEPTH_MASK | XRAY);
    if (isMasked) gl.depthMask(false);
    if (!isMasked && isShell(object)) drawNearest(frameCtx, object);
    else drawVisibleObject(frameCtx, object);
    if (isMasked) gl.depthMask(true);
  }
  frameCtx.outputFormat = COLOR;
  gl.disable(gl.BLEND);
}

/**
 * Whether it is glass or fades as a whole, and may have walls behind one another. Where only the nearest one fades, as
 * beside a soft cut, the next is to be seen.
 */
function isShell({ properties, fresnel, texture, geometry }: Plexora_Object): boolean {
  return (
    (properties.transparent || fresnel.transparent) &&
    !properties.getFlag(PARTIALLY_OPAQUE) &&
    !properties.opacityModifiers.some(({ range }) => range) &&
    properties.depthTest === DEPTH_TEST_FLAGS.ENABLED &&
    !texture.transparent &&
    geometry.primitiveName === 'triangles'
  );
}

/** Shows only what is nearest of the object, and not as much of the rest as its mesh happens to name first. */
function drawNearest(frameCtx: FrameContext, object: Plexora_Object): void {
  const { gl } = frameCtx;
  gl.colorMask(false, false, false, false);
  drawVisibleObject(frameCtx, object);
  gl.colorMask(true, true, true, true);
  gl.depthFunc(gl.LEQUAL);
  drawVisibleObject(frameCtx, object);
  gl.depthFunc(gl.LESS);
}

/** As many samples of a pixel take the colour as the surface is opaque. */
function drawCoverage(display: Plexora_Display, frameCtx: FrameContext): void {
  const { gl } = frameCtx;
  gl.enable(gl.SAMPLE_ALPHA_TO_COVERAGE);
  frameCtx.outputFormat = COVERAGE;
  startDrawing(frameCtx);
  drawSurfaces(display, frameCtx);
  frameCtx.outputFormat = COLOR;
  gl.disable(gl.SAMPLE_ALPHA_TO_COVERAGE);
  fillSamples(display, frameCtx);
}

/** Makes samples opaque that anything covers. They have kept the alpha that chose them. */
function fillSamples({ postprocessing }: Plexora_Display, frameCtx: FrameContext): void {
  const { gl } = frameCtx;
  startStages(gl);
  gl.enable(gl.DEPTH_TEST);
  gl.depthFunc(gl.GREATER);
  gl.depthRange(1, 1);
  gl.depthMask(false);
  gl.colorMask(false, false, false, true);
  postprocessing.opaqueFill!.draw(frameCtx);
  gl.colorMask(true, true, true, true);
  gl.depthMask(true);
  gl.depthRange(0, 1);
  endStages(frameCtx);
}

/**
 * Transparency that needs no order: colours are summed, weighted by how near they are to the nearest transparent
 * surface of their pixel, and then laid over the opaque picture.
 */
function drawWeighted(display: Plexora_Display, frameCtx: FrameContext): void {
  const { gl } = frameCtx;
  const { mainFramebuffer, oit } = display.postprocessing;
  const { depth, accumulation, resolveStage, texelOffset } = oit!;
  texelOffset[0] = 1 / frameCtx.canvasResolution[0];
  texelOffset[1] = 1 / frameCtx.canvasResolution[1];

  depth.bind();
  depth.clear();
  gl.colorMask(false, false, false, false);
  frameCtx.startStretch('depth');
  drawDepths(display, frameCtx);
  gl.colorMask(true, true, true, true);
  depth.unbind();

  accumulation.bind();
  gl.clearColor(0, 0, 0, 1);
  gl.clear(gl.COLOR_BUFFER_BIT);
  gl.enable(gl.BLEND);
  gl.blendFuncSeparate(gl.ONE, gl.ONE, gl.ZERO, gl.ONE_MINUS_SRC_ALPHA);
  gl.depthMask(false);
  frameCtx.outputFormat = WEIGHTED;
  frameCtx.depthBuffer = oit!.depthTarget;
  startDrawing(frameCtx);
  drawSurfaces(display, frameCtx);
  frameCtx.outputFormat = COLOR;
  frameCtx.depthBuffer = null;
  accumulation.unbind();

  startStages(gl);
  mainFramebuffer!.bind();
  gl.blendFunc(gl.ONE, gl.ONE_MINUS_SRC_ALPHA);
  resolveStage.draw(frameCtx);
  mainFramebuffer!.unbind();
  gl.disable(gl.BLEND);
  gl.depthMask(true);
  endStages(frameCtx);
}

function drawSurfaces({ transparentObjects }: Plexora_Display, frameCtx: FrameContext): void {
  for (let index = 0; index < transparentObjects.length; index++) {
    const object = transparentObjects[index];
    if (!object.addBlend) drawVisibleObject(frameCtx, object);
  }
}

function drawDepths({ transparentObjects }: Plexora_Display, frameCtx: FrameContext): void {
  for (let index = 0; index < transparentObjects.length; index++) {
    const object = transparentObjects[index];
    if (!object.addBlend) drawObjectChunks(frameCtx, object, 'depth');
  }
}
