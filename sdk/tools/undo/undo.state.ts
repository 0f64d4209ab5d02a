/*
 * Keeps an undo and a redo stack per chapter and replays steps by sending their patches to the
 * slices that made them. A step is a list of entries, each with patches both ways and the action
 * that applies them. Saving files a step under the selected chapter, while undo, redo and undo all
 * are told which chapter they are for. The newest step lies at the end of a stack, and stacks are
 * replaced, not changed in place.
 */
import { inject, Injectable } from '@angular/core';
import { Action, State, StateContext, Store } from '@ngxs/store';
import * as EngineNodesActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { inOrder } from '../../shell/store/in-order';
import * as UndoActions from '../../shell/undo/undo.actions';
import {
  ChapterHistory,
  PatchEntry,
  UNDO,
  UndoStateDefaults,
  UndoStateModel,
} from '../../shell/undo/undo.model';
import { getSelectedChapterId } from '../../story/chapters/story-chapters.selectors';

type Context = StateContext<UndoStateModel>;

/**
 * Shared by all chapters without a history, so its arrays must never be pushed to.
 */
const NO_HISTORY: ChapterHistory = { undoStack: [], redoStack: [] };

/** What each chapter's user has done. The slices that were changed know how to change themselves back. */
@State<UndoStateModel>({ name: UNDO, defaults: UndoStateDefaults })
@Injectable()
export class UndoState {
  private readonly store = inject(Store);

  /** A story that is built anew, also the same one, has other records than those the steps were made on. */
  @Action([UndoActions.Reset, EngineNodesActions.InitNodeState])
  reset(ctx: Context) {
    ctx.patchState(UndoStateDefaults);
  }

  @Action(UndoActions.SavePatches)
  preserveState(ctx: Context, { patches }: UndoActions.SavePatches) {
    // Looks across the whole step: entries with lengths forward 0, inverse 1 and forward 1,
    // inverse 0 drop it together, while a lone entry with forward 0, inverse 1 is kept.
    const changesNothing =
      patches.some(({ forward }) => !forward.length) &&
      patches.some(({ inverse }) => !inverse.length);
    if (!patches.length || changesNothing) return;
    const chapterId = this.store.selectSnapshot(getSelectedChapterId);
    const { undoStack } = getHistory(ctx, chapterId);
    // A new step ends the way forward: what had been undone before it can't be redone any more.
    setHistory(ctx, chapterId, { undoStack: [...undoStack, patches], redoStack: [] });
  }

  @Action(UndoActions.Undo)
  undo(ctx: Context, { chapterId }: UndoActions.Undo) {
    const { undoStack, redoStack } = getHistory(ctx, chapterId);
    const step = undoStack.at(-1);
    if (!step) return;
    // The step changes stacks before its patches go out, so an undo that follows closely takes the
    // next step, not this one again.
    setHistory(ctx, chapterId, {
      undoStack: undoStack.slice(0, -1),
      redoStack: [...redoStack, step],
    });
    return inOrder(ctx, ...step.map((entry) => ({ type: typeOf(entry), patches: entry.inverse })));
  }

  @Action(UndoActions.Redo)
  redo(ctx: Context, { chapterId }: UndoActions.Redo) {
    const { undoStack, redoStack } = getHistory(ctx, chapterId);
    const step = redoStack.at(-1);
    if (!step) return;
    setHistory(ctx, chapterId, {
      undoStack: [...undoStack, step],
      redoStack: redoStack.slice(0, -1),
    });
    return inOrder(ctx, ...step.map((entry) => ({ type: typeOf(entry), patches: entry.forward })));
  }

  /** Each slice changes back at once, whatever it did. Redo then begins with the oldest step, and ends as it would have. */
  @Action(UndoActions.UndoAll)
  undoAll(ctx: Context, { chapterId, before = ctx.getState() }: UndoActions.UndoAll) {
    // A chapter that has no history gets no empty one either.
    if (!ctx.getState().stacksForChapter.has(chapterId)) return;
    // Steps run from newest to oldest, but entries within a step keep their order: [n, c1], [c2]
    // becomes c2, n, c1.
    const entries = getHistory(ctx, chapterId).undoStack.toReversed().flat();
    // A set keeps the order of first appearance, so the slice changed by the newest step comes
    // first.
    const types = new Set(entries.map(typeOf));
    const actions = [...types].map((type) => {
      const ofType = entries.filter((entry) => typeOf(entry) === type);
      return { type, patches: ofType.flatMap(({ inverse }) => inverse) };
    });
    const { undoStack, redoStack } = before.stacksForChapter.get(chapterId) ?? NO_HISTORY;
    // Redo takes from the end, so the oldest step must lie there: undo [r, g] and redo [b] become
    // redo [b, g, r]. The stacks come from the earlier state if the caller passes one.
    const history = { undoStack: [], redoStack: [...redoStack, ...undoStack.toReversed()] };
    const finish = () => setHistory(ctx, chapterId, history);
    // The history is handed over as the last part, behind the patches of all slices.
    return inOrder(ctx, ...actions, finish);
  }
}

function getHistory(ctx: Context, chapterId: string | null): ChapterHistory {
  // Null is a key like the others, used for steps saved while no chapter is selected.
  return ctx.getState().stacksForChapter.get(chapterId) ?? NO_HISTORY;
}

function setHistory(ctx: Context, chapterId: string | null, history: ChapterHistory): void {
  const { stacksForChapter } = ctx.getState();
  // Copies the map, since a map changed in place would keep its identity and selectors would not
  // notice.
  ctx.patchState({ stacksForChapter: new Map(stacksForChapter).set(chapterId, history) });
}

/**
 * Brings both forms, a type string or an action class, down to the string, so that entries can be
 * grouped by it.
 */
function typeOf({ patchAction }: PatchEntry): string {
  return typeof patchAction === 'string' ? patchAction : patchAction.type;
}
