/*
 * Puts the description panel in front of a graph of two structures, selects them one after the
 * other, and checks what is drawn while an answer is awaited, when it has come and when it fails.
 * Selections and answers pass through the real store states; only the service that looks the texts
 * up is a mock, so the test decides when it answers. The steps build on each other, since the
 * panel keeps what the step before has left in it.
 */
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { Subject, throwError } from 'rxjs';
import { EngineCameraState } from '../../engine-bridge/camera/engine-camera.state';
import { ContentInfoService } from '../../engine-bridge/engine/content-info.service';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { getViewGraphNode } from '../../engine-bridge/engine/engine.selectors';
import { EngineState } from '../../engine-bridge/engine/engine.state';
import { NodeDescription } from '../../engine-bridge/engine/node-description';
import { GraphUtils } from '../../engine-bridge/graph/graph-utils';
import * as NodeActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { EngineNodesState } from '../../engine-bridge/nodes/engine-nodes.state';
import { provideTestStore } from '../../shell/testing/test-store';
import { NodeInfoSource } from '../../shell/view/view.model';
import { ViewNodeDescriptionComponent } from './view-node-description.component';

it('follows the selected structure and what is learned of it', async () => {
  const queryNodeInfo = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      provideTestStore([EngineState, EngineCameraState, EngineNodesState]),
      { provide: ContentInfoService, useValue: { queryNodeInfo } },
    ],
  });
  const store = TestBed.inject(Store);
  const names = ['heart', 'lung'];
  const sources = names.map((objectId) => ({ objectId }));
  const nodes = Object.fromEntries(names.map((objectId) => [objectId, { objectId, paint: {} }]));
  store.dispatch([
    new EngineActions.SetGraph(
      GraphUtils.createGraphFromSrc(sources, 'objectId', 'objects', { label: 'objectId' }),
    ),
    new NodeActions.InitNodeState({ c1: nodes as any }),
    new NodeActions.SetActiveChapter('c1'),
  ]);
  const fixture = TestBed.createComponent(ViewNodeDescriptionComponent);
  const page: HTMLElement = fixture.nativeElement;
  const body = () => page.querySelector('p')?.innerHTML;
  const select = async (id?: string) => {
    store.dispatch(new NodeActions.UpdateNodeSelected(id));
    // Called without an id, this clears the selection, and no query is sent.
    const node = id && store.selectSnapshot(getViewGraphNode)(id);
    if (node) store.dispatch(new EngineActions.QueryNodeInfo(node, NodeInfoSource.Wikipedia));
    await fixture.whenStable();
  };

  // A subject that has not emitted keeps the query open. The paragraph is left out until then, so
  // the title is the only text on the page.
  const answer = new Subject<Partial<NodeDescription>>();
  queryNodeInfo.mockReturnValue(answer);
  await select('heart');
  expect(page.textContent.trim()).toBe('heart');
  answer.next({
    latinLabel: 'Cor',
    description: '\nBeats.\r\nRests.<script>alert()</script>\n',
    sourceLink: 'javascript:alert()',
  });
  answer.complete();
  await fixture.whenStable();
  // Trimming takes the outer line breaks, the one between the sentences becomes two, and Angular's
  // sanitizer drops the script when the HTML is bound.
  expect(body()).toBe('Beats.<br><br>Rests.');
  expect(page.querySelector('em')!.textContent).toBe('Cor');
  // Angular puts this prefix before a link whose scheme it does not allow.
  expect(page.querySelector('a')!.getAttribute('href')).toMatch(/^unsafe:/);

  // Clearing the selection must not empty the panel.
  await select();
  expect(page.querySelector('h2')!.textContent!.trim()).toBe('heart');

  // A failed query also ends the wait, and nothing of the first structure may remain.
  queryNodeInfo.mockReturnValue(throwError(() => new Error()));
  await select('lung');
  expect(page.querySelector('h2')!.textContent!.trim()).toBe('lung');
  expect(body()).toBe('No description available');
  expect(page.querySelector('em, a')).toBeNull();
});
