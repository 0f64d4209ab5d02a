import { CameraMotion } from '../../engine-bridge/camera/engine-camera.model';
import { GestureMotionScale } from '../../engine-bridge/camera/motion-constants';

/** A motion that was left alone for so long has come to rest. */
const LONGEST_COASTING_STEP = 9.5;

/** What is left of a motion after some frames: the same after two short steps as after one long one. */
export function applyFriction(motion: CameraMotion, frames: number): CameraMotion {
  const factor = frames < LONGEST_COASTING_STEP ? GestureMotionScale.Friction ** frames : 0;
  const slow = (speed: number) => {
    const slowed = speed * factor;
    return Math.abs(slowed) < GestureMotionScale.FrictionThreshold ? 0 : slowed;
  };
  const { zoom, panX, panY, rotateX, rotateY } = motion;
  const speeds = [zoom, panX, panY, rotateX, rotateY].map(slow);
  return new CameraMotion(
    ...(speeds as [number, number, number, number, number]),
    speeds.some(Boolean),
  );
}
