import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { combineLatest, filter, skip, skipWhile, take, takeUntil } from 'rxjs';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { getPlayAudio } from '../../engine-bridge/engine/engine.selectors';
import { ViewWindow } from '../../shell/elements/ui-elements';
import { createListener } from '../../shell/store/create-listener';
import { getOpenWindow } from '../../shell/view/view.selectors';
import { getSelectedChapterAudio } from '../../story/chapters/story-chapters.selectors';

/** Narration begins by itself once, after somebody has dealt with what covered the view. Browsers want a click first. */
export function startAudioOnce(): void {
  const store = inject(Store);
  const start = combineLatest([
    store
      .select(getOpenWindow)
      .pipe(skipWhile((open) => open !== ViewWindow.Tutorial && open !== ViewWindow.Interact)),
    store.select(getSelectedChapterAudio),
  ]).pipe(
    filter(([openWindow, audio]) => openWindow === null && !!audio),
    take(1),
    // Whoever has switched it by hand has chosen.
    takeUntil(store.select(getPlayAudio).pipe(skip(1))),
  );
  createListener().follow(start, () => store.dispatch(new EngineActions.PlayAudio(true)));
}
