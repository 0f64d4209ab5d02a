/*
 * Keeps stored cameras, the current motion and the camera's modes in the store, and turns actions
 * into changes of them. Most handlers only patch the state; storing, resetting and switching the
 * chapter camera also go through CameraService. Single speeds are merged into the motion by
 * patchMotion, while MoveCamera replaces it whole. Undo patches this state first and then
 * dispatches a flight to the camera that the patched state names.
 */
import { inject, Injectable } from '@angular/core';
import { Action, State, StateContext, Store } from '@ngxs/store';
import { applyPatches } from 'immer';
import { tap } from 'rxjs';
import { getChapterCamera } from '../../story/chapters/story-chapters.selectors';
import { CameraService } from './camera.service';
import * as EngineCameraActions from './engine-camera.actions';
import {
  CameraMotion,
  ENGINE_CAMERA,
  EngineCameraStateDefaults,
  EngineCameraStateModel,
} from './engine-camera.model';

type Context = StateContext<EngineCameraStateModel>;

/** In seconds. */
const FLIGHT_OF_A_STEP = 1;

@State<EngineCameraStateModel>({ name: ENGINE_CAMERA, defaults: EngineCameraStateDefaults })
@Injectable()
export class EngineCameraState {
  private readonly cameraService = inject(CameraService);
  private readonly store = inject(Store);

  // Stored cameras

  @Action(EngineCameraActions.ClearCamera)
  clearCamera(ctx: Context, { id }: EngineCameraActions.ClearCamera) {
    // Copies all entries but this one into a new record. An id that isn't there leaves the same
    // entries.
    const { [id]: _, ...storedCameras } = ctx.getState().storedCameras;
    ctx.patchState({ storedCameras });
  }
  /** The engine's own record goes on changing, so it is copied with its points. */
  @Action(EngineCameraActions.StoreCamera)
  storeCamera(ctx: Context, { id, camera }: EngineCameraActions.StoreCamera) {
    const copy = structuredClone(camera ?? this.cameraService.getCamera());
    // A camera stored under the same id before is replaced.
    ctx.patchState({ storedCameras: { ...ctx.getState().storedCameras, [id]: copy } });
  }

  // Motion

  @Action(EngineCameraActions.MoveCamera)
  moveCamera(ctx: Context, { cameraMotion }: EngineCameraActions.MoveCamera) {
    // Parts that the action leaves at their defaults are reset, too: after new CameraMotion(0, 2)
    // only panX is not 0.
    ctx.patchState({ cameraMotion: { ...cameraMotion } });
  }
  @Action(EngineCameraActions.ResetCamera)
  resetCamera(ctx: Context) {
    // Runs on arrival and not at the start, so it also ends a motion that began in the meantime,
    // friction included.
    const stop = () => ctx.patchState({ cameraMotion: new CameraMotion() });
    // Returned so that NGXS subscribes and the action stays open until the camera has arrived.
    // Without a subscriber, stop wouldn't run.
    return this.cameraService.resetCamera().pipe(tap(stop));
  }
  @Action(EngineCameraActions.ZoomCamera)
  zoomCamera(ctx: Context, { value }: EngineCameraActions.ZoomCamera) {
    patchMotion(ctx, { zoom: value });
  }
  @Action(EngineCameraActions.PanCameraX)
  panCameraX(ctx: Context, { value }: EngineCameraActions.PanCameraX) {
    patchMotion(ctx, { panX: value });
  }
  @Action(EngineCameraActions.PanCameraY)
  panCameraY(ctx: Context, { value }: EngineCameraActions.PanCameraY) {
    patchMotion(ctx, { panY: value });
  }
  @Action(EngineCameraActions.RotateCameraX)
  rotateCameraX(ctx: Context, { value }: EngineCameraActions.RotateCameraX) {
    patchMotion(ctx, { rotateX: value });
  }
  @Action(EngineCameraActions.RotateCameraY)
  rotateCameraY(ctx: Context, { value }: EngineCameraActions.RotateCameraY) {
    patchMotion(ctx, { rotateY: value });
  }

  // Modes

  @Action(EngineCameraActions.SetCameraMode)
  setCameraMode(ctx: Context, { mode }: EngineCameraActions.SetCameraMode) {
    ctx.patchState({ panMode: mode });
  }
  @Action(EngineCameraActions.SetZoomed)
  setZoomed(ctx: Context, { zoomed }: EngineCameraActions.SetZoomed) {
    ctx.patchState({ zoomed });
  }
  @Action(EngineCameraActions.LockCamera)
  lockCamera(ctx: Context, { lock }: EngineCameraActions.LockCamera) {
    ctx.patchState({ lockCamera: lock });
  }
  @Action(EngineCameraActions.SetChapterCameraEnabled)
  setChapterCameraEnabled(ctx: Context, { enabled }: EngineCameraActions.SetChapterCameraEnabled) {
    // Comes first, so that the state keeps its old value if this throws.
    this.cameraService.setChapterCameraEnabled(enabled);
    ctx.patchState({ chapterCameraEnabled: enabled });
  }

  // Undo

  @Action(EngineCameraActions.SetCameraFlyTo)
  setCameraFlyTo(ctx: Context, { camera }: EngineCameraActions.SetCameraFlyTo) {
    ctx.patchState({ cameraFlyTo: camera ?? undefined });
  }
  /** Flies to where the step leaves the camera, or else back to that of the chapter. */
  @Action(EngineCameraActions.PatchCameraState)
  patchCameraState(ctx: Context, { patches }: EngineCameraActions.PatchCameraState) {
    // Paths in the patches start at this state, as in ['cameraFlyTo']. The state before is left as
    // it was.
    ctx.setState(applyPatches(ctx.getState(), patches));
    // The state is read again because the patches may just have set or removed cameraFlyTo.
    const target = ctx.getState().cameraFlyTo ?? this.store.selectSnapshot(getChapterCamera);
    return ctx.dispatch(new EngineCameraActions.SetCamera(target, true, FLIGHT_OF_A_STEP));
  }
}

/**
 * Keeps the parts that aren't given: with panX at 2, { zoom: 5 } leads to zoom 5 and panX 2.
 * Friction stays as it was, too.
 */
function patchMotion(ctx: Context, changes: Partial<CameraMotion>): void {
  ctx.patchState({ cameraMotion: { ...ctx.getState().cameraMotion, ...changes } });
}
