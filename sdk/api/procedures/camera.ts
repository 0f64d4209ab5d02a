import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { map } from 'rxjs';
import { CameraService } from '../../engine-bridge/camera/camera.service';
import * as CameraActions from '../../engine-bridge/camera/engine-camera.actions';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { acknowledge, ApiProcedureDescriptor, toProcedures } from '../api-procedure';
import {
  isNothing,
  taking,
  toCoordinates,
  toFlag,
  toId,
  toNumber,
  toOneOf,
  toShare,
  wanting,
} from '../params';
import { toCameraInfo } from '../records/view-records';

const TARGET = {
  ...{ objectId: toId, animate: toFlag, animationDuration: toNumber },
  ...{ position: toCoordinates, target: toCoordinates, up: toCoordinates },
};
/** What makes no sense isn't nothing, which is the farthest. */
const toZoom = wanting('number', (value) => (isNothing(value) ? 0 : toNumber(value)));

export function createCameraProcedures(): ApiProcedureDescriptor[] {
  const store = inject(Store);
  const cameraService = inject(CameraService);
  const setChapterCamera = (isEnabled: boolean) =>
    store.dispatch(new CameraActions.SetChapterCameraEnabled(isEnabled));

  const setCamera = taking(TARGET, ({ objectId, animate = false, animationDuration, ...given }) => {
    if (objectId) {
      store.dispatch(new EngineActions.FlyToObject(objectId, animate, animationDuration));
      return;
    }
    const now = cameraService.captureCamera().lookAt;
    const camera = {
      eye: { ...now.eye, ...given.position },
      look: { ...now.look, ...given.target },
      up: { ...now.up, ...given.up },
    };
    // From where it looks, a camera sees nothing, and can't be moved away.
    const isBlind = cameraService.compareXYZ(camera.eye, camera.look);
    // Two viewers that follow one another would send each other there again and again.
    const isThere = !Orvex.renderer.camera.lock && cameraService.areCamerasEqual(camera, now);
    if (!isBlind && !isThere) store.dispatch(new CameraActions.SetCamera(camera, animate));
  });

  return toProcedures({
    /**
     * Tells where the camera stands and what it looks at.
     * @example viewer.send('camera.info', console.log);
     */
    'camera.info': () => toCameraInfo(cameraService),
    /**
     * Turns the model, by degrees. While the camera flies, as to another chapter, it can't be turned: wait for
     * `camera.updated`.
     * @example viewer.send('camera.orbit', { yaw: 30 });
     */
    'camera.orbit': acknowledge(
      taking({ pitch: toNumber, yaw: toNumber }, ({ pitch = 0, yaw = 0 }) =>
        store.dispatch(new CameraActions.RotateCameraStatic(pitch, yaw)),
      ),
    ),
    'camera.pan': acknowledge(
      taking({ x: toNumber, y: toNumber, z: toNumber }, ({ x = 0, y = 0, z = 0 }) =>
        store.dispatch(new CameraActions.PanCameraStatic(x, y, z)),
      ),
    ),
    /**
     * Flies back to where the chapter begins. `camera.updated` follows even if the camera stands there already: a page that
     * calls this whenever it hears of that never comes to rest.
     * @example viewer.send('camera.reset');
     */
    'camera.reset': () =>
      store.dispatch(new CameraActions.ResetCamera()).pipe(map((): true => true)),
    /**
     * Flies to a structure, or to a place. Without `animate` it is there at once. `animationDuration`, in seconds, is for structures.
     * @example viewer.send('camera.set', { objectId: trunk, animate: true });
     */
    'camera.set': acknowledge(setCamera),
    /**
     * Sets the distance, from 0 for the farthest to 1 for the nearest, which lies inside the model. The heart fills the
     * view at 0.96. While the camera flies, as to another chapter, the distance can't be set: wait for `camera.updated`.
     * @example viewer.send('camera.zoom', 0.97);
     */
    'camera.zoom': acknowledge(
      taking(toZoom, (factor, warn) => {
        if (factor === undefined) return;
        store.dispatch(new CameraActions.ZoomCameraStatic(toShare(factor, warn)));
      }),
    ),
    'camera.setCameraMode': acknowledge(
      taking(toOneOf(['rotate', 'pan'] as const), (mode = 'rotate') =>
        store.dispatch(new CameraActions.SetCameraMode(mode)),
      ),
    ),
    /**
     * Lets the camera stay where it is when another chapter comes.
     * @example viewer.send('camera.disableChapterCamera');
     */
    'camera.disableChapterCamera': acknowledge(() => setChapterCamera(false)),
    /**
     * Lets each chapter bring its own camera again.
     * @example viewer.send('camera.enableChapterCamera');
     */
    'camera.enableChapterCamera': acknowledge(() => setChapterCamera(true)),
  });
}
