import { DestroyRef, inject } from '@angular/core';
import type { Observable } from 'rxjs';
import { EngineEvent } from '../engine-bridge/engine-event';
import { EngineService } from '../engine-bridge/engine.service';
import { createListener } from '../shell/store/create-listener';

interface CanvasSize {
  canvasWidth: number;
  canvasHeight: number;
}

const FIELD_OF_VIEW = 'camera.optics.fov';
const DEGREE = Math.PI / 180;

/**
 * Chapters are composed for a canvas that is wider than high, and the engine's field of view is the vertical one.
 * On an upright canvas the same angle is kept from side to side, so that no model is cut off there.
 */
export function bindFieldOfView(): void {
  const { properties } = Orvex;
  const composed: number = properties.getDefaults(FIELD_OF_VIEW);
  const resized: Observable<CanvasSize> = inject(EngineService).getEvent(EngineEvent.CanvasResized);
  createListener().follow(resized, ({ canvasWidth, canvasHeight }) => {
    if (!canvasWidth || !canvasHeight) return;
    const upright = Math.max(1, canvasHeight / canvasWidth);
    const angle = (2 * Math.atan(Math.tan((composed * DEGREE) / 2) * upright)) / DEGREE;
    const isChaptersOwn =
      properties.properties[FIELD_OF_VIEW] !== properties.getDefaults(FIELD_OF_VIEW);
    // Each chapter begins with the defaults.
    properties.setDefaults({ [FIELD_OF_VIEW]: angle });
    if (!isChaptersOwn) properties.set({ [FIELD_OF_VIEW]: angle });
  });
  inject(DestroyRef).onDestroy(() => properties.setDefaults({ [FIELD_OF_VIEW]: composed }));
}
