import { StateToken } from '@ngxs/store';
import { CameraRecord } from '../engine-types';

/** How fast the camera moves, until the next change. */
export class CameraMotion {
  constructor(
    readonly zoom = 0,
    readonly panX = 0,
    readonly panY = 0,
    readonly rotateX = 0,
    readonly rotateY = 0,
    /** The motion slows down by itself. */
    readonly applyFriction = false,
  ) {}
}

export type PanMode = 'rotate' | 'pan';

export interface EngineCameraStateModel {
  storedCameras: Record<string, CameraRecord>;
  cameraMotion: CameraMotion;
  /** What a drag does. */
  panMode: PanMode;
  /** A label has moved the camera. */
  zoomed: boolean;
  /** Labels must not move the camera. */
  lockCamera: boolean;
  /** Where the undoable step before left the camera. Absent for the chapter's own. */
  cameraFlyTo?: CameraRecord;
  /** Chapters bring their own camera. */
  chapterCameraEnabled: boolean;
}

export const ENGINE_CAMERA = new StateToken<EngineCameraStateModel>('engineCamera');

export const EngineCameraStateDefaults: EngineCameraStateModel = {
  storedCameras: {},
  cameraMotion: new CameraMotion(),
  panMode: 'rotate',
  zoomed: false,
  lockCamera: false,
  chapterCameraEnabled: true,
};
