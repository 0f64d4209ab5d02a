/*
 * Reads the label slice, from single settings to the labels of the selected chapter and what their
 * pins say. The selectors build on `getState` and on one another, so NGXS recomputes one when its
 * inputs change. Those made by a function with parameters are new at each call, so their memory
 * lasts as long as the caller keeps the selector.
 */
import { createSelector } from '@ngxs/store';
import { getSelectedChapterId } from '../chapters/story-chapters.selectors';
import { LABELS, LabelsStateDefaults, LabelsStateModel } from './labels.model';
import { PinType, SequentialType, StoryLabel } from './story-label';

const LETTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ';

/**
 * The default stands in while the slice has no state yet, so the selectors below can destructure
 * without a check.
 */
const getState = createSelector([LABELS], (state: LabelsStateModel = LabelsStateDefaults) => state);

export const getLabels = createSelector([getState], ({ labels }) => labels);
export const getLabelsCollapsed = createSelector(
  [getState],
  ({ labelsCollapsed }) => labelsCollapsed,
);
export const getLabelsCollapsedMode = createSelector(
  [getState],
  ({ labelsCollapsedMode }) => labelsCollapsedMode,
);
export const getLabelsDraggable = createSelector([getState], ({ draggable }) => draggable);
export const getLabelScale = createSelector([getState], ({ labelScale }) => labelScale);

export const getSelectedLabelId = createSelector([getState], ({ selectedLabel }) => selectedLabel);
/**
 * The inputs must stay in the order of `findLabel`'s parameters: labels, id, chapter.
 */
export const getSelectedLabel = createSelector(
  [getLabels, getSelectedLabelId, getSelectedChapterId],
  findLabel,
);
export const getLabel = (labelId: string) =>
  createSelector([getLabels, getSelectedChapterId], (labels, chapterId) =>
    findLabel(labels, labelId, chapterId),
  );

export const getContextLabel = createSelector([getState], ({ contextLabel }) => contextLabel);
const getContextLabelFlags = createSelector(
  [getState],
  ({ enableContextLabel }) => enableContextLabel,
);
export const getEnableContextLabel = createSelector([getContextLabelFlags], ({ enable }) => enable);
export const getEnableContextLabelInfo = createSelector(
  [getContextLabelFlags],
  ({ enableInfo }) => enableInfo,
);
export const getEnableContextLabelActions = createSelector(
  [getContextLabelFlags],
  ({ enableActions }) => enableActions,
);

/** Those of the selected chapter, as all that follow. */
export const getChapterLabels = createSelector(
  [getLabels, getSelectedChapterId],
  (labels, selectedId) => labels.filter(({ chapterId }) => chapterId === selectedId),
);
/**
 * Letters and numbers are counted apart, in the order of the slice, so moving a label in the list
 * renumbers its pin.
 */
export const getChapterSequentialLabels = (type: SequentialType) =>
  createSelector([getChapterLabels], (labels) =>
    labels.filter(
      ({ pinType, sequentialType }) => pinType === PinType.Sequential && sequentialType === type,
    ),
  );

/** What a sequential pin says: a letter as long as there are any, or a number. Null for other pins. */
export const getLabelSequence = (label: StoryLabel) =>
  createSelector([getChapterSequentialLabels(label.sequentialType)], (labels) => {
    // Other pins aren't in the filtered list. Without this line their position would be -1, which
    // gives an empty string or 0 instead of null.
    if (label.pinType !== PinType.Sequential) return null;
    const position = labels.findIndex(({ id }) => id === label.id);
    // Position 0 gives 'A' or 1, position 25 gives 'Z' or 26. From position 26 on, `charAt` gives
    // an empty string.
    return label.sequentialType === SequentialType.Alphabetical
      ? LETTERS.charAt(position)
      : position + 1;
  });

/** Chapters may use the same ids: then the selected one means its own. */
function findLabel(
  labels: StoryLabel[],
  labelId: string | null,
  selectedChapterId: string | null,
): StoryLabel | null {
  const found = labels.filter(({ id }) => id === labelId);
  // With '1' in chapters b and a, in that order, and a selected, a's label is found although b's
  // comes first. If a has none, b's is returned.
  return found.find(({ chapterId }) => chapterId === selectedChapterId) ?? found[0] ?? null;
}
