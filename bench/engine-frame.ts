import { paintOnePixel } from './measure';

/** The engine's script as it is shipped, in a frame of its own. */
export interface EngineFrame {
  Orvex: typeof Orvex;
  Plexora: typeof Plexora;
  window: Window & typeof globalThis;
  remove(): void;
}

/** Opens a page with the engine's two canvases, 800 by 600. */
export async function openEngine(): Promise<EngineFrame> {
  const frame = document.createElement('iframe');
  frame.src = 'engine.html';
  frame.style.cssText = 'border: 0; width: 800px; height: 600px';
  document.body.append(frame);
  await new Promise((resolve) => (frame.onload = resolve));
  const window = frame.contentWindow as unknown as EngineFrame['window'] & EngineFrame;
  return { Orvex: window.Orvex, Plexora: window.Plexora, window, remove: () => frame.remove() };
}

/** Starts the engine, whose frames run when `runFrame` is called. */
export async function startEngine(): Promise<EngineFrame & { runFrame: () => void }> {
  const frame = await openEngine();
  let next: FrameRequestCallback;
  frame.window.requestAnimationFrame = (callback) => {
    next = callback;
    return 0;
  };
  const { init, renderer } = frame.Orvex;
  await new Promise<void>((resolve) => init.init(resolve));
  paintOnePixel(renderer.getScene().engine.canvas.gl!);
  renderer.enableRender();
  // Otherwise the engine would leave out every second frame as soon as they take long.
  renderer.frameRateThrottled = true;
  return { ...frame, runFrame: () => next(0) };
}
