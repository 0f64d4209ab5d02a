/*
 * Holds what each chapter does with the scene's objects and publishes the latest change as
 * patches. Handlers have an update worked out elsewhere, then write it in one of two ways: `mark`
 * takes checks and focus, which make no undo step, while `commit` takes visibility, picking and
 * paint, and stores a step where asked. Undoing comes back through `applyPatch`, which records
 * nothing itself. A story is set up by `InitNodeState` and then `SetActiveChapter`, which
 * publishes the history of the chapter.
 */
import { Injectable } from '@angular/core';
import { Action, State, StateContext } from '@ngxs/store';
import { applyPatches } from 'immer';
import { storeUndoStep } from '../../shell/store/record-change';
import { StatePatch } from '../../shell/undo/undo.model';
import * as EngineNodesActions from './engine-nodes.actions';
import { ENGINE_NODES, EngineNodesDefaults, EngineNodesStateModel } from './engine-nodes.model';
import { NodeStates } from './node-state';
import {
  addPatches,
  changeActiveNodes,
  changesPaint,
  checkNodes,
  isPassing,
  listMarkedBy,
  NodesUpdate,
  produceNodesPaintUpdate,
  produceNodesPeelUpdate,
  produceNodesPickableUpdate,
  produceNodesRestoration,
  produceNodesShownUpdate,
  recordRelease,
} from './node-updates';
import { UpdatedNodes } from './updated-nodes';

type Context = StateContext<EngineNodesStateModel>;

@State<EngineNodesStateModel>({ name: ENGINE_NODES, defaults: EngineNodesDefaults })
@Injectable()
export class EngineNodesState {
  // Chapters

  @Action(EngineNodesActions.Reset)
  reset(ctx: Context) {
    // Replaces the whole slice. `patchState` would leave the old records in place, since the
    // defaults don't name them.
    ctx.setState(EngineNodesDefaults);
  }
  @Action(EngineNodesActions.InitNodeState)
  initNodeState(ctx: Context, { nodeState }: EngineNodesActions.InitNodeState) {
    const patchesForChapter = Object.fromEntries(
      Object.entries(nodeState).map(([id, nodes]) => [id, listPeeled(id, nodes)]),
    );
    // Both fields begin as the same object, so updates have to replace records and not write into
    // them. Otherwise there would be no beginning left to restore.
    ctx.patchState({ nodeState, initialNodeState: nodeState, patchesForChapter });
  }
  /** Brings back what has been done to the chapter, also when it was the active one already. */
  @Action(EngineNodesActions.SetActiveChapter)
  setActiveChapter(ctx: Context, { activeChapterId }: EngineNodesActions.SetActiveChapter) {
    const { patchesForChapter } = ctx.getState();
    const patches = patchesForChapter[activeChapterId] ?? [];
    // The copy gives `patches` a new identity, so `getPatches` emits even when the chapter was
    // active already.
    ctx.patchState({
      activeChapterId,
      patches: [...patches],
      patchesForChapter: { ...patchesForChapter, [activeChapterId]: patches },
    });
  }
  @Action(EngineNodesActions.DuplicateNodeState)
  duplicateNodeState(ctx: Context, action: EngineNodesActions.DuplicateNodeState) {
    const { originalChapterId: original, copyChapterId: copy } = action;
    const { initialNodeState, nodeState, patchesForChapter } = ctx.getState();
    if (!nodeState?.[original]) return;
    // The second part of a path is the chapter id. Left as it was, the history of the copy would
    // change the original.
    const patches = (patchesForChapter[original] ?? []).map((patch) => ({
      ...patch,
      path: patch.path.with(1, copy),
    }));
    ctx.patchState({
      nodeState: { ...nodeState, [copy]: nodeState[original] },
      initialNodeState: { ...initialNodeState, [copy]: initialNodeState![original] },
      patchesForChapter: { ...patchesForChapter, [copy]: patches },
    });
  }

  // Objects of the active chapter

