/*
 * Creates, finds and removes scenes through two module tables: the engines by id, and the ids in
 * use, which are reserved before an engine exists. Events and error reports are passed on to their
 * own modules, and small helpers for records, arrays and loading stand beside them. Methods reach
 * each other through the constant, not through this, so they also work detached.
 */
import type { Node } from '../nodes/node';
import type { Scene } from '../nodes/scene';
import { Plexora_ProgramSourceFactory } from '../shaders/program-source';
import type { GL, NodeConfig, SceneOptions } from '../types';
import { errors, Plexora_error } from './errors';
import { Plexora_Map } from './id-map';
import { Plexora_events } from './library-events';
import { Plexora_Engine } from './scene-engine';
import { getWebGLInfo, type WebGLInfo } from './webgl-info';

type AnyRecord = Record<string, any>;

const EXTENSION_PREFIXES = ['', 'MOZ_', 'WEBKIT_'];

/**
 * No prototype: an id such as 'constructor' must not look taken.
 */
const engines: Record<string, Plexora_Engine> = Object.create(null);
const engineIds = new Plexora_Map<true>(Object.create(null));

/** The library's own members: scenes, the capability record and small utilities. */
export const library = {
  VERSION: '3.2',

  /** Asked for on every context. */
  ENABLE_EXTENSIONS: [
    'WEBGL_depth_texture',
    'OES_texture_float',
    'OES_texture_float_linear',
    'OES_element_index_uint',
    'OES_standard_derivatives',
    'EXT_shader_texture_lod',
  ],

  /** The next state id of a default core. What scenes create is numbered from there on. */
  _baseStateId: 0,

  timer: performance,

  /** What the newest context can do. It is replaced with each context: read it when you need it. */
  WEBGL_INFO: {} as WebGLInfo,

  getWebGLInfo,

  /** Null when the page offers no canvas or no context. */
  createScene(config: NodeConfig = {}, options: SceneOptions = {}): Scene | null {
    if (config.id) {
      // The clash is reported, but creation goes on, and the new engine replaces the old one in
      // the table.
      if (engines[config.id]) {
        const message = `Scene already exists with this ID: '${config.id}'`;
        Plexora_error.fatalError(errors.ILLEGAL_NODE_CONFIG, message);
      }
      engineIds.addItem(config.id, true);
    } else {
      // The made id is written to the caller's config, so the same object passed again asks for
      // the same id.
      config.id = engineIds.addItem(true);
    }
    const engine = new Plexora_Engine(config, options);
    if (!engine.scene) {
      // An older scene may still stand under this id and need it reserved.
      if (!engines[config.id]) engineIds.removeItem(config.id);
      return null;
    }
    engines[config.id] = engine;
    return engine.scene;
  },

  /** The scene of that id, or the first one. */
  getScene(id?: string | number): Scene | null {
    // First in key order: whole-number ids ascending, then names as they were added.
    return (id === undefined ? Object.values(engines)[0] : engines[id])?.scene ?? null;
  },

  scene(id?: string | number): Scene | null {
    return library.getScene(id);
  },

  getScenes(): Record<string, Scene> {
    return Object.fromEntries(Object.entries(engines).map(([id, { scene }]) => [id, scene!]));
  },

  /** Forgets a scene that is being destroyed. Another may have taken its id. */
  removeScene(engine: Plexora_Engine): void {
    if (engines[engine.id] !== engine) return;
    delete engines[engine.id];
    engineIds.removeItem(engine.id);
  },

  reset(): void {
    // A list of its own, as the table is emptied before the engines are destroyed, the last one
    // first. The event comes at the end, after the scenes are gone.
    const removed = Object.values(engines);
    for (const engine of removed) library.removeScene(engine);
    for (const engine of removed.reverse()) engine.destroy();
    Plexora_events.fireEvent(Plexora_events.RESET);
  },

  checkExtension(name: string): boolean {
    // Before the first context the record is empty, and each extension counts as missing.
    const { SUPPORTED_EXTENSIONS = {} } = library.WEBGL_INFO;
    return EXTENSION_PREFIXES.some((prefix) => SUPPORTED_EXTENSIONS[prefix + name]);
  },

  _getExtension(gl: GL, name: string): any {
    for (const prefix of EXTENSION_PREFIXES) {
      const extension = gl.getExtension(prefix + name);
      if (extension) return extension;
    }
    return null;
  },

  setMaxPointSize(size: number): void {
    Plexora_ProgramSourceFactory.setMaxPointSize(size);
  },

  /** Binds a handler to an event of the library; returns the handle for `off`. */
  bind(name: string, handler: (params: any) => void): string | undefined {
    const { ERROR, RESET, WEBGL_CONTEXT_LOST, WEBGL_CONTEXT_RESTORED } = Plexora_events;
    switch (name) {
      case 'error':
        return Plexora_events.addListener(ERROR, handler);
      case 'reset':
        // fireEvent hands over an empty record by default; the handler of a reset is called
        // without an argument.
        return Plexora_events.addListener(RESET, () => (handler as () => void)());
      case 'webglcontextlost':
        return Plexora_events.addListener(WEBGL_CONTEXT_LOST, handler);
      case 'webglcontextrestored':
        return Plexora_events.addListener(WEBGL_CONTEXT_RESTORED, handler);
    }
    Plexora_error.fatalError(`Plexora.bind - this event type not supported: '${name}'`);
    return undefined;
  },
  // A function of its own rather than bind itself, since the constant can't be read while its
  // literal is being built.
  onEvent: (name: string, handler: (params: any) => void) => library.bind(name, handler),
  subscribe: (name: string, handler: (params: any) => void) => library.bind(name, handler),
  addListener: (name: string, handler: (params: any) => void) => library.bind(name, handler),
  on: (name: string, handler: (params: any) => void) => library.bind(name, handler),

  off(handle: string): void {
    Plexora_events.removeListener(handle);
  },
  unEvent: (handle: string) => library.off(handle),
  unsubscribe: (handle: string) => library.off(handle),

  once(name: string, handler: (params: any) => void): void {
    // Unbound before the call, so a handler that sets off the same event is not called again.
    const handle = library.bind(name, (params) => {
      library.off(handle!);
      handler(params);
    });
  },

  // Arrays own a length that is not enumerable and typed arrays inherit theirs, while in a literal
  // such as { length: 1 } it is enumerable.
  _isArray(value: any): boolean {
    return (
      !!value &&
      typeof value === 'object' &&
      typeof value.length === 'number' &&
      !Object.prototype.propertyIsEnumerable.call(value, 'length')
    );
  },

  _shallowClone<T extends AnyRecord>(record: T): T {
    return { ...record };
  },

  // Fills gaps only: null and undefined in the target give way, but 0, false and '' stay.
  _applyIf(source: AnyRecord, target: AnyRecord): AnyRecord {
    for (const key of Object.keys(source)) target[key] ??= source[key];
    return target;
  },

  // Null and undefined in the source are skipped, so they can't unset a key. With clear the target
  // is emptied first and must not be the source itself.
  _apply(source: AnyRecord, target: AnyRecord, clear = false): AnyRecord {
    if (clear) for (const key of Object.keys(target)) delete target[key];
    for (const key of Object.keys(source)) if (source[key] != null) target[key] = source[key];
    return target;
  },

  _isEmpty(value: any): boolean {
    if (value == null) return true;
    return value.length === undefined ? !Object.keys(value).length : !value.length;
  },

  // Both tests are needed: parseFloat alone takes '12px' for 12, and isFinite alone takes null and
  // '' for 0.
  _isNumeric(value: any): boolean {
    return !Number.isNaN(parseFloat(value)) && isFinite(value);
  },

  _sliceArray<T extends { slice(start: number, end: number): T; length: number }>(
    array: T,
    start = 0,
    end = array.length,
  ): T {
    return array.slice(start, end);
  },

  /** Files and custom schemes answer with status 0. */
  _loadBinary(
    url: string,
    callback: (bytes: ArrayBuffer) => void,
    onError: () => void = () => {},
  ): void {
    const request = new XMLHttpRequest();
    request.open('GET', url);
    request.responseType = 'arraybuffer';
    // An HTTP error also ends in onload, so its page has to be told from the wanted bytes by the
    // status.
    request.onload = () => {
      const { status } = request;
      if (status === 0 || (status >= 200 && status < 300)) callback(request.response);
      else onError();
    };
    request.onerror = onError;
    request.send();
  },

  printGraph(node: Node, depth = 0): void {
    const { id, type, coreId } = node;
    console.log(`${' '.repeat(depth)}-- ${type} (id: ${id}, coreId: ${coreId})`);
    for (const child of node.nodes) library.printGraph(child, depth + 1);
  },
};
