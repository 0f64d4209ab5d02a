import { DestroyRef, inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { CameraService } from '../../engine-bridge/camera/camera.service';
import * as EngineCameraActions from '../../engine-bridge/camera/engine-camera.actions';
import { CameraMotion } from '../../engine-bridge/camera/engine-camera.model';
import * as EngineCameraSelectors from '../../engine-bridge/camera/engine-camera.selectors';
import { FRAME_TIME, GestureMotionScale } from '../../engine-bridge/camera/motion-constants';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { EngineTool } from '../../engine-bridge/engine/engine.model';
import * as EngineSelectors from '../../engine-bridge/engine/engine.selectors';
import { getNodes } from '../../engine-bridge/nodes/engine-nodes.selectors';
import { isSelected } from '../../engine-bridge/nodes/is-selected';
import { ViewWindow } from '../../shell/elements/ui-elements';
import {
  DOUBLE_CLICK_DISTANCE,
  Gesture,
  GestureHandlers,
  recognizeGestures,
  TAP_DISTANCE,
} from '../../shell/input/gestures';
import { createListener } from '../../shell/store/create-listener';
import { shouldWindowOpen } from '../../shell/view/view.selectors';
import type { EngineComponent } from '../engine.component';
import { CameraMotor } from './camera-motor';
import { gatherFingers } from './gather-fingers';
import { createPicker, Picked } from './pick-node';
import { swipePastMenus } from './swipe-past-menus';

const PINCH_TICKS = 10;
/** Two fingers that move further pan, in pixels. */
const PINCH_MOVEMENT = 60;
/** Two fingers whose distance changes by more zoom. */
const PINCH_SCALE = 0.25;
/** The nearer the camera is, the less it comes nearer at a time. One long step would take it into the model. */
const LONGEST_ZOOM_STEP = 0.1;

const START = { deltaX: 0, deltaY: 0, scale: 1 };

/** Turns, pans and zooms the model with fingers, pen and mouse, and tells which structure was tapped. */
export function bindOrvexInteractions(host: EngineComponent): void {
  const store = inject(Store);
  const cameraService = inject(CameraService);
  const motor = inject(CameraMotor);
  const pick = createPicker(host);

  /** How much of the gesture the camera has followed. */
  let last = START;
  let pinchMode: '' | 'pan' | 'pinch' = '';
  /** Whether the fingers last went apart (1), together (-1) or neither. */
  let direction = 0;

  /** Since the last time, in pixels per millisecond of a 60th of a second. */
  const follow = ({ deltaX, deltaY, scale }: Gesture) => {
    const x = (deltaX - last.deltaX) / FRAME_TIME;
    const y = (deltaY - last.deltaY) / FRAME_TIME;
    last = { deltaX, deltaY, scale };
    return { x, y };
  };
  const isPan = ({ srcEvent }: Gesture) =>
    srcEvent.shiftKey || store.selectSnapshot(EngineCameraSelectors.getPanMode) === 'pan';
  const coast = (change: Partial<CameraMotion>) => {
    const motion = store.selectSnapshot(EngineCameraSelectors.getCameraMotion);
    const cameraMotion = { ...motion, ...change, applyFriction: true };
    store.dispatch(new EngineCameraActions.MoveCamera(cameraMotion));
  };
  /** A busy page hears of a whole pinch at once. */
  const zoom = (change: number) => {
    const steps = Math.ceil(Math.abs(change) / LONGEST_ZOOM_STEP);
    const step = (change / steps) * GestureMotionScale.Zoom;
    for (let count = 0; count < steps; count++) cameraService.setOrvexZoom(step);
  };
  const pickAt = ({ center }: Gesture) => pick(center.x, center.y, true);
  /** By the last single tap. Letting go of it may cover it before the second tap of a double one comes. */
  let tapped: Picked = { hit: null };
  let tappedPlace = { x: 0, y: 0 };
  const clickNode = (gesture: Gesture, { node, hit }: Picked) => {
    store.dispatch(new EngineActions.ClickNode(node, gesture, hit));
  };
  const tap = (gesture: Gesture, picked = pickAt(gesture)) => {
    tapped = picked;
    tappedPlace = gesture.center;
    clickNode(gesture, picked);
  };
  const flyToNode = (gesture: Gesture, { node } = pickAt(gesture)) => {
    if (node) store.dispatch(new EngineActions.FlyToObject(node.id));
  };

  const handlers: GestureHandlers = {
    singletap: (gesture) => tap(gesture),
    doubletap: (gesture) => {
      const { x, y } = gesture.center;
      const isBeside = Math.hypot(x - tappedPlace.x, y - tappedPlace.y) > DOUBLE_CLICK_DISTANCE;
      const other = isBeside ? pickAt(gesture) : undefined;
      // On a phone, structures lie closer together than two taps of a finger at one place may.
      if (other?.node && other.node.id !== tapped.node?.id) return tap(gesture, other);
      const tool = store.selectSnapshot(EngineSelectors.getActiveTool);
      // The first tap has taken away what both were meant for. What lay behind it stays, and is not flown to.
      if (tool === EngineTool.Hide || tool === EngineTool.Fade) return;
      const picked = tapped.node ? tapped : (other ?? pickAt(gesture));
      // The first tap has let go of what was chosen already.
      const isChoosing = tool === EngineTool.Select || tool === EngineTool.Quiz;
      const isLetGo = picked.node && !isSelected(store.selectSnapshot(getNodes), picked.node.id);
      if (isChoosing && isLetGo) clickNode(gesture, picked);
      flyToNode(gesture, picked);
    },
    press: (gesture) => flyToNode(gesture),

    // The way on which it might still have been a tap moves nothing. A busy page hears of a whole swipe at once.
    panstart: ({ deltaX, deltaY }) => {
      const share = TAP_DISTANCE / Math.hypot(deltaX, deltaY);
      last = { ...START, deltaX: deltaX * share, deltaY: deltaY * share };
    },
    pan: (gesture) => {
      const { x, y } = follow(gesture);
      if (motor.pinchTicks) return;
      const { Pan, Rotate } = GestureMotionScale;
      if (isPan(gesture)) motor.pan(x * Pan, y * Pan);
      else motor.rotate(x * Rotate, y * Rotate);
    },
    panend: (gesture) => {
      const { velocityX, velocityY } = gesture;
      const { panX, panY } = store.selectSnapshot(EngineCameraSelectors.getCameraMotion);
      if (motor.pinchTicks || (panX === velocityX && panY === velocityY)) return;
      const { Pan, Rotate } = GestureMotionScale;
      if (isPan(gesture)) coast({ panX: velocityX * Pan, panY: velocityY * Pan });
      else coast({ rotateX: velocityX * Rotate, rotateY: velocityY * Rotate });
    },

    pinchstart: () => {
      last = START;
      pinchMode = '';
      direction = 0;
    },
    pinchmove: (gesture) => {
      const { scale } = last;
      const change = gesture.scale - scale;
      const { x, y } = follow(gesture);
      if (motor.pinchTicks) return;
      pinchMode = readPinchMode(gesture, pinchMode);
      motor.pan(x * GestureMotionScale.Pan, y * GestureMotionScale.Pan);
      // Fingers tremble: what turns back zooms only once it goes on.
      const isSteady = Math.sign(change) + direction !== 0;
      direction = Math.sign(change);
      if (isSteady) zoom(change);
      else last.scale = scale;
    },
    pinchend: ({ velocityX, velocityY }) => {
      const { Pan, Zoom } = GestureMotionScale;
      if (pinchMode === 'pan') coast({ panX: velocityX * Pan, panY: velocityY * Pan });
      else coast({ zoom: Math.hypot(velocityX, velocityY) * Zoom * direction });
      motor.pinchTicks = PINCH_TICKS;
    },
  };
  const canvas = host.canvas().nativeElement;
  let stop = () => {};
  // Under a drawing the model stands still, also for hands that began to move it before.
  createListener().select(shouldWindowOpen(ViewWindow.Whiteboard), (isDrawing) => {
    stop();
    stop = isDrawing ? () => {} : recognizeGestures(canvas, handlers);
  });
  const area = host.element().nativeElement;
  const stopGathering = gatherFingers(area, canvas);
  const stopSwiping = swipePastMenus(area, canvas);
  // Only what stays behind after a pinch is kept still: a new finger means to move the model.
  const onNewFinger = () => (motor.pinchTicks = 0);
  canvas.addEventListener('pointerdown', onNewFinger);
  inject(DestroyRef).onDestroy(() => {
    stop();
    stopGathering();
    stopSwiping();
    canvas.removeEventListener('pointerdown', onNewFinger);
  });
}

function readPinchMode({ deltaX, deltaY, scale }: Gesture, mode: string): 'pan' | 'pinch' {
  const isMoved = Math.abs(deltaX) > PINCH_MOVEMENT || Math.abs(deltaY) > PINCH_MOVEMENT;
  const isScaled = Math.abs(scale - 1) > PINCH_SCALE;
  if (isScaled && (!mode || !isMoved)) return 'pinch';
  if (!mode || (isMoved && !isScaled)) return 'pan';
  return mode as 'pan' | 'pinch';
}
