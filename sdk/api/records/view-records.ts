/*
 * Reshapes the camera and pick results of the engine into records with named coordinates for
 * pages.
 */
import { CameraService } from '../../engine-bridge/camera/camera.service';
import { PickResult } from '../../engine-bridge/engine-types';
import { toPoint } from './points';

export function toCameraInfo(cameraService: CameraService) {
  const { lookAt, zoom } = cameraService.captureCamera();
  // Copied, so that a page changing its record can't alter the vectors of the captured camera.
  const { eye, look, up } = structuredClone(lookAt);
  return { position: eye, target: look, up, zoom };
}

/** Null where there was nothing to pick in. */
export function toPickInfo(hit: PickResult | null) {
  if (!hit) return null;
  const { objectId, canvasPos, worldPos } = hit;
  return {
    objectId: objectId ?? undefined,
    canvasPosition: canvasPos && { x: canvasPos[0], y: canvasPos[1] },
    mode: 'query',
    position: worldPos && toPoint(worldPos),
  };
}
