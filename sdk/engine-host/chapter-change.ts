/*
 * Keeps the selected chapter in the store and the active chapter in the engine in step, in both
 * directions. When the engine activates another chapter by itself, that chapter is selected in the
 * store; when the selection changes, the engine is scrubbed to it unless it is there already. Two
 * more listeners set the clipping planes of the selected chapter and start or hold its animation
 * once it is ready. The directions share ledTo, which names the chapter the engine was led to and
 * keeps the autoplay listener from restarting it.
 */
import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { pairwise, startWith } from 'rxjs';
import * as EngineCameraActions from '../engine-bridge/camera/engine-camera.actions';
import { EngineEvent } from '../engine-bridge/engine-event';
import { EngineService } from '../engine-bridge/engine.service';
import * as EngineActions from '../engine-bridge/engine/engine.actions';
import * as EngineSelectors from '../engine-bridge/engine/engine.selectors';
import * as EngineNodesActions from '../engine-bridge/nodes/engine-nodes.actions';
import { switchXray } from '../engine-bridge/paint/switch-xray';
import { createListener } from '../shell/store/create-listener';
import { selectTogether } from '../shell/store/select-together';
import { ChapterService } from '../story/chapters/chapter.service';
import * as ChapterActions from '../story/chapters/story-chapters.actions';
import * as ChapterSelectors from '../story/chapters/story-chapters.selectors';
import * as LabelsSelectors from '../story/labels/labels.selectors';
import * as StoryActions from '../story/load/story.actions';

/** Takes the engine to the chapter that is selected, and selects the one that somebody has led the engine to. */
export function bindChapterChangeEvents(): void {
  const store = inject(Store);
  const chapterService = inject(ChapterService);
  const engineService = inject(EngineService);
  const { follow, select } = createListener();

  /** Whoever has led the engine itself to a chapter wants to see that moment, not the beginning. */
  let ledTo: string | null = null;
  const activations = engineService.getEvent(EngineEvent.TimelineChaptersActivated);
  follow(activations, ({ oldChapterIndex, newChapterIndex, branchID = '' }) => {
    const isSelected = branchID === store.selectSnapshot(ChapterSelectors.getSelectedChapterId);
    const chapter = store.selectSnapshot(ChapterSelectors.getChapter(branchID));
    // A story that begins is announced by its load.
    const isLed = !isSelected && !!chapter && oldChapterIndex !== newChapterIndex;
    // Must be set before the dispatch below, since selecting the chapter can run the autoplay
    // listener at once, and that listener reads it. Any activation that is not led clears it, so
    // the chapter can autoplay again later.
    ledTo = isLed ? branchID : null;
    if (isLed) {
      store.dispatch([
        new StoryActions.ReorderLoadChunks(branchID),
        new ChapterActions.SelectChapter(chapter),
      ]);
    }
    const labels = store.selectSnapshot(LabelsSelectors.getChapterLabels);
    engineService.fireEvent(EngineEvent.LabelsChapterInfo, labels);
  });

  // The leading null gives the first chapter a predecessor, since pairwise emits nothing until it
  // has two values.
  const changes = store
    .select(ChapterSelectors.getSelectedChapter)
    .pipe(startWith(null), pairwise());
  follow(changes, ([previous, chapter]) => {
    if (!chapter) return;
    const { id } = chapter;
    const isShown = id === chapterService.getCurrentChapterId();
    // The chapter object can be emitted again with the same id when its content changes. That
    // needs no action unless the engine has meanwhile gone to another chapter.
    if (id === previous?.id && isShown) return;
    store.dispatch(new EngineNodesActions.SetActiveChapter(id));
    switchXray(store, engineService, false);
    if (!isShown) Orvex.timeline.scrub({ chapterId: id });
    store.dispatch(new EngineCameraActions.SetCameraFlyTo());
  });

  select(ChapterSelectors.getSelectedChapterClippingPlanes, (clipping) => {
    if (!clipping) return;
    const { clips = {}, boundary } = clipping;
    const { clip } = Orvex.renderer;
    // Planes add up in the engine, so those of the previous chapter go first.
    clip.reset();
    for (const plane of Object.values(clips)) {
      // A boundary of the plane's own wins over the shared one, because it is spread later.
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
    if (!chapter || !readyState || chapter.id === ledTo) return;
    // A chapter that says nothing about autoplay counts as willing. With an animation ready and
    // autoplay on, play is true and the actions carry false and true; if the chapter sets autoplay
    // to false, they carry true and false.
    const play = !!readyState.animation && autoplay && (chapter.ui?.play?.autoplay ?? true);
    store.dispatch(new EngineActions.PlayChapterAnimation(chapter, !play));
    store.dispatch(new EngineActions.PlayAnimation(play));
  });
}
