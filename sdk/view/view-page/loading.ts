import { afterNextRender, inject, Injector } from '@angular/core';
import { Store } from '@ngxs/store';
import { EngineEvent } from '../../engine-bridge/engine-event';
import { EngineService } from '../../engine-bridge/engine.service';
import { ViewWindow } from '../../shell/elements/ui-elements';
import { environment } from '../../shell/environment/environment';
import { createListener } from '../../shell/store/create-listener';
import * as ViewActions from '../../shell/view/view.actions';
import {
  getSelectedChapterId,
  getSelectedChapterIndex,
  getSelectedChapterModelReady,
} from '../../story/chapters/story-chapters.selectors';
import * as StoryActions from '../../story/load/story.actions';
import {
  getLoadChunksRemaining,
  getLoadingChunk,
  getStoryId,
} from '../../story/load/story.selectors';
import { getChunkLoadProgress } from '../../story/progress/engine-progress.selectors';

const ANIMATION_DELAY = 500; // ms
const OFFLINE_ANIMATION_DELAY = 1750; // ms

/** Covers the view while the selected chapter loads, and starts its animation once it can be seen. */
export function watchLoading(): void {
  const injector = inject(Injector);
  const store = inject(Store);
  const engineService = inject(EngineService);
  const listener = createListener();
  const toggleCover = (isShown: boolean) =>
    store.dispatch(new ViewActions.ToggleWindow(ViewWindow.Loader, isShown));
  const startAnimation = (delay: number) =>
    setTimeout(() => engineService.enableAnimation(), delay);
  const isSelectedChapterLoading = () => {
    const chunk = store.selectSnapshot(getLoadingChunk);
    return !!chunk && chunk.chapterId === store.selectSnapshot(getSelectedChapterId);
  };

  // The tour goes with the story that it is about, but the first story may come under it. A drawing stays until those who
  // draw close it.
  listener.onDispatched(StoryActions.LoadSuccess, () => {
    if (!store.selectSnapshot(getStoryId)) return;
    store.dispatch(new ViewActions.CloseWindow(ViewWindow.Tutorial));
  });

  listener.select(getChunkLoadProgress, (progress) => {
    engineService.fireEvent(EngineEvent.OrvexProgress, { progress: 100 * progress });
    if (store.selectSnapshot(getSelectedChapterIndex) > 0 && isSelectedChapterLoading()) {
      toggleCover(true);
    }
  });

  listener.select(getLoadingChunk, () => {
    if (!store.selectSnapshot(getSelectedChapterId)) return;
    if (environment.offline || isSelectedChapterLoading()) return void toggleCover(true);
    // Once the page has made room for it
    afterNextRender({ read: () => engineService.enableRender() }, { injector });
    toggleCover(false);
    startAnimation(ANIMATION_DELAY);
  });

  // Whoever goes back from a chapter that is still coming finds the one before free.
  listener.select(getSelectedChapterModelReady, (isReady) => {
    if (isReady && !environment.offline) toggleCover(false);
  });

  // Pages hear of it once no surface lacks its picture.
  let isUntold = false;
  const tellLoaded = () => {
    const isComing =
      store.selectSnapshot(getLoadChunksRemaining).length || Orvex.assets.textures.late;
    if (!isUntold || isComing) return;
    isUntold = false;
    engineService.fireEvent(EngineEvent.SceneLoaded, null);
  };
  listener.follow(engineService.getEvent(EngineEvent.AssetsTexturesFinish), tellLoaded);

  listener.onHandled(StoryActions.LoadStoryChunkSuccess, () => {
    if (store.selectSnapshot(getLoadChunksRemaining).length) return;
    isUntold = true;
    tellLoaded();
    toggleCover(false);
    if (environment.offline) startAnimation(OFFLINE_ANIMATION_DELAY);
  });
}
