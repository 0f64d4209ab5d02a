import { DestroyRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Store } from '@ngxs/store';
import { debounceTime, filter, fromEvent, switchMap, take } from 'rxjs';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import * as EngineSelectors from '../../engine-bridge/engine/engine.selectors';
import { LayoutService } from '../../ui/layout/layout.service';
import type { EngineComponent } from '../engine.component';
import { CameraMotor } from './camera-motor';
import { createPicker } from './pick-node';

/** The buttons that a mouse event names as pressed. */
enum MouseButtons {
  None = 0,
  Left = 1,
  Right = 2,
  Middle = 4,
}

/** What a mouse event calls the button that it is about. */
const RIGHT_BUTTON = 2;
/** Beyond this way, the right button has panned. In pixels. */
const LONGEST_CLICK = 5;
const PIXELS_PER_PAN = 16;
/** How long the mouse rests before it hovers, in ms. */
const HOVER_DELAY = 10;

/** What the mouse does besides what fingers do too: hovering, panning with the right button, and the node menu. */
export function bindMouseEvents(host: EngineComponent): void {
  const store = inject(Store);
  const layout = inject(LayoutService);
  const motor = inject(CameraMotor);
  const destroyRef = inject(DestroyRef);
  const pick = createPicker(host);
  const listen = (target: HTMLElement, type: string) =>
    fromEvent<MouseEvent>(target, type).pipe(takeUntilDestroyed(destroyRef));
  const engine = host.element().nativeElement;
  const leave = () => store.dispatch(new EngineActions.HoverNode());

  // No text can be marked here. So browsers would leave marked what is marked elsewhere.
  listen(engine, 'mousedown').subscribe(() => getSelection()!.removeAllRanges());

  const moves = listen(engine, 'mousemove');
  moves.subscribe(({ buttons, movementX, movementY }) => {
    if (buttons === MouseButtons.Right || buttons === MouseButtons.Middle) {
      motor.pan(movementX / PIXELS_PER_PAN, movementY / PIXELS_PER_PAN);
    }
  });
  moves.pipe(debounceTime(HOVER_DELAY)).subscribe(({ buttons, clientX, clientY }) => {
    if (buttons !== MouseButtons.None) return;
    const { hit, node } = pick(clientX, clientY);
    const hovered = store.selectSnapshot(EngineSelectors.getHoveredNode);
    if (!hit?.objectId) {
      if (hovered) leave();
    } else if (!hovered || hovered.id !== node?.id) {
      store.dispatch(new EngineActions.HoverNode(node, hit));
    }
  });
  listen(engine, 'mouseleave').pipe(debounceTime(HOVER_DELAY)).subscribe(leave);
  listen(host.hostElement, 'mouseout').subscribe(leave);

  const openMenu = ({ clientX, clientY }: MouseEvent) => {
    if (!layout.offersHiding()) return;
    const { node = null, hit } = pick(clientX, clientY, true);
    store.dispatch(new EngineActions.SetContextmenu(node, hit));
  };
  // Many systems ask for the menu as soon as the right button is down. Until it comes up, it may still pan.
  const isRight = ({ button }: MouseEvent) => button === RIGHT_BUTTON;
  const isNear = (one: MouseEvent, other: MouseEvent) =>
    Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY) <= LONGEST_CLICK;
  listen(host.hostElement, 'mousedown')
    .pipe(
      filter(isRight),
      switchMap((down) =>
        listen(host.hostElement, 'mouseup').pipe(
          take(1),
          filter((up) => isRight(up) && isNear(down, up)),
        ),
      ),
    )
    .subscribe(openMenu);
  listen(host.hostElement, 'contextmenu').subscribe((event) => {
    event.preventDefault();
    // A finger or a pen that is held still flies to the structure.
    const isHeld = /touch|pen/.test((event as PointerEvent).pointerType);
    if (!isRight(event) && !isHeld) openMenu(event);
  });
}
