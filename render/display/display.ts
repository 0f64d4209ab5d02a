/*
 * Keeps the drawing state of a scene and turns it into what a frame draws. While the scene
 * compiles, the current states are set on the display and buildObject copies them to the object of
 * one geometry, names its programs by a hash of everything that shapes the shaders, and gets
 * programs and then chunks for each render mode. prepareScene sorts the enabled objects into an
 * opaque and a transparent list, and render hands the pass to drawPass. Two flags join these
 * steps: objectListDirty asks for new lists, and new lists set imageDirty, without which render
 * draws only when forced. Programs and chunks are borrowed from factories, so whatever replaces or
 * removes one also hands the old one back.
 */
import { mat4 } from 'gl-matrix';
import type { Plexora_Canvas } from '../core/canvas';
import { DISPLAY_FLAGS, PROPERTY_FLAGS, TRANSPARENCY_FLAGS } from '../core/flags';
import { log } from '../core/log';
import type { Framebuffer } from '../gl/framebuffer';
import { Texture2D } from '../gl/texture-2d';
import type { CubemapState } from '../nodes/cubemap';
import type { FresnelState } from '../nodes/fresnel';
import type { Plexora_GeometryCore } from '../nodes/geometry-core';
import type { GlobalCubemap } from '../nodes/global-cubemap';
import type { MaterialCore } from '../nodes/material';
import type { MorphGeometryCore } from '../nodes/morph-geometry';
import type { Plexora_PropertiesCore } from '../nodes/properties-core';
import type { RegionMapCore } from '../nodes/region-map';
import type { TextureState } from '../nodes/texture';
import type { XFormCore } from '../nodes/xform';
import { Plexora_ProgramSourceFactory } from '../shaders/program-source';
import type {
  FramebufferParams,
  GL,
  Id,
  PickParams,
  PickResult,
  PixelEntry,
  PostProcessStageConfig,
  RenderMode,
  RenderOptions,
  RenderStats,
  StateCore,
} from '../types';
import { Plexora_ChunkFactory } from './chunk-factory';
import { RENDER_MODES, type ProgramRecord } from './chunks/chunk';
import { compareSurface } from './cut-solids';
import { FrameContext } from './frame-context';
import { drawPass } from './frame-passes';
import { Plexora_Object } from './object';
import { pick, PickState, readPixels } from './picking';
import { type Plexora_PostProcess } from './postprocess';
import { type Plexora_PostProcessStage } from './postprocess-stage';
import { PostProcessing } from './postprocessing';
import { Plexora_ProgramFactory } from './program-factory';

/**
 * The type decides which fields count: a perspective reads fov and aspect, while frustum and ortho
 * read left, right, bottom and top. All three use near and far, and pan applies to each.
 */
export interface Projection {
  type: 'perspective' | 'frustum' | 'ortho';
  /** Vertical angle in degrees. */
  fov: number;
  aspect: number;
  near: number;
  far: number;
  left: number;
  right: number;
  bottom: number;
  top: number;
  /** How much larger points are drawn that shrink with the distance. */
  pointScale: number;
  /** Shifts the picture. */
  pan?: { x?: number; y?: number; z?: number } | null;
}

export interface Light {
  mode: string;
  color: Float32Array;
  diffuse: boolean;
  specular: boolean;
  pos: Float32Array;
  dir: Float32Array;
  innerCone: number;
  outerCone: number;
  /** Constant, linear, quadratic. */
  attenuation: Float32Array;
  space: string;
}

export interface ClipPlane {
  normalAndDist: Float32Array;
  fade: boolean;
  fadeDistance: number;
}

export interface Clips {
  clips: ClipPlane[];
  /** Some plane fades. */
  clipFade: boolean;
  /** Some plane cuts. */
  clipDiscard: boolean;
}

/**
 * The three switches are off unless they are exactly true, so leaving one out is the same as
 * passing false.
 */
export interface DisplayConfig {
  canvas: Plexora_Canvas;
  transparent?: boolean;
  autoTangents?: boolean;
  gammaInputPhong?: boolean;
}

