/*
 * Listens for camera actions in the store and carries them out through the engine's fly controller
 * or the camera service. SetCamera moves to a given camera and reports back on arrival, while
 * FlyToObject first waits for the object's place and then looks for a view of it. Both animate
 * only if that is asked for and the service can fly, and jump otherwise. The static pan, rotate
 * and zoom actions pass straight through.
 */
import { inject } from '@angular/core';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import { EMPTY, map, switchMap, takeUntil } from 'rxjs';
import { CameraService } from '../engine-bridge/camera/camera.service';
import * as EngineCameraActions from '../engine-bridge/camera/engine-camera.actions';
import { EngineService } from '../engine-bridge/engine.service';
import * as EngineActions from '../engine-bridge/engine/engine.actions';
import { createListener } from '../shell/store/create-listener';
import { CameraMotor } from './input/camera-motor';

/** Moves the camera for all who ask the store to. */
export function bindCameraEvents(): void {
  const store = inject(Store);
  const cameraService = inject(CameraService);
  const motor = inject(CameraMotor);
  const actions = inject(Actions);
  const engineService = inject(EngineService);
  const { follow, onDispatched } = createListener();
  const { fly } = Orvex.renderer.camera;

  onDispatched(
    EngineCameraActions.SetCamera,
    ({ camera, animate, animationDuration, rotationCenter }) => {
      if (!camera) return;
      // Motion left over from the user's input would otherwise carry the camera on from its new
      // place.
      motor.stopCoasting();
      const arrive = () => {
        store.dispatch(new EngineCameraActions.SetCameraSuccess());
        if (rotationCenter) cameraService.setCameraRotationCenter(rotationCenter);
      };
      if (animate && cameraService.canFly()) fly.flyTo({ ...camera, animationDuration }, arrive);
      else fly.jumpTo(camera, arrive);
    },
  );
  // A SetCamera during the wait for an object cancels that wait, so a late object cannot pull the
  // camera away again. It ends only the inner wait, and later flights are still served. A newer
  // FlyToObject replaces a pending one through switchMap, and one without an object id just drops
  // it.
  const elsewhere = actions.pipe(ofActionDispatched(EngineCameraActions.SetCamera));
  const flights = actions.pipe(
    ofActionDispatched(EngineActions.FlyToObject),
    switchMap(({ objectId, ...flight }) =>
      objectId
        ? engineService.awaitPlace(objectId).pipe(
            takeUntil(elsewhere),
            map(() => ({ objectId, ...flight })),
          )
        : EMPTY,
    ),
  );
  follow(flights, ({ objectId, animate, animationDuration, others }) => {
    const view = cameraService.findView(objectId, others);
    if (!view) fly.jumpTo({ objectId });
    else if (animate && cameraService.canFly()) fly.flyTo({ ...view, animationDuration });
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
