import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { BehaviorSubject, combineLatest, map, merge, pairwise } from 'rxjs';
import { EngineEvent } from '../../engine-bridge/engine-event';
import { EngineService } from '../../engine-bridge/engine.service';
import { getCheckedNodeIds } from '../../engine-bridge/nodes/engine-nodes.selectors';

/**
 * The space that clipping planes have opened. A structure that they have cut away altogether stands there whole while it is
 * selected, once people have chosen it by its name. When the planes move and leave some of it, they cut it again.
 */
@Injectable({ providedIn: 'root' })
export class OpenedSpace {
  private readonly engineService = inject(EngineService);
  private readonly chosenIds = new BehaviorSubject<readonly string[]>([]);

  constructor() {
    merge(
      this.engineService.getEvent(EngineEvent.ClipUpdated),
      this.engineService.getEvent(EngineEvent.CrossSectionsReset),
    ).subscribe(() => this.choose(this.chosenIds.value));

    combineLatest([this.chosenIds, inject(Store).select(getCheckedNodeIds)])
      .pipe(
        map(([chosen, checked]) => chosen.filter((id) => checked.includes(id))),
        pairwise(),
      )
      .subscribe(([before, now]) => {
        this.engineService.setNodesClippable(before, true);
        this.engineService.setNodesClippable(now, false);
      });
  }

  putBack(id: string): void {
    this.choose([...this.chosenIds.value, id]);
  }

  private choose(ids: readonly string[]): void {
    this.chosenIds.next(ids.filter((id) => Orvex.scene.isCutAway(id)));
  }
}
