/*
 * Follows the selected chapter in the store and brings the engine's timeline, camera, clipping
 * planes and animation into line with it. Three separate subscriptions do this: one for the change
 * of chapter, one for its clipping planes and one for whether it should play.
 */
import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { filter, pairwise } from 'rxjs';
import { createListener } from '../../shell/store/create-listener';
import { ChapterService } from '../../story/chapters/chapter-engine.service';
import * as ChapterSelectors from '../../story/chapters/story-chapters.selectors';
import * as EngineCameraActions from '../camera/engine-camera.actions';
import { EngineService } from '../engine.service';
import * as EngineActions from '../engine/engine.actions';
import * as EngineSelectors from '../engine/engine.selectors';
import * as EngineNodesActions from '../nodes/engine-nodes.actions';
import { disableXray } from '../paint/disable-xray';
import { selectTogether } from '../../shell/store/select-together';

/** Takes the engine to the chapter that is selected. */
export function bindChapterChangeEvents(): void {
  const store = inject(Store);
  const chapterService = inject(ChapterService);
  const engineService = inject(EngineService);
  const { follow, select } = createListener();
  const isThere = <T>(value: T): value is NonNullable<T> => !!value;

  // The load of a story shows its first chapter itself.
  const changes = store
    .select(ChapterSelectors.getSelectedChapter)
    .pipe(filter(isThere), pairwise());
  follow(changes, ([{ id: previousId }, { id }]) => {
    // The selector can give the same chapter again as a new object. That is ignored if the engine
    // is on this chapter already, but leads there if it is on another.
    if (id === previousId && id === chapterService.getCurrentChapterId()) return;
    store.dispatch(new EngineNodesActions.SetActiveChapter(id));
    disableXray(store, engineService);
    Orvex.timeline.scrub({ chapterId: id });
    store.dispatch(new EngineCameraActions.SetCameraFlyTo());
  });

  select(ChapterSelectors.getSelectedChapterClippingPlanes, (clipping) => {
    if (!clipping) return;
    const { clips = {}, boundary } = clipping;
    const { clip } = Orvex.renderer;
    // Only enabled planes are set below, so without the reset a plane that has been switched off
    // would go on cutting.
    clip.reset();
    for (const plane of Object.values(clips)) {
      // A boundary of the plane's own takes precedence over the shared one.
      if (plane.enabled) clip.setClip({ boundary, ...plane });
    }
  });

  const playing = selectTogether(
    store,
    ChapterSelectors.getSelectedChapterId,
    ChapterSelectors.getSelectedChapterReadyState,
    EngineSelectors.getAutoplay,
  );
  follow(playing, ([, readyState, autoplay]) => {
    const chapter = store.selectSnapshot(ChapterSelectors.getSelectedChapter);
    if (!chapter || !readyState) return;
    // Playing needs an animation, the general autoplay setting and no objection from the chapter;
    // a chapter that says nothing agrees. If it sets autoplay to false, the actions below carry
    // true and false.
    const play = !!readyState.animation && autoplay && (chapter.ui?.play?.autoplay ?? true);
    store.dispatch(new EngineActions.PlayChapterAnimation(chapter, !play));
    store.dispatch(new EngineActions.PlayAnimation(play));
  });
}
