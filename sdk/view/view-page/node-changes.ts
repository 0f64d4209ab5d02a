import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { pairwise } from 'rxjs';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { getSelectedNode } from '../../engine-bridge/nodes/engine-nodes.selectors';
import { createListener } from '../../shell/store/create-listener';
import { ViewService } from '../../ui/view-service/view.service';

/** Hands taps on the model over, and closes the description of a structure that is selected no more. */
export function watchNodes(): void {
  const viewService = inject(ViewService);
  const listener = createListener();
  listener.onDispatched(EngineActions.ClickNode, ({ node, event }) =>
    viewService.delegateNodeClick(node, event),
  );
  const changes = inject(Store).select(getSelectedNode).pipe(pairwise());
  listener.follow(changes, ([before, now]) => {
    if (!now || now.objectId !== before?.objectId) viewService.toggleNodeInfo(false);
  });
}
