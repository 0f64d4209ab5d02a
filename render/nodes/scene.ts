/*
 * Keeps the settings that hold for a whole scene on the engine's display, and passes drawing,
 * picking and lookups on to the engine. Most setters write their values and then mark what is out
 * of date: the picture alone, or the programs as well when a value of the program hash has
 * changed. Lights, clipping planes, the fog switches and cube maps go through that comparison, so
 * a moved light costs a redraw and a new kind of light a recompile. Reflections and lightmaps
 * share one set of helpers, which see the display's two tables in one form.
 */
import { vec3 } from 'gl-matrix';
import { errors, Plexora_error } from '../core/errors';
import { library } from '../core/library';
import { Plexora_math_ORTHO_OBJ } from '../core/math';
import { Plexora_NodeFactory } from '../core/node-factory';
import { Topics, type TopicHandler } from '../core/topics';
import type { Light, Plexora_Display, Projection } from '../display/display';
import type {
  FramebufferParams,
  Id,
  PickOptions,
  PickResult,
  PixelEntry,
  PostProcessStageConfig,
  RenderOptions,
  RenderStats,
  RGB,
  StateCore,
} from '../types';
import { GlobalCubemap, type GlobalCubemapConfig } from './global-cubemap';
import { Node } from './node';

type Numbers = ArrayLike<number>;

interface Vector {
  x?: number;
  y?: number;
  z?: number;
}

export interface ProjectionConfig extends Partial<Omit<Projection, 'type'>> {
  /**
   * Wider than the display's own type, so an unknown name can arrive here. setProjection then
   * keeps the type it had.
   */
  type?: string;
  /**
   * Wins over `fov` where both are given.
   */
  fovy?: number;
}

export interface CameraConfig {
  eye?: Numbers;
  look?: Numbers;
  up?: Numbers;
  deviceMatrix?: Numbers;
}

export interface LightConfig {
  mode?: string;
  color?: RGB;
  diffuse?: boolean;
  specular?: boolean;
  pos?: Vector;
  dir?: Vector;
  innerCone?: number;
  outerCone?: number;
  constantAttenuation?: number;
  linearAttenuation?: number;
  quadraticAttenuation?: number;
  space?: string;
}

export interface ClipConfig {
  /** The normal, away from what stays. */
  n: vec3;
  /**
   * Measured along the unit normal. Zero counts as left out, so `p` decides then.
   */
  d?: number;
  /** A point of the plane, where there is no distance. */
  p?: vec3;
  fade?: boolean;
  fadeDistance?: number;
}

/**
 * `active` is one of the cube maps in `maps` or null, and `hashName` is the display field that has
 * to follow it.
 */
interface CubemapTable {
  hashName: 'reflectionsHash' | 'lightmapsHash';
  maps: Record<string, GlobalCubemap>;
  active: GlobalCubemap | null;
}

/**
 * The display fields that setHashed may write. A change to one of them means new programs, not
 * just a new picture.
 */
type HashedName =
  'lightHash' | 'clipsHash' | 'reflectionsHash' | 'lightmapsHash' | 'fogEnabled' | 'fogMode';

const LIGHT_MODES = ['dir', 'point', 'spot', 'ambient'];

/** The root of a scene graph, through which the engine drives all drawing. */
export class Scene extends Node {
  private readonly topics = new Topics((topic) => {
    if (topic === 'rendered') this.recompile();
  });

  static load(): void {
    Plexora_NodeFactory.addNodeType('scene', Scene);
  }

  get stats(): RenderStats {
    return this.engine.stats;
  }

  override getScene(): Scene {
    return this;
  }

  /** No frame comes after this one to release what it holds. */
  override destroy(): Node {
    super.destroy();
    this.engine._doDestroyNodes();
    return this;
  }

  override _destroy(): void {
    library.removeScene(this.engine);
    this.engine.destroy();
  }

  private get display() {
    return this.engine.display;
  }

  private redraw(): void {
    this.display.imageDirty = true;
  }

  /** Everything gets new programs where they differ. */
  private recompile(): void {
    this.engine.branchDirty(this);
    this.redraw();
  }

  /** Stores what shows in the program hash. Each chapter sets all of it, and most of it to what it was. */
  private setHashed<Name extends HashedName>(name: Name, value: Plexora_Display[Name]): void {
    // An equal hash still needs a redraw, because callers store values beside it that the hash
    // leaves out. A light that only moves keeps the hash 'dirsdw', yet the picture changes.
    if (this.display[name] === value) return this.redraw();
    this.display[name] = value;
    this.recompile();
  }

