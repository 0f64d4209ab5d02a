import { CameraRecord } from '../engine-types';

/** Turning the model by hand changes its distance by less, as a part of that. */
export const DISTANCE_TOLERANCE = 1e-3;

/** Where the camera is, or will be once its flight is over. */
export function getPoseAhead(): CameraRecord {
  const { camera } = Orvex.renderer;
  const now = camera.getLookAt();
  if (!camera.lock) return now;
  camera.fly.lookAhead();
  const ahead = camera.getLookAt();
  camera.setLookAt(now);
  return ahead;
}

/** Leads the camera elsewhere at once, or at the end of its flight. */
export function replacePoseAhead(pose: CameraRecord, target: CameraRecord): void {
  const { camera } = Orvex.renderer;
  if (camera.lock) camera.fly.redirect([pose], target);
  else camera.setLookAt({ ...target, preserveCenter: true });
}
