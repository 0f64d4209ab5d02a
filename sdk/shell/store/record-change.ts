import { StateContext } from '@ngxs/store';
import { Draft, produceWithPatches } from 'immer';
import { Observable } from 'rxjs';
import * as UndoActions from '../undo/undo.actions';
import { PatchGroup, StatePatch } from '../undo/undo.model';

export interface RecordedChange<T> {
  state: T;
  /** What leads from the old state to the new one, in the order to apply it. */
  forward: StatePatch[];
  /** What leads back, also in the order to apply it. */
  inverse: StatePatch[];
}

/** Changes a copy of the state and keeps the patches that redo and undo the change. */
export function recordChange<T>(state: T, change: (draft: Draft<T>) => unknown): RecordedChange<T> {
  const [changed, forward, inverse] = produceWithPatches(state, (draft: Draft<T>) => {
    change(draft);
  });
  return { state: changed as T, forward, inverse };
}

/** One step that the user can undo. Commit the change first: this only remembers it. */
export function storeUndoStep(
  ctx: Pick<StateContext<unknown>, 'dispatch'>,
  entries: PatchGroup,
): Observable<void> {
  return ctx.dispatch(new UndoActions.SavePatches(entries));
}
