import { DEPTH_TEST_FLAGS, PROPERTY_FLAGS } from '../core/flags';
import { library } from '../core/library';
import type { Program } from '../gl/program';
import type { Plexora_GeometryCore } from '../nodes/geometry-core';
import type { GlobalCubemap } from '../nodes/global-cubemap';
import type { RegionDataEntry } from '../nodes/region-map';
import type { GL, RenderMode, TextureBinding } from '../types';
import type { Clips, Light } from './display';

const NUM_SLOTS = 8;
const NUM_ATTRIBUTES = 10;

/** What the chunks of one pass share. There is one record for each display; every pass starts it anew. */
export class FrameContext {
  gl!: GL;
  viewMatrix!: Float32Array;
  projectionMatrix!: Float32Array;
  pointScale!: number;
  cameraEye!: Float32Array;
  lights!: Light[];
  clips!: Clips;
  reflection: GlobalCubemap | null = null;
  lightmap: GlobalCubemap | null = null;
  fogParams!: Float32Array;
  fogColor!: Float32Array;
  xrayColor!: Float32Array;
  ambientColor!: Float32Array;
  readonly canvasResolution = new Float32Array(2);

  // GL state, so that a chunk changes only what differs.
  depthTest = DEPTH_TEST_FLAGS.ENABLED;
  /** Whether faces are drawn from behind. */
  backfaces = true;
  /** The `CCW` property flag, or 0. */
  frontface = PROPERTY_FLAGS.CCW;
  /** Whether objects add their light. */
  addBlend = false;

  pickObject = false;
  pickTriangle = false;
  /** Of the next object picked, from 1 on. */
  pickIndex = 1;

  /** The next free one. */
  textureUnit = 0;
  hasNormalMap = false;
  /** The geometry's texture coordinates for the region map, or -1. */
  regionMapUVLayerIdx = -1;
  /** Of the region map bound last: it outlives the pass. */
  regionData: RegionDataEntry[] = [];
  VAO: OES_vertex_array_object | null = null;

  useProgram = 0;
  bindTexture = 0;
  bindArray = 0;
  drawElements = 0;
  drawArrays = 0;

  /** Set while the transparent objects are drawn. */
  discardOpaque = false;
  /** One of `OUTPUT_FORMATS`. */
  outputFormat = 0;
  /** The nearest transparent depths, while transparent colours are accumulated. */
  depthBuffer: TextureBinding | null = null;
  /** Between which depths soft cuts are drawn: from the nearest to the farthest unless given. */
  layerStart: TextureBinding | null = null;
  layerEnd: TextureBinding | null = null;
  /** Stands in for it where there is none: as far as can be. */
  farTexture!: TextureBinding;
  emptyTexture!: TextureBinding;
  /** Pixels of the drawing buffer for each of the page. */
  resolutionScaling = 1;

  /** The program in use. */
  program: Program | null = null;
  /** The vertex array in use. */
  vertexArray: WebGLVertexArrayObjectOES | null = null;
  /** The geometry in use, if others may share its vertex array, and for what. */
  geometry: Plexora_GeometryCore | null = null;
  geometryHandles: object | null = null;
  /** A number for each stretch of drawing in which the scene's own uniforms and textures stay as they are. */
  stretch = 0;
  /** The chunk drawn last in each place of the chunk sets, by its number. */
  private readonly slots = createSlots();

  startPass(): void {
    this.resetDrawState();
    this.pickIndex = 1;
    this.textureUnit = 0;
    this.hasNormalMap = false;
    this.regionMapUVLayerIdx = -1;
    this.useProgram = 0;
    this.bindTexture = 0;
    this.bindArray = 0;
    this.drawElements = 0;
    this.drawArrays = 0;
    this.discardOpaque = false;
    this.outputFormat = 0;
    this.depthBuffer = null;
    this.layerStart = null;
    this.layerEnd = null;
  }

  /** Everything is sent anew, whatever was drawn before. */
  startStretch(mode: RenderMode): void {
    this.slots[mode].fill(-1);
    this.program = null;
    this.vertexArray = null;
    this.geometry = null;
    this.stretch++;
  }

  takeTextureUnit(): number {
    const unit = this.textureUnit;
    this.textureUnit = (unit + 1) % library.WEBGL_INFO.MAX_TEXTURE_UNITS!;
    return unit;
  }

  /** Hot: called for every object drawn. A name that stands in the code is found much faster. */
  getSlots(mode: RenderMode): Int32Array {
    return mode === 'draw' ? this.slots.draw : this.slots[mode];
  }

  /** What one program has enabled must not stay on for the next. */
  disableAttributes(): void {
    for (let index = 0; index < NUM_ATTRIBUTES; index++) this.gl.disableVertexAttribArray(index);
  }

  /** GL state as it is at the start of a pass, and after full-screen stages. */
  resetDrawState(): void {
    this.depthTest = DEPTH_TEST_FLAGS.ENABLED;
    this.backfaces = true;
    this.frontface = PROPERTY_FLAGS.CCW;
    this.addBlend = false;
  }
}

function createSlots(): Record<RenderMode, Int32Array> {
  const create = () => new Int32Array(NUM_SLOTS);
  return {
    draw: create(),
    xray: create(),
    pick: create(),
    pickTriangle: create(),
    depth: create(),
    drawTexture: create(),
  };
}
