/*
 * Checks the canvas wrapper in a real page, since sizes, contexts and pixels are read back from
 * the browser. Some tests build the wrapper directly, while others go through
 * `Plexora.createScene` or a test scene to see what a failure or a lost context does to the whole.
 * Fatal errors go to a silent spy that is renewed for each test, so the tests can count the
 * reports.
 */
import { createTestScene, expectPixel, material, quad } from '../display/test-scene';
import { loseContext } from '../nodes/test-pictures';
import { Plexora, Plexora_error } from '../plexora';
import type { SceneOptions } from '../types';
import { Plexora_Canvas } from './canvas';

/**
 * The random id lets the wrapper find this very element by id, as earlier canvases stay in the
 * page. The fixed CSS size is what the expected buffer sizes are worked out from.
 */
function addCanvas(): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  canvas.id = `canvas ${Math.random()}`;
  canvas.style.cssText = 'display: block; width: 400px; height: 300px';
  document.body.append(canvas);
  return canvas;
}

/**
 * Asks for no alpha on purpose: the wrapper must override that, but leave `antialias` as given.
 */
const create = (canvasId?: string, options?: SceneOptions) =>
  new Plexora_Canvas('body', canvasId, { alpha: false, antialias: false }, options);

describe('canvas', () => {
  let fatalError: ReturnType<typeof spyOnErrors>;
  const spyOnErrors = () => vi.spyOn(Plexora_error, 'fatalError').mockImplementation(() => {});

  beforeEach(() => {
    fatalError = spyOnErrors();
  });
  // Stubbed globals and mocks are undone separately. A `WebGLDebugUtils` left behind would change
  // what later tests find.
  afterEach(() => {
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  });

  it('covers the page when there is none to draw on', () => {
    const { canvas, canvasId } = create();
    expect(canvasId).toBe('canvas-body');
    const { left, top, width, height } = canvas!.getBoundingClientRect();
    expect([left, top, width, height]).toEqual([0, 0, innerWidth, innerHeight]);
    // The wrapper built a container around this canvas. Removing only the canvas would leave an
    // empty box over the page.
    canvas!.parentElement!.remove();
  });

  it('has a drawing buffer as fine as asked, and always alpha', () => {
    const canvas = create(addCanvas().id, { resolutionScaling: 2 });
    const gl = canvas.gl!;
    // 400 by 300 CSS pixels times 2 gives 800 by 600, and times 0.5 gives 200 by 150. The CSS size
    // stays fixed, so the second factor isn't multiplied by the first.
    expect([gl.drawingBufferWidth, gl.drawingBufferHeight]).toEqual([800, 600]);
    expect(gl.getContextAttributes()).toMatchObject({ alpha: true, antialias: false });
    canvas.setResolutionScaling(0.5);
    expect([gl.drawingBufferWidth, gl.drawingBufferHeight]).toEqual([200, 150]);
  });

  // The number 1 is truthy but not `true`, so it must still lead to the older kind of context.
  it.each([
    [{ webgl2: true }, true],
    [{ webgl2: 1 as unknown as boolean }, false],
  ])('takes a newer context only when told exactly so: %j', (options, webgl2) => {
    const canvas = create(addCanvas().id, options);
    expect(canvas.webgl2).toBe(webgl2);
    expect(canvas.gl instanceof WebGL2RenderingContext).toBe(webgl2);
  });

  it('falls back to an older context', () => {
    const log = vi.spyOn(console, 'log').mockImplementation(() => {});
    const element = addCanvas();
    const getContext = element.getContext.bind(element);
    element.getContext = ((name: string, attributes: object) => {
      // Covers both ways a request can fail: `webgl2` throws and `webgl` gives null. Only the
      // second of the older names succeeds.
      if (name === 'webgl2') throw new Error('no');
      return name === 'experimental-webgl' ? getContext(name, attributes) : null;
    }) as typeof element.getContext;
    const canvas = create(element.id, { webgl2: true });
    expect(canvas.gl).toBeInstanceOf(WebGLRenderingContext);
    expect(log).toHaveBeenCalledWith('Failed to get a WebGL 2 context - defaulting to WebGL 1.');
    expect(fatalError).not.toHaveBeenCalled();
  });

  it('makes no scene without a canvas or a context, and reports it once', () => {
    const error = vi.spyOn(console, 'error').mockImplementation(() => {});
    expect(Plexora.createScene({ canvasId: 'nowhere' })).toBeNull();
    const missing = "Plexora.Scene attribute 'canvasId' does not match any elements in the page";
    // Comparing the whole list of calls also proves that there was just one report.
    expect(fatalError.mock.calls).toEqual([[8, missing]]);

    const element = addCanvas();
    // A canvas that has given out a 2D context returns null for every other kind, so each WebGL
    // name fails.
    element.getContext('2d');
    // Drops the report from the missing canvas, so that the next check sees only this scene's.
    fatalError.mockClear();
    expect(Plexora.createScene({ canvasId: element.id })).toBeNull();
    expect(fatalError.mock.calls).toEqual([[2, 'Failed to get a WebGL context']]);
    expect(Plexora.WEBGL_INFO).toEqual({ WEBGL: false, SOFTWARE_RENDERER: false });
    expect(error).toHaveBeenCalledWith('could not set up webgloptions');
    expect(Plexora.getScenes()).toEqual({});
  });

  it('loses its context on demand when the page brings a simulator', () => {
    const loseSimulated = vi.fn();
    // Returns the same canvas with one method added, which is all the wrapper uses of the
    // simulator.
    vi.stubGlobal('WebGLDebugUtils', {
      makeLostContextSimulatingCanvas: (canvas: HTMLCanvasElement) =>
        Object.assign(canvas, { loseContext: loseSimulated }),
    });
    // Without the option the canvas is never wrapped, so the request does nothing even though the
    // simulator is there.
    create(addCanvas().id).loseWebGLContext();
    expect(loseSimulated).not.toHaveBeenCalled();
    create(addCanvas().id, { simulateWebGLContextLost: true }).loseWebGLContext();
    expect(loseSimulated).toHaveBeenCalledOnce();

    // With the option but no simulator, the wrapper logs an error and keeps the plain canvas.
    // Asking for a loss then passes quietly.
    vi.stubGlobal('WebGLDebugUtils', undefined);
    const error = vi.spyOn(console, 'error').mockImplementation(() => {});
    create(addCanvas().id, { simulateWebGLContextLost: true }).loseWebGLContext();
    const message = 'To simulate context loss, please include WebGLDebugUtils';
    expect(error.mock.calls).toEqual([[message]]);
  });

  it('survives a lost context, and what happens in the meantime', async () => {
    const scene = createTestScene();
    const left = scene.addNode(material(1, 0, 0, 1, quad({ right: 0 })))!;
    expectPixel(scene, -0.5, 0, [255, 0, 0, 255]);
    const happened: string[] = [];
    Plexora.once('webglcontextlost', (event) => happened.push(`lost ${event.scene.id}`));
    Plexora.once('webglcontextrestored', (event) => happened.push(`restored ${event.scene.id}`));
    // Keeps the object itself: afterwards a different one with equal contents shows that the
    // capabilities were read again.
    const { WEBGL_INFO } = Plexora;

    // Adding nodes, rendering and picking in here must neither throw nor report a fatal error. The
    // green quad has to appear once the context is back.
    await loseContext(scene, () => {
      scene.addNode(material(0, 1, 0, 1, quad({ left: 0 })));
      left.addNode(quad({ right: 0, top: 0, z: 1 }));
      scene.render();
      scene.pick(10, 10, { rayPick: true });
    });
    expect(happened).toEqual([`lost ${scene.id}`, `restored ${scene.id}`]);
    expect(Plexora.WEBGL_INFO).not.toBe(WEBGL_INFO);
    expect(Plexora.WEBGL_INFO).toEqual(WEBGL_INFO);
    expect(scene.render()).toBe(true);
    expectPixel(scene, -0.5, 0, [255, 0, 0, 255]);
    expectPixel(scene, 0.5, 0, [0, 255, 0, 255]);
    expect(fatalError).not.toHaveBeenCalled();
  });
});
