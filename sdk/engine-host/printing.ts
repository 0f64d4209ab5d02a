import { fromEvent } from 'rxjs';
import { createListener } from '../shell/store/create-listener';

/** Browsers let a frame rest until somebody scrolls to it. On paper it stands with the others. */
export function bindPrinting(): void {
  createListener().follow(fromEvent(window, 'beforeprint'), () => {
    const { renderer } = Orvex;
    if (!renderer.canIRender()) return;
    renderer.fitCanvas();
    renderer.prepareFrame();
    renderer.forceRenderFrame();
    // Browsers leave a canvas that was never on the screen off the paper, unless its picture has been read.
    new OffscreenCanvas(1, 1).getContext('2d')!.drawImage(renderer.canvas.canvas!, 0, 0);
  });
}
