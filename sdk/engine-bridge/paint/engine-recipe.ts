/*
 * Describes paint in the engine's own units and answers questions about it: whether two recipes
 * are equal, how they sort, and what an object of the scene wears now. Equality, the search by
 * index and the removal of duplicates rest on one canonical text, so they agree on what counts as
 * the same.
 */
import { FresnelList } from './fresnel-settings';

/**
 * A value of false ranks like a missing one, but isEqual tells the two apart: the text keeps false
 * and drops undefined.
 */
export type EngineScalar = number | FresnelList<number> | false;
export type EngineColor = number[] | FresnelList<number[]> | false;

/** Paint as the engine takes it: plain numbers are shares of 1. */
export class EngineRecipe {
  tintColor?: EngineColor;
  saturation?: EngineScalar;
  contrast?: EngineScalar;
  brightness?: EngineScalar;
  opacity?: EngineScalar;
  steady?: boolean;

  constructor(recipe: EngineRecipe) {
    const { tintColor, saturation, contrast, brightness, opacity, steady } = recipe;
    Object.assign(this, { tintColor, saturation, contrast, brightness, opacity, steady });
  }

  static isFresnel(value: unknown): value is FresnelList<unknown> {
    // Length tells the two list forms apart: five entries here, three for a colour.
    return Array.isArray(value) && value.length === 5;
  }

  /** The engine holds some colours as arrays of floats. */
  static isColor(value: unknown): value is number[] {
    return (Array.isArray(value) || value instanceof Float32Array) && value.length === 3;
  }

  static isEqual(a: EngineRecipe | null | undefined, b: EngineRecipe | null | undefined): boolean {
    // A missing recipe equals nothing, not even another missing one.
    return !!a && !!b && toCanonicalText(a) === toCanonicalText(b);
  }

  static isRealRecipe(recipe: EngineRecipe | null | undefined): boolean {
    if (!recipe) return false;
    const { brightness, contrast, opacity, saturation, tintColor } = recipe;
    // Zero counts as real paint; steady alone does not.
    return [brightness, contrast, opacity, saturation, tintColor].some(
      (value) => value != null && value !== false,
    );
  }

  /** In degrees; below all others without a tint. */
  static hue({ tintColor }: EngineRecipe): number {
    if (!tintColor) return -10;
    const [r, g, b] = tintColor as number[];
    const max = Math.max(r, g, b);
    const delta = max - Math.min(r, g, b);
    let sextant: number;
    // Blue, [0, 0, 1], gives 4 and so 240 degrees. [1, 0, 0.5] gives -0.5, thus -30, which wraps
    // round to 330.
    if (max === r) sextant = (g - b) / delta;
    else if (max === g) sextant = 2 + (b - r) / delta;
    else sextant = 4 + (r - g) / delta;
    const degrees = sextant * 60;
    return degrees < 0 ? degrees + 360 : degrees;
  }

  /** Sorts by hue, then by how strong the paint is. */
  static compare(a: EngineRecipe | null | undefined, b: EngineRecipe | null | undefined): number {
    if (!a || !b) return 0;
    // Each member decides only where those before it tie. A cleared opacity ranks as 1, the other
    // cleared values as 0.
    return (
      EngineRecipe.hue(a) - EngineRecipe.hue(b) ||
      rank(a.opacity, 1) - rank(b.opacity, 1) ||
      rank(a.saturation) - rank(b.saturation) ||
      rank(a.brightness) - rank(b.brightness) ||
      rank(a.contrast) - rank(b.contrast)
    );
  }

  static generateUniqueRecipes<T extends EngineRecipe>(recipes: T[]): T[] {
    const seen = new Set<string>();
    return recipes.filter((recipe) => {
      const text = toCanonicalText(recipe);
      // The set that add returns is truthy, so the first of several equal recipes stays.
      return !seen.has(text) && seen.add(text);
    });
  }

  static recipeIndexOf(recipes: EngineRecipe[], recipe: EngineRecipe): number {
    return recipes.findIndex((other) => EngineRecipe.isEqual(other, recipe));
  }
}

/** What an object of the scene wears now. Groups wear nothing. */
export function getColorRecipe(engine: typeof Orvex, objectId: string): EngineRecipe | null {
  const object = engine.scene.objects[objectId];
  if (!(object instanceof engine.scene.Object)) return null;
  const { tintColor, brightness, saturation, contrast, opacity } =
    object.getProperties() as EngineRecipe;
  // An object without a tint reads as white, not as false.
  return { tintColor: tintColor || [1, 1, 1], brightness, saturation, contrast, opacity };
}

function toCanonicalText(recipe: EngineRecipe): string {
  // Sorted keys make the text independent of the order in which fields were set.
  return JSON.stringify(
    Object.fromEntries(Object.entries(recipe).sort(([a], [b]) => (a < b ? -1 : 1))),
  );
}

/** A value that changes with the angle of view counts as its centre's. */
function rank(value: EngineScalar | undefined, cleared = 0): number {
  if (value == null || value === false) return cleared;
  return typeof value === 'number' ? value : value[0];
}
