import { StateToken } from '@ngxs/store';

/** One change of a slice's state. */
export interface StatePatch {
  op: 'add' | 'remove' | 'replace';
  /** From the slice's root. */
  path: (string | number)[];
  value?: any;
}

/**
 * What one slice changed in a step, and how to change it back. Each list is applied in its order. Undo and redo dispatch the
 * stored lists themselves, no copies: the structure guide knows by them which step it is.
 */
export interface PatchEntry {
  forward: StatePatch[];
  inverse: StatePatch[];
  /** The type of the action that applies such a list to its slice, or that action's class. Its one payload is `patches`. */
  patchAction: string | { readonly type: string };
}

/** One step as the user sees it. */
export type PatchGroup = PatchEntry[];

/** The last step of each list is the next in turn. */
export interface ChapterHistory {
  undoStack: PatchGroup[];
  redoStack: PatchGroup[];
}

export interface UndoStateModel {
  /** By chapter id. What was done while no chapter was selected stands under null. */
  stacksForChapter: ReadonlyMap<string | null, ChapterHistory>;
}

export const UNDO = new StateToken<UndoStateModel>('undo');

export const UndoStateDefaults: UndoStateModel = { stacksForChapter: new Map() };
