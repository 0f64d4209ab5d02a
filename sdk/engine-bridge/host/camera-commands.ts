/*
 * Turns camera actions from the store into calls on the engine's flight control or on
 * `CameraService`. It has to be called in an injection context, and the subscriptions last as long
 * as the host that this context belongs to.
 */
import { DestroyRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActionType, Actions, ofActionDispatched, Store } from '@ngxs/store';
import { CameraService } from '../camera/camera.service';
import * as EngineCameraActions from '../camera/engine-camera.actions';
import * as EngineActions from '../engine/engine.actions';

/** Moves the camera for all who ask the store to. */
export function bindCameraEvents(): void {
  const store = inject(Store);
  const cameraService = inject(CameraService);
  const actions = inject(Actions);
  const destroyRef = inject(DestroyRef);
  const on = <T>(type: { new (...args: any[]): T } & ActionType, act: (action: T) => void) =>
    actions.pipe(ofActionDispatched(type), takeUntilDestroyed(destroyRef)).subscribe(act);
  // Read once, so the engine's renderer and camera have to exist before the binding.
  const { fly } = Orvex.renderer.camera;

  on(EngineCameraActions.SetCamera, ({ camera, animate, animationDuration, rotationCenter }) => {
    if (!camera) return;
    // Handed to both the flight and the jump as their callback, so the rotation centre is set only
    // after success has been reported. An action without a camera reports nothing.
    const arrive = () => {
      store.dispatch(new EngineCameraActions.SetCameraSuccess());
      if (rotationCenter) cameraService.setCameraRotationCenter(rotationCenter);
    };
    if (animate) fly.flyTo({ ...camera, animationDuration }, arrive);
    else fly.jumpTo(camera, arrive);
  });
  on(EngineActions.FlyToObject, ({ objectId, animate, animationDuration }) => {
    if (!objectId) return;
    if (animate) fly.flyTo({ objectId, animationDuration });
    else fly.jumpTo({ objectId });
  });
  on(EngineCameraActions.PanCameraStatic, ({ x, y, z }) => cameraService.panCameraStatic(x, y, z));
  on(EngineCameraActions.RotateCameraStatic, ({ x, y }) => cameraService.rotateCameraStatic(x, y));
  on(EngineCameraActions.ZoomCameraStatic, ({ value }) => cameraService.setOrvexZoomFactor(value));
}
