import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { CameraService } from '../../engine-bridge/camera/camera.service';
import * as EngineCameraActions from '../../engine-bridge/camera/engine-camera.actions';
import { CameraMotion } from '../../engine-bridge/camera/engine-camera.model';
import * as EngineCameraSelectors from '../../engine-bridge/camera/engine-camera.selectors';
import {
  FRAME_TIME,
  GestureMotionScale,
  MAX_FRAMES,
  TickMotionScale,
} from '../../engine-bridge/camera/motion-constants';
import { EngineService } from '../../engine-bridge/engine.service';
import { applyFriction } from './friction';
import { keepInSight } from './keep-in-sight';

/** How many frames' worth of its speed a motion still goes when it is left alone. */
const COASTING_WAY = GestureMotionScale.Friction / (1 - GestureMotionScale.Friction);

/**
 * Moves the camera once a frame. The motion in the store is a speed and acts for as long as the frame took. What hands
 * have moved since the last frame acts whole, so the model keeps to the finger however often the display draws.
 */
@Injectable()
export class CameraMotor {
  private readonly cameraService = inject(CameraService);
  private readonly engineService = inject(EngineService);
  private readonly store = inject(Store);
  /** Kept until the store changes: most frames find it as it was. */
  private readonly motion = this.store.selectSignal(EngineCameraSelectors.getCameraMotion);

  /** Frames left in which the finger that stays behind after a pinch moves nothing. */
  pinchTicks = 0;
  /** When the last frame was. */
  private deltaTime = performance.now();
  /** Counted in speeds that last for a 60th of a second. */
  private readonly moved = { panX: 0, panY: 0, rotateX: 0, rotateY: 0, zoom: 0 };
  /** What the last frame found in the store, or left there. */
  private known = this.motion();

  pan(x: number, y: number): void {
    this.moved.panX += x;
    this.moved.panY += y;
  }

  rotate(x: number, y: number): void {
    this.moved.rotateX += x;
    this.moved.rotateY += y;
  }

  zoom(value: number): void {
    this.moved.zoom += value;
  }

  /** Hot: runs in every frame, also while nothing moves. */
  tick(inputEnabled: boolean): void {
    const now = performance.now();
    const frames = (now - this.deltaTime) / FRAME_TIME;
    if (!frames) return;
    this.deltaTime = now;
    if (inputEnabled) this.moveCamera(Math.min(frames, MAX_FRAMES));
    if (this.pinchTicks) this.pinchTicks--;
    this.startFrame(frames);
  }

  /** For whoever places the camera and wants it to stay there. Held keys go on moving it. */
  stopCoasting(): void {
    this.startFrame(Infinity);
  }

  private moveCamera(frames: number): void {
    const { cameraService } = this;
    const { panX, panY, rotateX, rotateY, zoom } = this.moved;
    if (panX || panY) cameraService.setCameraPan(panX / frames, panY / frames);
    if (rotateX || rotateY) cameraService.setCameraRotation(rotateX / frames, rotateY / frames);
    if (zoom) cameraService.setCameraZoom(zoom / frames);

    const { vx, vy } = cameraService.tickCameraRotation();
    if (vx || vy) {
      const degrees = frames * TickMotionScale.Rotate;
      cameraService.rotateCameraStatic(vx * degrees, vy * degrees);
    }
    const { x, y, z } = cameraService.tickCameraPan();
    if (x || y) {
      const distance = Math.max(Orvex.renderer.camera.lookDistance / 80, 0.01);
      const step = frames * distance * TickMotionScale.Pan;
      const [across, up] = keepInSight(x, y, this.engineService);
      cameraService.panCameraStatic(across * step, up * step, z * step);
    }
    const zoomSpeed = cameraService.tickCameraZoom(frames);
    if (zoomSpeed) cameraService.setOrvexZoom(frames * zoomSpeed * TickMotionScale.Zoom);
  }

  /** Leaves to the next frame what the store still moves after some frames of friction. */
  private startFrame(frames: number): void {
    this.moved.panX = this.moved.panY = 0;
    this.moved.rotateX = this.moved.rotateY = 0;
    this.moved.zoom = 0;
    let motion = this.motion();
    if (motion.applyFriction) {
      const slowed = applyFriction(motion, frames);
      const isUnseen = motion !== this.known && !slowed.applyFriction;
      if (isUnseen && frames < Infinity) this.coastAtOnce(motion);
      motion = slowed;
      this.store.dispatch(new EngineCameraActions.MoveCamera(motion));
    }
    this.known = this.motion();
    this.cameraService.setCameraPan(motion.panX, motion.panY);
    this.cameraService.setCameraRotation(motion.rotateX, motion.rotateY);
    this.cameraService.setCameraZoom(motion.zoom);
  }

  /** Between two slow frames, a tap on a key would come and go without a trace. */
  private coastAtOnce({ panX, panY, rotateX, rotateY, zoom }: CameraMotion): void {
    this.pan(panX * COASTING_WAY, panY * COASTING_WAY);
    this.rotate(rotateX * COASTING_WAY, rotateY * COASTING_WAY);
    this.zoom(zoom * COASTING_WAY);
  }
}
