/*
 * Turns a place in the window into the engine's hit there and the graph node that belongs to it.
 * The services are injected once, while the picker is made, so the returned function can run later
 * from event handlers.
 */
import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { PickResult } from '../../engine-bridge/engine-types';
import { EngineService } from '../../engine-bridge/engine.service';
import * as EngineSelectors from '../../engine-bridge/engine/engine.selectors';
import { TreeGraphNode } from '../../engine-bridge/graph/tree-graph';
import type { EngineComponent } from '../engine.component';

export interface Picked {
  hit: PickResult | null;
  /** Absent for what the chapter's structures don't name. */
  node?: TreeGraphNode | null;
}

/** Finds what lies at a place of the window. */
export function createPicker(host: EngineComponent) {
  const store = inject(Store);
  const engineService = inject(EngineService);

  return (clientX: number, clientY: number, rayPick = false): Picked => {
    // Measured at every pick, because the element may have moved or changed its size since the
    // last one.
    const { left, top } = host.element().nativeElement.getBoundingClientRect();
    const hit = engineService.pickScene({ x: clientX - left, y: clientY - top, rayPick });
    // Without an object id there is nothing to look up.
    if (!hit?.objectId) return { hit };
    const graph = store.selectSnapshot(EngineSelectors.getViewGraph);
    return { hit, node: engineService.getNode(graph, hit.objectId) };
  };
}
