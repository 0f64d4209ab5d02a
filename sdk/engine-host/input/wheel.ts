import { OverlayContainer } from '@angular/cdk/overlay';
import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { fromEvent, merge } from 'rxjs';
import { CameraService } from '../../engine-bridge/camera/camera.service';
import { GestureMotionScale, TickMotionScale } from '../../engine-bridge/camera/motion-constants';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { ScrollCaptureMode } from '../../engine-bridge/engine/engine.model';
import * as EngineSelectors from '../../engine-bridge/engine/engine.selectors';
import { createListener } from '../../shell/store/create-listener';
import { getSelectedChapterId } from '../../story/chapters/story-chapters.selectors';
import type { EngineComponent } from '../engine.component';
import { CameraMotor } from './camera-motor';

/** A gesture that begins with a smaller step comes from a trackpad. In pixels. */
const SMALLEST_NOTCH = 10;
const LARGEST_STEP = 40;
/** The pause after which a gesture has ended. In ms. */
const GESTURE_PAUSE = 500;

/** How far the wheel turns while two fingers on a trackpad go e times as far apart. In pixels, as in other browsers. */
const PINCH_WAY = 100;

/** Only Safari has it. */
interface GestureEvent extends UIEvent {
  /** How far the fingers are apart, measured in what it was at first. */
  scale: number;
}

/** The wheel zooms, or scrolls the page. Then upright swipes do, too: a phone may show nothing but the model. */
export function bindWheelEvents(host: EngineComponent): void {
  const store = inject(Store);
  const motor = inject(CameraMotor);
  const cameraService = inject(CameraService);
  const listener = createListener();
  /** What the running gesture was made with. A trackpad rolls on when the fingers have left it: that is spent. */
  let scrollType: 'trackpad' | 'wheel' | 'spent' | undefined;
  let lastTime = 0;

  // An open menu covers the model.
  const covers = inject(OverlayContainer).getContainerElement();
  listener.select(EngineSelectors.getScrollMode, (mode) => {
    const touches = mode === ScrollCaptureMode.Capture ? null : 'pan-y';
    for (const { style } of [host.hostElement, covers]) {
      style.setProperty('--touches-of-page', touches);
    }
  });

  // Each chapter begins where its camera stands.
  listener.select(getSelectedChapterId, () => {
    if (scrollType === 'trackpad') scrollType = 'spent';
  });

  // Firefox tells `deltaY` in pixels, as others do, unless it was asked for `deltaMode` before.
  const zoom = ({ deltaY, deltaMode, timeStamp }: WheelEvent) => {
    // By a timer, a busy page would end it too early.
    if (timeStamp > lastTime + GESTURE_PAUSE) scrollType = undefined;
    lastTime = timeStamp;
    const isInPixels = deltaMode === WheelEvent.DOM_DELTA_PIXEL;
    if (!isInPixels) scrollType = 'wheel';
    scrollType ??= Math.abs(deltaY) < SMALLEST_NOTCH ? 'trackpad' : 'wheel';

    const clamp = (step: number) => Math.max(-LARGEST_STEP, Math.min(step, LARGEST_STEP));
    if (scrollType === 'trackpad') motor.zoom(clamp(deltaY * GestureMotionScale.TrackZoom));
    else if (scrollType === 'wheel') {
      const notches = isInPixels ? Math.sign(deltaY) : deltaY;
      cameraService.setCameraZoomWithVelocity(clamp(notches * TickMotionScale.Zoom));
    }
  };

  const wheel = fromEvent<WheelEvent>(host.hostElement, 'wheel', { passive: false });
  listener.follow(wheel, (event) => {
    const scrollMode = store.selectSnapshot(EngineSelectors.getScrollMode);
    if (event.ctrlKey || scrollMode === ScrollCaptureMode.Capture) {
      event.preventDefault();
      zoom(event);
    } else if (scrollMode === ScrollCaptureMode.DoNotCaptureShowMessage) {
      store.dispatch(new EngineActions.SetScrollAlertShown(true));
    }
  });

  // Two fingers on a trackpad turn the wheel with Ctrl. On a Mac, Safari enlarges the page, unless it is kept from it.
  let lastScale = 1;
  const pinch = ['gesturestart', 'gesturechange'].map((type) =>
    fromEvent<GestureEvent>(host.hostElement, type),
  );
  listener.follow(merge(...pinch), (event) => {
    if (navigator.maxTouchPoints) return; // These fingers are on the screen, and told of as pointers.
    event.preventDefault();
    if (event.type === 'gesturechange') {
      const deltaY = PINCH_WAY * Math.log(lastScale / event.scale);
      host.hostElement.dispatchEvent(new WheelEvent('wheel', { deltaY, ctrlKey: true }));
    }
    lastScale = event.scale;
  });
}
