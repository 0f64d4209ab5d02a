/*
 * Holds the labels of all chapters, the context label and the settings for how labels show, and
 * keeps the engine's markers in step. Edits build a new list, often with `change`, and hand it to
 * `replace`, which stores it and, where wanted, an undo step made of the differences in both
 * directions. Undoing and redoing come back through `patchLabels`. Labels are compared by key, not
 * by identity, while markers are found by id alone.
 */
import { inject, Injectable } from '@angular/core';
import { Action, State, StateContext, Store } from '@ngxs/store';
import { makeId } from '../../shell/ids/make-id';
import { inOrder } from '../../shell/store/in-order';
import { storeUndoStep } from '../../shell/store/record-change';
import { diffLabels, getLabelKey, patchLabels } from './label-patches';
import * as LabelActions from './labels.actions';
import { CONTEXT_LABEL_ID, LABELS, LabelsStateDefaults, LabelsStateModel } from './labels.model';
import { getLabel, getSelectedLabel } from './labels.selectors';
import { StoryLabel } from './story-label';

type Context = StateContext<LabelsStateModel>;

@State<LabelsStateModel>({ name: LABELS, defaults: LabelsStateDefaults })
@Injectable()
export class LabelsState {
  /**
   * Finding a label by id also depends on the selected chapter, which lies in another slice that
   * `ctx` doesn't reach.
   */
  private readonly store = inject(Store);

  // Labels of the story

  @Action(LabelActions.SetLabels)
  setLabels(ctx: Context, { labels }: LabelActions.SetLabels) {
    // `selectedLabel` stays even if its label isn't in the new list. The selector then finds
    // nothing, and `addLabel` clears the id.
    ctx.patchState({ labels });
  }
  @Action(LabelActions.PatchLabels)
  patchLabels(ctx: Context, { patches }: LabelActions.PatchLabels) {
    // Patches go onto the current list rather than a saved one, so labels that came in since the
    // step was made survive. No step is stored here, or each undo would create another.
    ctx.patchState({ labels: patchLabels(ctx.getState().labels, patches) });
  }
  @Action(LabelActions.AddLabel)
  addLabel(ctx: Context, { label, record }: LabelActions.AddLabel) {
    // It isn't chosen for having the id of one that has gone.
    if (!this.store.selectSnapshot(getSelectedLabel)) ctx.patchState({ selectedLabel: null });
    // An empty id counts as missing. The label is copied, so the caller's own object never gets
    // the id.
    const added = { ...label, id: label.id || makeId('label') };
    return replace(ctx, [...ctx.getState().labels, added], record);
  }
  @Action(LabelActions.CopyLabels)
  copyLabels(ctx: Context, { sourceChapter, targetChapter }: LabelActions.CopyLabels) {
    const { labels } = ctx.getState();
    // The deep clone gives each copy its own states and offset instead of sharing them with the
    // original. The new id also keeps the markers of the two apart.
    const copies = labels
      .filter(({ chapterId }) => chapterId === sourceChapter.id)
      .map((label) => ({
        ...structuredClone({ ...label }),
        id: makeId('label'),
        chapterId: targetChapter.id,
      }));
    ctx.patchState({ labels: [...labels, ...copies] });
  }
  @Action(LabelActions.RemoveLabel)
  removeLabel(ctx: Context, { label, record }: LabelActions.RemoveLabel) {
    // A caller may pass an outdated copy: the key decides, and the other fields don't matter.
    const labels = ctx.getState().labels.filter((other) => !isSame(other, label));
    return inOrder(
      ctx,
      () => replace(ctx, labels, record),
      () => deleteMarkers([label]),
    );
  }
  @Action(LabelActions.RemoveAllChapterLabels)
  removeAllChapterLabels(ctx: Context, { chapter }: LabelActions.RemoveAllChapterLabels) {
    const { labels } = ctx.getState();
    const isOfChapter = ({ chapterId }: StoryLabel) => chapterId === chapter.id;
    deleteMarkers(labels.filter(isOfChapter));
    ctx.patchState({ labels: labels.filter((label) => !isOfChapter(label)) });
  }

  @Action(LabelActions.SetLabel)
  setLabel(ctx: Context, { label, record }: LabelActions.SetLabel) {
    const labels = ctx.getState().labels.map((other) => {
      if (!isSame(other, label)) return other;
      // Runs while the earlier label is still at hand and before the list is stored, so whoever
      // reacts to the new state finds the marker already moved.
      if (hasMoved(other, label)) moveMarker(label);
      return label;
    });
    return replace(ctx, labels, record);
  }
  @Action(LabelActions.SetLabelOffset)
  setLabelOffset(ctx: Context, { labelId, offset }: LabelActions.SetLabelOffset) {
    // An unknown id gives an empty choice, so no label changes.
    return replace(ctx, change(ctx, this.find(labelId), { offset }));
  }
  @Action(LabelActions.SetLabelStates)
  setLabelStates(ctx: Context, { id, states }: LabelActions.SetLabelStates) {
    return replace(ctx, change(ctx, this.find(id), { states }));
  }
  @Action(LabelActions.Convert)
  convert(ctx: Context, { labels, fields }: LabelActions.Convert) {
    // However many labels are converted, they make one undo step.
    return replace(ctx, change(ctx, labels, fields));
  }
  @Action(LabelActions.SetLabelsShown)
  setLabelsShown(ctx: Context, { labels, shown }: LabelActions.SetLabelsShown) {
    ctx.patchState({ labels: change(ctx, labels, { shown }) });
  }
  @Action(LabelActions.SetAllLabelsShown)
  setAllLabelsShown(ctx: Context, { show }: LabelActions.SetAllLabelsShown) {
    // The inner action is returned so that NGXS counts this one as done when that one is.
    return ctx.dispatch(new LabelActions.SetLabelsShown(ctx.getState().labels, show));
  }

