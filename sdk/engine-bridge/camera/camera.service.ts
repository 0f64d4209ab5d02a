import { Injectable } from '@angular/core';
import { CameraRecord } from '../engine-types';

const EPSILON = 0.001;
/** Of a display that draws 60 frames a second, in ms. */
const FRAME_TIME = 1000 / 60;
/** What such a frame leaves of a speed. */
const FRICTION = 0.85;

/** Moves the engine's camera. The speeds that input sets are applied by the engine host, once a frame. */
@Injectable({ providedIn: 'root' })
export class CameraService {
  private readonly rotation = { vx: 0, vy: 0 };
  private readonly pan = { x: 0, y: 0, z: 0 };
  private zoom = 0;

  rotateCameraStatic(x: number, y: number): void {
    Orvex.renderer.camera.rotateX(x);
    Orvex.renderer.camera.rotateY(y);
  }
  panCameraStatic(x: number, y: number, z: number): void {
    Orvex.renderer.camera.pan({ x, y, z });
  }
  setOrvexZoom(amount: number): void {
    Orvex.renderer.camera.zoom(amount);
  }
  setOrvexZoomFactor(factor: number): void {
    Orvex.renderer.camera.setZoom(factor);
  }
  setCameraRotationCenter({ x, y, z }: CameraRecord['eye']): void {
    Orvex.renderer.camera.setRotationCenter(x, y, z);
  }

  setCameraRotation(x: number, y: number): void {
    this.rotation.vx = y;
    this.rotation.vy = -x;
  }
  setCameraPan(x: number, y: number): void {
    this.pan.x = x;
    this.pan.y = y;
  }
  setCameraZoom(v: number): void {
    this.zoom = 0.03 * v;
  }
  /** Zooms on for a while, as long on a fast display as on a slow one. */
  setCameraZoomWithVelocity(v: number, then = performance.now()): void {
    this.setCameraZoom(v);
    requestAnimationFrame((now) => {
      const frames = Math.max(now - then, 0) / FRAME_TIME;
      const next = v * FRICTION ** frames;
      if (Math.abs(next) > 1) this.setCameraZoomWithVelocity(next, now);
    });
  }

  tickCameraRotation(): { vx: number; vy: number } {
    this.rotation.vx = this.checkEpsilon(this.rotation.vx);
    this.rotation.vy = this.checkEpsilon(this.rotation.vy);
    return this.rotation;
  }
  tickCameraPan(): { x: number; y: number; z: number } {
    this.pan.x = this.checkEpsilon(this.pan.x);
    this.pan.y = this.checkEpsilon(this.pan.y);
    this.pan.z = this.checkEpsilon(this.pan.z);
    return this.pan;
  }
  tickCameraZoom(): number {
    this.zoom = this.checkEpsilon(this.zoom);
    return this.zoom;
  }
  checkEpsilon(v: number): number {
    return Math.abs(v) < EPSILON ? 0 : v;
  }
}