interface DisplayRenderOptions extends RenderOptions {
  pass?: number;
  clear?: boolean;
}

/** The states that a chunk draws, by the display's slots. */
const CHUNK_STATES = {
  program: [],
  object: ['properties', 'modelTransform'],
  material: ['material', 'texture', 'fresnel', 'cubemap'],
  regionMap: ['regionMap'],
  geometry: ['morphGeometry', 'geometry'],
  draw: ['geometry'],
} as const;

type ChunkType = keyof typeof CHUNK_STATES;

/**
 * Object.keys is typed as plain strings, hence the cast.
 */
const CHUNK_TYPES = Object.keys(CHUNK_STATES) as ChunkType[];

/** The chunks that draw an object, in drawing order. */
const CHUNK_SETS: Record<RenderMode, ChunkType[]> = {
  draw: ['program', 'object', 'material', 'regionMap', 'geometry', 'draw'],
  xray: ['program', 'object', 'geometry', 'draw'],
  pick: ['program', 'object', 'regionMap', 'geometry', 'draw'],
  pickTriangle: ['program', 'object', 'geometry', 'draw'],
  depth: ['program', 'object', 'geometry', 'draw'],
  drawTexture: ['program', 'object', 'material', 'geometry', 'draw'],
};

/**
 * In degrees. The picture's scale is 1 / tan(fov / 2): about 1.73 at 60 degrees, 0.58 at 120 and
 * zero at 180, where nothing could be seen. Wider angles are therefore cut to this one.
 */
const WIDEST_FOV = 120;
/**
 * The room each program record has in a sort key for texture state ids. Objects of different
 * records stay apart in the order as long as those ids are below this number.
 */
const SORT_KEYS_PER_PROGRAM = 100000;

const panMatrix = mat4.create(); // scratch

/**
 * The drawing state of one scene. While the scene compiles it holds the states around the node being compiled; from
 * them it builds an object for each geometry, and of the objects the lists that every frame draws.
 */
export class Plexora_Display {
  readonly canvas: Plexora_Canvas;
  readonly programFactory: Plexora_ProgramFactory;
  readonly chunkFactory = new Plexora_ChunkFactory();
  readonly transparent: boolean;
  readonly autoTangents: boolean;
  readonly gammaInputPhong: boolean;

  // The states around the node being compiled.
  properties!: Plexora_PropertiesCore;
  /**
   * Every one of these slots has to be filled before buildObject runs: it copies them all, and the
   * hashes and chunk ids are read from them without a check.
   */
  material!: MaterialCore;
  texture!: TextureState;
  fresnel!: FresnelState;
  cubemap!: CubemapState;
  modelTransform!: XFormCore;
  regionMap!: RegionMapCore;
  morphGeometry!: MorphGeometryCore;
  geometry!: Plexora_GeometryCore;

  /** By the id of their geometry node. Hot: a table from `Object.create` takes far longer to list. */
  _objects: Record<Id, Plexora_Object> = Object.setPrototypeOf({}, null);
  /**
   * Both lists are emptied and refilled in place, so the arrays stay the same ones. A split object
   * stands in both.
   */
  opaqueObjects: Plexora_Object[] = [];
  transparentObjects: Plexora_Object[] = [];
  /**
   * Raised when an object is built, updated or removed and when the transparency mode is set;
   * prepareScene lowers it.
   */
  objectListDirty = true;
  /**
   * Starts as true so that the first render draws. A change that touches neither the lists nor the
   * context, such as a new camera, does not raise it here.
   */
  imageDirty = true;

  projection: Projection = {
    type: 'perspective',
    fov: 60,
    aspect: 1,
    near: 0.1,
    far: 500,
    left: -1,
    right: 1,
    bottom: -1,
    top: 1,
    pointScale: 1,
  };
  /**
   * Rewritten in place and not replaced, because buildObject hands this very array to the objects.
   * The same holds for viewMatrix.
   */
  projectionMatrix = mat4.create() as Float32Array;
  camera = {
    eye: new Float32Array([0, 0, 10]),
    look: new Float32Array([0, 0, 0]),
    up: new Float32Array([0, 1, 0]),
  };
  hasDeviceMatrix = false;
  deviceMatrix = mat4.create() as Float32Array;
  viewMatrix = mat4.create() as Float32Array;
  viewport: Float32Array;