  // Camera

  /** What the call leaves out takes its default, not the value it had. */
  setProjection(config: ProjectionConfig): void {
    const { projection } = this.display;
    // The type is the exception: left out, it stays as it is.
    const type = config.type ?? projection.type;
    if (type === 'perspective') {
      // `fovy` is looked at first, and a zero from either name ends up as 60. The aspect falls
      // back only when it is missing.
      projection.fov = (config.fovy ?? config.fov) || 60;
      projection.aspect = config.aspect ?? 1;
      projection.near = config.near || 0.1;
      projection.far = config.far || 10000;
    } else if (type === 'frustum') {
      projection.left = config.left || -1;
      projection.right = config.right || 1;
      projection.bottom = config.bottom || -1;
      projection.top = config.top || 1;
      projection.near = config.near || 0.1;
      projection.far = config.far || 10000;
    } else if (type === 'ortho') {
      const defaults = Plexora_math_ORTHO_OBJ;
      // Zero is a valid bound here, so only missing values fall back. A `left` of 0 puts the left
      // edge right at the origin.
      projection.left = config.left ?? defaults.left;
      projection.right = config.right ?? defaults.right;
      projection.bottom = config.bottom ?? defaults.bottom;
      projection.top = config.top ?? defaults.top;
      projection.near = config.near ?? defaults.near;
      projection.far = config.far ?? defaults.far;
    }
    // An unknown type has matched no branch above, so the old type and planes stay, while the
    // point scale and pan below are reset all the same.
    if (type === 'perspective' || type === 'frustum' || type === 'ortho') projection.type = type;
    projection.pointScale = config.pointScale ?? 1;
    projection.pan = config.pan ?? null;
    this.display.buildProjectionMatrix();
    this.redraw();
  }

  /**
   * Vectors left out keep their values, unlike in setProjection. Those given are copied into the
   * camera's own, so the caller may reuse its arrays.
   */
  setCamera({ eye, look, up, deviceMatrix }: CameraConfig): void {
    const { camera } = this.display;
    if (eye) vec3.copy(camera.eye, eye as vec3);
    if (look) vec3.copy(camera.look, look as vec3);
    if (up) vec3.copy(camera.up, up as vec3);
    // setDeviceMatrix rebuilds the view matrix and asks for the redraw itself, after the vectors
    // above are in place. Without a matrix in the call, one set earlier stays in force.
    if (deviceMatrix) return this.setDeviceMatrix(deviceMatrix);
    this.display.buildViewMatrix();
    this.redraw();
  }

  setDeviceMatrix(matrix?: Numbers | null): void {
    // Null or nothing clears just this flag. The numbers of the last matrix stay in the array.
    this.display.hasDeviceMatrix = !!matrix;
    if (matrix) this.display.deviceMatrix.set(matrix);
    this.display.buildViewMatrix();
    this.redraw();
  }

  // Lights and clipping planes

  setLights(entries: LightConfig[]): void {
    const { display } = this;
    // Starts from black, so a list without an ambient entry ends the ambient light. Of several
    // ambient entries the last one counts, as each overwrites the colour.
    display._ambientColor.fill(0);
    const lights: Light[] = [];
    // Names what the programs depend on: mode, specular, diffuse and space of each light, but no
    // colour or position. A default 'dir' light followed by a 'point' light with specular off and
    // space 'view' gives 'dirsdw/pointdv'.
    let hash = '';
    entries.forEach((entry, index) => {
      const mode = entry.mode || 'dir';
      if (!LIGHT_MODES.includes(mode)) {
        const message =
          "Light mode not supported - should be 'dir' or 'point' or 'spot' or 'ambient'";
        Plexora_error.fatalError(errors.ILLEGAL_NODE_CONFIG, message);
      }
      // Channels fall back one by one, so a colour with just r = 0.5 becomes 0.5, 1, 1.
      const color = [entry.color?.r ?? 1, entry.color?.g ?? 1, entry.color?.b ?? 1];
      // Ambient light is a single colour on the display. It leaves here before it gets into the
      // list or adds its mode to the hash.
      if (mode === 'ambient') return display._ambientColor.set(color);
      const light = readLight(entry, mode, color);
      lights.push(light);
      hash += mode;
      if (light.specular) hash += 's';
      if (light.diffuse) hash += 'd';
      hash += light.space === 'world' ? 'w' : 'v';
      if (index < entries.length - 1) hash += '/';
    });
    display.lights = lights;
    this.setHashed('lightHash', hash);
  }

