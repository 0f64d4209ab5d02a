/*
 * Finds or builds the canvas a scene draws on, sizes its drawing buffer and gets a WebGL context
 * for it. The constructor does this in a fixed order: the element must exist before it is looked
 * up, and any wrapping comes before the context is requested. Failures are reported through
 * `Plexora_error` and leave `canvas` or `gl` null, which the owner has to check. The capabilities
 * found go into the shared `library.WEBGL_INFO`, so the latest context set up determines them.
 */
import type { GL, Id, SceneOptions } from '../types';
import { errors, Plexora_error } from './errors';
import { library } from './library';

/** A page can bring a wrapper that loses its context on demand. */
interface LosableCanvas extends HTMLCanvasElement {
  loseContext?(): void;
}

/** The canvas of a scene and its context. */
export class Plexora_Canvas {
  /**
   * Tried in this order, and the first name that yields a context wins.
   */
  static readonly _WEBGL_CONTEXT_NAMES = [
    'webgl',
    'experimental-webgl',
    'webkit-3d',
    'moz-webgl',
    'moz-glweb20',
  ];

  readonly canvasId: string;
  canvas: LosableCanvas | null;
  resolutionScaling: number;
  readonly contextAttr: WebGLContextAttributes;
  gl: GL | null = null;
  /**
   * True only when a WebGL 2 context was really obtained, not merely asked for.
   */
  webgl2 = false;
  /** Holds the canvas where the page has none for the scene. */
  private readonly ownContainer: HTMLElement | null = null;

  constructor(
    sceneId: Id,
    canvasId: string | undefined,
    contextAttr: WebGLContextAttributes = {},
    readonly options: SceneOptions = {},
  ) {
    this.canvasId = canvasId ?? `canvas-${sceneId}`;
    if (!canvasId) this.ownContainer = buildCanvas(this.canvasId);
    this.resolutionScaling = options.resolutionScaling ?? 1;
    // Overrides what the caller asked for, and does so in the caller's own object.
    contextAttr.alpha = true;
    this.contextAttr = contextAttr;
    this.canvas = document.getElementById(this.canvasId) as LosableCanvas | null;
    if (!this.canvas) {
      const message = "Plexora.Scene attribute 'canvasId' does not match any elements in the page";
      Plexora_error.fatalError(errors.CANVAS_NOT_FOUND, message);
      return;
    }
    // Registered before the context is requested, because the browser sends this event during
    // `getContext`.
    this.canvas.addEventListener('webglcontextcreationerror', (event) => {
      const { statusMessage } = event as WebGLContextEvent;
      console.error('Unable to initialize WebGL:', statusMessage || 'Unknown error');
    });
    if (options.simulateWebGLContextLost) this.wrapCanvas();
    this.fitDrawingBuffer();
    this.initWebGL();
  }

  /** Gets the context, and its capabilities as those that everybody reads. */
  initWebGL(): void {
    if (this.options.webgl2 === true) {
      this.gl = this.requestContext('webgl2');
      this.webgl2 = !!this.gl;
      if (!this.gl) console.log('Failed to get a WebGL 2 context - defaulting to WebGL 1.');
    }
    // Once `gl` is set, `??=` skips the remaining requests, so a WebGL 2 context is never followed
    // by an older one.
    for (const name of Plexora_Canvas._WEBGL_CONTEXT_NAMES) this.gl ??= this.requestContext(name);
    if (!this.gl) {
      Plexora_error.fatalError(errors.WEBGL_NOT_SUPPORTED, 'Failed to get a WebGL context');
    }
    // Runs without a context too, so that the shared capabilities then say there is no WebGL.
    library.WEBGL_INFO = library.getWebGLInfo(this.gl);
  }

  loseWebGLContext(): void {
    if (this.options.simulateWebGLContextLost) this.canvas?.loseContext?.();
  }

  setResolutionScaling(factor: number): void {
    this.resolutionScaling = factor;
    this.fitDrawingBuffer();
  }

  /** Leaves the page as it was before the scene. */
  release(): void {
    // A canvas that the page brought itself stays where it is.
    this.ownContainer?.remove();
  }

  /**
   * Needs a canvas. The buffer follows the CSS size: 400 by 300 at a factor of 2 becomes 800 by
   * 600, and fractions are cut off. Assigning either dimension also clears what was drawn.
   */
  private fitDrawingBuffer(): void {
    const canvas = this.canvas!;
    canvas.width = canvas.clientWidth * this.resolutionScaling;
    canvas.height = canvas.clientHeight * this.resolutionScaling;
  }

  private requestContext(name: string): GL | null {
    try {
      // A stencil buffer is requested unless `contextAttr` says otherwise, as its entries come
      // later and win.
      return this.canvas!.getContext(name, { stencil: true, ...this.contextAttr }) as GL | null;
    } catch {
      // A throw counts like a null result, so the caller can go on to the next name.
      return null;
    }
  }

  private wrapCanvas(): void {
    const { WebGLDebugUtils } = globalThis as any;
    if (WebGLDebugUtils) {
      this.canvas = WebGLDebugUtils.makeLostContextSimulatingCanvas(this.canvas);
    } else {
      console.error('To simulate context loss, please include WebGLDebugUtils');
    }
  }
}

/** A canvas that covers the page. */
function buildCanvas(canvasId: string): HTMLElement {
  const container = document.createElement('div');
  const size = 'width: 100%; height: 100%; padding: 0; margin: 0;';
  container.style.cssText = `display: block; position: absolute; left: 0; top: 0; ${size}`;
  const canvas = document.createElement('canvas');
  canvas.id = canvasId;
  canvas.style.cssText = size;
  container.append(canvas);
  // Must be in the document before the constructor looks it up by id, and before its client size
  // is read.
  document.body.append(container);
  return container;
}
