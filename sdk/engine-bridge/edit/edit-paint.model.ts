import { StateToken } from '@ngxs/store';
import { EngineRecipe } from '../paint/engine-recipe';
import { RedTintRecipe } from '../paint/paint-presets';
import { PaintRecipe } from '../paint/paint-recipe';

export enum PaintBrushMode {
  Modify,
  Replace,
}

/** A collection of recipes that the user keeps. */
export interface Palette {
  id: string;
  recipes: EngineRecipe[];
  open: boolean;
  [member: string]: unknown;
}

/** The paint tool of the editor. */
export interface EditPaintStateModel {
  /** What the tool applies. */
  currentRecipe: PaintRecipe | null;
  brushMode: PaintBrushMode;
  /** By chapter id. */
  storyRecipes: Record<string, EngineRecipe[]>;
  /** The newest comes first. */
  recentRecipes: EngineRecipe[];
  /** Those of all chapters, sorted. */
  uniqueStoryRecipes: EngineRecipe[];
  palettes: Palette[];
}

export const EDIT_PAINT = new StateToken<EditPaintStateModel>('editPaint');

export const EditPaintStateDefaults: EditPaintStateModel = {
  currentRecipe: RedTintRecipe,
  brushMode: PaintBrushMode.Replace,
  storyRecipes: {},
  recentRecipes: [],
  uniqueStoryRecipes: [],
  palettes: [],
};
