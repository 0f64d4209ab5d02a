/*
 * Ties together the canvas, the display, the nodes and the shared states of one scene, and decides
 * when to compile and draw. Changes only set marks: on a node, on those above it and on the
 * engine. A frame, a pick or a pixel read looks at these marks, compiles if needed and hands over
 * to the display. Destroyed nodes wait in a queue, which is emptied after a compilation or before
 * a new node is made, so that none vanishes in the middle of a walk through the tree.
 */
import { Plexora_Display } from '../display/display';
import type { Node } from '../nodes/node';
import type { Scene } from '../nodes/scene';
import type {
  Id,
  NodeConfig,
  PickOptions,
  PixelEntry,
  RenderOptions,
  RenderStats,
  SceneOptions,
  StateCore,
} from '../types';
import { Plexora_Canvas } from './canvas';
import { Plexora_CoreFactory } from './core-factory';
import { library } from './library';
import { Plexora_events } from './library-events';
import { Plexora_NodeFactory } from './node-factory';

/**
 * The total is kept beside the counts of the nodes, so whoever removes a node's entry must
 * subtract its tasks as well.
 */
interface SceneStatus {
  nodes: Record<Id, { numTasks: number }>;
  numTasks: number;
}

// Reused in every frame.
const renderingEvent = { pass: 0 };
/**
 * A listener that wants to keep a value must copy it, since the next pass overwrites it.
 */
const renderedEvent = { sceneId: '' as Id, time: 0, pass: 0 };
const passOptions = {
  pass: 0,
  clear: true,
  force: false,
  custom: undefined as RenderOptions['custom'],
  opaqueOnly: false,
};

/** Everything that belongs to one scene. It compiles what has changed just before a frame or a pick needs it. */
export class Plexora_Engine {
  readonly id: Id;
  _numPasses: number;
  _clearEachPass: boolean;
  readonly canvas: Plexora_Canvas;
  readonly _coreFactory = new Plexora_CoreFactory();
  readonly _nodeFactory = new Plexora_NodeFactory();
  readonly stats = createStats();
  display!: Plexora_Display;
  /** Missing when there is no canvas or no context. */
  scene: Scene | null = null;
  /** Makes everything compile. */
  sceneDirty = false;
  /**
   * At least one branch is marked, so a compilation is due, though not of everything.
   */
  _sceneBranchesDirty = false;
  _compilationPaused = false;
  /** Some node has left the tree since the last compilation began. */
  hasLostNodes = false;
  /**
   * Failures of the current compilation. They are gathered so that the other nodes still compile,
   * and the first is thrown at the end.
   */
  compileErrors: unknown[] = [];
  _nodesToDestroy: Node[] = [];
  _numNodesToDestroy = 0;
  destroyed = false;
  /**
   * Its signal is on every DOM listener of the engine, so one abort removes them all.
   */
  private readonly listening = new AbortController();
  readonly sceneStatus: SceneStatus = { nodes: Object.create(null), numTasks: 0 };

  constructor(config: NodeConfig, options: SceneOptions) {
    config.type = 'scene';
    this.id = config.id!;
    this._numPasses = config['numPasses'] ?? 1;
    this._clearEachPass = config['clearEachPass'] ?? false;
    const { canvasId, contextAttr, transparent } = config;
    this.canvas = new Plexora_Canvas(this.id, canvasId, contextAttr, options);
    // Returns before the display is set, so a missing scene means a missing display too.
    if (!this.canvas.gl) return;

    const { autoTangents, gammaInputPhong } = options;
    const displayConfig = { canvas: this.canvas, transparent, autoTangents, gammaInputPhong };
    this.display = new Plexora_Display(this.stats, displayConfig);
    this.enableExtensions();
    const children = config.nodes;
    // The children are held back until this.scene is set. Otherwise createNode would build them
    // before the engine has a scene. The config gets its list back afterwards.
    config.nodes = [];
    this.scene = this.createNode(config) as Scene;
    if (children) {
      config.nodes = children;
      this.scene.addNodes(children);
    }
    const canvas = this.canvas.canvas!;
    const { signal } = this.listening;
    canvas.addEventListener('webglcontextlost', (event) => this.onContextLost(event), { signal });
    canvas.addEventListener('webglcontextrestored', () => this.onContextRestored(), { signal });
    // Safari keeps the page that people come back to, but not the picture on its canvas.
    window.addEventListener('pageshow', () => (this.display.imageDirty = true), { signal });
  }

