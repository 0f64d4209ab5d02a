/*
 * Runs one pass for a display: a frame, a custom list of objects, or colours to pick by. It first
 * copies the display's state into a shared FrameContext, from which the drawing code reads, and
 * sets the GL to known values. A frame then draws the opaque objects, the stages after them, the
 * transparent objects, and the final stages or a blit. The FrameContext also remembers the last
 * culling and chunks so that repeated work is skipped; after stages, which change the GL past it,
 * endStages has to run before objects are drawn again.
 */
import { PROPERTY_FLAGS, TRANSPARENCY_FLAGS } from '../core/flags';
import { library } from '../core/library';
import type { Plexora_PropertiesCore } from '../nodes/properties-core';
import type { GL, RenderMode, RenderOptions } from '../types';
import { drawPicked, drawSolid, findOpenings } from './cut-solids';
import type { Plexora_Display } from './display';
import type { FrameContext } from './frame-context';
import type { Plexora_Object } from './object';
import type { PickBeam } from './pick-beam';
import type { Plexora_PostProcessStage } from './postprocess-stage';
import { measureLayers } from './soft-cuts';
import { drawTransparent } from './transparent-passes';

export interface PassOptions extends Pick<RenderOptions, 'custom'> {
  /**
   * Left out, it counts as true; only an ordinary frame looks at it.
   */
  clear?: boolean;
  pickObject?: boolean;
  pickTriangle?: boolean;
  /**
   * Without an object this picks from the whole scene, with one only from that object.
   */
  pickRegion?: boolean;
  /** Reaches all that can be picked. */
  beam?: PickBeam;
  /** Whether what is solid covers what has faded before it. */
  throughFaded?: boolean;
  /** The only one to pick from. */
  object?: Plexora_Object | null;
  /**
   * Where this is null or left out, the display's own matrix is used.
   */
  pickView?: Float32Array | null;
  pickProjection?: Float32Array | null;
}

const { XRAY, PICKING } = PROPERTY_FLAGS;
const { WEIGHTED_OIT, ORDER_DEPENDENT } = TRANSPARENCY_FLAGS;

type PickGroup = (properties: Plexora_PropertiesCore) => boolean;

const ALL_AT_ONCE: PickGroup[] = [() => true];
/** Each group covers those before it, wherever it lies. */
const FADED_TO_SOLID: PickGroup[] = [
  ({ seeThrough, shinesThrough }) => seeThrough && !shinesThrough,
  ({ shinesThrough }) => shinesThrough,
  ({ seeThrough }) => !seeThrough,
];

/** Draws a frame, a list of objects, or colours to pick by. What a frame runs through allocates nothing. */
export function drawPass(display: Plexora_Display, options: PassOptions): void {
  const frameCtx = display._frameCtx;
  startPass(display, frameCtx, options);
  const { custom, pickObject, pickTriangle, pickRegion, beam, throughFaded, object } = options;
  // The first match wins: a custom list goes before any pick, and pickObject before a given
  // object. A custom list is drawn over what is already there, since its branch clears nothing.
  if (custom) {
    frameCtx.startStretch(custom.renderMode);
    drawObjects(display, custom.objects, custom.renderMode);
  } else if (pickObject || (pickRegion && !object)) {
    startPicking(display, 'pick');
    display.picking.startLookup();
    // Whoever picks from the whole scene has to pass a beam.
    drawPickable(display, beam!, throughFaded ? FADED_TO_SOLID : ALL_AT_ONCE);
  } else if (object) {
    const mode = pickTriangle ? 'pickTriangle' : 'pick';
    startPicking(display, mode);
    drawPicked(frameCtx, object, mode);
  } else {
    drawFrame(display, frameCtx, options.clear !== false);
  }
  endPass(frameCtx);
}

/** Draws an object's chunks of one mode, but for those that were the last drawn in their place. */
export function drawObjectChunks(
  frameCtx: FrameContext,
  object: Plexora_Object,
  mode: RenderMode,
): void {
  const { gl } = frameCtx;
  if (frameCtx.backfaces !== object.backfaces) {
    frameCtx.backfaces = object.backfaces;
    if (object.backfaces) gl.disable(gl.CULL_FACE);
    else gl.enable(gl.CULL_FACE);
  }
  const { chunkSets } = object;
  // Most is drawn in one mode, and a name that stands in the code is found much faster.
  const chunks = (mode === 'draw' ? chunkSets.draw : chunkSets[mode])!;
  const slots = frameCtx.getSlots(mode);
  for (let slot = 0; slot < chunks.length; slot++) {
    const chunk = chunks[slot];
    // If the slots hold 7 and 3, an object with chunks 7 and 5 draws only the 5, and the slots
    // then hold 7 and 5. A unique chunk is drawn even right after itself, and a missing one leaves
    // the remembered id as it was.
    if (!chunk || (slots[slot] === chunk.numericId && !chunk.unique)) continue;
    chunk.draw(mode, frameCtx);
    slots[slot] = chunk.numericId;
  }
}

