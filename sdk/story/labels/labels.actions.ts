/*
 * Messages that change the labels of a story or how they show. Each carries its payload in
 * readonly fields, and `LabelsState` has one handler for each class. NGXS matches them by their
 * static `type`, so these strings must stay distinct. `PatchLabels` is also named by its type in
 * undo steps, which bring their patches back through it.
 */
import { StatePatch } from '../../shell/undo/undo.model';
import { StoryChapter } from '../chapters/story-chapter';
import { LabelCollapseMode, LabelsDraggable } from './labels.model';
import { LabelStateEntry, StoryLabel } from './story-label';

/**
 * Handling it stores no undo step, or undoing would itself become something to undo.
 */
export class PatchLabels {
  static readonly type = '[Story Labels] Patch Labels';
  constructor(readonly patches: StatePatch[]) {}
}

/**
 * Where chapters share the id, the label of the selected chapter is meant. The change becomes an
 * undo step.
 */
export class SetLabelOffset {
  static readonly type = '[Story Labels] Set label Offset';
  constructor(
    readonly labelId: string,
    readonly offset: [x: number, y: number],
  ) {}
}

/**
 * Replaces the labels of all chapters at once, without an undo step.
 */
export class SetLabels {
  static readonly type = '[Story Labels] Set Labels';
  constructor(readonly labels: StoryLabel[]) {}
}

/** A label without an id gets one. `record` makes it an undo step. */
export class AddLabel {
  static readonly type = '[Story Labels] Add Label';
  constructor(
    readonly label: StoryLabel,
    readonly record = true,
  ) {}
}

export class SetContextLabel {
  static readonly type = '[Story Labels] Set Contexdt Label';
  constructor(readonly label: StoryLabel) {}
}

/**
 * The copies get new ids and are added after the existing labels, so those already in the target
 * chapter stay.
 */
export class CopyLabels {
  static readonly type = '[Story Labels] Copy Labels';
  constructor(
    readonly sourceChapter: StoryChapter,
    readonly targetChapter: StoryChapter,
  ) {}
}

/** `record` makes it an undo step. */
export class RemoveLabel {
  static readonly type = '[Story Labels] Remove Label';
  constructor(
    readonly label: StoryLabel,
    readonly record = true,
  ) {}
}

export class RemoveContextLabel {
  static readonly type = '[Story Labels] Remove Context Label';
}

/** Goes with the chapter, which nobody can undo. */
export class RemoveAllChapterLabels {
  static readonly type = '[Story Labels] Remove All Chapter Labels';
  constructor(readonly chapter: StoryChapter) {}
}

/** `record` makes it an undo step. */
export class SetLabel {
  /**
   * Replaces the stored label as a whole instead of merging fields. A label that isn't stored yet
   * is not added.
   */
  static readonly type = '[Story Labels] Set Label';
  constructor(
    readonly label: StoryLabel,
    readonly record = false,
  ) {}
}

/**
 * Finds its label as `SetLabelOffset` does, and replaces the whole list of states.
 */
export class SetLabelStates {
  static readonly type = '[Story Labels] Set Label States';
  constructor(
    readonly id: string,
    readonly states: LabelStateEntry[],
  ) {}
}

export class SetLabelScale {
  static readonly type = '[Story Labels] Set Label Scale';
  constructor(readonly scale: number | null) {}
}

/** Without a label, none is selected. */
export class SelectLabel {
  static readonly type = '[Story Labels] Select Label';
  constructor(readonly label?: StoryLabel | null) {}
}

/** Takes the labels off the model. The slice keeps them. */
export class Reset {
  static readonly type = '[Story Labels] Reset';
}

/** Gives all these labels the same fields. */
export class Convert {
  static readonly type = '[Story Labels] Convert';
  constructor(
    readonly labels: StoryLabel[],
    readonly fields: Partial<StoryLabel>,
  ) {}
}

/**
 * Flags left out are switched on: `new EnableContextLabel(false)` stores false for `enable` but
 * true for the other two, whatever they were before.
 */
export class EnableContextLabel {
  static readonly type = '[Story Labels] Enable Context Label';
  constructor(
    readonly enable: boolean,
    readonly enableInfo = true,
    readonly enableActions = true,
  ) {}
}

/**
 * Unlike `Convert`, this leaves no undo step.
 */
export class SetLabelsShown {
  static readonly type = '[Story Labels] Set Labels Shown';
  constructor(
    readonly labels: StoryLabel[],
    readonly shown: boolean,
  ) {}
}

/**
 * Reaches the labels of all chapters, not just the selected one.
 */
export class SetAllLabelsShown {
  static readonly type = '[Story Labels] Set All Labels Shown';
  constructor(readonly show: boolean) {}
}

/**
 * Leaving out the mode sets it back to `None`, even if `Toggle` was stored before.
 */
export class SetLabelsCollapsed {
  static readonly type = '[Story Labels] Set Labels Collapsed';
  constructor(
    readonly collapsed: boolean,
    readonly collapsedMode = LabelCollapseMode.None,
  ) {}
}

export class SetDraggable {
  static readonly type = '[Story Labels] Set Draggable';
  constructor(readonly draggable: LabelsDraggable) {}
}
