import { PatchGroup, UndoStateModel } from './undo.model';

export class Reset {
  static readonly type = '[Undo] Reset';
}

export class Undo {
  static readonly type = '[Undo] Undo';
  constructor(readonly chapterId: string | null) {}
}

/** Given what the history was `before`, only that can be redone. */
export class UndoAll {
  static readonly type = '[Undo] Undo All';
  constructor(
    readonly chapterId: string | null,
    readonly before?: UndoStateModel,
  ) {}
}

export class Redo {
  static readonly type = '[Undo] Redo';
  constructor(readonly chapterId: string | null) {}
}

/** Belongs to the chapter that is selected when this is handled. */
export class SavePatches {
  static readonly type = '[Undo] Store Patches';
  constructor(readonly patches: PatchGroup) {}
}
