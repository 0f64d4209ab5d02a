/*
 * Checks both ways in which a step by hand is stopped at the edge of the view. The first two
 * tables place the model's box through stubbed matrices and bounds. The last one replaces the
 * engine's visibility check with single points on the canvas.
 */
import { mat4 } from 'gl-matrix';
import { EngineService } from '../../engine-bridge/engine.service';
import { keepInSight } from './keep-in-sight';

it.each([
  ['in the middle', 0, 0, [5, 5], [5, 5]],
  ['at the right edge', 0.9, 0, [5, 5], [0, 5]],
  ['at the right edge, on its way back', 0.9, 0, [-5, 5], [-5, 5]],
  ['in the lower left corner', -0.9, -0.9, [-5, 5], [0, 0]],
  ['at the top', 0, 0.9, [5, -5], [5, 0]],
])('moves a model %s only as far as one still sees it', (_, x, y, [across, down], left) => {
  const { renderer } = Orvex;
  vi.spyOn(renderer, 'getViewMat').mockReturnValue(mat4.create());
  vi.spyOn(renderer, 'getProjMat').mockReturnValue(mat4.create());
  Object.assign(renderer.canvas, { width: 400, height: 300 });
  // Under identity matrices these are clip coordinates. For x = 0.9 the left side is at 0.7, which
  // is pixel 340 of 400. That is beyond 240, so a step to the right becomes 0.
  const model = { xmin: x - 0.2, xmax: x + 0.2, ymin: y - 0.2, ymax: y + 0.2, zmin: 0, zmax: 0 };
  const engineService = { getVisibleLeaves: () => [], getBoundaryFromObjects: () => model };
  expect(keepInSight(across, down, engineService as unknown as EngineService)).toEqual(left);
});

it.each([
  ['between its sides', 0, [1, 1]],
  ['beside it', 30, [0, 1]],
])('lets people move on close to a model that reaches behind them, %s', (_, side, left) => {
  const { renderer } = Orvex;
  vi.spyOn(renderer, 'getViewMat').mockReturnValue(mat4.create());
  const lens = mat4.perspective(mat4.create(), 1, 4 / 3, 0.1, 1000);
  vi.spyOn(renderer, 'getProjMat').mockReturnValue(lens);
  Object.assign(renderer.canvas, { width: 400, height: 300 });
  // The box reaches past the camera at z = 0. With side = 30, its corner at x = 21, z = -9 is
  // still right of the view: 21 / 9 is about 2.3, and the view ends near 0.73.
  const model = { xmin: side - 9, xmax: side + 2, ymin: -90, ymax: 8, zmin: -9, zmax: 3 };
  const engineService = { getVisibleLeaves: () => [], getBoundaryFromObjects: () => model };
  expect(keepInSight(1, 1, engineService as unknown as EngineService)).toEqual(left);
  expect(keepInSight(-1, -1, engineService as unknown as EngineService)).toEqual([-1, -1]);
});

const MIDDLE = [200, 150];
const AT_RIGHT = [350, 150];
const IN_CORNER = [30, 280];
/**
 * Out of view, but a step to the right also searches from -400 to 240.
 */
const LEFT_OF_VIEW = [-90, 99];

it.each([
  ['in the middle', [MIDDLE], [5, 5], [5, 5]],
  ['at the right edge', [AT_RIGHT], [5, 5], [0, 5]],
  ['at the right edge, on its way back', [AT_RIGHT], [-5, 5], [-5, 5]],
  ['in the lower left corner', [IN_CORNER], [-5, 5], [0, 0]],
  ['at the right edge, until the next one comes', [AT_RIGHT, LEFT_OF_VIEW], [5, 5], [5, 5]],
])('keeps a thin structure in view, %s', (_, places, [across, down], left) => {
  const { renderer, scene } = Orvex;
  Object.assign(renderer.canvas, { width: 400, height: 300 });
  // What lies in the region asked for last: each frustum is requested right before the question
  // whether anything shows in it.
  let shown: number[][] = [];
  vi.spyOn(renderer.camera, 'getSubRegionFrustum').mockImplementation((startX, startY, w, h) => {
    const isIn = (place: number, start: number, size: number) =>
      place >= start && place <= start + size;
    shown = places.filter(([x, y]) => isIn(x, startX, w) && isIn(y, startY, h));
    return [];
  });
  vi.spyOn(scene, 'isShownWithin').mockImplementation(() => shown.length > 0);
  // The empty service would throw if the box were needed, so each case has a place in view.
  expect(keepInSight(across, down, {} as EngineService)).toEqual(left);
});