  _ambientColor = new Float32Array([0.7, 0.7, 0.8]);
  lights = [createLight([-0.5, -0.5, -1], true), createLight([1, -0.9, -0.7], false)];
  /**
   * Has to match the two lights above. Both are directional, specular and in view space, and the
   * extra d of the first goes with its diffuse flag. It is part of every program hash, so a change
   * of the lights that alters the shaders needs a new value here.
   */
  lightHash = 'dirsdv/dirsv/';
  clips: Clips = { clips: [], clipFade: false, clipDiscard: false };
  clipsHash = '';
  reflections = {
    reflections: Object.create(null) as Record<string, GlobalCubemap>,
    activeReflection: null as GlobalCubemap | null,
  };
  reflectionsHash = '';
  lightmaps = {
    lightmaps: Object.create(null) as Record<string, GlobalCubemap>,
    activeLightmap: null as GlobalCubemap | null,
  };
  lightmapsHash = '';
  /** Start, end, least and most. */
  fogParams = new Float32Array([0, 1000, 0, 1]);
  /** Red, green, blue, density. */
  fogColor = new Float32Array([1, 1, 1, 0.01]);
  fogEnabled = false;
  fogMode = DISPLAY_FLAGS.FOG_LINEAR;
  xrayColor = new Float32Array([0, 0, 0.1]);
  transparencyMode = TRANSPARENCY_FLAGS.ALPHA;
  /** Draws transparent objects from the farthest to the nearest. */
  depthSort = false;

  /** What "__MAIN" is like once it is needed. */
  mainFramebufferParams: FramebufferParams | null = null;
  readonly postprocessing: PostProcessing;
  readonly picking = new PickState();
  readonly _frameCtx = new FrameContext();
  /** For samplers that have nothing to read. */
  emptyTexture: Texture2D;
  farTexture: Texture2D;
  /**
   * Counts up and is not reset, even when the context is restored. A chunk id contains the
   * record's number, so it cannot match a chunk made for an older record.
   */
  private nextProgramId = 0;

  constructor(
    readonly stats: RenderStats,
    { canvas, transparent, autoTangents, gammaInputPhong }: DisplayConfig,
  ) {
    this.canvas = canvas;
    this.transparent = transparent === true;
    this.autoTangents = autoTangents === true;
    this.gammaInputPhong = gammaInputPhong === true;
    this.programFactory = new Plexora_ProgramFactory(stats, canvas);
    // PostProcessing gets the display half built: the viewport and the two one-pixel textures are
    // assigned only below, so its constructor cannot rely on them.
    this.postprocessing = new PostProcessing(this);
    // The canvas must already have its element and its GL context, since both are used here
    // without a check.
    const { width, height } = canvas.canvas!;
    this.viewport = new Float32Array([0, 0, width, height]);
    this.emptyTexture = createPixel(canvas.gl!, 0);
    this.farTexture = createPixel(canvas.gl!, 255);
    this.buildProjectionMatrix();
    this.buildViewMatrix();
  }

  buildProjectionMatrix(): void {
    const { projectionMatrix: out, projection } = this;
    const { type, fov, aspect, near, far, left, right, bottom, top, pan } = projection;
    if (type === 'ortho') {
      mat4.ortho(out, left, right, bottom, top, near, far);
    } else if (type === 'frustum') {
      mat4.frustum(out, left, right, bottom, top, near, far);
    } else {
      mat4.perspective(out, (Math.min(fov, WIDEST_FOV) * Math.PI) / 180, aspect, near, far);
    }
    // The shift is multiplied from the left, so it acts after the projection. In clip space it
    // adds pan times w, and the division by w leaves the same shift at every depth. The visible
    // range is 2 wide, so a pan.x of 0.5 moves the picture right by a quarter of the viewport.
    if (pan) {
      mat4.fromTranslation(panMatrix, [pan.x ?? 0, pan.y ?? 0, pan.z ?? 0]);
      mat4.multiply(out, panMatrix, out);
    }
  }

