/*
 * Carries requests to the paint state, each with what its handler needs. NGXS matches actions to
 * handlers by the static type, so no two may share the same string. Palettes are addressed by id,
 * and the actions that set lists replace what was there instead of adding to it.
 */
import { EngineRecipe } from '../paint/engine-recipe';
import { PaintRecipe } from '../paint/paint-recipe';
import { PaintBrushMode, Palette } from './edit-paint.model';

export class SetColorRecipe {
  static readonly type = '[Edit Paint] Set Color Recipe';
  constructor(readonly colorRecipe: PaintRecipe) {}
}

export class SetPaintBrushMode {
  static readonly type = '[Edit Paint] Set Paint Brush Mode';
  constructor(readonly brushMode: PaintBrushMode) {}
}

export class ClearCurrentRecipe {
  static readonly type = '[Edit Paint] Clear Current Recipe';
}

export class ResetPaint {
  static readonly type = '[Edit Paint] Reset Paint';
}

export class AddRecentRecipe {
  static readonly type = '[Edit Paint] Add Recent Recipe';
  constructor(readonly recipe: EngineRecipe) {}
}

/**
 * Null or nothing empties the list.
 */
export class SetRecentRecipes {
  static readonly type = '[Edit Paint] Set Recent Recipes';
  constructor(readonly recipes?: EngineRecipe[] | null) {}
}

export class ResetStoryRecipes {
  static readonly type = '[Edit Paint] Reset Story Recipes';
}

/**
 * Leaves other chapters as they are. Without recipes, this one gets an empty list.
 */
export class SetStoryRecipesForChapter {
  static readonly type = '[Edit Paint] Set Story Recipes For Chapter';
  constructor(
    readonly chapterId: string,
    readonly recipes?: EngineRecipe[] | null,
  ) {}
}

/**
 * An id in the given palette isn't kept, as the handler makes a new one.
 */
export class AddPalette {
  static readonly type = '[Edit Paint] Add Palette';
  constructor(readonly palette: Palette) {}
}

export class RemovePalette {
  static readonly type = '[Edit Paint] Remove Palette';
  constructor(readonly paletteId: string) {}
}

/**
 * The id tells which palette is replaced, and the rest replaces it whole.
 */
export class UpdatePalette {
  static readonly type = '[Edit Paint] Update Palette';
  constructor(readonly palette: Palette) {}
}

export class SetPalettes {
  static readonly type = '[Edit Paint] Set Palettes';
  constructor(readonly palettes?: Palette[] | null) {}
}

export class AddRecipeToPalette {
  static readonly type = '[Edit Paint] Add Recipe to Palette';
  constructor(
    readonly recipe: EngineRecipe,
    readonly paletteId: string,
  ) {}
}

/**
 * Sets the palette to open if that is given, false included; null or nothing flips it.
 */
export class TogglePalette {
  static readonly type = '[Edit Paint] Toggle Palette';
  constructor(
    readonly paletteId: string,
    readonly open?: boolean | null,
  ) {}
}
