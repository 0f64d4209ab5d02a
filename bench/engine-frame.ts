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

/** Starts the engine. Its own loop rests: who measures draws the frames. */
export async function startEngine(): Promise<EngineFrame> {
  const frame = await openEngine();
  const { init, renderer } = frame.Orvex;
  await new Promise<void>((resolve) => init.init(resolve));
  renderer.pushPause();
  return frame;
}
