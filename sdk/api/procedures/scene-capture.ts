/*
 * Takes a view of the open story as plain data, and puts such a view back. Taking one reads the
 * store and several services at once, or waits where the chapter isn't ready or another story is
 * coming. Putting one back loads its story, waits until the engine has started it, selects the
 * chapter, and only then dispatches what `createSteps` derives from the view. While that goes on,
 * calls of the page are held, so they meet the restored scene and not a half-built one.
 */
import { inject } from '@angular/core';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import {
  defaultIfEmpty,
  delay,
  filter,
  lastValueFrom,
  map,
  Observable,
  of,
  share,
  switchMap,
  take,
  takeUntil,
} from 'rxjs';
import { CameraService } from '../../engine-bridge/camera/camera.service';
import * as CameraActions from '../../engine-bridge/camera/engine-camera.actions';
import { readAhead } from '../../engine-bridge/camera/pose-ahead';
import { EngineEvent } from '../../engine-bridge/engine-event';
import { EngineService } from '../../engine-bridge/engine.service';
import { getViewGraphNode } from '../../engine-bridge/engine/engine.selectors';
import * as NodeActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { getInitialNodes } from '../../engine-bridge/nodes/engine-nodes.selectors';
import { isSelected } from '../../engine-bridge/nodes/is-selected';
import { OriginalRecipe } from '../../engine-bridge/paint/paint-presets';
import { PaintRecipe } from '../../engine-bridge/paint/paint-recipe';
import { DefaultBackground } from '../../shell/colors/gradient-background';
import * as ChapterActions from '../../story/chapters/story-chapters.actions';
import {
  getSelectedChapterId,
  getSelectedChapterReadyState,
  getStoryChapters,
} from '../../story/chapters/story-chapters.selectors';
import * as LabelActions from '../../story/labels/labels.actions';
import { getContextLabel, getLabels } from '../../story/labels/labels.selectors';
import { StoryLabel } from '../../story/labels/story-label';
import { VisibilityLayersService } from '../../story/layers/visibility-layers.service';
import * as StoryActions from '../../story/load/story.actions';
import { getIncomingStoryInfo, getStoryId } from '../../story/load/story.selectors';
import { StructureGuide } from '../../tools/menu/structure-guide.service';
import { ViewService } from '../../ui/view-service/view.service';
import { LABEL_PLACER } from '../placing/label-placer';
import { readFields } from './label-fields';
import { ApiSceneCapture, isLegacyCaptureFormat, readCapture } from './read-capture';
import { createStoryOpener } from './story-opener';
import { createViewReader } from './view-reader';

/**
 * Calls `inject`, so it has to run in an injection context. The functions it returns can be called
 * outside of one.
 */
