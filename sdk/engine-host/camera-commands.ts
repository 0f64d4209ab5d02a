import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { createListener } from '../shell/store/create-listener';
import { CameraService } from '../engine-bridge/camera/camera.service';
import * as EngineCameraActions from '../engine-bridge/camera/engine-camera.actions';
import * as EngineActions from '../engine-bridge/engine/engine.actions';
import { CameraMotor } from './input/camera-motor';

/** Moves the camera for all who ask the store to. */
export function bindCameraEvents(): void {
  const store = inject(Store);
  const cameraService = inject(CameraService);
  const motor = inject(CameraMotor);
  const { onDispatched } = createListener();
  const { fly } = Orvex.renderer.camera;

  onDispatched(
    EngineCameraActions.SetCamera,
    ({ camera, animate, animationDuration, rotationCenter }) => {
      if (!camera) return;
      motor.stopCoasting();
      const arrive = () => {
        store.dispatch(new EngineCameraActions.SetCameraSuccess());
        if (rotationCenter) cameraService.setCameraRotationCenter(rotationCenter);
      };
      if (animate && cameraService.canFly()) fly.flyTo({ ...camera, animationDuration }, arrive);
      else fly.jumpTo(camera, arrive);
    },
  );
  onDispatched(EngineActions.FlyToObject, ({ objectId, animate, animationDuration }) => {
    if (!objectId) return;
    const view = animate && cameraService.findView(objectId);
    if (!view) fly.jumpTo({ objectId });
    else if (cameraService.canFly()) fly.flyTo({ ...view, animationDuration });
    else fly.jumpTo(view);
  });
  onDispatched(EngineCameraActions.PanCameraStatic, ({ x, y, z }) =>
    cameraService.panCameraStatic(x, y, z),
  );
  onDispatched(EngineCameraActions.RotateCameraStatic, ({ x, y }) =>
    cameraService.rotateCameraStatic(x, y),
  );
  onDispatched(EngineCameraActions.ZoomCameraStatic, ({ value }) =>
    cameraService.setOrvexZoomFactor(value),
  );
}
