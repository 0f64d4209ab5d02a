import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { vec3 } from 'gl-matrix';
import {
  debounceTime,
  filter,
  fromEvent,
  map,
  merge,
  Observable,
  pairwise,
  skip,
  startWith,
  switchMap,
  take,
} from 'rxjs';
import { CameraService } from '../engine-bridge/camera/camera.service';
import { getPanMode } from '../engine-bridge/camera/engine-camera.selectors';
import { EngineEvent } from '../engine-bridge/engine-event';
import { EngineService } from '../engine-bridge/engine.service';
import { getCheckedNodes } from '../engine-bridge/nodes/engine-nodes.selectors';

/** What a step of the tour asks for. */
export enum TourTrigger {
  CameraZoom = 'camera-zoom',
  CameraRotate = 'camera-rotate',
  CameraPan = 'camera-pan',
  NodeSelection = 'node-selection',
}

interface View {
  look: vec3;
  /** From what the camera looks at to its eye. */
  offset: vec3;
  zoom: number;
}

/** How long the camera rests before the gesture counts, in ms. People try things out. */
const SETTLED = 1000;
const SETTLED_PAN = 125;
const ZOOM_CHANGE = 0.001;
const TURN = 0.001; // radians
const PRIMARY = 1;
const SECONDARY = 2;
const AUXILIARY = 4;

/** Notices when people do what the tour asks for. */
@Injectable({ providedIn: 'root' })
export class TourGestures {
  private readonly cameraService = inject(CameraService);
  private readonly engineService = inject(EngineService);
  private readonly store = inject(Store);

  /** Emits whenever it is done, from now on. */
  watch(trigger: TourTrigger): Observable<unknown> {
    switch (trigger) {
      case TourTrigger.NodeSelection:
        return this.store.select(getCheckedNodes).pipe(
          skip(1),
          filter((nodes) => nodes.length > 0),
        );
      case TourTrigger.CameraRotate: {
        const turns = this.watchCamera(
          (one, other) => vec3.angle(one.offset, other.offset) > TURN,
        ).pipe(filter(() => this.store.selectSnapshot(getPanMode) === 'rotate'));
        const drags = merge(
          this.mouseMoves(({ buttons }) => buttons === PRIMARY),
          this.touchMoves(1),
        );
        return after(drags, turns).pipe(debounceTime(SETTLED));
      }
      case TourTrigger.CameraZoom: {
        const zooms = this.watchCamera(
          (one, other) => Math.abs(other.zoom - one.zoom) > ZOOM_CHANGE,
          true,
        );
        const wheelOrPinch = merge(fromEvent(this.canvas, 'wheel'), this.touchMoves(2));
        return after(wheelOrPinch, zooms).pipe(debounceTime(SETTLED));
      }
      case TourTrigger.CameraPan: {
        const drags = merge(
          this.mouseMoves(
            ({ buttons, shiftKey }) =>
              (buttons === PRIMARY && shiftKey) || buttons === SECONDARY || buttons === AUXILIARY,
          ),
          this.touchMoves(2),
        );
        return after(drags, this.watchCamera(isPanned)).pipe(debounceTime(SETTLED_PAN));
      }
    }
  }

  private get canvas(): HTMLCanvasElement {
    return this.engineService.getCanvas();
  }

  /**
   * Compares each rest of the camera with the one before. On a slow phone it rests amid a gesture, too: what such steps are
   * too small for is compared with the beginning.
   */
  private watchCamera(
    hasChanged: (one: View, other: View) => boolean,
    isSinceBeginning = false,
  ): Observable<unknown> {
    return new Observable((subscriber) => {
      const beginning = this.captureView();
      return this.engineService
        .getEvent(EngineEvent.CameraRested)
        .pipe(
          map(() => this.captureView()),
          startWith(beginning),
          pairwise(),
          filter(([one, other]) => hasChanged(isSinceBeginning ? beginning : one, other)),
        )
        .subscribe(subscriber);
    });
  }
  private captureView(): View {
    const { lookAt, zoom } = this.cameraService.captureCamera();
    const toVector = ({ x, y, z }: typeof lookAt.eye) => vec3.fromValues(x, y, z);
    const look = toVector(lookAt.look);
    return { look, offset: vec3.subtract(vec3.create(), toVector(lookAt.eye), look), zoom };
  }

  private mouseMoves(isMeant: (event: PointerEvent) => boolean): Observable<unknown> {
    return fromEvent<PointerEvent>(this.canvas, 'pointermove').pipe(
      filter((event) => event.pointerType !== 'touch' && isMeant(event)),
    );
  }
  private touchMoves(fingers: number): Observable<unknown> {
    return fromEvent<TouchEvent>(this.canvas, 'touchmove').pipe(
      filter(({ touches }) => touches.length === fingers),
    );
  }
}

/** The camera has moved, and still looks the same way from as far. Fingers that pinch move it a little, too. */
function isPanned(one: View, other: View): boolean {
  const way = vec3.distance(one.look, other.look);
  return (
    vec3.distance(one.offset, other.offset) < Math.min(way, 1) &&
    Math.abs(other.zoom - one.zoom) < ZOOM_CHANGE
  );
}

/** Cameras move on their own, too: what counts begins with a hand, be it on the keyboard. */
const after = (gestures: Observable<unknown>, changes: Observable<unknown>) =>
  merge(gestures, fromEvent(window, 'keydown')).pipe(
    take(1),
    switchMap(() => changes),
  );
