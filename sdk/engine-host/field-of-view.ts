import { DestroyRef, inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { combineLatest, type Observable } from 'rxjs';
import { CameraService } from '../engine-bridge/camera/camera.service';
import { widenAngle } from '../engine-bridge/camera/view-angle';
import { EngineEvent } from '../engine-bridge/engine-event';
import { EngineService } from '../engine-bridge/engine.service';
import type { EnginePosition } from '../engine-bridge/engine/engine.model';
import { getEnginePosition } from '../engine-bridge/engine/engine.selectors';
import { createListener } from '../shell/store/create-listener';
import { hasDrawing } from '../shell/view/view.selectors';
import { createStepBack } from './step-back';

interface CanvasSize {
  canvasWidth: number;
  canvasHeight: number;
}

const FIELD_OF_VIEW = 'camera.optics.fov';

/**
 * Chapters are composed for a canvas that is wider than high, and the engine's field of view is the vertical one.
 * On an upright canvas the same angle is kept from side to side, so that no model is cut off there. Nor is it where the
 * canvas goes on beside the window. Where a chapter has its own angle, the camera steps back instead.
 * Where the canvas goes on above the window, either angle is that of what is in sight.
 */
export function bindFieldOfView(): void {
  const { properties, renderer } = Orvex;
  const composed: number = properties.getDefaults(FIELD_OF_VIEW);
  const cameraService = inject(CameraService);
  const store = inject(Store);
  const stepBack = createStepBack();
  let lastShare = 1;
  /** How much of the canvas's height is in sight. */
  let heightShare = 1;
  const subscription = properties.subscribe({
    propId: FIELD_OF_VIEW,
    callback: (angle: number) => (renderer.camera.fovy = widenAngle(angle, heightShare)),
  });
  /** The size that the camera has come to terms with. */
  let fitted: CanvasSize | undefined;
  const resized: Observable<CanvasSize> = inject(EngineService).getEvent(EngineEvent.CanvasResized);
  const changed = combineLatest([resized, store.select(hasDrawing)]);
  createListener().follow(changed, ([size, isDrawnOn]) => {
    if (size === fitted) return; // Only a drawing has come or gone.
    const { canvasWidth, canvasHeight } = size;
    const [across, down] = getSharesInSight(store.selectSnapshot(getEnginePosition));
    const height = canvasHeight * down;
    const side = Math.min(canvasWidth * across, height);
    if (!(side > 0)) return;
    heightShare = down;
    const share = side / height;
    const angle = widenAngle(composed, share);
    const now: number = properties.properties[FIELD_OF_VIEW];
    const isChaptersOwn = now !== properties.getDefaults(FIELD_OF_VIEW);
    // Each chapter begins with the defaults.
    properties.setDefaults({ [FIELD_OF_VIEW]: angle });
    // Also a chapter's own: a drawing may have widened what the camera has.
    properties.set({ [FIELD_OF_VIEW]: isChaptersOwn ? now : angle });
    // What is drawn on the model stays on it only while the camera stands still.
    if (isDrawnOn) return;
    fitted = size;
    if (isChaptersOwn) stepBack(now, share, lastShare);
    else cameraService.reframe();
    lastShare = share;
  });
  inject(DestroyRef).onDestroy(() => {
    properties.unsubscribe(subscription!);
    properties.setDefaults({ [FIELD_OF_VIEW]: composed });
  });
}

/** How much of the canvas the window shows around its middle. Below, the address bar of a phone comes and goes. */
function getSharesInSight(place?: EnginePosition): [across: number, down: number] {
  if (!place) return [1, 1];
  const { left, top, width, height } = place;
  const beside = Math.max(0, -left, left + width - document.documentElement.clientWidth);
  return [1 - (2 * beside) / width, 1 - (2 * Math.max(0, -top)) / height];
}
