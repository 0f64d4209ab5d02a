/*
 * Checks that a group which one step has shown again is spared by clipping as a whole, and is
 * clipped again once that step is undone. Nothing calls the service: it follows the store from its
 * constructor on, and the outcome is read from the clippable flags of the parts.
 */
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { SceneLeaf } from '../../engine-bridge/engine-types';
import { EngineService } from '../../engine-bridge/engine.service';
import * as NodeActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { EngineNodesState } from '../../engine-bridge/nodes/engine-nodes.state';
import { NodeStates } from '../../engine-bridge/nodes/node-state';
import { provideTestStore } from '../../shell/testing/test-store';
import * as UndoActions from '../../shell/undo/undo.actions';
import { UndoState } from '../undo/undo.state';
import { OpenedSpace } from './opened-space.service';

it('leaves whole all parts of a group that comes back, also those that were hidden one by one', () => {
  const { scene } = Orvex;
  scene.createObject({ objectId: 'heart', group: true });
  const parts = ['atrium', 'valve'];
  for (const objectId of parts) scene.createObject({ objectId, parentObjectId: 'heart' });
  // Every object counts as cut away, so the flags depend only on which ids the service collects.
  vi.spyOn(scene, 'isCutAway').mockReturnValue(true);
  onTestFinished(() => {
    vi.restoreAllMocks();
    scene.destroyObject('heart');
  });
  const storyChapters = { chapters: [], selectedChapter: 'c1' };
  TestBed.configureTestingModule({
    providers: [provideTestStore([EngineNodesState, UndoState], { storyChapters })],
  });
  // Nothing has to load, so the service needn't wait for a place.
  vi.spyOn(TestBed.inject(EngineService), 'getObjectLoaded').mockReturnValue(true);
  const store = TestBed.inject(Store);
  const nodes = ['heart', ...parts].map((objectId) => [
    objectId,
    { objectId, shown: true, checked: false, paint: {} },
  ]);
  store.dispatch([
    new NodeActions.InitNodeState({ c1: Object.fromEntries(nodes) as NodeStates }),
    new NodeActions.SetActiveChapter('c1'),
  ]);
  // Creating it is enough to start its subscriptions.
  TestBed.inject(OpenedSpace);
  const areCut = () => parts.map((id) => (scene.objects[id] as SceneLeaf).clippable);
  // Two separate steps, which set shown to false and so add nothing to what the service spares.
  for (const id of parts) store.dispatch(new NodeActions.UpdateNodesShown(false, [id]));
  store.dispatch(new NodeActions.UpdateNodesShown(true, ['heart']));
  expect(areCut()).toEqual([false, false]);
  // Takes the showing step off the undo stack, and the service makes clippable again what it had
  // spared for it.
  store.dispatch(new UndoActions.Undo('c1'));
  expect(areCut()).toEqual([true, true]);
});
