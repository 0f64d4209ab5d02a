import { CameraRecord } from '../engine-types';

/** Turning the model by hand changes its distance by less, as a part of that. */
export const DISTANCE_TOLERANCE = 1e-3;

/** Where the camera is, or will be once its flight is over. */
export const getPoseAhead = (): CameraRecord => readAhead(() => Orvex.renderer.camera.getLookAt());

/** Reads from the camera as it will be once its flight is over. */
export function readAhead<T>(read: () => T): T {
  const { camera } = Orvex.renderer;
  if (!camera.lock) return read();
  const now = camera.getLookAt();
  camera.fly.lookAhead();
  const ahead = read();
  camera.setLookAt(now);
  return ahead;
}

/** Leads the camera elsewhere at once, or at the end of its flight. */
export function replacePoseAhead(pose: CameraRecord, target: CameraRecord): void {
  const { camera } = Orvex.renderer;
  if (camera.lock) camera.fly.redirect([pose], target);
  else camera.setLookAt({ ...target, preserveCenter: true });
}
