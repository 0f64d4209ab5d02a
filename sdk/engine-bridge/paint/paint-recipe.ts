/*
 * Keeps paint in percent, as people set it, and translates it to and from the engine's shares of
 * 1. Going out, a setting that changes with the view becomes a list of five; coming back, the list
 * is checked for finite numbers and becomes a setting again. Both ways leave undefined and false
 * distinct, and merging relies on that. The functions are static, so plain objects of the same
 * shape will do as recipes.
 */
import { EngineRecipe, EngineScalar } from './engine-recipe';
import {
  ColorFresnelSetting,
  FresnelList,
  isFresnelSetting,
  ScalarFresnelSetting,
} from './fresnel-settings';

export type PaintScalar = number | ScalarFresnelSetting | false;
export type PaintColor = number[] | ColorFresnelSetting | false;

export type ScalarName = 'saturation' | 'contrast' | 'brightness' | 'opacity';

/** How an object is painted. What is absent stays as it is, false takes the paint off. */
export class PaintRecipe {
  /** Red, green and blue, from 0 to 1. */
  tintColor?: PaintColor;
  /** In percent, like all that follow. */
  saturation?: PaintScalar;
  contrast?: PaintScalar;
  brightness?: PaintScalar;
  opacity?: PaintScalar;
  /** People have chosen to see it before all else: no animation fades it. */
  steady?: boolean;
  /** For people. */
  label?: string;

  /**
   * Takes just these seven members, whatever else the object carries. Absent ones become own keys
   * that hold undefined, so spreading one recipe over another would wipe out members; mergeRecipes
   * filters them for that reason.
   */
  constructor(recipe: PaintRecipe) {
    const { tintColor, saturation, contrast, brightness, opacity, steady, label } = recipe;
    Object.assign(this, { tintColor, saturation, contrast, brightness, opacity, steady, label });
  }

  /**
   * The label has no counterpart here and is lost on the way.
   */
  static toEngine(recipe: PaintRecipe): EngineRecipe {
    return {
      tintColor: colorToEngine(recipe.tintColor),
      saturation: scalarToEngine(recipe.saturation),
      brightness: scalarToEngine(recipe.brightness),
      contrast: scalarToEngine(recipe.contrast),
      opacity: scalarToEngine(recipe.opacity),
      steady: recipe.steady,
    };
  }

  /**
   * Numbers may come back slightly off: 55 returns as 55.00000000000001, so compare with a
   * tolerance.
   */
  static fromEngine(recipe: EngineRecipe): PaintRecipe {
    return new PaintRecipe({
      tintColor: colorFromEngine(recipe.tintColor),
      saturation: toPercentOrFresnel(recipe, 'saturation'),
      contrast: toPercentOrFresnel(recipe, 'contrast'),
      brightness: toPercentOrFresnel(recipe, 'brightness'),
      opacity: toPercentOrFresnel(recipe, 'opacity'),
      steady: recipe.steady,
    });
  }

  /** The update's members replace those of the base. */
  static mergeRecipes(base: PaintRecipe | null | undefined, update: PaintRecipe): PaintRecipe {
    // False passes the filter and so can take off the paint of the base; undefined does not.
    const given = Object.entries(update).filter(([, value]) => value !== undefined);
    return new PaintRecipe({ ...base, ...Object.fromEntries(given) });
  }

  static isFresnel = isFresnelSetting;

  /**
   * Read while the class is being set up, so the module of EngineRecipe must have run before this
   * one.
   */
  static isColor = EngineRecipe.isColor;

  /**
   * Absent members count as real too, so an empty recipe gives true and only one with false in all
   * five gives false.
   */
  static isRealRecipe(recipe: PaintRecipe): boolean {
    const { tintColor, saturation, contrast, brightness, opacity } = recipe;
    return [tintColor, saturation, contrast, brightness, opacity].some((value) => value !== false);
  }

  static modifiesSaturation = ({ saturation }: PaintRecipe) => modifies(saturation);
  static modifiesContrast = ({ contrast }: PaintRecipe) => modifies(contrast);
  static modifiesBrightness = ({ brightness }: PaintRecipe) => modifies(brightness);
  /**
   * Unlike the others, zero counts here, as an opacity of 0 hides the object.
   */
  static modifiesOpacity = ({ opacity }: PaintRecipe) =>
    typeof opacity === 'number' || isFresnelSetting(opacity);
}

/** Plain numbers of the engine are shares of 1. */
export function toPercentOrFresnel(
  recipe: EngineRecipe,
  name: ScalarName,
): PaintScalar | undefined {
  const value = recipe[name];
  if (value === false) return false;
  // NaN and infinity become undefined, which leaves the member out instead of taking paint off.
  if (typeof value === 'number') return Number.isFinite(value) ? value * 100 : undefined;
  return isFresnel(value)
    ? new ScalarFresnelSetting(readFresnel(value as FresnelList<number>))
    : undefined;
}

function colorFromEngine(color: EngineRecipe['tintColor']): PaintColor | undefined {
  if (color === false) return false;
  // One bad channel drops the whole colour. The spread also turns a typed array of the engine into
  // a plain one.
  if (EngineRecipe.isColor(color)) return color.every(Number.isFinite) ? [...color] : undefined;
  return isFresnel(color)
    ? new ColorFresnelSetting(readFresnel(color as FresnelList<number[]>))
    : undefined;
}

/**
 * flat opens the colours inside the list, so [[1, 0, 0], [0, 0, 1], 0.5, 0.1, 2] is checked as
 * nine numbers, and a scalar list as five.
 */
function isFresnel(value: unknown): value is FresnelList<unknown> {
  return EngineRecipe.isFresnel(value) && value.flat().every(Number.isFinite);
}

/**
 * The places in the list are fixed: centre, edge, their two biases, then power.
 */
function readFresnel<T>([center, edge, centerBias, edgeBias, power]: FresnelList<T>) {
  return { center, edge, centerBias, edgeBias, power };
}

function colorToEngine(color: PaintColor | undefined): EngineRecipe['tintColor'] {
  if (color === false) return false;
  // A copy, so that later changes to the engine's array don't reach the recipe.
  if (EngineRecipe.isColor(color)) return [...color];
  return isFresnelSetting(color) ? ColorFresnelSetting.toEngine(color) : undefined;
}

function scalarToEngine(value: PaintScalar | undefined): EngineScalar | undefined {
  if (value === false) return false;
  if (typeof value === 'number') return value / 100;
  return isFresnelSetting(value) ? ScalarFresnelSetting.toEngine(value) : undefined;
}

/**
 * False, undefined and 0 all mean no change.
 */
function modifies(value: PaintScalar | undefined): boolean {
  return (typeof value === 'number' && value !== 0) || isFresnelSetting(value);
}
