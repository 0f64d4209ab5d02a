import { camera } from '../../renderer/camera';
import type { Point } from '../../types';
import type { AnimationContext } from '../leaf-timeline';
import type { TweenControl } from './control';

export class CameraControl implements TweenControl {
  attr = {
    up: { x: 0, y: 1, z: 0 },
    eye: { x: 0, y: 0, z: 0 },
    look: { x: 0, y: 0, z: 0 },
  };

  /** The camera keeps the points that it is given, and these go on changing. */
  update({ cameraEnabled }: AnimationContext): boolean {
    const { eye, look, up } = this.attr;
    if (cameraEnabled !== false) {
      camera.setLookAt({ eye: copy(eye), look: copy(look), up: copy(up) });
    }
    return true;
  }
}

function copy(point: Point | undefined): Point | undefined {
  return point && { ...point };
}