  /** Normals are made unit vectors in place. */
  setClips(entries: ClipConfig[]): void {
    const clips = entries.map(({ n, d, p, fade, fadeDistance = 0 }) => {
      // This writes into the caller's vector. It has to come before the dot product below, which
      // gives a distance only for a unit normal.
      vec3.normalize(n, n);
      // The plane is where n · x + distance = 0. With n = [0, 2, 0] and p = [0, 3, 0] the normal
      // becomes [0, 1, 0] and the distance -3, so the plane lies at y = 3.
      const distance = d || (p ? -vec3.dot(n, p) : 0);
      return {
        normalAndDist: new Float32Array([n[0], n[1], n[2], distance]),
        fade: !!fade,
        fadeDistance: fade ? fadeDistance : 0,
      };
    });
    // Both flags are true when fading and hard planes are mixed, and both are false for an empty
    // list.
    this.display.clips = {
      clips,
      clipFade: clips.some(({ fade }) => fade),
      clipDiscard: clips.some(({ fade }) => !fade),
    };
    if (this.display.clips.clipFade) this.display.postprocessing.initDepthLayers();
    // One letter for each plane, such as 'fc' for a fading one before a hard one. Normals and
    // distances are left out, so moving a plane only redraws, while adding one or changing its
    // kind recompiles.
    this.setHashed('clipsHash', clips.map(({ fade }) => (fade ? 'f' : 'c')).join(''));
  }

  // Fog and what else shapes the picture

  setFogEnabled(enabled: boolean): void {
    this.setHashed('fogEnabled', enabled);
  }
  setFogMode(mode: number): void {
    this.setHashed('fogMode', mode);
  }
  setFogStart(start: number): void {
    // The four setters from here on share one array, in the order start, end, min, max.
    this.display.fogParams[0] = start;
    this.redraw();
  }
  setFogEnd(end: number): void {
    this.display.fogParams[1] = end;
    this.redraw();
  }
  setFogMin(min: number): void {
    this.display.fogParams[2] = min;
    this.redraw();
  }
  setFogMax(max: number): void {
    this.display.fogParams[3] = max;
    this.redraw();
  }
  setFogColor(r: number, g: number, b: number): void {
    // Fills the first three places only. The fourth is the density, which setFogDensity writes, so
    // the two can be called in either order.
    this.display.fogColor.set([r, g, b]);
    this.redraw();
  }
  setFogDensity(density: number): void {
    this.display.fogColor[3] = density;
    this.redraw();
  }
  setXrayColor(r: number, g: number, b: number): void {
    this.display.xrayColor.set([r, g, b]);
    this.redraw();
  }
  /** Only objects that are opaque in parts need other programs for it, and get them when they are listed. */
  setTransparencyMode(mode: number): void {
    this.display.setTransparencyMode(mode);
  }
  /** Whether the weighted transparency, which needs no order, works on this device. */
  getWeightedOITSupported(): boolean {
    return this.display.postprocessing.canAccumulate();
  }
  setDepthSort(depthSort: boolean): void {
    this.display.depthSort = depthSort;
    this.display.objectListDirty = true;
  }
  setViewport(x: number, y: number, width: number, height: number): void {
    this.display.setViewport(x, y, width, height);
    this.redraw();
  }
  setResolutionScaling(factor: number): void {
    this.engine.canvas.setResolutionScaling(factor);
  }
  mainFramebufferParams(params?: FramebufferParams | null): void {
    this.display.mainFramebufferParams = params ?? null;
  }
  setNumPasses(numPasses: number): void {
    this.engine.setNumPasses(numPasses);
  }
  setClearEachPass(clearEachPass: boolean): void {
    this.engine.setClearEachPass(clearEachPass);
  }
  /**
   * Marks the picture as out of date and returns without drawing. It suits changes that no setter
   * here has noticed.
   */
  needFrame(): void {
    this.redraw();
  }

  // Environments

