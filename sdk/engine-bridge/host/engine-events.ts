/*
 * Carries engine events into the store and to the host component. Bursts are thinned out on the
 * way, by waiting, comparing or collecting, so that the store gets few actions. Where an event
 * only says that something has happened, the handler reads the current state from the engine or
 * the store. It has to be called in an injection context.
 */
import { DestroyRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Store } from '@ngxs/store';
import { bufferTime, debounceTime, distinctUntilChanged, filter, merge, Observable } from 'rxjs';
import * as ChapterSelectors from '../../story/chapters/story-chapters.selectors';
import * as LabelsSelectors from '../../story/labels/labels.selectors';
import { EngineEvent, EngineEventName } from '../engine-event';
import { EngineService } from '../engine.service';
import * as EngineActions from '../engine/engine.actions';
import { ChapterInit } from '../engine/engine.model';
import * as EngineNodesActions from '../nodes/engine-nodes.actions';
import type { EngineComponent } from './engine.component';
import { CameraMotor } from './input/camera-motor';

/** All in ms. */
const PLAY_STATE_PAUSE = 50;
const RENDERABLE_WINDOW = 1000;

/** Tells the store what happens in the engine. */
export function bindEngineEvents(host: EngineComponent): void {
  const store = inject(Store);
  const engineService = inject(EngineService);
  const motor = inject(CameraMotor);
  const destroyRef = inject(DestroyRef);
  // The stream ends at its source, so `debounceTime` and `bufferTime` further down still hand on
  // what they hold when the host is destroyed.
  const hear = <T = unknown>(name: EngineEventName): Observable<T> =>
    engineService.getEvent(name)!.pipe(takeUntilDestroyed(destroyRef)) as Observable<T>;

  hear(EngineEvent.Loaded).subscribe(() => store.dispatch(new EngineActions.SetReady(true)));

  hear<{ chapterId: string }>(EngineEvent.TimelineChaptersActivateFinish).subscribe(
    ({ chapterId }) => {
      store.dispatch(new EngineActions.SetEngineChapter(chapterId));
      store.dispatch(new EngineActions.SetChapterInit(readChapterInit()));
    },
  );

  hear(EngineEvent.TimelineChaptersActivated).subscribe(() => {
    const labels = store.selectSnapshot(LabelsSelectors.getChapterLabels);
    engineService.fireEvent(EngineEvent.LabelsChapterInfo, labels);
  });

  // Quick changes come out as one: a pause at 0 ms and a play at 20 ms give a single action at 70
  // ms. It reports what the timeline is doing by then, not what the last event said.
  merge(hear(EngineEvent.TimelinePlayed), hear(EngineEvent.TimelinePaused))
    .pipe(
      filter(() => !!store.selectSnapshot(ChapterSelectors.getSelectedChapterId)),
      debounceTime(PLAY_STATE_PAUSE),
    )
    .subscribe(() => store.dispatch(new EngineActions.SetAnimationPlaying(Orvex.timeline.playing)));

  hear(EngineEvent.Tick).subscribe(() => {
    // The motor also ticks while input is off, and is told so; only a hidden host stops it.
    if (host.visible) motor.tick(host.inputEnabled());
  });

  hear<Record<string, boolean>>(EngineEvent.TweenVisibilityUpdate)
    .pipe(distinctUntilChanged((one, other) => one === other, JSON.stringify))
    .subscribe((update) => {
      // Splits the update into at most two actions: { a: true, b: false, c: true } shows a and c,
      // then hides b.
      for (const shown of [true, false]) {
        const objectIds = Object.keys(update).filter((id) => update[id] === shown);
        if (!objectIds.length) continue;
        store.dispatch(
          new EngineNodesActions.UpdateNodesShown(shown, objectIds, undefined, false, true),
        );
      }
    });

  // `bufferTime` also emits an empty list for a window without events, which the filter drops. An
  // object reported twice in one window ends up as one entry.
  hear<{ objectId: string }>(EngineEvent.SceneObjectRenderable)
    .pipe(
      bufferTime(RENDERABLE_WINDOW),
      filter((events) => events.length > 0),
    )
    .subscribe((events) => {
      const states = events.map(({ objectId }) => [objectId, { renderable: true }]);
      store.dispatch(new EngineActions.SynchronizeRenderableNodes(Object.fromEntries(states)));
    });

  hear(EngineEvent.CameraUpdated).subscribe(() => host.cameraAnimating.set(true));
  hear(EngineEvent.CameraRested).subscribe(() => host.cameraAnimating.set(false));
}

/** What the engine has set up for its current chapter. */
function readChapterInit(): ChapterInit {
  // Needs an active root with a current branch and throws without them, so call it only once a
  // chapter has been activated.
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
