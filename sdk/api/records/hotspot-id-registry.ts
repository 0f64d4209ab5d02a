/*
 * Numbers labels from 1 upwards when someone asks. Lookups go through `getHotspotMap`, which first
 * numbers the stored labels that have none yet, in store order. Entries stay when a label leaves
 * the store, so its number still leads to its id.
 */
import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { getLabels } from '../../story/labels/labels.selectors';

/** Embedding pages know hotspots by small numbers, which are never given twice. */
@Injectable({ providedIn: 'root' })
export class HotspotIdRegistry {
  private readonly store = inject(Store);
  private hotspotSeedId = 0;
  private readonly hotspotIdMap = new Map<string, number>();
  /** What pages have attached, by label id. */
  readonly data = new Map<string, unknown>();

  getHotspotMap(): ReadonlyMap<string, number> {
    for (const { id } of this.store.selectSnapshot(getLabels)) {
      if (!this.hotspotIdMap.has(id)) this.createHotspotId(id);
    }
    return this.hotspotIdMap;
  }
  createHotspotId(labelId: string): number {
    // A second call for the same id would replace its number, so the callers here look it up
    // first.
    this.hotspotIdMap.set(labelId, ++this.hotspotSeedId);
    return this.hotspotSeedId;
  }
  getHotspotIdByLabel(labelId: string, create = false): number | undefined {
    const number = this.getHotspotMap().get(labelId);
    return number ?? (create ? this.createHotspotId(labelId) : undefined);
  }
  getLabelIdByHotspotId(number: number): string | null {
    const entry = [...this.getHotspotMap()].find(([, other]) => other === number);
    return entry?.[0] ?? null;
  }
}
