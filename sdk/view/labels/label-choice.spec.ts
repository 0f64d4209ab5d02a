/*
 * Runs followChosenLabel against a test store with two chapters and checks what it dispatches when
 * the chosen label changes. The nodes and labels are put in first, then the listener starts, and
 * only then are actions recorded, so the set-up leaves nothing in the list. Reading the list
 * empties it, while the store keeps its state from one step to the next, so the order of the steps
 * matters.
 */
import { TestBed } from '@angular/core/testing';
import { Actions, ActionStatus, Store } from '@ngxs/store';
import { filter } from 'rxjs';
import { EngineCameraState } from '../../engine-bridge/camera/engine-camera.state';
import * as NodeActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { getCheckedNodeIds } from '../../engine-bridge/nodes/engine-nodes.selectors';
import { EngineNodesState } from '../../engine-bridge/nodes/engine-nodes.state';
import { NodeStates } from '../../engine-bridge/nodes/node-state';
import { PendoService } from '../../shell/analytics/pendo.service';
import { provideTestStore } from '../../shell/testing/test-store';
import * as LabelActions from '../../story/labels/labels.actions';
import { getSelectedLabel } from '../../story/labels/labels.selectors';
import { LabelsState } from '../../story/labels/labels.state';
import { ErrandType, StoryLabel } from '../../story/labels/story-label';
import { ViewService } from '../../ui/view-service/view.service';
import { followChosenLabel } from './label-choice';

const errands = [{ type: ErrandType.flyToObject, value: 'aorta' }];
/**
 * Only the errands of the second state are flown, so the empty first one shows that index 1 is
 * read.
 */
const LABEL = {
  ...{ id: 'l1', chapterId: 'c1', objectId: 'aorta', offset: [0, 0] },
  states: [{ errands: [] }, { errands }],
} as unknown as StoryLabel;
const STILL_LABEL = { ...LABEL, id: 'l2', states: [] } as unknown as StoryLabel;

const inChapter = (selectedChapter: string) => ({
  storyChapters: {
    chapters: ['c1', 'c2'].map((id) => {
      const camera = { location: `start of ${id}` };
      return { id, readyState: { model: true }, camera };
    }),
    selectedChapter,
  },
});

it('moves the camera and the mark when another label is chosen, and not when it is drawn anew or its chapter ends', () => {
  TestBed.configureTestingModule({
    providers: [
      { provide: PendoService, useValue: {} },
      provideTestStore([EngineCameraState, EngineNodesState, LabelsState], inChapter('c1')),
    ],
  });
  const store = TestBed.inject(Store);
  // Both start out checked, so that choosing the label on the aorta has a mark to take off the
  // lung.
  const nodes = ['aorta', 'lung'].map((objectId) => [
    objectId,
    { objectId, checked: true, paint: {} },
  ]);
  store.dispatch([
    new NodeActions.InitNodeState({ c1: Object.fromEntries(nodes) as NodeStates }),
    new NodeActions.SetActiveChapter('c1'),
    new LabelActions.SetLabels([LABEL, STILL_LABEL]),
  ]);
  TestBed.runInInjectionContext(() => followChosenLabel());
  const flights: unknown[] = [];
  TestBed.inject(Actions)
    .pipe(filter(({ status }) => status === ActionStatus.Dispatched))
    .subscribe(({ action }) => flights.push(action.objectId ?? action.camera));
  // Actions with neither an objectId nor a camera were recorded as undefined and drop out here.
  const readFlights = () => flights.splice(0).filter(Boolean);

  store.dispatch(new LabelActions.SelectLabel(LABEL));
  expect(readFlights()).toEqual(['aorta']);
  expect(store.selectSnapshot(getCheckedNodeIds)).toEqual(['aorta']);
  // A new offset changes the label but not its id, and distinctUntilChanged lets only a new id
  // through.
  store.dispatch(new LabelActions.SetLabelOffset('l1', [9, 9]));
  expect(readFlights()).toEqual([]);
  store.dispatch(new LabelActions.SelectLabel());
  expect(readFlights()).toEqual(['start of c1']);
  store.dispatch(new LabelActions.SelectLabel(LABEL));
  TestBed.inject(ViewService).resetChapter();
  expect(readFlights()).toEqual(['aorta', 'start of c1']);
  expect(store.selectSnapshot(getSelectedLabel)).toBeFalsy();
  // Without errands nothing sets the zoom, so letting go of this label finds getZoomed false and
  // returns before the camera is reset.
  store.dispatch(new LabelActions.SelectLabel(STILL_LABEL));
  store.dispatch(new LabelActions.SelectLabel());
  expect(readFlights()).toEqual([]);

  store.dispatch(new LabelActions.SelectLabel(LABEL));
  TestBed.inject(ViewService).leaveSelectedLabel();
  expect(readFlights()).toEqual(['aorta']);
  store.dispatch(new LabelActions.SelectLabel(LABEL));
  // The label belongs to c1 while c2 is now selected, so the chapter ids differ and resetCamera is
  // left out.
  store.reset({ ...store.snapshot(), ...inChapter('c2') });
  store.dispatch(new LabelActions.SelectLabel());
  expect(readFlights()).toEqual(['aorta']);
});