  // The label that names the structure just clicked

  @Action(LabelActions.SetContextLabel)
  setContextLabel(ctx: Context, { label }: LabelActions.SetContextLabel) {
    // The fixed id replaces the label's own, so its marker can be removed without knowing which
    // structure was named.
    ctx.patchState({ contextLabel: { ...label, id: CONTEXT_LABEL_ID } });
  }
  @Action(LabelActions.RemoveContextLabel)
  removeContextLabel(ctx: Context) {
    deleteMarkers([{ id: CONTEXT_LABEL_ID }]);
    ctx.patchState({ contextLabel: null });
  }
  @Action(LabelActions.EnableContextLabel)
  enableContextLabel(
    ctx: Context,
    { enable, enableInfo, enableActions }: LabelActions.EnableContextLabel,
  ) {
    ctx.patchState({ enableContextLabel: { enable, enableInfo, enableActions } });
  }

  // How labels show

  @Action(LabelActions.SelectLabel)
  selectLabel(ctx: Context, { label }: LabelActions.SelectLabel) {
    const selectedLabel = label?.id ?? null;
    // Selecting the same id again leaves the state alone, so nothing that watches it is told.
    if (selectedLabel !== ctx.getState().selectedLabel) ctx.patchState({ selectedLabel });
  }
  @Action(LabelActions.SetLabelScale)
  setLabelScale(ctx: Context, { scale }: LabelActions.SetLabelScale) {
    ctx.patchState({ labelScale: scale });
  }
  @Action(LabelActions.SetLabelsCollapsed)
  setLabelsCollapsed(ctx: Context, { collapsed, collapsedMode }: LabelActions.SetLabelsCollapsed) {
    ctx.patchState({ labelsCollapsed: collapsed, labelsCollapsedMode: collapsedMode });
  }
  @Action(LabelActions.SetDraggable)
  setDraggable(ctx: Context, { draggable }: LabelActions.SetDraggable) {
    // Copied, so the caller can change its object later without touching the state.
    ctx.patchState({ draggable: { ...draggable } });
  }
  @Action(LabelActions.Reset)
  reset(ctx: Context) {
    deleteMarkers([{ id: CONTEXT_LABEL_ID }, ...ctx.getState().labels]);
  }

  private find(labelId: string): StoryLabel[] {
    // Where chapters share the id, the selected chapter's label wins; a list of one or none suits
    // `change`.
    const label = this.store.selectSnapshot(getLabel(labelId));
    return label ? [label] : [];
  }
}

/** With `record`, as a step that the user can undo. */
function replace(ctx: Context, labels: StoryLabel[], record = true) {
  // Must be read before the patch below, or both differences would compare the new list with
  // itself.
  const earlier = ctx.getState().labels;
  ctx.patchState({ labels });
  if (!record) return undefined;
  // For a removal, `forward` takes the label out and `inverse` brings it back. The step keeps the
  // type of `PatchLabels`, so that action must go on accepting what `diffLabels` makes.
  return storeUndoStep(ctx, [
    {
      forward: diffLabels(earlier, labels),
      inverse: diffLabels(labels, earlier),
      patchAction: LabelActions.PatchLabels.type,
    },
  ]);
}

function change(ctx: Context, chosen: StoryLabel[], fields: Partial<StoryLabel>): StoryLabel[] {
  // Keys tell chapters apart, so a label with the same id in another chapter keeps its fields.
  const keys = new Set(chosen.map(getLabelKey));
  return ctx
    .getState()
    .labels.map((label) => (keys.has(getLabelKey(label)) ? { ...label, ...fields } : label));
}

const isSame = (one: StoryLabel, other: StoryLabel) => getLabelKey(one) === getLabelKey(other);

/**
 * Comparing as text makes two arrays with equal numbers count as the same place: both give
 * '1,2,3'. A label that gains its first `pos` has moved, since 'undefined' differs from that.
 */
const hasMoved = (one: StoryLabel, other: StoryLabel) =>
  one.objectId !== other.objectId || `${one.pos}` !== `${other.pos}`;

/** Whoever asks before the label is drawn there learns its new place. */
function moveMarker(label: StoryLabel): void {
  const { markers } = Orvex.scene;
  // A label that isn't drawn gets no marker here. `hasOwn` keeps an id such as 'constructor' from
  // being found on the prototype.
  if (!Object.hasOwn(markers.markers, label.id)) return;
  // The old marker must go first: both have the same id, so deleting afterwards would hit the new
  // one.
  markers.delete(label.id);
  markers.create(label as Parameters<typeof markers.create>[0]);
}

/**
 * Asks for no more than ids, so the context label can be named without being at hand. It also
 * passes on ids of labels that were never drawn.
 */
function deleteMarkers(labels: { id: string }[]): void {
  for (const { id } of labels) Orvex.scene.markers.delete(id);
}
