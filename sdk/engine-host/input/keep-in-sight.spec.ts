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
  const model = { xmin: x - 0.2, xmax: x + 0.2, ymin: y - 0.2, ymax: y + 0.2, zmin: 0, zmax: 0 };
  const engineService = { getVisibleLeaves: () => [], getBoundaryFromObjects: () => model };
  expect(keepInSight(across, down, engineService as unknown as EngineService)).toEqual(left);
});
