import { createSelector, StateToken } from '@ngxs/store';
import { getSelectedChapterId } from '../chapters/story-chapters.selectors';

interface LabelsStateModel {
  labels: { id: string; chapterId: string }[];
}

const LABELS = new StateToken<LabelsStateModel>('labels');
const getState = createSelector([LABELS], (state: LabelsStateModel = { labels: [] }) => state);

/** Those of the selected chapter. */
export const getChapterLabels = createSelector(
  [getState, getSelectedChapterId],
  ({ labels }, selectedId) => labels.filter(({ chapterId }) => chapterId === selectedId),
);