  @Action(EngineNodesActions.ApplyPatch)
  applyPatch(ctx: Context, { patches }: EngineNodesActions.ApplyPatch) {
    const state = ctx.getState();
    // The end of a quiz brings back steps of chapters that aren't open. What they selected stays let go of.
    const valid = patches.filter(
      (patch) => patch.path[1] === state.activeChapterId || !isPassing(patch),
    );
    // What an undo selects again takes the place of what is selected now.
    const isSelecting = listMarkedBy(valid, 'checked').length > 0;
    // Goes before the valid patches because the last write to a field wins: an object checked now
    // and checked again by the undo has to end up checked.
    const release = isSelecting ? recordRelease(state).flatMap(({ forward }) => forward) : [];
    const all = [...release, ...valid];
    // `applyPatches` leaves the old state as it is and returns a new one, to which the same
    // patches are then added as the latest change.
    ctx.setState(addPatches(applyPatches(state, all), all));
  }
  @Action(EngineNodesActions.UpdateNodeSelected)
  updateNodeSelected(ctx: Context, { objectId, check }: EngineNodesActions.UpdateNodeSelected) {
    mark(ctx, (nodes) => {
      if (check) checkNodes(nodes, { checked: true, objectIds: [objectId!], replace: true });
      // Clears before it sets, so that one object at most is in focus. Without an id, none is.
      nodes.setAll('selected', false);
      if (objectId) nodes.set(objectId, 'selected', true);
    });
  }
  @Action(EngineNodesActions.UpdateNodesChecked)
  updateNodesChecked(ctx: Context, action: EngineNodesActions.UpdateNodesChecked) {
    mark(ctx, (nodes) => checkNodes(nodes, action));
  }
  @Action(EngineNodesActions.UpdateNodesShown)
  updateNodesShown(ctx: Context, action: EngineNodesActions.UpdateNodesShown) {
    return commit(ctx, produceNodesShownUpdate(ctx.getState(), action), action.record);
  }
  @Action(EngineNodesActions.PeelNodes)
  peelNodes(ctx: Context, action: EngineNodesActions.PeelNodes) {
    return commit(ctx, produceNodesPeelUpdate(ctx.getState(), action), false);
  }
  @Action(EngineNodesActions.RestoreNodes)
  restoreNodes(ctx: Context) {
    return commit(ctx, produceNodesRestoration(ctx.getState()), false);
  }
  @Action(EngineNodesActions.UpdateNodesPickable)
  updateNodesPickable(ctx: Context, action: EngineNodesActions.UpdateNodesPickable) {
    return commit(ctx, produceNodesPickableUpdate(ctx.getState(), action), true);
  }
  @Action(EngineNodesActions.UpdateNodesPaint)
  updateNodesPaint(ctx: Context, action: EngineNodesActions.UpdateNodesPaint) {
    const update = produceNodesPaintUpdate(ctx.getState(), action);
    // An update that `changesPaint` turns down is still written, but leaves no step to undo.
    return commit(ctx, update, !!update && changesPaint(update) && action.record);
  }
}

/** The engine begins with all layers of a chapter. */
function listPeeled(chapterId: string, nodes: NodeStates): StatePatch[] {
  // The records say `shown: false` already. The patches repeat it so that activating the chapter
  // publishes it: a peeled `hand` in `layered` gives the path `nodeState`, `layered`, `hand`,
  // `shown`.
  const peeled = Object.values(nodes).filter((node) => node.peeled);
  return peeled.map(({ objectId }) => ({
    op: 'replace',
    path: ['nodeState', chapterId, objectId, 'shown'],
    value: false,
  }));
}

/** Can't be undone. The scene shows what is checked, but not what is in focus. */
function mark(ctx: Context, update: (nodes: UpdatedNodes) => void): void {
  const change = changeActiveNodes(ctx.getState(), update);
  if (!change) return;
  // The new state has the focus as well; it is left out of the patches alone. Moving the focus
  // therefore publishes an empty list.
  const patches = change.forward.filter(({ path }) => path.at(-1) === 'checked');
  ctx.setState({ ...change.state, patches });
}

function commit(
  ctx: Context,
  update: NodesUpdate | undefined,
  record: EngineNodesActions.Recording,
) {
  if (!update) return undefined;
  ctx.setState(update.finalState);
  if (!record) return undefined;
  const { patches: forward, inversePatches: inverse } = update;
  // A step names its action by type, so it can be replayed by dispatching that type with either
  // list of patches.
  const patchAction = EngineNodesActions.ApplyPatch.type;
  // Stored with the step, but not applied here: the selection stays until the caller lets go of
  // it.
  const release = record === 'withSelection' ? recordRelease(ctx.getState()) : [];
  return storeUndoStep(ctx, [{ forward, inverse, patchAction }, ...release]);
}
