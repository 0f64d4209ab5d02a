import type { Plexora_Canvas } from './core/canvas';
import type { Framebuffer } from './gl/framebuffer';
import type { Node } from './nodes/node';

export type { Plexora_Object as DisplayObject } from './display/object';
export type { Fresnel } from './nodes/fresnel';
export type { Geometry } from './nodes/geometry';
export type { Material } from './nodes/material';
export type { MorphGeometry } from './nodes/morph-geometry';
export type { Node } from './nodes/node';
export type { Properties } from './nodes/properties';
export type { ClipConfig, LightConfig, Scene } from './nodes/scene';
export type { TextureMap } from './nodes/texture';
export type { XForm } from './nodes/xform';

export type GL = WebGLRenderingContext;
export type Id = string | number;

/** How callers describe a node. Each type reads keys of its own. */
export interface NodeConfig {
  type?: string;
  id?: Id;
  nodeId?: Id;
  /** Nodes of one type with the same core id share their state. */
  coreId?: Id | null;
  data?: unknown;
  nodes?: NodeConfig[];
  [key: string]: any;
}

export interface SceneOptions {
  simulateWebGLContextLost?: boolean;
  webgl2?: boolean;
  /** Drawing-buffer pixels for each pixel of the page. */
  resolutionScaling?: number;
  autoTangents?: boolean;
  gammaInputPhong?: boolean;
}

/** The state that a node contributes to the objects below it. */
export interface StateCore {
  type: string;
  coreId: Id | null;
  stateId: number;
  useCount: number;
  /** This state's part of the program hash. */
  hash?: string;
  /** A default state, which counts as none. */
  empty?: boolean;
  /** Builds the GPU objects again after a lost context. */
  webglRestored?(): void;
}

export interface RGB {
  r?: number | null;
  g?: number | null;
  b?: number | null;
}

export interface Box {
  xmin: number;
  ymin: number;
  zmin: number;
  xmax: number;
  ymax: number;
  zmax: number;
}

/** Something that a program can bind as a sampler. */
export interface TextureBinding {
  bind(unit: number): boolean;
  unbind(unit: number): void;
}

/** A framebuffer's attachment as a texture. */
export interface RenderTargetView extends TextureBinding {
  texture(): WebGLTexture | WebGLRenderbuffer | null;
}

export interface AttachmentParams {
  format?: string;
  type?: string;
  minFilter?: string;
  magFilter?: string;
  wrapS?: string;
  wrapT?: string;
}

export interface FramebufferParams {
  canvas?: Plexora_Canvas;
  /** Size as a share of the drawing buffer's. */
  sizeRatio?: number;
  colorAttachments?: number | AttachmentParams[];
  sharedDepthBuffer?: Framebuffer;
  depthAttachment?: boolean;
}

export interface RenderStats {
  build: { version: string };
  client: { browser: string };
  components: Record<string, never>;
  state: { programs: number };
  geometry: { meshes: number; vertices: number; triangles: number };
  textures: Record<string, Record<string, number>>;
  load: { sceneGraphCompilation: number; shaderCompilation: number; programCompilation: number };
  memory: Record<MemoryKind, number>;
  frame: FrameStats;
}

export type MemoryKind =
  | 'positions'
  | 'colors'
  | 'normals'
  | 'uvs'
  | 'indices'
  | 'morphPositions'
  | 'morphNormals'
  | 'textures'
  | 'tangents'
  | 'pickPositions'
  | 'pickColors'
  | 'pointScaleRotations'
  | 'pointUVTranslates';

export interface FrameStats {
  frameCount: number;
  /** Milliseconds that the last frame took. */
  cpuTime: number;
  useProgram: number;
  bindTexture: number;
  bindArray: number;
  /** Nobody counts the calls: these three stay 0. */
  drawElements: number;
  drawArrays: number;
  drawChunks: number;
}

export type RenderMode = 'draw' | 'xray' | 'pick' | 'pickTriangle' | 'depth' | 'drawTexture';

export interface RenderOptions {
  force?: boolean;
  /** Draws only these objects, in this mode. */
  custom?: { renderMode: RenderMode; objects: any[] };
  opaqueOnly?: boolean;
}

export interface PickOptions {
  /** Asks for the exact point of the surface. */
  rayPick?: boolean;
  regionPick?: boolean;
  /** Finds what has faded only where nothing solid lies behind it. */
  throughFaded?: boolean;
  canvasPos?: ArrayLike<number>;
  origin?: ArrayLike<number>;
  direction?: ArrayLike<number>;
}

/** A pixel to read; the colour is filled in. */
export interface PixelEntry {
  x: number;
  y: number;
  r?: number;
  g?: number;
  b?: number;
  a?: number;
}

export type NodeOrConfig = Node | NodeConfig;

export interface PickParams {
  /** In pixels of the page, from the canvas's top left. Without it, the ray from `origin` along `direction` picks. */
  canvasPos?: ArrayLike<number>;
  pickTriangle?: boolean;
  pickRegion?: boolean;
  throughFaded?: boolean;
  origin?: ArrayLike<number>;
  direction?: ArrayLike<number>;
}

/** What a pick has hit. The surface fields come with a pick of triangles. */
export interface PickResult {
  /** In pixels of the drawing buffer. */
  canvasPos?: Float32Array;
  objectId?: Id;
  name?: string | null;
  color?: { r: number; g: number; b: number; a: number };
  regionData?: unknown;
  /** Where the triangle starts in the index list. */
  primitiveIndex?: number;
  primitive?: 'triangle';
  indices?: Uint32Array;
  position?: Float32Array;
  barycentric?: Float32Array;
  normal?: Float32Array;
  worldPos?: Float32Array;
  /** Where the face of a cut lies before that surface, the far side of a solid. In the world. */
  facePos?: Float32Array;
  /** For each set of texture coordinates. */
  uvs?: ArrayLike<number>[];
  uv?: ArrayLike<number>;
}

/** A texture of a full-screen stage: a framebuffer's attachment, or data of its own. */
export type StageTexture =
  | { framebuffer: string; target: 'color' | 'depth'; attachment?: number }
  | (AttachmentParams & { data: ArrayBufferView; width: number; height: number });

export interface PostProcessStageConfig {
  id: string;
  /** Name of a post-process type. */
  type: string;
  uniforms?: Record<string, number | Float32Array>;
  /** Name of the framebuffer to draw into. */
  framebuffer?: string | false;
  textures?: Record<string, StageTexture>;
}