  buildViewMatrix(): void {
    const { viewMatrix, camera, deviceMatrix } = this;
    mat4.lookAt(viewMatrix, camera.eye, camera.look, camera.up);
    // Multiplied from the left, so the device's matrix acts on points that the camera has already
    // brought into view space.
    if (this.hasDeviceMatrix) mat4.multiply(viewMatrix, deviceMatrix, viewMatrix);
  }

  setViewport(x: number, y: number, width: number, height: number): void {
    this.viewport[0] = x;
    this.viewport[1] = y;
    this.viewport[2] = width;
    this.viewport[3] = height;
  }

  setTransparencyMode(mode: number): void {
    const isWeighted = mode === TRANSPARENCY_FLAGS.WEIGHTED_OIT;
    // Without support the mode falls back to IMPROVED_ALPHA, and that is what gets stored. Reading
    // transparencyMode afterwards may thus give another mode than the one asked for.
    if (isWeighted && !this.postprocessing.canAccumulate()) {
      log.warn('Transparency without an order is not supported here');
      mode = TRANSPARENCY_FLAGS.IMPROVED_ALPHA;
    } else if (isWeighted) {
      this.initOIT();
    } else if (mode === TRANSPARENCY_FLAGS.ALPHA_TO_COVERAGE) {
      this.postprocessing.initCoverage();
    }
    this.transparencyMode = mode;
    // The mode decides which objects are split and how the transparent ones are sorted, so the
    // lists have to be made again.
    this.objectListDirty = true;
  }

  /** Builds the object of a geometry node from the current states, or brings it up to date. */
  buildObject(
    id: Id,
    options: { backfaces?: boolean; addBlend?: boolean; layer?: number },
  ): Plexora_Object {
    // A second call with the same id reuses the object and overwrites its states, so recompiling a
    // node does not leave a duplicate behind.
    const object = (this._objects[id] ??= new Plexora_Object(id));
    object.modelTransform = this.modelTransform;
    object.viewMatrix = this.viewMatrix;
    object.projectionMatrix = this.projectionMatrix;
    object.texture = this.texture;
    object.cubemap = this.cubemap;
    object.geometry = this.geometry;
    object.morphGeometry = this.morphGeometry;
    object.properties = this.properties;
    object.material = this.material;
    object.fresnel = this.fresnel;
    object.regionMap = this.regionMap;
    // Only a missing option gets its default; an explicit false for backfaces is kept.
    object.backfaces = options.backfaces ?? true;
    object.addBlend = options.addBlend ?? false;
    object.layer = options.layer ?? 0;

    this.updatePrograms(object);
    this.objectListDirty = true;
    return object;
  }

  removeObject(id: Id): void {
    const object = this._objects[id];
    if (!object) return;
    this.releasePrograms(object);
    for (const mode of RENDER_MODES) {
      // A mode may have no set yet, and a set holds null in the places where there was nothing to
      // draw. Only real chunks go back to the factory.
      for (const chunk of object.chunkSets[mode] ?? [])
        if (chunk) this.chunkFactory.putChunk(chunk);
    }
    object.chunkSets = {};
    delete this._objects[id];
    this.objectListDirty = true;
  }

  /** Brings the lists of objects up to date. */
  prepareScene(): void {
    if (!this.objectListDirty) return;
    this.buildObjectLists();
    this.objectListDirty = false;
    // New lists can change the picture even if nothing else did, so the next render must not skip
    // its pass.
    this.imageDirty = true;
  }

  /** Draws one pass if anything has changed. */
  render(options: DisplayRenderOptions): void {
    const { width, height } = this.canvas.canvas!;
    // On a canvas without area this leaves imageDirty as it is, so the pending picture is drawn
    // once the canvas has a size.
    if (!width || !height || !(this.imageDirty || options.force)) return;
    drawPass(this, options);
    this.imageDirty = false;
    this.picking.latest = null;
  }

  pick(params: PickParams): PickResult | undefined {
    return pick(this, params);
  }

