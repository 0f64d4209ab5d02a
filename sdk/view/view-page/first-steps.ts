/*
 * Sets up the viewer before anybody uses it: the state of the scene, what the device can do, and
 * how the page reacts to a pull. All three functions inject what they need, so they have to be
 * called where injection works. The first two write to the store, and each leaves a listener that
 * acts on one event only. The third changes the document itself and undoes that at the end.
 */
import { DestroyRef, inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { fromEvent, take } from 'rxjs';
import * as CameraActions from '../../engine-bridge/camera/engine-camera.actions';
import { EngineEvent } from '../../engine-bridge/engine-event';
import { EngineService } from '../../engine-bridge/engine.service';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { EngineTool } from '../../engine-bridge/engine/engine.model';
import { FullscreenUtils } from '../../shell/elements/fullscreen-utils';
import { InputMode } from '../../shell/elements/ui-elements';
import { createListener } from '../../shell/store/create-listener';
import * as ViewActions from '../../shell/view/view.actions';
import * as ProgressActions from '../../story/progress/engine-progress.actions';

/** Begins with an empty scene, which shows as soon as something arrives. */
export function prepareScene(): void {
  const store = inject(Store);
  store.dispatch(new EngineActions.SetDisplay(true));
  // Hidden before the listener below is set up, so that showing the scene is the last word,
  // however early the first assets arrive.
  store.dispatch(new EngineActions.SetVisible(false));
  store.dispatch(new EngineActions.SetActiveTool(EngineTool.Select));
  store.dispatch(new ProgressActions.ResetProgress());
  store.dispatch(new CameraActions.LockCamera(false));
  // The first report of progress is enough, whatever amount it tells. The scene doesn't wait for
  // the rest.
  const arrived = inject(EngineService).getEvent(EngineEvent.AssetsLoadProgress).pipe(take(1));
  createListener().follow(arrived, () => store.dispatch(new EngineActions.SetVisible(true)));
}

/** Finds out what the device can do. */
export function detectDevice(): void {
  const store = inject(Store);
  // Set by the first mouse event over the page, after which the listener is gone. Nothing here
  // sets it back to false.
  createListener().follow(fromEvent(window, 'mouseover').pipe(take(1)), () =>
    store.dispatch(new ViewActions.SetCanHover(true)),
  );
  // Either sign is enough. A laptop with a touch screen and a maxTouchPoints of 10 therefore
  // begins in touch mode, even with a mouse attached.
  const canTouch = 'ontouchstart' in window || navigator.maxTouchPoints > 0;
  store.dispatch([
    new ViewActions.SetCanTouch(canTouch),
    new ViewActions.SetCanFullscreen(FullscreenUtils.canFullscreen()),
    new ViewActions.SetInputMode(canTouch ? InputMode.Touch : InputMode.Mouse),
  ]);
}

/** A finger that pulls the page down would load it anew. In a frame, it scrolls the page around that. */
export function stayOnPage(): void {
  // Only in a frame does the window differ from the topmost one.
  if (window !== window.top) return;
  const { style } = document.documentElement;
  style.overscrollBehaviorY = 'none';
  // The style is on the root element, which outlives the viewer, so it has to be taken back.
  inject(DestroyRef).onDestroy(() => (style.overscrollBehaviorY = ''));
}
