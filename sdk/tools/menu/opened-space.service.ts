import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import {
  BehaviorSubject,
  combineLatest,
  distinctUntilChanged,
  map,
  merge,
  pairwise,
  startWith,
  switchMap,
} from 'rxjs';
import { EngineEvent } from '../../engine-bridge/engine-event';
import { EngineService } from '../../engine-bridge/engine.service';
import {
  getCheckedNodeIds,
  getSteadyNodes,
} from '../../engine-bridge/nodes/engine-nodes.selectors';
import { findTopmost } from '../../engine-bridge/nodes/find-topmost';
import { hasSameContent } from '../../shell/store/has-same-content';
import { PatchGroup } from '../../shell/undo/undo.model';
import { getHistory } from '../../shell/undo/undo.selectors';

/**
 * The space that clipping planes have opened. What they have cut away altogether stands there whole where people ask to
 * see it: as long as it stands out from all else, or is selected after they have chosen it by its name, and until they undo
 * the step that has shown it.
 */
@Injectable({ providedIn: 'root' })
export class OpenedSpace {
  private readonly chosenIds = new BehaviorSubject<readonly string[]>([]);

  constructor() {
    const engineService = inject(EngineService);
    const store = inject(Store);
    const selectedIds = combineLatest([this.chosenIds, store.select(getCheckedNodeIds)]).pipe(
      map(([chosen, checked]) => chosen.filter((id) => checked.includes(id))),
    );
    const outstandingIds = store
      .select(getSteadyNodes)
      .pipe(map((nodes) => findTopmost(nodes.map(({ objectId }) => objectId))));
    const shownIds = store
      .select(getHistory)
      .pipe(map((history) => history?.undoStack.flatMap(findShown) ?? []));
    const sceneChanges = merge(
      engineService.getEvent(EngineEvent.ClipUpdated),
      engineService.getEvent(EngineEvent.CrossSectionsReset),
      engineService.getEvent(EngineEvent.SceneObjectsShown),
    );

    combineLatest([selectedIds, outstandingIds, shownIds, sceneChanges.pipe(startWith(null))])
      .pipe(
        map(([selected, outstanding, shown]) => [
          ...new Set([...selected, ...outstanding, ...shown]),
        ]),
        switchMap((ids) => {
          const loadingIds = ids.filter((id) => !engineService.getObjectLoaded(id));
          return merge(...loadingIds.map((id) => engineService.awaitPlace(id))).pipe(
            startWith(null),
            map(() => ids.filter((id) => Orvex.scene.isCutAway(id))),
          );
        }),
        startWith([]),
        distinctUntilChanged(hasSameContent),
        pairwise(),
      )
      .subscribe(([before, now]) => {
        engineService.setNodesClippable(before, true);
        engineService.setNodesClippable(now, false);
      });
  }

  putBack(id: string): void {
    this.chosenIds.next([...new Set([...this.chosenIds.value, id])]);
  }
}

/** What a step has shown that did nothing else. */
function findShown([{ forward }, ...others]: PatchGroup): string[] {
  if (others.length) return [];
  const shown = forward.filter(({ path: [table, , , field], value }) => {
    return table === 'nodeState' && field === 'shown' && value;
  });
  return findTopmost(shown.map(({ path }) => String(path[2])));
}
