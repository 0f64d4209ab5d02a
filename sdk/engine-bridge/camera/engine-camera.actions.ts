/*
 * Declares the messages by which code asks the store to place, move, save or lock the camera. NGXS
 * finds the handlers of an action by its static type, so these strings must stay distinct. The
 * constructor parameters are the whole payload, and nothing here touches the engine itself.
 */
import { StatePatch } from '../../shell/undo/undo.model';
import { CameraRecord } from '../engine-types';
import { CameraMotion, PanMode } from './engine-camera.model';

export class ClearCamera {
  static readonly type = '[Engine Camera] Clear Camera';
  constructor(readonly id: string) {}
}

/** Without a camera: the engine's own, as it is now. */
export class StoreCamera {
  static readonly type = '[Engine Camera] Store Camera';
  /**
   * Null is accepted like a missing camera, so callers can pass on one they may not have.
   */
  constructor(
    readonly id: string,
    readonly camera?: CameraRecord | null,
  ) {}
}

/** Completes at once. The end of the flight is `SetCameraSuccess`. */
export class SetCamera {
  static readonly type = '[Engine Camera] Set Camera';
  /**
   * Animates unless told otherwise: new SetCamera(camera) asks for a flight. The address's camera
   * is set with false, and the end of the automatic rotation passes true with 2 seconds.
   */
  constructor(
    readonly camera?: CameraRecord | null,
    readonly animate = true,
    /** In seconds. */
    readonly animationDuration?: number,
    readonly rotationCenter?: CameraRecord['look'] | null,
  ) {}
}

/**
 * Has no payload, so a listener learns that a flight has ended, but not which SetCamera began it.
 */
export class SetCameraSuccess {
  static readonly type = '[Engine Camera] Set Camera Success';
}

export class SetChapterCameraEnabled {
  static readonly type = '[Engine Camera] Set Chapter Camera Enabled';
  /**
   * Carries the wanted state and does not toggle, so sending the same value twice asks for the
   * same thing.
   */
  constructor(readonly enabled: boolean) {}
}

export class MoveCamera {
  static readonly type = '[Engine Camera] Move Camera';
  constructor(readonly cameraMotion: CameraMotion) {}
}

/** Completes when the camera has arrived. */
export class ResetCamera {
  /**
   * The sender cannot choose the view, as there is no payload to name one.
   */
  static readonly type = '[Engine Camera] Reset Camera';
}

export class ZoomCamera {
  static readonly type = '[Engine Camera] Zoom Camera';
  constructor(readonly value: number) {}
}

export class ZoomCameraStatic {
  static readonly type = '[Engine Camera] Zoom Camera Static';
  constructor(readonly value: number) {}
}

export class PanCameraX {
  static readonly type = '[Engine Camera] Pan Camera X';
  constructor(readonly value: number) {}
}

export class PanCameraY {
  static readonly type = '[Engine Camera] Pan Camera Y';
  constructor(readonly value: number) {}
}

export class PanCameraStatic {
  static readonly type = '[Engine Camera] Pan Camera Static';
  /**
   * Same order of axes as in CameraService.panCameraStatic.
   */
  constructor(
    readonly x: number,
    readonly y: number,
    readonly z: number,
  ) {}
}

export class RotateCameraX {
  static readonly type = '[Engine Camera] Rotate Camera X';
  constructor(readonly value: number) {}
}

export class RotateCameraY {
  static readonly type = '[Engine Camera] Rotate Camera Y';
  constructor(readonly value: number) {}
}

/** In degrees. */
export class RotateCameraStatic {
  static readonly type = '[Engine Camera] Rotate Camera Static';
  /**
   * Both angles travel together, in the order that CameraService.rotateCameraStatic takes them.
   */
  constructor(
    readonly x: number,
    readonly y: number,
  ) {}
}

export class SetCameraMode {
  static readonly type = '[Engine Camera] Set Camera Mode';
  constructor(readonly mode: PanMode) {}
}

export class SetZoomed {
  static readonly type = '[Engine Camera] Set Zoomed';
  constructor(readonly zoomed: boolean) {}
}

export class LockCamera {
  static readonly type = '[Engine Camera] Lock camera';
  constructor(readonly lock: boolean) {}
}

export class SetCameraFlyTo {
  static readonly type = '[Engine Camera] Set Camera Fly To';
  /**
   * The camera may be null or left out, so whoever handles this has to allow for both.
   */
  constructor(readonly camera?: CameraRecord | null) {}
}

export class PatchCameraState {
  static readonly type = '[Engine Camera] Patch Camera State';
  /**
   * Takes patches in the undo model's form, not a whole new state.
   */
  constructor(readonly patches: StatePatch[]) {}
}
