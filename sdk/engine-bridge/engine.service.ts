import { Injectable } from '@angular/core';
import { Observable } from 'rxjs';
import { EngineEvent, EngineEventName } from './engine-event';
import { PickResult } from './engine-types';
import { TreeGraph, TreeGraphNode } from './graph/tree-graph';

/** The app's road to the engine. */
@Injectable({ providedIn: 'root' })
export class EngineService {
  /** One stream an event. Each subscription is a listener of its own. */
  private readonly streams = new Map(
    Object.values(EngineEvent).map((name) => [name, createStream(name)]),
  );

  getEvent(name: EngineEventName): Observable<any> | undefined {
    return this.streams.get(name);
  }

  fireEvent(name: EngineEventName, payload?: unknown): void {
    Orvex.events.fire(name, payload);
  }

  pickScene({ x, y, rayPick }: { x: number; y: number; rayPick?: boolean }): PickResult | null {
    return Orvex.renderer.pick.pick(x, y, { rayPick });
  }

  setNodesVisible(objects: Record<string, boolean>, replace = false): void {
    Orvex.scene.setEnabledObjects({ objects: { ...objects }, replace, fetchAssets: true });
  }

  setNodesPickable(pickable: Record<string, boolean>): void {
    for (const [id, isPickable] of Object.entries(pickable)) {
      for (const leaf of Orvex.scene.objects[id]?.getLeafObjects() ?? []) {
        leaf.setPickable(isPickable);
      }
    }
  }

  getNode({ nodes }: TreeGraph, id: string): TreeGraphNode | null {
    return Object.hasOwn(nodes, id) ? nodes[id] : null;
  }

  enableRender(): void {
    Orvex.renderer.enableRender();
  }
}

function createStream(name: EngineEventName): Observable<unknown> {
  return new Observable((subscriber) => {
    const listener = (payload: unknown) => subscriber.next(payload);
    Orvex.events.on(name, listener);
    return () => Orvex.events.off(name, listener);
  });
}
