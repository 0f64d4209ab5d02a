/*
 * Turns the engine's asset counts into progress for the whole story, shown by the host and kept in
 * the store. Rendering is switched on once no chunk remains.
 */
import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { auditTime, filter, Observable } from 'rxjs';
import { createListener } from '../../shell/store/create-listener';
import * as StoryActions from '../../story/load/story.actions';
import * as StorySelectors from '../../story/load/story.selectors';
import * as EngineProgressActions from '../../story/progress/engine-progress.actions';
import { EngineEvent } from '../engine-event';
import { EngineService } from '../engine.service';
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
  const { follow, onHandled } = createListener();
  // The host gets text with two decimals, the store the exact numbers from 0 to 1.
  const setProgress = (story: number, chunk: number) => {
    host.progress.set(story.toFixed(2));
    store.dispatch(new EngineProgressActions.SetProgress(story, chunk));
  };

  const loading: Observable<AssetProgress> = engineService
    .getEvent(EngineEvent.AssetsLoadProgress)
    .pipe(
      filter(({ requestedAssets }) => requestedAssets > 0),
      auditTime(PROGRESS_WINDOW),
    );
  follow(loading, ({ requestedAssets, receivedAssets }) => {
    const total = store.selectSnapshot(StorySelectors.getLoadChunks).length || 1;
    const remaining = store.selectSnapshot(StorySelectors.getLoadChunksRemaining).length;
    const chunk = receivedAssets / requestedAssets;
    // The chunk being loaded still counts as remaining. With 5 chunks, 3 remaining and 10 of 20
    // assets received, the story is at (5 - 3 + 0.5) / 5 = 0.5.
    setProgress(remaining ? (total - remaining + chunk) / total : 1, chunk);
  });

  onHandled(StoryActions.LoadStoryChunkSuccess, () => {
    if (store.selectSnapshot(StorySelectors.getLoadChunksRemaining).length) return;
    setProgress(1, 1);
    engineService.enableRender();
  });
}
