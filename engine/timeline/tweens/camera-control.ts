import { camera } from '../../renderer/camera';
import { fly } from '../../renderer/fly';
import type { Point } from '../../types';
import type { AnimationContext } from '../leaf-timeline';
import { timeline } from '../timeline';
import type { TweenControl } from './control';

export class CameraControl implements TweenControl {
  attr = {
    up: { x: 0, y: 1, z: 0 },
    eye: { x: 0, y: 0, z: 0 },
    look: { x: 0, y: 0, z: 0 },
  };

  /** A flight keeps the camera. One to where the chapter begins ends where the animation is by then. */
  update({ cameraEnabled }: AnimationContext): boolean {
    if (cameraEnabled === false) return true;
    const { eye, look, up } = this.attr;
    // The camera keeps the points that it is given, and these go on changing.
    const pose = { eye: copy(eye), look: copy(look), up: copy(up) };
    const chapter = timeline.activeRoot?._nowBranch;
    if (!camera.lock) camera.setLookAt(pose);
    else if (chapter) fly.redirect([chapter.camera.location, chapter.getCamera(0)], pose);
    return true;
  }
}

function copy(point: Point | undefined): Point | undefined {
  return point && { ...point };
}
