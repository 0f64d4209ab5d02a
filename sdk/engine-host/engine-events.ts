/*
 * Translates engine events into store actions, and camera movement into a signal on the host. Rare
 * events, such as the end of loading or of a chapter's activation, are passed on directly through
 * hear. Frequent ones are thinned first: play states are debounced, repeated visibility updates
 * are dropped and arriving objects are gathered into batches, so that the store is not flooded.
 * Ticks go to the camera motor and never reach the store from here.
 */
import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { bufferTime, debounceTime, distinctUntilChanged, filter, merge } from 'rxjs';
import { EngineEvent, EngineEventName } from '../engine-bridge/engine-event';
import { EventPayloads } from '../engine-bridge/engine-types';
import { EngineService } from '../engine-bridge/engine.service';
import * as EngineActions from '../engine-bridge/engine/engine.actions';
import { ChapterInit } from '../engine-bridge/engine/engine.model';
import * as EngineNodesActions from '../engine-bridge/nodes/engine-nodes.actions';
import * as EngineNodesSelectors from '../engine-bridge/nodes/engine-nodes.selectors';
import { createListener } from '../shell/store/create-listener';
import * as ChapterSelectors from '../story/chapters/story-chapters.selectors';
import type { EngineComponent } from './engine.component';
import { CameraMotor } from './input/camera-motor';

/** All in ms. */
const PLAY_STATE_PAUSE = 50;
/**
 * An arriving object can wait this long before the store learns of it.
 */
const RENDERABLE_WINDOW = 1000;

/** Tells the store what happens in the engine. */
export function bindEngineEvents(host: EngineComponent): void {
  const store = inject(Store);
  const engineService = inject(EngineService);
  const motor = inject(CameraMotor);
  const { follow } = createListener();
  const hear = <T extends EngineEventName>(name: T, handler: (payload: EventPayloads[T]) => void) =>
    follow(engineService.getEvent(name), handler);

  hear(EngineEvent.Loaded, () => store.dispatch(new EngineActions.SetReady(true)));

  hear(EngineEvent.TimelineChaptersActivateFinish, ({ chapterId }) => {
    store.dispatch(new EngineActions.SetEngineChapter(chapterId));
    store.dispatch(new EngineActions.SetChapterInit(readChapterInit()));
  });

  // A jump to a moment ends the play without a pause.
  const { TimelinePlayed, TimelinePaused, TimelineScrubbed } = EngineEvent;
  // The event itself does not matter, as the playing flag is read from the timeline after 50 ms of
  // quiet. A pause followed by a play within that time gives one action, with true. Events without
  // a selected chapter are filtered out before the debounce, so they do not prolong the wait.
  const playStates = merge(
    engineService.getEvent(TimelinePlayed),
    engineService.getEvent(TimelinePaused),
    engineService.getEvent(TimelineScrubbed),
  ).pipe(
    filter(() => !!store.selectSnapshot(ChapterSelectors.getSelectedChapterId)),
    debounceTime(PLAY_STATE_PAUSE),
  );
  follow(playStates, () =>
    store.dispatch(new EngineActions.SetAnimationPlaying(Orvex.timeline.playing)),
  );

  // The motor stands still while the engine is hidden. Whether input is enabled is asked anew on
  // each tick.
  hear(EngineEvent.Tick, () => {
    if (host.visible) motor.tick(host.inputEnabled());
  });

  // Playing animations repeat themselves in every frame. Each chapter must be told once.
  const describe = (update: Record<string, boolean>) =>
    JSON.stringify([store.selectSnapshot(EngineNodesSelectors.getActiveChapter), update]);
  // Compares with the previous update only: the sequence A, A, B, A passes as A, B, A. The active
  // chapter is part of the key, so the same update passes again after a chapter change.
  const tweenUpdates = engineService
    .getEvent(EngineEvent.TweenVisibilityUpdate)
    .pipe(distinctUntilChanged((one, other) => one === other, describe));
  follow(tweenUpdates, (update: Record<string, boolean>) => {
    // One action carries one flag, so a mixed update is split, shown ids first: arm true and hand
    // false give two actions. An empty group sends none.
    for (const shown of [true, false]) {
      const ids = Object.keys(update).filter((id) => update[id] === shown);
      if (!ids.length) continue;
      store.dispatch(new EngineNodesActions.UpdateNodesShown(shown, ids, undefined, false, true));
    }
  });

  // The buffer also emits when nothing has arrived, and the filter keeps those empty windows from
  // the store.
  const arrivals = engineService.getEvent(EngineEvent.SceneObjectRenderable).pipe(
    bufferTime(RENDERABLE_WINDOW),
    filter((events) => events.length > 0),
  );
  follow(arrivals, (events: { objectId: string }[]) => {
    // Keyed by object id, so an object announced twice in a window appears once.
    const states = events.map(({ objectId }) => [objectId, { renderable: true }]);
    store.dispatch(new EngineActions.SynchronizeRenderableNodes(Object.fromEntries(states)));
  });

  hear(EngineEvent.CameraUpdated, () => host.cameraAnimating.set(true));
  hear(EngineEvent.CameraRested, () => host.cameraAnimating.set(false));
}

/** What the engine has set up for its current chapter. */
function readChapterInit(): ChapterInit {
  // Needs an active root with a current branch, which is why it is called when a chapter has
  // finished activating.
  const branch = Orvex.timeline.activeRoot!._nowBranch!;
  return {
    id: branch.id,
    init: true,
    camera: branch.initializedCamera,
    annotations: branch.initializedAnnotations,
    graph: branch.initializedGraph,
    properties: branch.initializedProperties,
    particles: branch.initializedParticles,
    clips: branch.initializedClippingPlanes,
    postprocessing: branch.initializedPostprocess,
    transparency: branch.initializedTransparencyMode,
  };
}