  /** Reads colours of the finished frame into the first entries. */
  readPixels(entries: PixelEntry[], count: number, opaqueOnly?: boolean): void {
    readPixels(this, entries, count, opaqueOnly);
  }

  initPostProcess(): void {
    this.postprocessing.init();
  }

  initOIT(): void {
    this.postprocessing.initOIT();
  }

  createFramebuffer(name: string, params?: FramebufferParams): Framebuffer {
    return this.postprocessing.createFramebuffer(name, params);
  }

  destroyFramebuffer(name: string): void {
    this.postprocessing.destroyFramebuffer(name);
  }

  createPostProcessType(
    name: string,
    fragmentSource: string,
    options?: { clear?: boolean },
  ): Plexora_PostProcess {
    return this.postprocessing.createType(name, fragmentSource, options);
  }

  getPostProcessStage(id: string): Plexora_PostProcessStage | undefined {
    return this.postprocessing.stages.get(id);
  }

  /** Full-screen stages between the opaque and the transparent objects. */
  postProcessOpaque(configs?: PostProcessStageConfig[] | null): void {
    this.postprocessing.replacePipeline('opaquePipeline', configs);
  }

  /** Full-screen stages that finish the frame. */
  postProcessFinal(configs?: PostProcessStageConfig[] | null): void {
    this.postprocessing.replacePipeline('finalPipeline', configs);
  }

  /** Chunks take their handles from the programs, so those come first. */
  webglRestored(): void {
    const gl = this.canvas.gl!;
    this.programFactory.webglRestored();
    this.chunkFactory.webglRestored();
    // The old textures are not destroyed, because they were lost together with their context.
    this.emptyTexture = createPixel(gl, 0);
    this.farTexture = createPixel(gl, 255);
    this.picking.webglRestored(gl);
    this.postprocessing.webglRestored(gl);
    // Sets the mode that is already in force, so that the targets it needs are set up again on the
    // new context. It also marks the lists as out of date.
    this.setTransparencyMode(this.transparencyMode);
    this.imageDirty = true;
  }

  /** Frees what no node of the scene does. */
  destroy(): void {
    this.emptyTexture.destroy();
    this.farTexture.destroy();
    this.picking.destroy();
    this.postprocessing.destroy();
  }

  /** Names the generated programs: objects with the same hash share them. */
  private getProgramHash(object: Plexora_Object): string {
    const { properties, morphGeometry } = object;
    const { compressedPositions, compressedNormals } = morphGeometry;
    // Whatever changes the shader source of an object has to show up here. A difference left out
    // would let two objects share programs although they need different ones.
    const parts = [
      object.geometry.hash,
      // Shaders decode the targets as well.
      morphGeometry.hash + (compressedPositions ? 'p' : '') + (compressedNormals ? 'n' : ''),
      object.material.hash,
      object.texture.hash,
      object.fresnel.hash,
      object.cubemap.hash,
      this.lightHash,
      // An object that no plane cuts has programs of its own.
      properties.getFlag(PROPERTY_FLAGS.CLIPPING) ? this.clipsHash : '',
      this.reflectionsHash,
      this.lightmapsHash,
      properties.hash,
      object.isSplit ? 'pt' : '',
      object.regionMap.hash,
      this.fogEnabled ? `f${this.fogMode}` : '',
    ];
    // An empty part still leaves its semicolon, so each part keeps its place and the same text in
    // two different places gives two different hashes.
    return parts.join(';');
  }

  /** What hides whole fragments for its transparency is drawn in one pass. */
  private isSplit(object: Plexora_Object): boolean {
    // The mode is tested for one bit, so every mode that contains TWO_PASS qualifies. Objects with
    // stochastic alpha are left out even then.
    const isTwoPass = (this.transparencyMode & TRANSPARENCY_FLAGS.TWO_PASS) !== 0;
    return isTwoPass && !object.properties.stochasticAlpha && object.isPartiallyOpaque();
  }

