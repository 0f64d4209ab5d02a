import { PickResult } from '../../engine-bridge/engine-types';
import { EngineService } from '../../engine-bridge/engine.service';
import { readMembers, toNumber } from '../params';

/** What lies under a pixel of the canvas: nothing under one that isn't there. */
export function pickAt(engineService: EngineService, pixel: unknown): PickResult | null {
  const { x, y } = readMembers(pixel, { x: toNumber, y: toNumber });
  if (x === undefined || y === undefined) return { objectId: null };
  return engineService.pickScene({ x, y, rayPick: true });
}
