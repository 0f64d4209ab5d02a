/*
 * Opens and closes the tour's window against a store and the global scene, and compares what shows
 * before, during and after. One chapter gets a hidden structure, a selection, a label and a camera
 * mode. The tour must clear these and closing it must bring them back. The rounds share one store
 * and build on each other: plain, then in a quiz, then with a change of chapter while the tour is
 * open. Their order therefore matters.
 */
import { LiveAnnouncer } from '@angular/cdk/a11y';
import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import { viewerStates } from '../../app/root/viewer-states';
import * as CameraActions from '../../engine-bridge/camera/engine-camera.actions';
import { getPanMode } from '../../engine-bridge/camera/engine-camera.selectors';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { EngineTool } from '../../engine-bridge/engine/engine.model';
import { getActiveTool } from '../../engine-bridge/engine/engine.selectors';
import { GraphUtils } from '../../engine-bridge/graph/graph-utils';
import * as NodeActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { getCheckedNodeIds, getNodes } from '../../engine-bridge/nodes/engine-nodes.selectors';
import { buildInitialNodeState } from '../../engine-bridge/nodes/initial-node-state';
import { PendoService } from '../../shell/analytics/pendo.service';
import { ViewWindow } from '../../shell/elements/ui-elements';
import { provideTestStore } from '../../shell/testing/test-store';
import * as UndoActions from '../../shell/undo/undo.actions';
import * as ViewActions from '../../shell/view/view.actions';
import * as ChapterActions from '../../story/chapters/story-chapters.actions';
import * as LabelActions from '../../story/labels/labels.actions';
import { getContextLabel } from '../../story/labels/labels.selectors';
import * as QuizActions from '../../story/quiz/quiz.actions';
import { SceneSteps } from '../../tools/undo/scene-steps.service';
import { ViewService } from '../../ui/view-service/view.service';
import { watchTour } from './tour-scene';

it('shows the chapter as it begins in the tour, and then as it was left, also in a quiz', () => {
  TestBed.configureTestingModule({
    providers: [provideHttpClient(), provideTestStore(viewerStates)],
  });
  TestBed.overrideProvider(PendoService, { useValue: {} });
  // These objects live in the global scene and not in the test bed, so the last line has to
  // destroy them. They must exist before the graph is built from the scene's root objects.
  for (const objectId of ['aorta', 'vein']) Orvex.scene.createObject({ objectId });
  const store = TestBed.inject(Store);
  const chapters = [{ id: 'c1' }, { id: 'c2' }];
  const graph = GraphUtils.createGraphFromSrc(Orvex.scene.rootObjects);
  store.dispatch([
    new EngineActions.SetGraph(graph),
    new NodeActions.InitNodeState(buildInitialNodeState(graph, chapters)),
    new ChapterActions.SetChapters(chapters as never),
    new ViewActions.ToggleWindow(ViewWindow.Loader, false),
  ]);
  const goTo = (id: string) =>
    store.dispatch([
      new ChapterActions.SelectChapterById(id),
      new NodeActions.SetActiveChapter(id),
    ]);
  // The chapter is selected before the watcher starts, since the remembered scene is tied to the
  // chapter that is selected when the tour opens.
  goTo('c1');
  TestBed.runInInjectionContext(watchTour);
  const viewService = TestBed.inject(ViewService);
  viewService.checkOnly(['aorta']);
  // Undone, it selects the aorta again. Redone, it lets go of it.
  store.dispatch(new NodeActions.UpdateNodesShown(true, ['vein'], null, 'withSelection'));
  store.dispatch(new CameraActions.SetCameraMode('pan'));
  store.dispatch(new LabelActions.SetContextLabel({ objectId: 'aorta', title: 'Aorta' } as never));
  // Gives back four things at once: whether the vein is shown, what is checked, the title of the
  // label and the camera mode. One comparison then covers the whole scene.
  const toggleTour = (isOpen: boolean) => {
    store.dispatch(new ViewActions.ToggleWindow(ViewWindow.Tutorial, isOpen));
    const { vein } = store.selectSnapshot(getNodes);
    const panMode = store.selectSnapshot(getPanMode);
    const name = store.selectSnapshot(getContextLabel)?.title;
    return [vein.shown, store.selectSnapshot(getCheckedNodeIds), name, panMode];
  };
  const announce = vi.spyOn(TestBed.inject(LiveAnnouncer), 'announce');
  expect(toggleTour(true)).toEqual([false, [], undefined, 'rotate']);
  expect(announce, 'nothing is lost').not.toHaveBeenCalledWith('reset complete');
  // The redone step shows the vein but lets go of the aorta, so the aorta is checked here only
  // because the selection is put back after the steps.
  expect(toggleTour(false)).toEqual([true, ['aorta'], 'Aorta', 'pan']);

  viewService.clearSelectedNodes();
  store.dispatch(new LabelActions.RemoveContextLabel());
  store.dispatch(new QuizActions.SetQuizActive(true));
  toggleTour(true);
  viewService.selectTool(EngineTool.Select);
  expect(store.selectSnapshot(getActiveTool)).toBe(EngineTool.Select);
  // Checked during the tour, the vein must be gone from the selection afterwards: the remembered
  // selection was empty, and that is put back too.
  viewService.checkOnly(['vein']);
  expect(toggleTour(false)).toEqual([true, [], undefined, 'pan']);

  const fly = vi.fn();
  TestBed.inject(Actions).pipe(ofActionDispatched(CameraActions.SetCamera)).subscribe(fly);
  store.dispatch(new UndoActions.SavePatches([TestBed.inject(SceneSteps).recordFlight()]));
  toggleTour(true);
  goTo('c2');
  // Forgets the flights made while the tour opened and the chapter changed, so that only closing
  // the tour counts.
  fly.mockClear();
  toggleTour(false);
  expect(fly, 'to the view of the other chapter').not.toHaveBeenCalled();
  // The steps have waited for this chapter to be selected again. Only now are they redone, and the
  // vein shows once more.
  goTo('c1');
  expect(store.selectSnapshot(getNodes)['vein'].shown, 'after another chapter').toBe(true);
  for (const objectId of ['aorta', 'vein']) Orvex.scene.destroyObject(objectId);
});