  /** Also the chunks that draw with them. */
  private updatePrograms(object: Plexora_Object): void {
    // isSplit has to be set before the hash is made, because the hash contains it. Light, clip and
    // fog settings also reach an object only through this method, so changing them has no effect
    // on its programs until it runs again.
    object.isSplit = this.isSplit(object);
    const hash = this.getProgramHash(object);
    // With an equal hash the programs stay. The chunks are still checked below, since a state can
    // be exchanged for another with the same hash but a different stateId.
    if (!object.program || object.hash !== hash) this.buildPrograms(object, hash);
    this.buildChunks(object);
  }

  private buildPrograms(object: Plexora_Object, hash: string): void {
    // Each getSource is matched by a putSource with the same hash in releasePrograms.
    const sources = Plexora_ProgramSourceFactory.getSource(hash, this, object);
    // The mode is part of the name, so one hash stands for six separate programs.
    const getProgram = (mode: RenderMode) =>
      this.programFactory.getProgram(`${hash}-${mode}`, sources[mode]);
    const record: ProgramRecord = {
      draw: getProgram('draw'),
      xray: getProgram('xray'),
      pick: getProgram('pick'),
      pickTriangle: getProgram('pickTriangle'),
      depth: getProgram('depth'),
      drawTexture: getProgram('drawTexture'),
      id: this.nextProgramId++,
      gl: this.canvas.gl!,
    };
    // The driver builds what is drawn while the rest of the scene compiles. Picks shall not wait for theirs, and the other
    // modes are rarely needed.
    record.draw.startBuilding();
    this.programFactory.buildLater(record.pick);
    // Has to come before the two assignments below: it reads the old record and hash from the
    // object, and would otherwise hand back the programs just taken.
    this.releasePrograms(object);
    object.program = record;
    object.hash = hash;
    // Orders by record first and by texture second. Record 2 with texture state 37 gives 100000 *
    // 3 + 37 = 300037, which comes after everything of record 1.
    object.sortKey = SORT_KEYS_PER_PROGRAM * (record.id + 1) + object.texture.stateId;
  }

  private releasePrograms(object: Plexora_Object): void {
    const { program, hash } = object;
    // program and hash are set and cleared together, so a second call finds no program and hands
    // nothing back twice.
    if (!program) return;
    for (const mode of RENDER_MODES) this.programFactory.putProgram(program[mode]);
    Plexora_ProgramSourceFactory.putSource(hash!);
    object.program = null;
    object.hash = null;
  }

  private buildChunks(object: Plexora_Object): void {
    const states = {} as Record<ChunkType, StateCore[]>;
    // Gathered once for each type, because the sets of the six modes use the same states again and
    // again.
    for (const type of CHUNK_TYPES) states[type] = CHUNK_STATES[type].map((slot) => object[slot]);
    for (const mode of RENDER_MODES) {
      const types = CHUNK_SETS[mode];
      for (let slot = 0; slot < types.length; slot++) {
        this.buildChunk(object, mode, slot, types[slot], states[types[slot]]);
      }
    }
  }

  private buildChunk(
    object: Plexora_Object,
    mode: RenderMode,
    slot: number,
    type: ChunkType,
    states: StateCore[],
  ): void {
    const chunks = (object.chunkSets[mode] ??= []);
    const program = object.program!;
    const current = chunks[slot];
    // The length is tested because every() is true for an empty list. The program chunk has no
    // states and would otherwise be taken for empty and never be made.
    const isEmpty = states.length > 0 && states.every((state) => state.empty);
    let id = '';
    if (!isEmpty) {
      // Place, record and state ids name the chunk. In the draw set the material is in place 2, so
      // with record 5 and states 3, 8, 1 and 4 the id is 2__p5_3_8_1_4. If the present chunk
      // already has that id, nothing changes.
      id = `${slot}__p${program.id}`;
      for (const { stateId } of states) id += `_${stateId}`;
      if (current?.id === id) return;
    }
    if (current) this.chunkFactory.putChunk(current);
    // An empty chunk leaves null instead of closing the gap, so the others keep the place that is
    // part of their id.
    chunks[slot] = isEmpty ? null : this.chunkFactory.getChunk(id, type, program, states);
  }

