import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { filter, take } from 'rxjs';
import * as CameraActions from '../../engine-bridge/camera/engine-camera.actions';
import { getPanMode } from '../../engine-bridge/camera/engine-camera.selectors';
import { getCheckedNodeIds } from '../../engine-bridge/nodes/engine-nodes.selectors';
import { ViewWindow } from '../../shell/elements/ui-elements';
import { createListener } from '../../shell/store/create-listener';
import { inOrder } from '../../shell/store/in-order';
import * as UndoActions from '../../shell/undo/undo.actions';
import { getUndoCount } from '../../shell/undo/undo.selectors';
import { getOpenWindow, shouldWindowOpen } from '../../shell/view/view.selectors';
import { getSelectedChapterId } from '../../story/chapters/story-chapters.selectors';
import { SetContextLabel } from '../../story/labels/labels.actions';
import { getContextLabel } from '../../story/labels/labels.selectors';
import * as QuizActions from '../../story/quiz/quiz.actions';
import { getActiveSubmission } from '../../story/quiz/quiz.selectors';
import { StructureGuide } from '../../tools/menu/structure-guide.service';
import { ViewService } from '../../ui/view-service/view.service';

/** The tour shows the chapter as it begins. Afterwards people find the model as they left it. */
export function watchTour(): void {
  const store = inject(Store);
  const viewService = inject(ViewService);
  const guide = inject(StructureGuide);
  let putBack: (() => void) | null = null;

  createListener().select(getOpenWindow, (openWindow) => {
    if (openWindow === ViewWindow.Tutorial) {
      putBack ??= rememberScene(store, viewService, guide);
      viewService.resetChapter({ isForGood: false });
      store.dispatch(new CameraActions.SetCameraMode('rotate')); // As the tour says.
    } else if (!store.selectSnapshot(shouldWindowOpen(ViewWindow.Tutorial))) {
      putBack?.();
      putBack = null;
    }
  });
}

function rememberScene(store: Store, viewService: ViewService, guide: StructureGuide): () => void {
  const chapterId = store.selectSnapshot(getSelectedChapterId);
  const steps = store.selectSnapshot(getUndoCount);
  const checkedIds = store.selectSnapshot(getCheckedNodeIds);
  const { foundId } = guide;
  const name = store.selectSnapshot(getContextLabel);
  const answer = store.selectSnapshot(getActiveSubmission);
  const panMode = store.selectSnapshot(getPanMode);

  return () => {
    store.dispatch(new CameraActions.SetCameraMode(panMode));
    const wasLeft = store.selectSnapshot(getSelectedChapterId) !== chapterId;
    const redo = Array.from({ length: steps }, () => new UndoActions.Redo(chapterId));
    // Steps let go of what was selected when they were made.
    const select = () => {
      if (wasLeft) return;
      viewService.checkOnly(checkedIds);
      if (foundId) guide.uncoverAgain(foundId);
      if (name) store.dispatch(new SetContextLabel(name));
      // What is checked may be the answer to a question, which was emptied with it.
      if (answer) store.dispatch(new QuizActions.SetActiveSubmission(answer));
    };
    // Steps fly to views of their own, where nobody wants to be taken from another chapter.
    const isOpen = store.select(getSelectedChapterId).pipe(filter((id) => id === chapterId));
    isOpen.pipe(take(1)).subscribe(() => inOrder(store, ...redo, select).subscribe());
  };
}
