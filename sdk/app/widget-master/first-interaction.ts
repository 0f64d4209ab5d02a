/*
 * Offers two streams that tell when somebody starts to use the viewer: one for the model itself,
 * one for the controls around it. Both let events through only while the selected chapter's model
 * is ready. The first waits for a pause and is shared among its subscribers, and the second
 * reports at once. Both functions inject what they need, so they must be called in an injection
 * context.
 */
import { inject } from '@angular/core';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import { debounceTime, filter, fromEvent, merge, Observable, share } from 'rxjs';
import { EngineService } from '../../engine-bridge/engine.service';
import * as NodeActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { ViewWindow } from '../../shell/elements/ui-elements';
import { recognizeGestures } from '../../shell/input/gestures';
import { createListener } from '../../shell/store/create-listener';
import { shouldWindowOpen } from '../../shell/view/view.selectors';
import { getSelectedChapterModelReady } from '../../story/chapters/story-chapters.selectors';

const QUIET_TIME = 125; // ms

const isCovered = shouldWindowOpen(ViewWindow.Interact);

/** Somebody touches the model, or changes a structure, once the model is there. */
export function createInteractions(): Observable<unknown> {
  const store = inject(Store);
  const canvas = inject(EngineService).getCanvas();
  // What recognizeGestures returns becomes the teardown, run when the subscription ends.
  const gestures = new Observable<void>((subscriber) => {
    const tell = () => subscriber.next();
    return recognizeGestures(canvas, { panstart: tell, singletap: tell }, { panThreshold: 0 });
  });
  // Changes that name no structure don't count: UpdateNodesShown(false) is dropped,
  // UpdateNodesShown(false, ['aorta']) passes. An empty list is truthy and passes too.
  const edits = inject(Actions).pipe(
    ofActionDispatched(
      NodeActions.UpdateNodeSelected,
      NodeActions.UpdateNodesChecked,
      NodeActions.UpdateNodesShown,
      NodeActions.UpdateNodesPickable,
      NodeActions.UpdateNodesPaint,
    ),
    filter((action) =>
      action instanceof NodeActions.UpdateNodeSelected ? !!action.objectId : !!action.objectIds,
    ),
  );
  // Readiness is checked as an event arrives, before the wait, so an early touch isn't made up for
  // later. Events at 0, 50 and 100 ms lead to one emission, at 225 ms.
  const interactions = merge(gestures, edits).pipe(
    filter(() => store.selectSnapshot(getSelectedChapterModelReady)),
    debounceTime(QUIET_TIME),
    share(),
  );
  // This empty subscriber keeps the shared source running from the start, whether or not anybody
  // else listens.
  createListener().follow(interactions, () => {});
  return interactions;
}

/** Somebody presses a key or anything beside the model, or zooms, once the model is there. The cover only leads to it. */
export function watchControls(): Observable<unknown> {
  const store = inject(Store);
  const canvas = inject(EngineService).getCanvas();
  // Capturing at the window hears an event before an element can stop it. The wheel is heard while
  // bubbling instead, since defaultPrevented tells nothing until the elements' own handlers have
  // run.
  const listen = (type: string) => fromEvent(window, type, { capture: true });
  // Presses on the canvas are left to the gestures above.
  const presses = listen('pointerdown').pipe(filter(({ target }) => target !== canvas));
  // Others only scroll the page.
  const zooms = fromEvent(window, 'wheel').pipe(filter((event) => event.defaultPrevented));
  return merge(presses, listen('keydown'), zooms).pipe(
    filter(() => store.selectSnapshot(getSelectedChapterModelReady)),
    filter(() => !store.selectSnapshot(isCovered)),
  );
}