  createNode(config: NodeConfig): Node {
    // Nodes waiting to go are removed first, so that their ids and cores are free before the new
    // node asks for its own.
    this._doDestroyNodes();
    config.type ??= 'node';
    // Each core taken here is given back by _doDestroyNodes.
    const core = this._coreFactory.getCore(config.type, config.coreId);
    const node = this._nodeFactory.getNode(this, config, core);
    if (config.nodes && !node._fromPlugin) {
      for (const child of config.nodes) node.addNode(this.createNode(child));
    }
    return node;
  }

  findNode(id: Id): Node | undefined {
    return this._nodeFactory.nodes.items[id];
  }

  /** The nodes whose id matches a regular expression. */
  findNodes(pattern: string): Node[] {
    const expression = new RegExp(pattern);
    return Object.values(this._nodeFactory.nodes.items).filter(({ id }) =>
      expression.test(`${id}`),
    );
  }

  hasCore(type: string, coreId: Id): StateCore | undefined {
    return this._coreFactory.hasCore(type, coreId);
  }

  hasNodeType(type: string): boolean {
    return !!Plexora_NodeFactory.nodeTypes[type];
  }

  /** The node and all below it compile next time; what lies above is only passed through. */
  branchDirty(node: Node): void {
    // Everything is going to compile anyway, so single marks would add nothing.
    if (this.sceneDirty) return;
    node.branchDirty = true;
    node.dirty = true;
    // Stops at the first marked ancestor, as those above it were marked along with it. In a chain
    // A > B > C > D, marking D marks C, B and A; a second child of C then stops at C.
    for (
      let above = node.parent;
      above && !above.dirty && !above.branchDirty;
      above = above.parent
    ) {
      above.dirty = true;
    }
    this._sceneBranchesDirty = true;
  }

  /** The same for all nodes that share the node's state. */
  coreDirty(node: Node): void {
    // Hot: most states have one node.
    if (node.core.useCount === 1 && !node.destroyed) return this.branchDirty(node);
    // A destroyed node comes here as well, even with a use count of 1, because the remaining use
    // may be another node's.
    for (const other of Object.values(this._nodeFactory.nodes.items)) {
      if (other.core === node.core) this.branchDirty(other);
    }
  }

  pauseCompilation(): void {
    // Changes are still marked meanwhile, and frames go on with what was compiled last.
    this._compilationPaused = true;
  }

  resumeCompilation(): void {
    this._compilationPaused = false;
  }

  compile(): void {
    if (this._compilationPaused || this.destroyed) return;
    if (this._sceneBranchesDirty || this.sceneDirty) {
      Plexora_events.fireEvent(Plexora_events.SCENE_COMPILING, { engine: this });
      // Only now: a listener that throws leaves everything to the next time.
      this._sceneBranchesDirty = false;
      const start = library.timer.now();
      const scene = this.scene!;
      // Read before the marks are cleared: it tells the walk whether the scene itself has changed
      // or is only passed through.
      scene.compilesBranch = scene.branchDirty;
      // Cleared before the walk, not after it, or the marks that a callback sets through
      // branchDirty would be lost.
      scene.dirty = false;
      scene.branchDirty = false;
      this.hasLostNodes = false;
      this.compileErrors = [];
      scene._compileNodes();
      scene.compilesBranch = false;
      this.stats.load.sceneGraphCompilation += library.timer.now() - start;
      this.sceneDirty = false;
      if (this.compileErrors.length) {
        // The others are as they should be. What has failed is tried again with the next change.
        scene.dirty = scene.branchDirty = true;
        // The engine's own marks stay clear, so the failure alone doesn't make the next frame
        // compile and throw again. Queued nodes wait too, as the line that destroys them isn't
        // reached.
        throw this.compileErrors[0];
      }
    }
    this._doDestroyNodes();
  }

  /** Whether there was anything to draw. Hot: called once a frame. */
  render(options?: RenderOptions): boolean {
    // needsRender comes first because it also fires the RENDER event, which a forced frame would
    // otherwise skip.
    const isDue = this.needsRender() || !!options?.force;
    if (isDue) this.renderPasses(options);
    this.display.programFactory.buildNext();
    return isDue;
  }

  private renderPasses(options?: RenderOptions): void {
    // Taken once, so that all passes of a frame report the same time.
    const time = Date.now();
    for (let pass = 0; pass < this._numPasses; pass++) {
      renderingEvent.pass = pass;
      this.scene!.publish('rendering', renderingEvent);
      // Done in each pass, since a listener of 'rendering' may just have changed the scene.
      this.compile();
      this.display.prepareScene();
      passOptions.pass = pass;
      // The first pass always clears. With three passes and no clearing between them this gives
      // true, false, false, so the later ones draw over the first.
      passOptions.clear = this._clearEachPass || pass === 0;
      passOptions.force = !!options?.force;
      passOptions.custom = options?.custom;
      passOptions.opaqueOnly = !!options?.opaqueOnly;
      this.display.render(passOptions);
      renderedEvent.sceneId = this.id;
      renderedEvent.time = time;
      renderedEvent.pass = pass;
      this.scene!.publish('rendered', renderedEvent);
    }
  }

