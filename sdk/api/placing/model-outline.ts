import { getCanvasPos } from '../../engine-bridge/camera/canvas-projection';
import { EngineService } from '../../engine-bridge/engine.service';
import { isInside } from '../../view/labels/label-geometry';
import { findShownPlaces } from '../../engine-bridge/camera/surface-spot';

/** Enough to tell how far the model reaches, also where half of it is cut away. */
const MODEL_PLACES = 32768;

/** In pixels of the canvas. */
export type ModelOutline = number[][];

/**
 * The ends of what one sees of the model, row by row. What lies beyond the canvas, as hands may, takes no room from texts.
 * Takes long to find.
 */
export function findOutline(engineService: EngineService): ModelOutline {
  const { xmin, xmax, ymin, ymax, zmin, zmax } = engineService.getBoundaryFromObjects(
    engineService.getVisibleLeaves(),
  );
  const { width, height } = Orvex.renderer.canvas;
  const rows: number[][][] = [];
  for (const [x, y, z] of findShownPlaces(MODEL_PLACES)) {
    if (x < xmin || x > xmax || y < ymin || y > ymax || z < zmin || z > zmax) continue;
    const pixel = getCanvasPos([x, y, z]);
    if (!isInside(...pixel, width, height)) continue;
    const row = (rows[pixel[1] >> 2] ??= [pixel, pixel]);
    if (pixel[0] < row[0][0]) row[0] = pixel;
    if (pixel[0] > row[1][0]) row[1] = pixel;
  }
  return rows.flat();
}