  createReflection(name: string, config: GlobalCubemapConfig): void {
    this.createCubemap('Reflection', this.reflections, name, config);
  }
  activateReflection(name: string): void {
    this.activateCubemap('Reflection', this.reflections, name);
  }
  deactivateReflection(): void {
    this.deactivateCubemap(this.reflections);
  }
  destroyReflection(name: string): void {
    this.destroyCubemap('Reflection', this.reflections, name);
  }
  destroyAllReflections(): void {
    // The names are listed before the loop starts, so entries can be deleted while it runs. The
    // active one is deactivated on the way.
    for (const name of Object.keys(this.reflections.maps)) this.destroyReflection(name);
  }
  createLightmap(name: string, config: GlobalCubemapConfig): void {
    this.createCubemap('Lightmap', this.lightmaps, name, config);
  }
  activateLightmap(name: string): void {
    this.activateCubemap('Lightmap', this.lightmaps, name);
  }
  deactivateLightmap(): void {
    this.deactivateCubemap(this.lightmaps);
  }
  destroyLightmap(name: string): void {
    this.destroyCubemap('Lightmap', this.lightmaps, name);
  }
  destroyAllLightmaps(): void {
    for (const name of Object.keys(this.lightmaps.maps)) this.destroyLightmap(name);
  }

  /** The display's two tables of cube maps, seen alike. */
  private get reflections(): CubemapTable {
    // The object below is made anew on each access, but its `maps` is the display's own table, so
    // entries added or deleted through it last.
    const table = this.display.reflections;
    return {
      hashName: 'reflectionsHash',
      maps: table.reflections,
      // Reads and writes go through to the display. A plain copy of the value would swallow the
      // assignments made by activateCubemap and deactivateCubemap.
      get active() {
        return table.activeReflection;
      },
      set active(cubemap) {
        table.activeReflection = cubemap;
      },
    };
  }

  private get lightmaps(): CubemapTable {
    const table = this.display.lightmaps;
    return {
      hashName: 'lightmapsHash',
      maps: table.lightmaps,
      get active() {
        return table.activeLightmap;
      },
      set active(cubemap) {
        table.activeLightmap = cubemap;
      },
    };
  }

  private createCubemap(
    kind: string,
    { maps }: CubemapTable,
    name: string,
    config: GlobalCubemapConfig,
  ): void {
    // The first cube map of a name stays, and the new config is dropped. To replace one, destroy
    // it first.
    if (maps[name]) console.log(`${kind} already exists: ${name}`);
    else maps[name] = new GlobalCubemap(this, name, config);
  }

  private activateCubemap(kind: string, table: CubemapTable, name: string): void {
    // An unknown name leaves the active cube map as it is.
    if (!table.maps[name]) return console.log(`${kind} not found: ${name}`);
    // One cube map of a kind is active at a time. The one it replaces stays in the table and can
    // be activated again.
    table.active = table.maps[name];
    this.updateCubemapHash(table);
  }

  private deactivateCubemap(table: CubemapTable): void {
    if (!table.active) return;
    table.active = null;
    this.updateCubemapHash(table);
  }

  private destroyCubemap(kind: string, table: CubemapTable, name: string): void {
    const cubemap = table.maps[name];
    if (!cubemap) return console.log(`${kind} not found: ${name}`);
    // Must come before the destruction, or the display would go on pointing to a destroyed cube
    // map. Destroying an inactive one leaves the hash alone.
    if (table.active === cubemap) this.deactivateCubemap(table);
    cubemap.destroy();
    delete table.maps[name];
  }

  private updateCubemapHash({ hashName, active }: CubemapTable): void {
    // `active` is read after the caller has changed it, so the hash is that of the new cube map,
    // or ';' when there is none.
    this.setHashed(hashName, active?.hash ?? ';');
  }

  // Framebuffers and post-processing

  createFramebuffer(name: string, params?: FramebufferParams) {
    return this.display.createFramebuffer(name, params);
  }
  destroyFramebuffer(name: string): void {
    this.display.destroyFramebuffer(name);
  }
  createPostProcessType(name: string, fragmentSource: string, options?: { clear?: boolean }) {
    return this.display.createPostProcessType(name, fragmentSource, options);
  }
  getPostProcessStage(id: string) {
    return this.display.getPostProcessStage(id);
  }
  postProcessOpaque(configs?: PostProcessStageConfig[] | null): void {
    this.display.postProcessOpaque(configs);
  }
  postProcessFinal(configs?: PostProcessStageConfig[] | null): void {
    this.display.postProcessFinal(configs);
  }

  // Drawing and picking

  render(options?: RenderOptions): boolean {
    return this.engine.render(options);
  }
  compile(): void {
    this.engine.compile();
  }
  pauseCompilation(): void {
    this.engine.pauseCompilation();
  }
  resumeCompilation(): void {
    this.engine.resumeCompilation();
  }

