import { DestroyRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatDialog } from '@angular/material/dialog';
import { Store } from '@ngxs/store';
import { filter, fromEvent } from 'rxjs';
import { isTaken } from '../../../shell/input/key-binder';
import * as EngineCameraActions from '../../camera/engine-camera.actions';
import { CameraMotion } from '../../camera/engine-camera.model';
import type { EngineComponent } from '../engine.component';
import { KeyboardMotionStep } from './motion-constants';

interface KeyState {
  /** Names in lower case, by the physical key: with Shift, the same key can go up under another name. */
  held: ReadonlyMap<string, string>;
  shiftKey: boolean;
  /** The motion goes on by itself. */
  hasMomentum: boolean;
}

/** Held keys move the camera; the last one to be released leaves it coasting. */
export function bindKeyEvents(host: EngineComponent): void {
  const store = inject(Store);
  const dialog = inject(MatDialog);
  const destroyRef = inject(DestroyRef);
  let current: KeyState = { held: new Map(), shiftKey: false, hasMomentum: false };
  /** What the camera was last told. */
  let applied: KeyState | undefined;

  const listen = (type: 'keydown' | 'keyup') =>
    fromEvent<KeyboardEvent>(window, type).pipe(
      filter(({ key }) => !!key && !dialog.openDialogs.length),
      takeUntilDestroyed(destroyRef),
    );
  const applyMotion = (state: KeyState, applyFriction: boolean) =>
    store.dispatch(new EngineCameraActions.MoveCamera(readMotion(state, applyFriction)));
  const enter = (state: KeyState) => {
    current = state;
    // Keys move nothing while the camera takes no input, but it stops when they have come up.
    if (!host.inputEnabled() && state.held.size) return;
    applied = state;
    if (!state.hasMomentum) applyMotion(state, false);
  };

  listen('keydown').subscribe((event) => {
    const { key, shiftKey, repeat, metaKey, ctrlKey } = event;
    if (repeat || metaKey || ctrlKey || isTaken(event)) return;
    const held = new Map(current.held).set(physicalKey(event), key.toLowerCase());
    enter({ held, shiftKey, hasMomentum: false });
  });

  listen('keyup').subscribe((event) => {
    const { shiftKey } = event;
    const held = new Map(current.held);
    held.delete(physicalKey(event));
    const wasLast = !!applied && countPressed(applied) === 1;
    if (wasLast) applyMotion(applied!, true);
    enter({ held, shiftKey, hasMomentum: wasLast && !applied!.shiftKey });
  });
}

const physicalKey = ({ code, key }: KeyboardEvent) => code || key.toLowerCase();

/** Shift counts as a key of its own, so a slow motion never coasts. */
function countPressed({ held, shiftKey, hasMomentum }: KeyState): number {
  return held.size + Number(shiftKey) + Number(hasMomentum);
}

function readMotion({ held, shiftKey }: KeyState, applyFriction: boolean): CameraMotion {
  const { Pan, PanSlow, Zoom, ZoomSlow, Rotate, RotateSlow } = KeyboardMotionStep;
  const names = [...held.values()];
  const isHeld = (keys: string[]) => Number(names.some((name) => keys.includes(name)));
  const direction = (forth: string[], back: string[]) => isHeld(forth) - isHeld(back);
  const pan = shiftKey ? PanSlow : Pan;
  const rotate = shiftKey ? RotateSlow : Rotate;
  return new CameraMotion(
    direction(['c', '-', '_'], ['e', '=', '+']) * (shiftKey ? ZoomSlow : Zoom),
    direction(['a'], ['d']) * pan,
    direction(['w'], ['s']) * pan,
    direction(['arrowleft'], ['arrowright']) * rotate,
    direction(['arrowup'], ['arrowdown']) * rotate,
    applyFriction,
  );
}
