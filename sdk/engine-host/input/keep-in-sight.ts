import { projectBox } from '../../engine-bridge/camera/canvas-projection';
import { EngineService } from '../../engine-bridge/engine.service';

/** The model reaches at least so far into the view from where it has been moved to. As a share of its size. */
const MARGIN = 0.4;

/** What is left of a step by hand: it moves the model no further out of the view, where nothing would lead people back. */
export function keepInSight(x: number, y: number, engineService: EngineService): [number, number] {
  const { width, height } = Orvex.renderer.canvas;
  const model = engineService.getBoundaryFromObjects(engineService.getVisibleLeaves());
  const { left, right, top, bottom } = projectBox(model);
  if (left > right) return [x, y]; // It is behind the camera already.
  const stop = (step: number, start: number, end: number, size: number) => {
    const leaves = step < 0 ? end < MARGIN * size : start > (1 - MARGIN) * size;
    return leaves ? 0 : step;
  };
  return [stop(x, left, right, width), stop(y, top, bottom, height)];
}