  /** Takes a place of the canvas in pixels of the page, or options with a place or a ray. */
  pick(x?: number | string | PickOptions | null, y?: number | string, options?: PickOptions) {
    // Numeric strings count as numbers, so '12' and '30' give the place [12, 30], which replaces a
    // `canvasPos` in the options. If x is no number it is taken as the options itself, and the
    // other two arguments are ignored.
    const params = library._isNumeric(x)
      ? { ...options, canvasPos: new Float32Array([+x!, +y!]) }
      : ((x || {}) as PickOptions);
    const hit: PickResult | undefined = this.engine.pick(params);
    // A miss is published too, so subscribers can tell it from no pick at all.
    if (hit) this.publish('pick', hit);
    else this.publish('nopick');
    return hit;
  }

  readPixels(entries: PixelEntry[], count: number, opaqueOnly?: boolean): void {
    this.engine.readPixels(entries, count, opaqueOnly);
  }

  // Queries

  getCanvas() {
    return this.engine.canvas.canvas!;
  }
  getGL(): WebGLRenderingContext {
    return this.engine.canvas.gl!;
  }
  getWebGL2Supported(): boolean {
    return this.engine.canvas.webgl2;
  }
  getZBufferDepth(): number {
    const gl = this.getGL();
    // WebGL answers for the framebuffer bound at the moment, which need not be the canvas.
    return gl.getParameter(gl.DEPTH_BITS);
  }
  /**
   * Hands out the display's own object, not a copy. Writing to it skips the rebuilding of the
   * matrix and the redraw that setProjection does.
   */
  getProjection() {
    return this.display.projection;
  }
  getCamera() {
    return this.display.camera;
  }
  getViewMatrix(): Float32Array {
    return this.display.viewMatrix;
  }
  getProjectionMatrix(): Float32Array {
    return this.display.projectionMatrix;
  }
  getStatus() {
    return this.engine.sceneStatus;
  }
  findNode(id: Id): Node | undefined {
    return this.engine.findNode(id);
  }
  /**
   * Gives null for an unknown id, where findNode gives undefined.
   */
  override getNode(id: Id): Node | null {
    return this.engine.findNode(id) ?? null;
  }
  findNodes(pattern: string): Node[] {
    return this.engine.findNodes(pattern);
  }
  containsNode(id: Id): boolean {
    return !!this.engine.findNode(id);
  }
  hasCore(type: string, coreId: Id): StateCore | undefined {
    return this.engine.hasCore(type, coreId);
  }
  isActive(): boolean {
    return !this.engine.destroyed;
  }
  loseWebGLContext(): void {
    this.engine.loseWebGLContext();
  }

  // Topics

  publish(topic: string, data?: unknown, forget?: boolean): void {
    this.topics.publish(topic, data, forget);
  }
  unpublish(topic: string): void {
    this.topics.unpublish(topic);
  }
  /** Returns the handle for `off`. */
  on(topic: string, handler: TopicHandler): number {
    return this.topics.on(topic, handler);
  }
  off(handle: number): void {
    this.topics.off(handle);
  }
  /**
   * Returns no handle, so a handler added here can't be handed to `off`.
   */
  once(topic: string, handler: TopicHandler): void {
    this.topics.once(topic, handler);
  }
}

/**
 * Fills in the defaults and copies everything into new arrays, so later changes to the entry have
 * no effect until setLights is called again.
 */
function readLight(entry: LightConfig, mode: string, color: number[]): Light {
  // These defaults apply only to missing values. A direction left out becomes [0, 0, 1], but one
  // given in part gets zeros for the rest: y = -1 alone makes [0, -1, 0]. Its length is not
  // changed here.
  const { pos, dir, innerCone = 0.25, outerCone = 0, space = 'world' } = entry;
  const { constantAttenuation, linearAttenuation, quadraticAttenuation } = entry;
  return {
    mode,
    color: new Float32Array(color),
    diffuse: entry.diffuse ?? true,
    specular: entry.specular ?? true,
    pos: new Float32Array([pos?.x ?? 0, pos?.y ?? 0, pos?.z ?? 0]),
    dir: new Float32Array(dir ? [dir.x ?? 0, dir.y ?? 0, dir.z ?? 0] : [0, 0, 1]),
    innerCone,
    outerCone,
    attenuation: new Float32Array([
      constantAttenuation || 0,
      linearAttenuation || 0,
      quadraticAttenuation || 0,
    ]),
    space,
  };
}
