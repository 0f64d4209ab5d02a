import { createSelector } from '@ngxs/store';
import { getSelectedChapterId } from '../../story/chapters/story-chapters.selectors';
import { UNDO, UndoStateDefaults, UndoStateModel } from './undo.model';

/** A new one after each step, also after one that was taken back. */
export const getHistory = createSelector(
  [UNDO, getSelectedChapterId],
  ({ stacksForChapter }: UndoStateModel = UndoStateDefaults, chapterId) =>
    stacksForChapter.get(chapterId),
);

/** How many steps of the selected chapter can be undone. */
export const getUndoCount = createSelector(
  [getHistory],
  (history) => history?.undoStack.length ?? 0,
);
export const canUndo = createSelector([getUndoCount], (count) => count > 0);
export const canRedo = createSelector([getHistory], (history) => !!history?.redoStack.length);
