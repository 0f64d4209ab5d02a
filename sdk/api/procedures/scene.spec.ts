/*
 * Checks, with the real node state and a live engine scene, that isolating a structure makes its
 * paint steady, and that this ends only when something hidden comes back. The group and its parts
 * are created first, because the view graph and the initial node state are built from that tree.
 * The procedures then run in turn on one store, so each expectation builds on the calls before it.
 */
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { GraphUtils } from '../../engine-bridge/graph/graph-utils';
import * as NodeActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { getNodes } from '../../engine-bridge/nodes/engine-nodes.selectors';
import { EngineNodesState } from '../../engine-bridge/nodes/engine-nodes.state';
import { buildInitialNodeState } from '../../engine-bridge/nodes/initial-node-state';
import { PendoService } from '../../shell/analytics/pendo.service';
import { provideTestStore } from '../../shell/testing/test-store';
import { createSceneProcedures } from './scene';

it('leaves what was isolated to the animations again once the rest comes back', () => {
  const { scene } = Orvex;
  scene.createObject({ objectId: 'chest', group: true });
  for (const objectId of ['heart', 'lung'])
    scene.createObject({ objectId, parentObjectId: 'chest' });
  // The scene is global and outlives the test, so the group goes again even when an expectation
  // fails.
  onTestFinished(() => scene.destroyObject('chest'));
  const viewGraph = GraphUtils.createGraphFromSrc(scene.rootObjects);
  const slices = { engine: { viewGraph } };
  TestBed.configureTestingModule({ providers: [provideTestStore([EngineNodesState], slices)] });
  TestBed.overrideProvider(PendoService, { useValue: {} });
  const store = TestBed.inject(Store);
  const chapter = { id: 'c1', showObjects: { chest: true } };
  store.dispatch([
    new NodeActions.InitNodeState(buildInitialNodeState(viewGraph, [chapter])),
    new NodeActions.SetActiveChapter('c1'),
  ]);
  const procedures = TestBed.runInInjectionContext(createSceneProcedures);
  const isSteadyAfter = (call: string, params: unknown) => {
    procedures.find(({ procName }) => procName === call)!.actionFn(params, vi.fn());
    return !!store.selectSnapshot(getNodes)['heart'].paint.steady;
  };
  expect(isSteadyAfter('scene.isolateObject', 'heart')).toBe(true);
  // The heart is still shown, so this brings nothing back and its paint stays steady.
  expect(isSteadyAfter('scene.showObjects', { heart: true })).toBe(true);
  // Spread to the parts, this also reaches the lung, which isolating the heart had hidden.
  // Something comes back, so the isolation's paint is let go.
  expect(isSteadyAfter('scene.showObjects', { chest: true })).toBe(false);
});
