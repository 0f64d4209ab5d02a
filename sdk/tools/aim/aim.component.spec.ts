/*
 * Clicks the aim button while nothing lies under the middle of the view, and counts how often a
 * screen reader is told so. The engine is replaced by a stub that never hits anything, while the
 * store holds one real node state, checked or not.
 */
import { LiveAnnouncer } from '@angular/cdk/a11y';
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { EngineService } from '../../engine-bridge/engine.service';
import { EngineStateDefaults } from '../../engine-bridge/engine/engine.model';
import * as NodeActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { EngineNodesState } from '../../engine-bridge/nodes/engine-nodes.state';
import { NodeStates } from '../../engine-bridge/nodes/node-state';
import { provideTestStore } from '../../shell/testing/test-store';
import { AimComponent } from './aim.component';

// The last three columns are whether the node is checked, whether Shift is held, and the number of
// announcements. Silence is expected only where the click lets go of a selection.
it.each([
  ['says', 'nothing is selected', false, false, 1],
  ['leaves it to others to speak', 'something is let go of', true, false, 0],
  ['says', 'Shift keeps what is selected', true, true, 1],
])('%s that there is no structure where %s', (_, __, checked, shiftKey, times) => {
  const engineService = {
    getCanvas: () => document.createElement('canvas'),
    pickScene: () => null,
  };
  TestBed.configureTestingModule({
    providers: [
      provideTestStore([EngineNodesState], { engine: EngineStateDefaults }),
      { provide: EngineService, useValue: engineService },
    ],
  });
  const nodes = { c1: { aorta: { objectId: 'aorta', checked, paint: {} } } };
  // The chapter is made active after its nodes exist, so the checked node counts as selected.
  TestBed.inject(Store).dispatch([
    new NodeActions.InitNodeState(nodes as unknown as Record<string, NodeStates>),
    new NodeActions.SetActiveChapter('c1'),
  ]);
  const announce = vi.spyOn(TestBed.inject(LiveAnnouncer), 'announce').mockResolvedValue();
  const { nativeElement } = TestBed.createComponent(AimComponent);
  // A built event is needed because `click()` cannot carry Shift.
  nativeElement.querySelector('button').dispatchEvent(new MouseEvent('click', { shiftKey }));
  expect(announce).toHaveBeenCalledTimes(times);
});