function startPass(
  display: Plexora_Display,
  frameCtx: FrameContext,
  { pickObject, pickTriangle, pickRegion, pickView, pickProjection }: PassOptions,
): void {
  const canvas = display.canvas.canvas!;
  const gl = display.canvas.gl!;
  frameCtx.gl = gl;
  frameCtx.viewMatrix = pickView ?? display.viewMatrix;
  frameCtx.projectionMatrix = pickProjection ?? display.projectionMatrix;
  frameCtx.pointScale = display.projection.pointScale;
  frameCtx.cameraEye = display.camera.eye;
  frameCtx.lights = display.lights;
  frameCtx.clips = display.clips;
  frameCtx.reflection = display.reflections.activeReflection;
  frameCtx.lightmap = display.lightmaps.activeLightmap;
  frameCtx.fogParams = display.fogParams;
  frameCtx.fogColor = display.fogColor;
  frameCtx.xrayColor = display.xrayColor;
  frameCtx.ambientColor = display._ambientColor;
  frameCtx.canvasResolution[0] = canvas.width;
  frameCtx.canvasResolution[1] = canvas.height;
  frameCtx.emptyTexture = display.emptyTexture;
  frameCtx.farTexture = display.farTexture;
  frameCtx.resolutionScaling = display.canvas.resolutionScaling;
  frameCtx.pickObject = !!pickObject;
  frameCtx.pickTriangle = !!pickTriangle;
  frameCtx.VAO = library._getExtension(gl, 'OES_vertex_array_object');
  frameCtx.startPass();
  // In WebGL 1, shaders can use derivatives only once the extension has been asked for on this
  // context.
  if (library.WEBGL_INFO.standardDerivativesSupported) {
    library._getExtension(gl, 'OES_standard_derivatives');
  }

  gl.viewport(display.viewport[0], display.viewport[1], canvas.width, canvas.height);
  // A frame that ended with stages or a blit has left the depth test off, so a pass can't rely on
  // what it finds.
  gl.enable(gl.DEPTH_TEST);
  gl.depthFunc(gl.LESS);
  gl.frontFace(gl.CCW);
  gl.disable(gl.CULL_FACE);
  // This has to be on before anything is cleared, because a clear skips the depth buffer while
  // depth writes are off.
  gl.depthMask(true);
  // The colours of a pick are read as data, so the ambient colour must not fill the places where
  // nothing is drawn.
  if (display.transparent || pickObject || pickTriangle || pickRegion) {
    gl.clearColor(0, 0, 0, 0);
  } else {
    const ambient = display._ambientColor;
    gl.clearColor(ambient[0], ambient[1], ambient[2], 1);
  }
}

function endPass(frameCtx: FrameContext): void {
  if (!frameCtx.VAO) return;
  // The default vertex array comes back first; otherwise disabling attributes would change the
  // array that was drawn last.
  frameCtx.VAO.bindVertexArrayOES(null);
  frameCtx.disableAttributes();
}

function startPicking(display: Plexora_Display, mode: RenderMode): void {
  display._frameCtx.startStretch(mode);
  clear(display._frameCtx.gl);
  findOpenings(display._frameCtx);
}

function drawPickable(display: Plexora_Display, beam: PickBeam, groups: PickGroup[]): void {
  const { _frameCtx: frameCtx, opaqueObjects, transparentObjects, picking } = display;
  const draw = (objects: Plexora_Object[], firstPosition: number, belongs: PickGroup) => {
    for (let index = 0; index < objects.length; index++) {
      const object = objects[index];
      // One looks through an x-ray, and so does one pick.
      const canBePicked = (object.properties.flags & (PICKING | XRAY)) === PICKING;
      if (!canBePicked || !belongs(object.properties) || !beam.mayMeet(object)) continue;
      // Positions count through both lists, the opaque one first: with 3 opaque objects, the
      // second transparent one is at 4. They refer to the order during this pick, and drawFrame
      // may sort the transparent list in place later.
      picking.addToLookup(firstPosition + index);
      drawSolid(frameCtx, object, 'pick');
    }
  };
  for (const belongs of groups) {
    // Colours stay while depth and stencil go, so a later group overwrites an earlier one even
    // from farther away, and the earlier one remains wherever nothing is drawn over it.
    frameCtx.gl.clear(frameCtx.gl.DEPTH_BUFFER_BIT | frameCtx.gl.STENCIL_BUFFER_BIT);
    draw(opaqueObjects, 0, belongs);
    draw(transparentObjects, opaqueObjects.length, belongs);
  }
}

