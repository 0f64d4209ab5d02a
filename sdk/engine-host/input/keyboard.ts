import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { fromEvent } from 'rxjs';
import * as EngineCameraActions from '../../engine-bridge/camera/engine-camera.actions';
import { CameraMotion } from '../../engine-bridge/camera/engine-camera.model';
import { KeyboardMotionStep } from '../../engine-bridge/camera/motion-constants';
import { readKey } from '../../shell/input/key-binder';
import { isForViewer } from '../../shell/input/key-owner';
import { isInScrollBox } from '../../shell/input/scroll-box';
import { createListener } from '../../shell/store/create-listener';
import type { EngineComponent } from '../engine.component';

/** The keys that move the camera one way, and those that move it back. */
const KEYS = {
  zoom: [
    ['c', '-', '_'],
    ['e', '=', '+'],
  ],
  panX: [['a'], ['d']],
  panY: [['w'], ['s']],
  rotateX: [['arrowleft'], ['arrowright']],
  rotateY: [['arrowup'], ['arrowdown']],
};
const MOVING_KEYS = new Set(Object.values(KEYS).flat(2));

interface KeyState {
  /** Names in lower case, by the physical key: with Shift, the same key can go up under another name. */
  held: ReadonlyMap<string, string>;
  shiftKey: boolean;
}

const AT_REST: KeyState = { held: new Map(), shiftKey: false };

/** Held keys move the camera; the last one to be released leaves it coasting. */
export function bindKeyEvents(host: EngineComponent): void {
  const store = inject(Store);
  const listener = createListener();
  let current = AT_REST;
  /** What the camera was last told. */
  let applied = AT_REST;

  const listen = <T extends Event>(type: string, handler: (event: T) => void) =>
    listener.follow(fromEvent<T>(window, type), handler);
  const move = (state: KeyState, applyFriction: boolean) =>
    store.dispatch(new EngineCameraActions.MoveCamera(readMotion(state, applyFriction)));
  const enter = (state: KeyState) => {
    current = state;
    // Keys move nothing while the camera takes no input, but it stops when they have come up.
    if (!host.inputEnabled() && state.held.size) return;
    const isLast = !state.held.size && applied.held.size === 1;
    // A slow motion never coasts.
    if (isLast && !applied.shiftKey) move(applied, true);
    else move(state, false);
    applied = state;
  };
  /** Nobody hears any more when the keys come up. */
  const letGo = () => {
    if (!current.held.size) return;
    current = applied = AT_REST;
    move(AT_REST, false);
  };

  listen<KeyboardEvent>('keydown', (event) => {
    const { shiftKey, repeat, metaKey, ctrlKey, altKey } = event;
    if (!isForViewer(event)) {
      // Something else got the keyboard while the key was down.
      if (current.held.has(physicalKey(event))) letGo();
      return;
    }
    // On a Mac, nobody hears that a key comes up while this one is down.
    if (metaKey) return letGo();
    if (ctrlKey) return;
    const name = readKey(event).toLowerCase();
    // The page around the viewer stays where it is.
    if (MOVING_KEYS.has(name) && !altKey && host.inputEnabled() && !isInScrollBox(event)) {
      event.preventDefault();
    }
    if (repeat) return;
    const held = new Map(current.held);
    if (MOVING_KEYS.has(name)) held.set(physicalKey(event), name);
    if (held.size) enter({ held, shiftKey });
  });

  listen<KeyboardEvent>('keyup', (event) => {
    if (!current.held.size) return;
    if (!isForViewer(event)) return letGo();
    const held = new Map(current.held);
    held.delete(physicalKey(event));
    enter({ held, shiftKey: event.shiftKey });
  });

  listen('blur', letGo);
}

/** Browsers that fill in a form send keys without a name. */
const physicalKey = ({ code, key = '' }: KeyboardEvent) => code || key.toLowerCase();

function readMotion({ held, shiftKey }: KeyState, applyFriction: boolean): CameraMotion {
  const { Pan, PanSlow, Zoom, ZoomSlow, Rotate, RotateSlow } = KeyboardMotionStep;
  const names = [...held.values()];
  const isHeld = (keys: string[]) => Number(names.some((name) => keys.includes(name)));
  const direction = ([forth, back]: string[][]) => isHeld(forth) - isHeld(back);
  const pan = shiftKey ? PanSlow : Pan;
  const rotate = shiftKey ? RotateSlow : Rotate;
  return new CameraMotion(
    direction(KEYS.zoom) * (shiftKey ? ZoomSlow : Zoom),
    direction(KEYS.panX) * pan,
    direction(KEYS.panY) * pan,
    direction(KEYS.rotateX) * rotate,
    direction(KEYS.rotateY) * rotate,
    applyFriction,
  );
}
