import { inject } from '@angular/core';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import { combineLatest, filter, fromEvent, merge, switchMap, take, takeUntil } from 'rxjs';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { ViewWindow } from '../../shell/elements/ui-elements';
import { createListener } from '../../shell/store/create-listener';
import { getOpenWindow, shouldWindowOpen } from '../../shell/view/view.selectors';
import { getSelectedChapterAudio } from '../../story/chapters/story-chapters.selectors';
import { getStoryId } from '../../story/load/story.selectors';

const isCovered = shouldWindowOpen(ViewWindow.Interact);

/** Narration begins by itself once, after somebody has dealt with what covered the view. Browsers want a click first. */
export function startAudioOnce(): void {
  const store = inject(Store);
  // Whoever has switched it by hand has chosen, and the next story begins in silence. Under the cover, nobody has begun.
  const choices = inject(Actions).pipe(
    ofActionDispatched(EngineActions.PlayAudio),
    filter(() => !!store.selectSnapshot(getStoryId) && !store.selectSnapshot(isCovered)),
  );
  const windows = store.select(getOpenWindow);
  // Whoever opens the tour from the help has begun without sound. A page can open it for people who haven't begun.
  const firstSteps = merge(
    ...['pointerdown', 'keydown'].map((type) => fromEvent(window, type, { capture: true })),
  ).pipe(filter(() => store.selectSnapshot(getOpenWindow) === null));
  const firstTour = windows.pipe(
    filter((open) => open === ViewWindow.Tutorial),
    takeUntil(firstSteps),
  );
  const cover = windows.pipe(filter((open) => open === ViewWindow.Interact));
  const start = merge(firstTour, cover).pipe(
    take(1),
    switchMap(() => combineLatest([windows, store.select(getSelectedChapterAudio)])),
    filter(([openWindow, audio]) => openWindow === null && !!audio),
    take(1),
    takeUntil(choices),
  );
  createListener().follow(start, () => store.dispatch(new EngineActions.PlayAudio(true)));
}
