import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { map } from 'rxjs';
import { CameraService } from '../../engine-bridge/camera/camera.service';
import * as CameraActions from '../../engine-bridge/camera/engine-camera.actions';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import * as WidgetActions from '../../shell/widget/widget.actions';
import { acknowledge, ApiProcedureDescriptor, toProcedures } from '../api-procedure';
import { toCameraInfo } from '../records/view-records';

export function createCameraProcedures(): ApiProcedureDescriptor[] {
  const store = inject(Store);
  const cameraService = inject(CameraService);
  const setChapterCamera = (isEnabled: boolean) =>
    store.dispatch(new CameraActions.SetChapterCameraEnabled(isEnabled));

  return toProcedures({
    'camera.info': () => toCameraInfo(cameraService),
    'camera.orbit': acknowledge(({ pitch = 0, yaw = 0 }) =>
      store.dispatch(new CameraActions.RotateCameraStatic(pitch, yaw)),
    ),
    'camera.pan': acknowledge(({ x = 0, y = 0, z = 0 }) =>
      store.dispatch(new CameraActions.PanCameraStatic(x, y, z)),
    ),
    'camera.reset': () =>
      store.dispatch(new CameraActions.ResetCamera()).pipe(map((): true => true)),
    'camera.set': acknowledge(({ objectId, animate = false, animationDuration, ...given }) => {
      if (objectId) {
        store.dispatch(new EngineActions.FlyToObject(objectId, animate, animationDuration));
        return;
      }
      const { position: eye, target: look, up } = { ...toCameraInfo(cameraService), ...given };
      store.dispatch(new CameraActions.SetCamera({ eye, look, up }, animate));
    }),
    'camera.zoom': acknowledge((factor) =>
      store.dispatch(new CameraActions.ZoomCameraStatic(typeof factor === 'number' ? factor : 0)),
    ),
    'camera.setCameraMode': acknowledge((mode) =>
      store.dispatch(new CameraActions.SetCameraMode(mode === 'pan' ? 'pan' : 'rotate')),
    ),
    'camera.disableChapterCamera': acknowledge(() => setChapterCamera(false)),
    'camera.enableChapterCamera': acknowledge(() => setChapterCamera(true)),
  });
}

export function createInputProcedures(): ApiProcedureDescriptor[] {
  const store = inject(Store);
  const setInput = (isEnabled: boolean) =>
    store.dispatch(new WidgetActions.SetInputEnabled(isEnabled));
  return toProcedures({
    'input.enable': acknowledge(() => setInput(true)),
    'input.disable': acknowledge(() => setInput(false)),
  });
}
