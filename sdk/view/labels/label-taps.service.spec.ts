import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import * as NodeActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { EngineNodesState } from '../../engine-bridge/nodes/engine-nodes.state';
import { NodeStates } from '../../engine-bridge/nodes/node-state';
import { provideTestStore } from '../../shell/testing/test-store';
import * as LabelActions from '../../story/labels/labels.actions';
import { getContextLabel } from '../../story/labels/labels.selectors';
import { LabelsState } from '../../story/labels/labels.state';
import { StoryLabel } from '../../story/labels/story-label';
import { LabelTapsService } from './label-taps.service';

it('takes the name of a structure away once something else lets go of it', async () => {
  TestBed.configureTestingModule({
    providers: [provideTestStore([EngineNodesState, LabelsState]), LabelTapsService],
  });
  const store = TestBed.inject(Store);
  TestBed.inject(LabelTapsService);
  const nodes = { c1: { aorta: { objectId: 'aorta', checked: true } } };
  store.dispatch([
    new NodeActions.InitNodeState(nodes as unknown as Record<string, NodeStates>),
    new NodeActions.SetActiveChapter('c1'),
    new LabelActions.SetContextLabel({ objectId: 'aorta' } as StoryLabel),
  ]);
  const hasNameOnceChecked = async (aorta: boolean) => {
    store.dispatch(new NodeActions.UpdateNodesChecked(false));
    store.dispatch(new NodeActions.UpdateNodesChecked(false, null, { aorta }));
    TestBed.tick();
    await new Promise((resolve) => setTimeout(resolve));
    return !!store.selectSnapshot(getContextLabel);
  };
  expect(await hasNameOnceChecked(true)).toBe(true);
  expect(await hasNameOnceChecked(false)).toBe(false);
});
