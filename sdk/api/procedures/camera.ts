import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { map } from 'rxjs';
import { CameraService } from '../../engine-bridge/camera/camera.service';
import * as CameraActions from '../../engine-bridge/camera/engine-camera.actions';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { acknowledge, ApiProcedureDescriptor, toProcedures } from '../api-procedure';
import { taking, toCoordinates, toFlag, toId, toNumber } from '../params';
import { toCameraInfo } from '../records/view-records';

const TARGET = {
  ...{ objectId: toId, animate: toFlag, animationDuration: toNumber },
  ...{ position: toCoordinates, target: toCoordinates, up: toCoordinates },
};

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
    const { position, target, up } = toCameraInfo(cameraService);
    const camera = {
      eye: { ...position, ...given.position },
      look: { ...target, ...given.target },
      up: { ...up, ...given.up },
    };
    // From where it looks, a camera sees nothing, and can't be moved away.
    const isBlind = cameraService.compareXYZ(camera.eye, camera.look);
    if (!isBlind) store.dispatch(new CameraActions.SetCamera(camera, animate));
  });

  return toProcedures({
    'camera.info': () => toCameraInfo(cameraService),
    'camera.orbit': acknowledge(
      taking({ pitch: toNumber, yaw: toNumber }, ({ pitch = 0, yaw = 0 }) =>
        store.dispatch(new CameraActions.RotateCameraStatic(pitch, yaw)),
      ),
    ),
    'camera.pan': acknowledge((distance) => {
      const { x = 0, y = 0, z = 0 } = toCoordinates(distance);
      store.dispatch(new CameraActions.PanCameraStatic(x, y, z));
    }),
    'camera.reset': () =>
      store.dispatch(new CameraActions.ResetCamera()).pipe(map((): true => true)),
    'camera.set': acknowledge(setCamera),
    'camera.zoom': acknowledge((factor) => {
      const zoom = Math.min(Math.max(toNumber(factor) ?? 0, 0), 1);
      store.dispatch(new CameraActions.ZoomCameraStatic(zoom));
    }),
    'camera.setCameraMode': acknowledge((mode) =>
      store.dispatch(new CameraActions.SetCameraMode(mode === 'pan' ? 'pan' : 'rotate')),
    ),
    'camera.disableChapterCamera': acknowledge(() => setChapterCamera(false)),
    'camera.enableChapterCamera': acknowledge(() => setChapterCamera(true)),
  });
}
