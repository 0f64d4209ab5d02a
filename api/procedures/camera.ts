/*
 * Hands camera calls on to the engine. Movements answer true when the engine calls back, queries
 * answer at once.
 */
import { camera } from '../../engine/renderer/camera';
import { fly } from '../../engine/renderer/fly';
import type { Procedures } from './define';

/**
 * Kept apart because these are listed among the procedures, while those below are defined hidden.
 */
export const publicCameraProcedures: Procedures = {
  'camera.path'(flight) {
    fly.flyAlongCurvePath(flight, () => this.setResult(true));
  },
};

export const cameraProcedures: Procedures = {
  'camera.flyTo'(request) {
    fly.flyTo(request, () => this.setResult(true));
  },
  'camera.jumpTo'(request) {
    fly.jumpTo(request, () => this.setResult(true));
  },
  'camera.query'() {
    this.setResult({ ...camera.getLookAt(), zoom: camera.getZoom() });
  },
  'camera.getZoom'() {
    this.setResult(camera.getZoom());
  },
};
