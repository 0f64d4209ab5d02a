import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { combineLatest, filter, skipWhile, take } from 'rxjs';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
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
  );
  createListener().follow(start, () => store.dispatch(new EngineActions.PlayAudio(true)));
}