  pick({ rayPick, regionPick, ...options }: PickOptions) {
    // Compiled first, so that the pick meets the scene as it is now and not as it was last drawn.
    if (this.needsRender()) this.compile();
    return this.display.pick({ ...options, pickTriangle: !!rayPick, pickRegion: !!regionPick });
  }

  readPixels(entries: PixelEntry[], count: number, opaqueOnly?: boolean): void {
    if (this.needsRender()) this.compile();
    this.display.readPixels(entries, count, opaqueOnly);
  }

  /** The node goes at the next safe point. */
  destroyNode(node: Node): void {
    this._nodesToDestroy[this._numNodesToDestroy++] = node;
    const status = this.sceneStatus.nodes[node.id];
    // Nodes without tasks have no entry.
    if (!status) return;
    this.sceneStatus.numTasks -= status.numTasks;
    delete this.sceneStatus.nodes[node.id];
  }

  _doDestroyNodes(): void {
    // Takes the last node first and shortens the queue before destroying it, so a node that
    // destroys others meanwhile can append them. With a and b waiting, b goes first; if it adds c,
    // then c goes before a.
    while (this._numNodesToDestroy > 0) {
      const node = this._nodesToDestroy[--this._numNodesToDestroy];
      this._nodesToDestroy.length = this._numNodesToDestroy;
      node._doDestroy();
      // Core and id are given back only after the node has cleaned up, as it may need both for
      // that.
      this._coreFactory.putCore(node.core);
      this._nodeFactory.putNode(node);
    }
  }

  setNumPasses(numPasses: number): void {
    // Marks nothing as changed, so it doesn't bring about a frame by itself.
    this._numPasses = numPasses;
  }

  setClearEachPass(clearEachPass: boolean): void {
    this._clearEachPass = clearEachPass;
  }

  loseWebGLContext(): void {
    this.canvas.loseWebGLContext();
  }

  destroy(): void {
    if (this.destroyed) return;
    this.destroyed = true;
    // The listeners go first, since they use the display and the canvas that are taken down below.
    this.listening.abort();
    this.scene?.destroyAllReflections();
    this.scene?.destroyAllLightmaps();
    this.display.destroy();
    this.canvas.release();
  }

  private needsRender(): boolean {
    // Fired before the marks are read, so a change that a listener makes still counts for this
    // frame.
    Plexora_events.fireEvent(Plexora_events.RENDER);
    const { imageDirty, objectListDirty } = this.display;
    return imageDirty || objectListDirty || this._sceneBranchesDirty || this.sceneDirty;
  }

  private enableExtensions(): void {
    for (const name of library.ENABLE_EXTENSIONS) library._getExtension(this.canvas.gl!, name);
  }

  private onContextLost(event: Event): void {
    // Otherwise the browser would never restore it.
    event.preventDefault();
    Plexora_events.fireEvent(Plexora_events.WEBGL_CONTEXT_LOST, { scene: this.scene });
  }

  private onContextRestored(): void {
    this.canvas.initWebGL();
    // A restored context starts with no extensions enabled, so they are requested again before the
    // cores and the display rebuild what they had on the GPU. Listeners hear of it last, when all
    // is in place.
    this.enableExtensions();
    this._coreFactory.webglRestored();
    this.display.webglRestored();
    Plexora_events.fireEvent(Plexora_events.WEBGL_CONTEXT_RESTORED, { scene: this.scene });
  }
}

/**
 * Builds a new object for each engine, so that scenes don't add to one another's counts.
 */
function createStats(): RenderStats {
  return {
    build: { version: library.VERSION },
    client: { browser: navigator.userAgent || 'n/a' },
    components: {},
    state: { programs: 0 },
    geometry: { meshes: 0, vertices: 0, triangles: 0 },
    textures: {},
    load: { sceneGraphCompilation: 0, shaderCompilation: 0, programCompilation: 0 },
    memory: {
      positions: 0,
      colors: 0,
      normals: 0,
      uvs: 0,
      indices: 0,
      morphPositions: 0,
      morphNormals: 0,
      textures: 0,
      tangents: 0,
      pickPositions: 0,
      pickColors: 0,
      pointScaleRotations: 0,
      pointUVTranslates: 0,
    },
    frame: {
      frameCount: 0,
      cpuTime: 0,
      useProgram: 0,
      bindTexture: 0,
      bindArray: 0,
      drawElements: 0,
      drawArrays: 0,
      drawChunks: 0,
    },
  };
}
