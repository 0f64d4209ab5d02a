import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import * as EngineSelectors from '../engine-bridge/engine/engine.selectors';
import * as EngineNodesSelectors from '../engine-bridge/nodes/engine-nodes.selectors';
import { readFadedPaint, readWholePaint } from '../engine-bridge/paint/node-paint';
import { OriginalRecipe } from '../engine-bridge/paint/paint-presets';
import { PaintService } from '../engine-bridge/paint/paint.service';
import { createListener } from '../shell/store/create-listener';

/** In x-ray mode all is faded but the selection. */
export function bindXrayMode(): void {
  const store = inject(Store);
  const paintService = inject(PaintService);

  createListener().select(EngineSelectors.getXrayModeEnabled, (isXray) => {
    const nodes = Object.values(store.selectSnapshot(EngineNodesSelectors.getNodes));
    const checkedIds = store.selectSnapshot(EngineNodesSelectors.getCheckedNodeIds);
    // Only leaves wear paint: what a group's record says stands in theirs too.
    for (const node of nodes) {
      const paint = isXray ? readFadedPaint(node) : readWholePaint(node);
      paintService.colorObject(node.objectId, paint);
    }
    if (isXray) paintService.paintAll(checkedIds, OriginalRecipe);
    // Among ghosts, its own colours make it stand out.
    paintService.highlightAll(checkedIds, !isXray);
  });
}
