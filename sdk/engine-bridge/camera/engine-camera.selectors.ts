/*
 * Reads single fields of the camera state. Each selector builds on getState, so a change to one
 * field doesn't give the readers of another a new value.
 */
import { createSelector } from '@ngxs/store';
import {
  ENGINE_CAMERA,
  EngineCameraStateDefaults,
  EngineCameraStateModel,
} from './engine-camera.model';

/**
 * The defaults stand in while the store holds no camera state, so the selectors below can
 * destructure without a check.
 */
const getState = createSelector(
  [ENGINE_CAMERA],
  (state: EngineCameraStateModel = EngineCameraStateDefaults) => state,
);

/** Null for an id that nobody has stored a camera under. */
export const getStoredCamera = (id: string) =>
  createSelector([getState], ({ storedCameras }) =>
    Object.hasOwn(storedCameras, id) ? storedCameras[id] : null,
  );
export const getCameraMotion = createSelector([getState], ({ cameraMotion }) => cameraMotion);
export const getPanMode = createSelector([getState], ({ panMode }) => panMode);
export const getZoomed = createSelector([getState], ({ zoomed }) => zoomed);
export const getLockCamera = createSelector([getState], ({ lockCamera }) => lockCamera);
export const getChapterCameraEnabled = createSelector(
  [getState],
  ({ chapterCameraEnabled }) => chapterCameraEnabled,
);
