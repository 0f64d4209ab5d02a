import { projectBox } from '../../engine-bridge/camera/canvas-projection';
import { EngineService } from '../../engine-bridge/engine.service';

/** The model reaches at least so far into the view from where it has been moved to. As a share of its size. */
const MARGIN = 0.4;

/** What is left of a step by hand: it moves the model no further out of the view, where nothing would lead people back. */
export function keepInSight(x: number, y: number, engineService: EngineService): [number, number] {
  const { width, height } = Orvex.renderer.canvas;
  if (isShown([0, width], [0, height])) {
    return [
      isShown(getRest(x, width), [0, height]) ? x : 0,
      isShown([0, width], getRest(y, height)) ? y : 0,
    ];
  }
  const model = engineService.getBoundaryFromObjects(engineService.getVisibleLeaves());
  const { left, right, top, bottom } = projectBox(model);
  if (left > right) return [x, y]; // It is behind the camera already.
  const stop = (step: number, start: number, end: number, size: number) => {
    const leaves = step < 0 ? end < MARGIN * size : start > (1 - MARGIN) * size;
    return leaves ? 0 : step;
  };
  return [stop(x, left, right, width), stop(y, top, bottom, height)];
}

type Range = [start: number, end: number];

/** Where something must be for the model to go on that way: in the view, or so near that it comes with the same drag. */
function getRest(step: number, size: number): Range {
  return step < 0 ? [MARGIN * size, 2 * size] : [-size, (1 - MARGIN) * size];
}

/** Whether there is anything of the model itself. A thin structure leaves most of its box empty. */
function isShown([left, right]: Range, [top, bottom]: Range): boolean {
  const { camera, clip } = Orvex.renderer;
  const part = camera.getSubRegionFrustum(left, top, right - left, bottom - top);
  return Orvex.scene.isShownWithin([...part, ...clip.getActiveClips()]);
}
