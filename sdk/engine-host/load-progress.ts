/*
 * Turns the engine's asset counts and the ends of story chunks into two fractions, one for the
 * whole story and one for the running chunk. Both go to the store, the story's also to the host as
 * text. When no chunk remains, the engine may render.
 */
import { inject } from '@angular/core';
import { Actions, ofActionSuccessful, Store } from '@ngxs/store';
import { auditTime, filter, Observable, repeat, takeUntil } from 'rxjs';
import { EngineEvent } from '../engine-bridge/engine-event';
import { EngineService } from '../engine-bridge/engine.service';
import { createListener } from '../shell/store/create-listener';
import * as StoryActions from '../story/load/story.actions';
import * as StorySelectors from '../story/load/story.selectors';
import * as EngineProgressActions from '../story/progress/engine-progress.actions';
import type { EngineComponent } from './engine.component';

interface AssetProgress {
  requestedAssets: number;
  receivedAssets: number;
}

/** In ms. */
const PROGRESS_WINDOW = 33;

/** Counts what the story has loaded, and lets the engine draw when all is there. */
export function bindLoadProgress(host: EngineComponent): void {
  const store = inject(Store);
  const engineService = inject(EngineService);
  const { follow } = createListener();
  const setProgress = (story: number, chunk: number) => {
    host.progress.set(story.toFixed(2));
    store.dispatch(new EngineProgressActions.SetProgress(story, chunk));
  };

  // An empty list counts as one chunk, so nothing is divided by 0. Both numbers are read anew on
  // each call, as the store changes while chunks load.
  const countChunks = () => ({
    total: store.selectSnapshot(StorySelectors.getLoadChunks).length || 1,
    remaining: store.selectSnapshot(StorySelectors.getLoadChunksRemaining).length,
  });
  const chunkEnds = inject(Actions).pipe(ofActionSuccessful(StoryActions.LoadStoryChunkSuccess));

  // A window that is still open when a chunk ends says nothing of the next.
  const loading: Observable<AssetProgress> = engineService
    .getEvent(EngineEvent.AssetsLoadProgress)
    .pipe(
      filter(({ requestedAssets }) => requestedAssets > 0),
      auditTime(PROGRESS_WINDOW),
      takeUntil(chunkEnds),
      repeat(),
    );
  // With 5 chunks, 2 of them remaining and half of the running one received, the story stands at
  // (5 - 2 + 0.5) / 5 = 0.7. With none remaining it stays at 1, or late assets would push it
  // beyond.
  follow(loading, ({ requestedAssets, receivedAssets }) => {
    const { total, remaining } = countChunks();
    const chunk = receivedAssets / requestedAssets;
    setProgress(remaining ? (total - remaining + chunk) / total : 1, chunk);
  });

  follow(chunkEnds, () => {
    const { total, remaining } = countChunks();
    const story = 1 - remaining / total;
    setProgress(story, 1);
    // The full chunk is told first, then the next one starts at 0 while the story keeps its value.
    if (remaining) setProgress(story, 0);
    else engineService.enableRender();
  });
}
