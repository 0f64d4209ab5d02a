import { StatePatch } from '../../shell/undo/undo.model';
import { PaintRecipe } from '../paint/paint-recipe';
import { NodeStates } from './node-state';

export class Reset {
  static readonly type = '[Engine Nodes] Reset';
}

export class InitNodeState {
  static readonly type = '[Engine Nodes] init nodes';
  constructor(readonly nodeState: Record<string, NodeStates>) {}
}

export class ApplyPatch {
  static readonly type = '[Engine Nodes] patch nodes';
  constructor(readonly patches: StatePatch[]) {}
}

export class SetActiveChapter {
  static readonly type = '[Engine Nodes] set active chapter';
  constructor(readonly activeChapterId: string) {}
}

export class DuplicateNodeState {
  static readonly type = '[Engine Nodes] Duplicate node state';
  constructor(
    readonly originalChapterId: string,
    readonly copyChapterId: string,
  ) {}
}

/**
 * Whether an update is a step to undo. `withSelection`, undoing it selects again what is selected now: whoever takes the
 * step lets go of that.
 */
export type Recording = boolean | 'withSelection';

// The updates change all objects of the active chapter, or those given with everything below them. A `patch` changes
// exactly the objects that it names.

export class UpdateNodesShown {
  static readonly type = '[Engine Nodes] update nodes shown';
  constructor(
    readonly show: boolean,
    readonly objectIds?: string[] | null,
    readonly patch?: Record<string, boolean> | null,
    readonly record: Recording = true,
    readonly setByTween = false,
  ) {}
}

/** What the layers slider hides, and what it shows again. */
export class PeelNodes {
  static readonly type = '[Engine Nodes] peel nodes';
  constructor(
    readonly peel: boolean,
    readonly objectIds: string[],
  ) {}
}

/** Takes back whatever was done to the active chapter's objects, whoever did it. */
export class RestoreNodes {
  static readonly type = '[Engine Nodes] restore nodes';
}

/** With `check`, the object is also the only one checked: one change where a click would make two. */
export class UpdateNodeSelected {
  static readonly type = '[Engine Nodes] update nodes selected';
  constructor(
    readonly objectId?: string | null,
    readonly check = false,
  ) {}
}

/** With `replace`, no others stay checked. */
export class UpdateNodesChecked {
  static readonly type = '[Engine Nodes] update nodes checked';
  constructor(
    readonly checked: boolean,
    readonly objectIds?: string[] | null,
    readonly patch?: Record<string, boolean> | null,
    readonly replace = false,
  ) {}
}

export class UpdateNodesPickable {
  static readonly type = '[Engine Nodes] update nodes pickable';
  constructor(
    readonly pickable: boolean,
    readonly objectIds?: string[] | null,
    readonly patch?: Record<string, boolean> | null,
  ) {}
}

export class UpdateNodesPaint {
  static readonly type = '[Engine Nodes] update nodes paint';
  constructor(
    readonly recipe: PaintRecipe,
    readonly objectIds?: string[] | null,
    readonly patch?: Record<string, PaintRecipe> | null,
    readonly record: Recording = true,
  ) {}
}
