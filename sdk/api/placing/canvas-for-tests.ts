import { mat4 } from 'gl-matrix';

export const CANVAS = { width: 1000, height: 720 };
/** From 400 to 600 pixels on that canvas. */
export const MODEL = { xmin: -0.2, xmax: 0.2, ymin: -0.5, ymax: 0.5, zmin: 0, zmax: 0 };

/** From one edge to the other, the canvas shows the world from -1 to 1. */
export function showWorldFlat(): void {
  vi.spyOn(Orvex.renderer, 'getViewMat').mockReturnValue(mat4.create());
  vi.spyOn(Orvex.renderer, 'getProjMat').mockReturnValue(mat4.create());
  Object.assign(Orvex.renderer.canvas, CANVAS);
}
