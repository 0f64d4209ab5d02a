import { inject } from '@angular/core';
import { createSelector, Store } from '@ngxs/store';
import { distinctUntilChanged, filter } from 'rxjs';
import * as CameraActions from '../../engine-bridge/camera/engine-camera.actions';
import { getLockCamera, getZoomed } from '../../engine-bridge/camera/engine-camera.selectors';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import * as NodeActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { getCheckedNodeIds } from '../../engine-bridge/nodes/engine-nodes.selectors';
import { createListener } from '../../shell/store/create-listener';
import {
  getSelectedChapterId,
  getSelectedChapterModelReady,
} from '../../story/chapters/story-chapters.selectors';
import { getSelectedLabel } from '../../story/labels/labels.selectors';
import { Errand, ErrandType, StoryLabel } from '../../story/labels/story-label';
import { getQuizModeActive } from '../../story/quiz/quiz.selectors';
import { ViewService } from '../../ui/view-service/view.service';

/** A choice waits for the model that the label points at. */
const getChoice = createSelector(
  [getSelectedLabel, getSelectedChapterModelReady],
  (label, isReady) => (label && !isReady ? undefined : (label?.id ?? null)),
);

/**
 * Flies to where a label leads when it is chosen, and back once none is. Only a change of the choice moves anything: if
 * the label has gone with its chapter, the next one says where the camera stands.
 */
export function followChosenLabel(): void {
  const store = inject(Store);
  const viewService = inject(ViewService);

  const fly = ({ type, value }: Errand) => {
    if (type === ErrandType.flyToObject && value) {
      store.dispatch(new EngineActions.FlyToObject(value));
    } else if (type === ErrandType.flyToCamera && value) {
      store.dispatch(new CameraActions.SetCamera(value));
    }
    store.dispatch(new CameraActions.SetZoomed(true));
  };
  /** One mark says "this one". In a quiz, what is checked is the answer. */
  const letGoOfOthers = ({ objectId }: StoryLabel) => {
    if (store.selectSnapshot(getQuizModeActive)) return;
    const others = store.selectSnapshot(getCheckedNodeIds).filter((id) => id !== objectId);
    if (!others.length) return;
    store.dispatch(new NodeActions.UpdateNodeSelected());
    store.dispatch(new NodeActions.UpdateNodesChecked(false, others));
  };

  const choices = store.select(getChoice).pipe(
    filter((id) => id !== undefined),
    distinctUntilChanged(),
  );
  let label: StoryLabel | null = null;
  createListener().follow(choices, () => {
    const earlier = label;
    label = store.selectSnapshot(getSelectedLabel);
    if (label) letGoOfOthers(label);
    if (store.selectSnapshot(getLockCamera)) return;
    if (label) return (label.states?.[1]?.errands ?? []).forEach(fly);
    if (!store.selectSnapshot(getZoomed)) return;
    store.dispatch(new CameraActions.SetZoomed(false));
    const isSameChapter = earlier?.chapterId === store.selectSnapshot(getSelectedChapterId);
    if (isSameChapter) viewService.resetCamera();
  });
}