export function createCapture() {
  const actions = inject(Actions);
  const store = inject(Store);
  const cameraService = inject(CameraService);
  const engineService = inject(EngineService);
  const guide = inject(StructureGuide);
  const layersService = inject(VisibilityLayersService);
  const placer = inject(LABEL_PLACER);
  const viewService = inject(ViewService);
  const openStory = createStoryOpener();
  const readView = createViewReader();

  const capture = (): ApiSceneCapture => {
    const { fraction: layersPosition, nodes } = layersService.capture();
    // Paint is only written down where it is no longer the very object the node began with. An
    // object without `paint` in the view therefore has that of its chapter.
    const start = store.selectSnapshot(getInitialNodes);
    // The camera is read as it will be at the end of a flight under way, and cloned, so later
    // movements don't reach into a view already handed out.
    return {
      camera: readAhead(() => structuredClone(cameraService.captureCamera())),
      labels: store.selectSnapshot(getLabels),
      nameLabel: store.selectSnapshot(getContextLabel) ?? undefined,
      placements: placer.capture(),
      storyId: store.selectSnapshot(getStoryId) ?? '',
      objects: Object.values(nodes).map(({ objectId, shown, peeled, paint }) => ({
        objectId,
        selected: isSelected(nodes, objectId),
        hidden: !shown,
        peeled,
        paint: paint === start[objectId]?.paint ? undefined : PaintRecipe.toEngine(paint),
      })),
      foundId: guide.foundId,
      background: store.selectSnapshot(getStoryChapters).map(({ id, background }) => ({
        chapterId: id,
        background: background ?? DefaultBackground,
      })),
      activeChapterId: store.selectSnapshot(getSelectedChapterId) ?? undefined,
      layersPosition,
    };
  };

  /** Before a chapter is there, nobody knows where flights to its structures lead. The next story has a view of its own. */
  const captureWhole = () => {
    // Without a ready state there is no chapter to wait for, which counts as being there. Only a
    // chapter whose model is still missing delays the view.
    const isThere = store.selectSnapshot(getSelectedChapterReadyState)?.model ?? true;
    const isLeft = !!store.selectSnapshot(getIncomingStoryInfo).id;
    // Gives either the view itself or an Observable of it, so callers must handle both. The inner
    // `capture()` runs when the reader asks for it, not now.
    return isThere && !isLeft ? capture() : readView(() => of(capture()));
  };

  const restoreName = (record: StoryLabel) => {
    const label = createLabel(record);
    const node = store.selectSnapshot(getViewGraphNode)(label.objectId ?? '');
    // The story may no longer have this structure. Then neither its label nor its description is
    // brought back.
    if (!node) return;
    store.dispatch(new LabelActions.SetContextLabel(label));
    viewService.describeNode(node);
  };

  /** Loads the story anew, and answers once everything is as it was. With null, if another load comes first. */
  const restore = (record: unknown): Observable<true | null> => {
    // Throws for an unusable record before anything is released, held or loaded, so the open story
    // stays as it is.
    const view = readCapture(record);
    // The first load with the id of the view is the one `restore` has asked for. For 'heart', a
    // first load of 'brain' ends the wait, and so does a second load of 'heart'.
    const anotherLoad = actions.pipe(
      ofActionDispatched(StoryActions.LoadCurrentStory),
      filter(({ id }, index) => index > 0 || id !== view.storyId),
    );
    // Runs once for two subscribers, the caller and the promise that holds the calls: without
    // `share`, each would dispatch all the steps. `take(1)` keeps a later start of the engine from
    // repeating them, and `delay(0)` lets the other listeners to the start finish first.
    const restored = actions.pipe(
      // Until then, an earlier story may still start.
      ofActionDispatched(StoryActions.LoadSuccess),
      switchMap(() => engineService.getEvent(EngineEvent.Started)),
      take(1),
      delay(0),
      switchMap(() => {
        const chapter = store
          .selectSnapshot(getStoryChapters)
          .find(({ id }) => id === view.activeChapterId);
        // What follows belongs to it.
        return store.dispatch(chapter ? new ChapterActions.SelectChapterById(chapter.id) : []);
      }),
      map((): true => {
        // The steps are only made here because they read the leaves of the scene, which must be
        // those of the loaded story. `SceneRestored` is fired last, when everything before it has
        // been put back.
        store.dispatch(createSteps(view, isLegacyCaptureFormat(record)));
        if (view.nameLabel) restoreName(view.nameLabel);
        if (view.foundId) guide.uncoverAgain(view.foundId);
        placer.restore(view.placements ?? []);
        layersService.restoreFraction(view.layersPosition ?? 0);
        engineService.fireEvent(EngineEvent.SceneRestored);
        return true;
      }),
      takeUntil(anotherLoad),
      defaultIfEmpty(null),
      share(),
    );
    // Nothing is loaded until somebody subscribes. `openStory` comes last, as actions it leads to
    // before the subscriptions stand would be missed.
    return new Observable((subscriber) => {
      const subscription = restored.subscribe(subscriber);
      // What was asked before is about the view before.
      Orvex.rpc.releaseCalls();
      const failure = actions.pipe(ofActionDispatched(StoryActions.LoadFail));
      // A failed load ends this promise without a value, so it rejects, while another load
      // resolves it with null. Either way it settles, and the calls don't wait for a story that
      // isn't coming.
      Orvex.rpc.holdCalls(lastValueFrom(restored.pipe(takeUntil(failure))));
      openStory(view.storyId);
      // Unsubscribing only drops the answer. The promise above is still subscribed, so the view is
      // put back all the same.
      return subscription;
    });
  };

  return { capture, captureWhole, restore };
}

const createLabel = (record: StoryLabel): StoryLabel => ({
  ...new StoryLabel(''),
  ...readFields(record),
});

/** The story may have changed since. */
function createSteps(view: ApiSceneCapture, isLegacy: boolean): object[] {
  const { camera, labels, objects, background } = view;
  const getIds = (isMeant: (object: ApiSceneCapture['objects'][number]) => unknown) =>
    objects.filter(isMeant).map(({ objectId }) => objectId);
  // The outer brackets are flattened away, which leaves pairs of id and recipe for
  // `Object.fromEntries`.
  const paints = objects.flatMap(({ objectId, paint }) =>
    paint ? [[objectId, PaintRecipe.fromEngine(paint)]] : [],
  );
  const leaves = Orvex.scene.getLeaves();
  const shown = new Set(getIds((object) => object.hidden === false && !object.peeled));
  // Take the leaves a, b and c, where the view has a as visible, b as hidden, and doesn't list c.
  // A legacy view hides b and c, as only what it lists as visible counts. A newer one hides b, and
  // c stays as the chapter has it. Peeled objects are in neither list, since `PeelNodes` deals
  // with them.
  const hiddenIds = isLegacy
    ? leaves.filter((id) => !shown.has(id))
    : getIds(({ hidden, peeled }) => hidden && !peeled);
  // Also what the chapter leaves out. Each part alone, as the group around it may be hidden.
  const shownParts = leaves.filter((id) => shown.has(id)).map((id) => [id, true]);
  // The order matters: hiding comes before showing, so a visible leaf has the last word over a
  // hidden group around it. A zoom of 0 is still applied, and only a missing one is left out.
  return [
    new CameraActions.SetCamera(camera.lookAt, false),
    new LabelActions.SetLabels(labels.map(createLabel)),
    new NodeActions.PeelNodes(
      true,
      getIds(({ peeled }) => peeled),
    ),
    new NodeActions.PeelNodes(
      false,
      getIds(({ peeled }) => !peeled),
    ),
    new NodeActions.UpdateNodesShown(false, hiddenIds, null, false),
    new NodeActions.UpdateNodesShown(true, null, Object.fromEntries(shownParts), false),
    new NodeActions.UpdateNodesPaint(OriginalRecipe, null, Object.fromEntries(paints), false),
    new NodeActions.UpdateNodesChecked(
      true,
      getIds(({ selected }) => selected),
    ),
    ...(camera.zoom == null ? [] : [new CameraActions.ZoomCameraStatic(camera.zoom)]),
    ...background.map(
      ({ chapterId, background }) => new ChapterActions.SetChapterBackground(chapterId, background),
    ),
  ];
}
