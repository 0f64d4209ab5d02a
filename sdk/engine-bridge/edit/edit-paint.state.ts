/*
 * Holds the paint tool's recipe and brush mode, the recipes in use and the user's palettes. Recent
 * recipes and palettes are written to local storage along with the state, whereas story recipes
 * are only kept in the store. Adding, removing and changing palettes each build a new list and
 * dispatch SetPalettes, whose handler does the writing, so a new palette action should end there
 * as well.
 */
import { inject, Injectable } from '@angular/core';
import { Action, State, StateContext } from '@ngxs/store';
import { makeId } from '../../shell/ids/make-id';
import { StorageKey } from '../../shell/storage/storage-keys';
import { StorageService } from '../../shell/storage/storage.service';
import { EngineRecipe } from '../paint/engine-recipe';
import * as EditPaintActions from './edit-paint.actions';
import {
  EDIT_PAINT,
  EditPaintStateDefaults,
  EditPaintStateModel,
  Palette,
} from './edit-paint.model';

type Context = StateContext<EditPaintStateModel>;

const MOST_RECENT_RECIPES = 14;

@State<EditPaintStateModel>({ name: EDIT_PAINT, defaults: EditPaintStateDefaults })
@Injectable()
export class EditPaintState {
  private readonly storageService = inject(StorageService);

  // The tool

  @Action(EditPaintActions.SetColorRecipe)
  setColorRecipe(ctx: Context, { colorRecipe }: EditPaintActions.SetColorRecipe) {
    ctx.patchState({ currentRecipe: colorRecipe });
  }
  @Action(EditPaintActions.ClearCurrentRecipe)
  clearCurrentRecipe(ctx: Context) {
    ctx.patchState({ currentRecipe: null });
  }
  @Action(EditPaintActions.SetPaintBrushMode)
  setPaintBrushMode(ctx: Context, { brushMode }: EditPaintActions.SetPaintBrushMode) {
    ctx.patchState({ brushMode });
  }
  @Action(EditPaintActions.ResetPaint)
  resetPaint(ctx: Context) {
    ctx.setState(EditPaintStateDefaults);
  }

  // Recipes in use

  /** One that is there already stays where it is. */
  @Action(EditPaintActions.AddRecentRecipe)
  addRecentRecipe(ctx: Context, { recipe }: EditPaintActions.AddRecentRecipe) {
    const { recentRecipes } = ctx.getState();
    // Nothing is stored or patched for a known recipe, so using it again doesn't bring it to the
    // front.
    if (EngineRecipe.recipeIndexOf(recentRecipes, recipe) >= 0) return;
    // With 14 recipes there, a new one makes 15, and the cut drops the last, which is the oldest.
    this.keepRecentRecipes(ctx, [recipe, ...recentRecipes].slice(0, MOST_RECENT_RECIPES));
  }
  @Action(EditPaintActions.SetRecentRecipes)
  setRecentRecipes(ctx: Context, { recipes }: EditPaintActions.SetRecentRecipes) {
    // Null or nothing empties the list, in storage too. The copy keeps the action's own array out
    // of the state.
    this.keepRecentRecipes(ctx, [...(recipes ?? [])]);
  }
  @Action(EditPaintActions.ResetStoryRecipes)
  resetStoryRecipes(ctx: Context) {
    ctx.patchState({ storyRecipes: {} });
  }
  @Action(EditPaintActions.SetStoryRecipesForChapter)
  setStoryRecipes(ctx: Context, action: EditPaintActions.SetStoryRecipesForChapter) {
    const { chapterId, recipes } = action;
    // Repeats are removed twice: here within the chapter, and below across all chapters, since two
    // chapters may share a recipe.
    const unique = EngineRecipe.generateUniqueRecipes(recipes ?? []);
    const storyRecipes = { ...ctx.getState().storyRecipes, [chapterId]: unique };
    // Built from the new record and not from the state, which still has the chapter's former
    // recipes at this point.
    const all = EngineRecipe.generateUniqueRecipes(Object.values(storyRecipes).flat());
    // Sorting works in place, but flat has made a new list, so the chapters keep their own order.
    // Both fields are patched together and so can't be seen out of step.
    ctx.patchState({ storyRecipes, uniqueStoryRecipes: all.sort(EngineRecipe.compare) });
  }

  // Palettes

  @Action(EditPaintActions.SetPalettes)
  setPalettes(ctx: Context, action: EditPaintActions.SetPalettes) {
    // A deep copy, so later changes to the caller's palettes or their recipes don't reach the
    // state. It throws on members that can't be cloned, such as functions, before anything is
    // written.
    const palettes = structuredClone(action.palettes ?? []);
    this.storageService.setLocalItem(StorageKey.PaintPalettes, palettes);
    ctx.patchState({ palettes });
  }
  @Action(EditPaintActions.AddPalette)
  addPalette(ctx: Context, { palette }: EditPaintActions.AddPalette) {
    // The new id comes after the spread and so wins over one that the palette brings. Adding the
    // same palette twice gives two entries.
    const palettes = [...ctx.getState().palettes, { ...palette, id: makeId('palette') }];
    return ctx.dispatch(new EditPaintActions.SetPalettes(palettes));
  }
  @Action(EditPaintActions.RemovePalette)
  removePalette(ctx: Context, { paletteId }: EditPaintActions.RemovePalette) {
    const palettes = ctx.getState().palettes.filter(({ id }) => id !== paletteId);
    return ctx.dispatch(new EditPaintActions.SetPalettes(palettes));
  }
  @Action(EditPaintActions.UpdatePalette)
  updatePalette(ctx: Context, { palette }: EditPaintActions.UpdatePalette) {
    // Members that the new palette lacks are gone afterwards, as nothing is merged.
    return replacePalette(ctx, palette.id, () => palette);
  }
  @Action(EditPaintActions.AddRecipeToPalette)
  addRecipeToPalette(ctx: Context, { recipe, paletteId }: EditPaintActions.AddRecipeToPalette) {
    return replacePalette(ctx, paletteId, (palette) => ({
      ...palette,
      recipes: [...palette.recipes, recipe],
    }));
  }
  @Action(EditPaintActions.TogglePalette)
  togglePalette(ctx: Context, { paletteId, open }: EditPaintActions.TogglePalette) {
    // With ?? a given false closes the palette; || would take it for missing and flip. As this
    // ends in SetPalettes, storage also remembers what is open.
    return replacePalette(ctx, paletteId, (palette) => ({
      ...palette,
      open: open ?? !palette.open,
    }));
  }

  /**
   * Keeps storage and state alike, so changes to the recent recipes should go through here.
   */
  private keepRecentRecipes(ctx: Context, recentRecipes: EngineRecipe[]): void {
    this.storageService.setLocalItem(StorageKey.RecentRecipes, recentRecipes);
    ctx.patchState({ recentRecipes });
  }
}

/** Does nothing for a palette that isn't there. */
function replacePalette(ctx: Context, paletteId: string, replace: (palette: Palette) => Palette) {
  const { palettes } = ctx.getState();
  const index = palettes.findIndex(({ id }) => id === paletteId);
  if (index < 0) return undefined;
  // Makes a new array in which the palette keeps its place; the one in the state isn't touched.
  const replaced = palettes.with(index, replace(palettes[index]));
  // Returned so that the action that asked for the change is done only once SetPalettes is.
  return ctx.dispatch(new EditPaintActions.SetPalettes(replaced));
}