  /** Objects with equal keys stay in the order of their ids. */
  private buildObjectLists(): void {
    const { opaqueObjects, transparentObjects, transparencyMode } = this;
    opaqueObjects.length = 0;
    transparentObjects.length = 0;
    for (const object of Object.values(this._objects)) {
      const { properties } = object;
      // Skipped objects also miss the update of isSplit below. They catch up when the lists are
      // next made with them visible.
      if (!properties.getFlag(PROPERTY_FLAGS.ENABLED) || properties.invisible) continue;
      // It can turn transparent, or stop being it, without a compilation.
      if (object.isSplit !== this.isSplit(object)) this.updatePrograms(object);
      const isTranslucent = object.isTranslucent();
      const isGlassy = object.isGlassy();
      // The callback runs only when the state flips, not each time the lists are made.
      if (isGlassy !== object.wasGlassy) {
        object.wasGlassy = isGlassy;
        object.onTransparencyChange?.();
      }
      // A split object goes into both lists, whether translucent or not, to be drawn once in each
      // pass. Any other object lands in exactly one.
      if (isTranslucent || object.isSplit) transparentObjects.push(object);
      if (!isTranslucent || object.isSplit) opaqueObjects.push(object);
    }
    opaqueObjects.sort(compareSortKey);
    // Sorting is stable, so objects that compareSurface finds equal keep the order of their sort
    // keys.
    if (this.clips.clipDiscard) opaqueObjects.sort(compareSurface);
    const isOrderDependent = (transparencyMode & TRANSPARENCY_FLAGS.ORDER_DEPENDENT) !== 0;
    // If the mode does not depend on the order, the transparent objects are free to be sorted by
    // program and texture as the opaque ones are.
    transparentObjects.sort(isOrderDependent ? compareLayerStateTieBreak : compareSortKey);
    // They leave no depth there, so the last ones lie over all others.
    if (transparencyMode === TRANSPARENCY_FLAGS.IMPROVED_ALPHA) {
      // Layer and highlight now lead. The order of the sort before survives only among objects
      // that agree in both.
      transparentObjects.sort(compareLayerHighlight);
    }
  }
}

function compareSortKey(a: Plexora_Object, b: Plexora_Object): number {
  return a.sortKey - b.sortKey;
}

function compareLayerStateTieBreak(a: Plexora_Object, b: Plexora_Object): number {
  // Each difference counts only if those before it are zero. Objects that shine through come
  // first, since b is subtracted from a's place there: for a true and b false it gives 0 - 1 = -1.
  // Then follow lower layers, and equal properties states end up side by side.
  return (
    Number(b.properties.shinesThrough) - Number(a.properties.shinesThrough) ||
    a.layer - b.layer ||
    a.properties.stateId - b.properties.stateId ||
    a.sortTieBreaker - b.sortTieBreaker
  );
}

function compareLayerHighlight(a: Plexora_Object, b: Plexora_Object): number {
  // Within a layer the highlighted objects come last: false counts as 0 and true as 1.
  return a.layer - b.layer || Number(a.properties.highlight) - Number(b.properties.highlight);
}

/**
 * Each call makes its own arrays, so changing one light in place leaves the other as it was.
 */
function createLight(direction: number[], diffuse: boolean): Light {
  return {
    mode: 'dir',
    color: new Float32Array([1, 1, 1]),
    diffuse,
    specular: true,
    pos: new Float32Array(3),
    dir: new Float32Array(direction),
    innerCone: 0.25,
    outerCone: 0,
    attenuation: new Float32Array(3),
    space: 'view',
  };
}

/** The same in all four channels. */
function createPixel(gl: GL, value: number): Texture2D {
  const texture = gl.createTexture();
  gl.bindTexture(gl.TEXTURE_2D, texture);
  gl.texImage2D(
    gl.TEXTURE_2D,
    0,
    gl.RGBA,
    1,
    1,
    0,
    gl.RGBA,
    gl.UNSIGNED_BYTE,
    new Uint8Array(4).fill(value),
  );
  // WebGL's default filter for shrinking needs mipmaps, and this texture has only its one level,
  // so both filters are set to NEAREST.
  return new Texture2D(gl, { texture, minFilter: gl.NEAREST, magFilter: gl.NEAREST });
}
