import { ApplicationRef, inject } from '@angular/core';
import { Actions, ofActionDispatched, ofActionSuccessful, Store } from '@ngxs/store';
import { debounceTime, filter, map, merge, Observable, switchMap, take, tap } from 'rxjs';
import { EngineEvent } from '../../engine-bridge/engine-event';
import { EngineService } from '../../engine-bridge/engine.service';
import { FlyToObject } from '../../engine-bridge/engine/engine.actions';
import { getEnginePosition } from '../../engine-bridge/engine/engine.selectors';
import { RestoreNodes, UpdateNodesPaint } from '../../engine-bridge/nodes/engine-nodes.actions';
import {
  getSelectedChapter,
  getSelectedChapterId,
} from '../../story/chapters/story-chapters.selectors';
import { AddLabel, RemoveLabel, SetLabelsShown } from '../../story/labels/labels.actions';
import { getLabelScale } from '../../story/labels/labels.selectors';
import { TakePicture } from '../../story/pictures/story-thumbnails.actions';

/** Who enlarges a frame goes on for a while. */
const REST = 100; // ms
/** Who turns the model may hold it still for a moment. */
const PAUSE = 300; // ms

interface Placer {
  /** Something may lie over spots now, or have cut them away. */
  doubtSpots(): void;
  /** The model, its labels or the view have become others. */
  forgetReasons(): void;
  /** Whoever flies to a structure wants to see its labels, and after a reset all. */
  uncover(action: FlyToObject | RestoreNodes): void;
  placeAgain(): void;
}

/** Has labels placed again once one sees the model, and whenever something changes that their places depend on. */
export function bindPlacer({ doubtSpots, forgetReasons, uncover, placeAgain }: Placer): void {
  const store = inject(Store);
  const actions = inject(Actions);
  const app = inject(ApplicationRef);
  const engineService = inject(EngineService);

  // What appears may lie where texts are, and what disappears or is cut away leaves room for them.
  const modelChanges = merge(
    engineService.getEvent(EngineEvent.SceneObjectsShown),
    engineService.getEvent(EngineEvent.ClipUpdated),
    engineService.getEvent(EngineEvent.CrossSectionsReset),
    // One sees through whatever lay over structures, and later no more.
    engineService.getEvent(EngineEvent.SceneXrayEnabled),
    engineService.getEvent(EngineEvent.SceneXrayDisabled),
    // Fading shows what lies behind.
    actions.pipe(ofActionSuccessful(UpdateNodesPaint)),
  ).pipe(tap(doubtSpots));
  const rests = engineService.getEvent(EngineEvent.CameraRested).pipe(
    debounceTime(PAUSE),
    filter(() => Orvex.renderer.camera.rested),
  );
  const viewChanges = merge(
    store.select(getSelectedChapterId),
    store.select(getEnginePosition),
    rests,
  );
  const labelChanges = actions.pipe(ofActionSuccessful(AddLabel, RemoveLabel, SetLabelsShown));

  const awaitRest = (source: Observable<unknown>) =>
    source.pipe(tap(forgetReasons), debounceTime(REST));
  // A flight to a structure that was still loading begins with the next frame.
  const nextFrame = engineService.getEvent(EngineEvent.Tick).pipe(take(1));
  merge(
    store.select(getSelectedChapter),
    store.select(getLabelScale),
    // Pages that go on adding labels hold up nothing else.
    awaitRest(labelChanges),
    awaitRest(merge(modelChanges, viewChanges)),
  )
    .pipe(switchMap(() => nextFrame))
    .subscribe(placeAgain);
  // Pictures don't wait for a rest.
  const pictures = actions.pipe(ofActionDispatched(TakePicture));
  pictures.pipe(filter(({ includeLabels }) => includeLabels)).subscribe(() => {
    forgetReasons();
    placeAgain();
    app.tick();
  });
  actions
    .pipe(
      ofActionDispatched(FlyToObject, RestoreNodes),
      switchMap((action) => nextFrame.pipe(map(() => action))),
    )
    .subscribe(uncover);
}
