import { vec4 } from 'gl-matrix';
import { PickResult } from '../../engine-bridge/engine-types';
import { EngineService } from '../../engine-bridge/engine.service';
import { readMembers, toNumber } from '../params';

/** Where a point of the world lies on the canvas, in pixels from its top left. */
export function getCanvasPos(worldPos: number[], offset: number[] = [0, 0, 0]): [number, number] {
  const { canvas, getProjMat, getViewMat } = Orvex.renderer;
  const [x, y, z] = worldPos.map((value, axis) => value + offset[axis]);
  const point = vec4.fromValues(x, y, z, 1);
  vec4.transformMat4(point, point, getViewMat());
  vec4.transformMat4(point, point, getProjMat());
  const [clipX, clipY, , w] = point;
  return [
    Math.round(((1 + clipX / w) * canvas.width) / 2),
    Math.round(((1 - clipY / w) * canvas.height) / 2),
  ];
}

/** What lies under a pixel of the canvas: nothing under one that isn't there. */
export function pickAt(engineService: EngineService, pixel: unknown): PickResult | null {
  const { x, y } = readMembers(pixel, { x: toNumber, y: toNumber });
  if (x === undefined || y === undefined) return { objectId: null };
  return engineService.pickScene({ x, y, rayPick: true });
}
