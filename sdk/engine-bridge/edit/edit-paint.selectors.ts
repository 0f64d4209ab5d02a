/*
 * Reads the paint state, and derives from it the recipe in the engine's form and the recipes of a
 * chapter. The derived values are memoized and follow from the plain fields.
 */
import { createSelector } from '@ngxs/store';
import { getSelectedChapterId } from '../../story/chapters/story-chapters.selectors';
import { PaintRecipe } from '../paint/paint-recipe';
import { EDIT_PAINT, EditPaintStateDefaults, EditPaintStateModel } from './edit-paint.model';

/**
 * Falls back to the defaults while the store holds no paint state.
 */
const getState = createSelector(
  [EDIT_PAINT],
  (state: EditPaintStateModel = EditPaintStateDefaults) => state,
);

export const getCurrentRecipe = createSelector([getState], ({ currentRecipe }) => currentRecipe);
/**
 * Converted again only when the current recipe changes. Null when no recipe is set.
 */
export const getCurrentRecipeForEngine = createSelector([getCurrentRecipe], (recipe) =>
  recipe ? PaintRecipe.toEngine(recipe) : null,
);
export const getPaintBrushMode = createSelector([getState], ({ brushMode }) => brushMode);
export const getRecentRecipes = createSelector([getState], ({ recentRecipes }) => recentRecipes);
export const getStoryRecipes = createSelector([getState], ({ storyRecipes }) => storyRecipes);
export const getUniqueStoryRecipes = createSelector(
  [getState],
  ({ uniqueStoryRecipes }) => uniqueStoryRecipes,
);
export const getPalettes = createSelector([getState], ({ palettes }) => palettes);
/**
 * Undefined for a chapter whose recipes haven't been set.
 */
export const getCurrentChapterRecipes = createSelector(
  [getStoryRecipes, getSelectedChapterId],
  (recipes, chapterId) => recipes[chapterId ?? ''],
);
/**
 * Each call makes a new selector with its own memory, so keep the result rather than calling it
 * again for every read.
 */
export const getChapterRecipes = (chapterId: string) =>
  createSelector([getStoryRecipes], (recipes) => recipes[chapterId]);
