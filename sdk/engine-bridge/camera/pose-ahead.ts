import { CameraRecord } from '../engine-types';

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
