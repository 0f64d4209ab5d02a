/*
 * Checks when LabelTapsService gives a structure its name, keeps it or takes it away, using a test
 * store with the node and label states. The tests dispatch actions and then read the context label
 * from the store; after start() they don't call the service directly. They wait in different ways,
 * since the service answers some actions at once, some in a microtask and some after a timer that
 * an effect sets.
 */
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { PickResult } from '../../engine-bridge/engine-types';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { EngineStateDefaults } from '../../engine-bridge/engine/engine.model';
import { TreeGraphNode } from '../../engine-bridge/graph/tree-graph';
import * as NodeActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { getSelectedNode } from '../../engine-bridge/nodes/engine-nodes.selectors';
import { EngineNodesState } from '../../engine-bridge/nodes/engine-nodes.state';
import { ENGINE_NODES } from '../../engine-bridge/nodes/engine-nodes.model';
import { NodeStates } from '../../engine-bridge/nodes/node-state';
import { recordRelease } from '../../engine-bridge/nodes/node-updates';
import { provideTestStore } from '../../shell/testing/test-store';
import * as UndoActions from '../../shell/undo/undo.actions';
import * as LabelActions from '../../story/labels/labels.actions';
import { getContextLabel } from '../../story/labels/labels.selectors';
import { LabelsState } from '../../story/labels/labels.state';
import { StoryLabel } from '../../story/labels/story-label';
import { ViewService } from '../../ui/view-service/view.service';
import { LabelTapsService } from './label-taps.service';

const AORTA = { id: 'aorta', label: 'Aorta' };
const describeNode = vi.fn();
let store: Store;

beforeEach(() => {
  const engine = { ...EngineStateDefaults, viewGraph: { nodes: { aorta: AORTA } } };
  TestBed.configureTestingModule({
    providers: [
      provideTestStore([EngineNodesState, LabelsState], { engine }),
      { provide: ViewService, useValue: { describeNode } },
      LabelTapsService,
    ],
  });
  store = TestBed.inject(Store);
  // The service listens from here on, so it also hears SetActiveChapter below. No structure is
  // selected yet, so that names nothing.
  TestBed.inject(LabelTapsService).start();
  // The service names only what is both in the view graph and checked, so aorta needs an entry in
  // each.
  const nodes = { c1: { aorta: { objectId: 'aorta', checked: true, paint: {} } } };
  store.dispatch([
    new NodeActions.InitNodeState(nodes as unknown as Record<string, NodeStates>),
    new NodeActions.SetActiveChapter('c1'),
  ]);
});

it('names and describes the chosen structure that somebody flies to', () => {
  store.dispatch(new EngineActions.FlyToObject('aorta'));
  expect(store.selectSnapshot(getContextLabel)).toMatchObject({
    objectId: 'aorta',
    title: 'Aorta',
  });
  expect(store.selectSnapshot(getSelectedNode)?.objectId).toBe('aorta');
  expect(describeNode).toHaveBeenCalledExactlyOnceWith(AORTA);
});

it('takes the name of a structure away once something else lets go of it', async () => {
  store.dispatch(new LabelActions.SetContextLabel({ objectId: 'aorta' } as StoryLabel));
  const hasNameOnceChecked = async (aorta: boolean) => {
    store.dispatch(new NodeActions.UpdateNodesChecked(false));
    // With aorta true, it is unchecked and checked again before the tick, so the effect sees only
    // the end state and the name stays.
    store.dispatch(new NodeActions.UpdateNodesChecked(false, null, { aorta }));
    // The tick runs the effect, which sets a timer for the loose name. The timer awaited below is
    // set later, so it fires after that one.
    TestBed.tick();
    await new Promise((resolve) => setTimeout(resolve));
    return !!store.selectSnapshot(getContextLabel);
  };
  expect(await hasNameOnceChecked(true)).toBe(true);
  expect(await hasNameOnceChecked(false)).toBe(false);
});

it('keeps the name of what is selected while another structure is faded', async () => {
  store.dispatch(new LabelActions.SetContextLabel({ objectId: 'aorta' } as StoryLabel));
  const vein = { id: 'vein', label: 'Vein' } as TreeGraphNode;
  // The hit has to be there, even if nearly empty: without one, the service would remove the name
  // at once.
  store.dispatch(
    new EngineActions.ClickNode(
      vein,
      {} as EngineActions.TapEvent,
      { objectId: 'vein' } as PickResult,
    ),
  );
  await new Promise((resolve) => setTimeout(resolve));
  expect(store.selectSnapshot(getContextLabel)?.objectId).toBe('aorta');
});

it('names the structure again that has stayed selected in its chapter', async () => {
  const hasNameIn = async (chapterId: string) => {
    store.dispatch([
      new NodeActions.SetActiveChapter(chapterId),
      new LabelActions.RemoveContextLabel(),
    ]);
    // The service names the structure in a microtask, after the removal that was dispatched along
    // with the chapter. This wait lets that microtask run before the name is read.
    await Promise.resolve();
    return store.selectSnapshot(getContextLabel)?.title;
  };
  store.dispatch(new NodeActions.UpdateNodeSelected('aorta'));
  expect([await hasNameIn('c2'), await hasNameIn('c1')]).toEqual([undefined, 'Aorta']);
});

it('names again what had its name before a step, though another one was in focus', () => {
  store.dispatch(new EngineActions.FlyToObject('aorta'));
  store.dispatch(new NodeActions.UpdateNodeSelected('vein'));
  const release = recordRelease(store.selectSnapshot(ENGINE_NODES));
  // This has to come while aorta still has its name, because the service notes the current name
  // for the patches at this moment.
  store.dispatch(new UndoActions.SavePatches(release));
  store.dispatch([
    new NodeActions.UpdateNodesChecked(false),
    new LabelActions.RemoveContextLabel(),
  ]);
  // The service finds the noted name by the identity of this array. A copy would miss it, and the
  // name would then depend on what the patches mark as selected.
  store.dispatch(new NodeActions.ApplyPatch(release[0].inverse));
  expect(store.selectSnapshot(getContextLabel)?.title).toBe('Aorta');
});
