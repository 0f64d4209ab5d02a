/*
 * Keeps the sound in step with the selected chapter and the narration switch, both read from the
 * store. A change of either, or a request to play the chapter from its start, stops what is heard
 * and turns to the chapter's own player; the request also restarts the animation.
 */
import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import * as EngineActions from '../engine-bridge/engine/engine.actions';
import * as EngineSelectors from '../engine-bridge/engine/engine.selectors';
import { MediaService } from '../engine-bridge/media/media.service';
import { createListener } from '../shell/store/create-listener';
import { selectTogether } from '../shell/store/select-together';
import * as ChapterSelectors from '../story/chapters/story-chapters.selectors';

/** Reads the selected chapter aloud while narration is on. */
export function initChapterAudio(): void {
  const store = inject(Store);
  const mediaService = inject(MediaService);
  const { follow, onDispatched } = createListener();

  const playNarration = (play = store.selectSnapshot(EngineSelectors.getPlayAudio)) => {
    // Comes before the check of the url, so the former chapter falls silent even if the new one
    // has no audio.
    mediaService.stopAudio();
    const url = store.selectSnapshot(ChapterSelectors.getSelectedChapterAudio)?.data.fullUrl;
    if (!url) return;
    // One player per url is reused. It is made even while narration is off, and then only stopped.
    const player = mediaService.getAudioPlayer(url) ?? mediaService.addAudioPlayer(url);
    if (play) player.play();
    else player.stop();
  };

  const playing = selectTogether(
    store,
    ChapterSelectors.getSelectedChapterId,
    EngineSelectors.getPlayAudio,
  );
  follow(playing, ([chapterId, play]) => {
    if (chapterId) playNarration(play);
  });

  onDispatched(EngineActions.PlayChapterFromStart, () => {
    playNarration();
    const chapter = store.selectSnapshot(ChapterSelectors.getSelectedChapter);
    store.dispatch(new EngineActions.PlayChapterAnimation(chapter));
    store.dispatch(new EngineActions.PlayAnimation());
  });
}
