import { DestroyRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Actions, ofActionSuccessful, Store } from '@ngxs/store';
import { auditTime, filter, Observable } from 'rxjs';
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
  const destroyRef = inject(DestroyRef);
  const setProgress = (story: number, chunk: number) => {
    host.progress.set(story.toFixed(2));
    store.dispatch(new EngineProgressActions.SetProgress(story, chunk));
  };

  (engineService.getEvent(EngineEvent.AssetsLoadProgress) as Observable<AssetProgress>)
    .pipe(
      filter(({ requestedAssets }) => requestedAssets > 0),
      auditTime(PROGRESS_WINDOW),
      takeUntilDestroyed(destroyRef),
    )
    .subscribe(({ requestedAssets, receivedAssets }) => {
      const total = store.selectSnapshot(StorySelectors.getLoadChunks).length || 1;
      const remaining = store.selectSnapshot(StorySelectors.getLoadChunksRemaining).length;
      const chunk = receivedAssets / requestedAssets;
      setProgress(remaining ? (total - remaining + chunk) / total : 1, chunk);
    });

  inject(Actions)
    .pipe(ofActionSuccessful(StoryActions.LoadStoryChunkSuccess), takeUntilDestroyed(destroyRef))
    .subscribe(() => {
      if (store.selectSnapshot(StorySelectors.getLoadChunksRemaining).length) return;
      setProgress(1, 1);
      engineService.enableRender();
    });
}
