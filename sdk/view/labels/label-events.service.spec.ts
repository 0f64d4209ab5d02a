/*
 * Starts LabelEventsService on a test store and checks which public events reach a listener on
 * Orvex when ToggleLabels is dispatched.
 */
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { EngineCameraState } from '../../engine-bridge/camera/engine-camera.state';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { EngineState } from '../../engine-bridge/engine/engine.state';
import { provideTestStore } from '../../shell/testing/test-store';
import { LabelEventsService } from './label-events.service';

it('tells whether labels are on once they have been switched', () => {
  TestBed.configureTestingModule({
    providers: [provideTestStore([EngineState, EngineCameraState]), LabelEventsService],
  });
  TestBed.inject(LabelEventsService).start();
  const heard: string[] = [];
  for (const type of ['labels.enabled', 'labels.disabled'] as const) {
    Orvex.events.on(type, () => heard.push(type));
  }
  // An explicit false switches the labels off; undefined turns round whatever holds, so the next
  // two give on and then off.
  for (const show of [false, undefined, undefined]) {
    TestBed.inject(Store).dispatch(new EngineActions.ToggleLabels(show));
  }
  expect(heard).toEqual(['labels.disabled', 'labels.enabled', 'labels.disabled']);
});