function drawFrame(display: Plexora_Display, frameCtx: FrameContext, isCleared: boolean): void {
  const { gl } = frameCtx;
  const { opaqueObjects, transparentObjects, postprocessing, transparencyMode } = display;
  const { opaquePipeline, finalPipeline } = postprocessing;
  const start = library.timer.now();
  const hasTransparent = transparentObjects.length > 0;
  const isOIT = transparencyMode === WEIGHTED_OIT;
  // Weighted transparency matters here only if there is something transparent; a scene without it
  // is drawn straight to the canvas unless there are stages.
  const isOffscreen =
    (isOIT && hasTransparent) || opaquePipeline.length > 0 || finalPipeline.length > 0;
  const main = isOffscreen ? postprocessing.mainFramebuffer! : null;

  const isOrdered = (transparencyMode & ORDER_DEPENDENT) !== 0;
  const hasSoftCuts = hasTransparent && isOrdered && display.clips.clipFade;
  if (hasSoftCuts) measureLayers(display, frameCtx);

  main?.bind();
  if (isCleared) clear(gl);
  startDrawing(frameCtx);
  findOpenings(frameCtx);
  drawVisible(frameCtx, opaqueObjects);
  main?.unbind();

  if (opaquePipeline.length > 0) {
    drawStages(frameCtx, opaquePipeline);
    // Needed because transparent objects may follow, and the stages have turned off the depth
    // test.
    endStages(frameCtx);
  }

  if (hasTransparent) {
    // Sorts the display's own list in place, which needs no copy.
    if (display.depthSort) transparentObjects.sort(compareLayerDepth);
    frameCtx.discardOpaque = true;
    drawTransparent(display, frameCtx, main, hasSoftCuts);
    // Taken back at once, so that it holds for the transparent objects alone.
    frameCtx.discardOpaque = false;
  }

  // Until here the picture is only in the main framebuffer. The final stages bring it on, or, if
  // there are none, a plain blit.
  if (isOffscreen) {
    if (finalPipeline.length > 0) {
      drawStages(frameCtx, finalPipeline);
    } else {
      startStages(gl);
      postprocessing.blitStage!.draw(frameCtx);
    }
  }

  const { frame } = display.stats;
  // Covers only the time spent issuing calls; the GPU may still be at work on them.
  frame.cpuTime = library.timer.now() - start;
  frame.useProgram = frameCtx.useProgram;
  frame.bindTexture = frameCtx.bindTexture;
  frame.bindArray = frameCtx.bindArray;
  frame.drawElements = frameCtx.drawElements;
  frame.drawArrays = frameCtx.drawArrays;
}

function drawStages(frameCtx: FrameContext, stages: Plexora_PostProcessStage[]): void {
  startStages(frameCtx.gl);
  for (let index = 0; index < stages.length; index++) {
    const stage = stages[index];
    // A stage without a framebuffer of its own draws to the canvas.
    stage.framebuffer?.bind();
    stage.draw(frameCtx);
    stage.framebuffer?.unbind();
  }
}

export function startStages(gl: GL): void {
  // Without the depth test nothing that was drawn before can hide a stage, and no depth is written
  // either.
  gl.disable(gl.DEPTH_TEST);
  gl.frontFace(gl.CCW);
  gl.disable(gl.CULL_FACE);
}

/** Objects can be drawn again. */
export function endStages(frameCtx: FrameContext): void {
  const { gl } = frameCtx;
  gl.enable(gl.DEPTH_TEST);
  gl.depthFunc(gl.LESS);
  // Culling was changed without frameCtx.backfaces being told, so what is remembered about the
  // last draw no longer holds.
  frameCtx.resetDrawState();
}

function clear(gl: GL): void {
  gl.clear(gl.COLOR_BUFFER_BIT | gl.DEPTH_BUFFER_BIT | gl.STENCIL_BUFFER_BIT);
}

/**
 * Both modes are started because drawVisibleObject chooses between them object by object.
 */
export function startDrawing(frameCtx: FrameContext): void {
  frameCtx.startStretch('draw');
  frameCtx.startStretch('xray');
}

function drawVisible(frameCtx: FrameContext, objects: Plexora_Object[]): void {
  for (let index = 0; index < objects.length; index++) {
    drawVisibleObject(frameCtx, objects[index]);
  }
}

export function drawVisibleObject(frameCtx: FrameContext, object: Plexora_Object): void {
  const mode = object.properties.flags & XRAY ? 'xray' : 'draw';
  drawSolid(frameCtx, object, mode);
}

function drawObjects(display: Plexora_Display, objects: Plexora_Object[], mode: RenderMode): void {
  const frameCtx = display._frameCtx;
  for (let index = 0; index < objects.length; index++) {
    drawObjectChunks(frameCtx, objects[index], mode);
  }
}

function compareLayerDepth(a: Plexora_Object, b: Plexora_Object): number {
  // Lower layers come first, and within a layer the farther object: depths 2 and 5 give 5 − 2 = 3,
  // a positive result, so the one at 5 is drawn before the one at 2.
  return a.layer - b.layer || b.getDepth() - a.getDepth();
}
