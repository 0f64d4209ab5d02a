/*
 * Keeps one registry of named colour and opacity modifiers for the whole engine. Registering
 * unpacks a content record into a modifier for each known bit. Putting a recipe on an object hands
 * these over under keys made of the recipe's name and the channel, and the same keys take them off
 * again. Packing goes the other way, for plain modifiers alone.
 */
import { ColorFresnel, ScalarFresnel } from '../../render/plexora';
import { log } from '../core/log';
import type { ColorModifier } from './object-appearance';
import { isFresnel } from './property-values';
import { scene } from './scene';

/** Modifiers as content stores them: a bit for each that is there, and the numbers of all in a row. */
export interface ColorRecipeRecord {
  channels?: number;
  mods?: number[];
  /**
   * Uses the same bits as channels, but here the tint takes nine numbers and the other channels
   * take five each.
   */
  fresnelChannels?: number;
  fresnelMods?: number[];
}

interface RecipeModifier {
  applyTo: ColorModifier['applyTo'] | 'opacity';
  /**
   * A number, three numbers for a tint, or a Fresnel object.
   */
  value: any;
}

/**
 * Split in two because objects take colour and opacity through different setters.
 */
interface Recipe {
  colorMods: RecipeModifier[];
  opacityMods: RecipeModifier[];
}

const TAG = 'Orvex.scene.color-recipes';

/** In the order in which their numbers are stored. */
const CHANNELS = [
  { bit: 16, applyTo: 'tintColor' },
  { bit: 8, applyTo: 'saturation' },
  { bit: 4, applyTo: 'contrast' },
  { bit: 2, applyTo: 'brightness' },
  { bit: 1, applyTo: 'opacity' },
] as const;

const recipes = new Map<string, Recipe>();

/** Named looks that can be put on an object and taken off again. */
export const colorRecipes = {
  // The first recipe under a name stays: a second one is logged and dropped.
  registerRecipe(name: string, record: ColorRecipeRecord): void {
    if (recipes.has(name)) return log.error(TAG, `Color mod recipe already exists : ${name}`);
    const { channels = 0, mods = [], fresnelChannels = 0, fresnelMods = [] } = record;
    // Fresnels come last, so where a channel has both kinds, setObjectRecipe sets the Fresnel
    // after the plain one, under the same key.
    const modifiers = [...unpack(channels, mods), ...unpackFresnels(fresnelChannels, fresnelMods)];
    recipes.set(name, {
      colorMods: modifiers.filter(({ applyTo }) => applyTo !== 'opacity'),
      opacityMods: modifiers.filter(({ applyTo }) => applyTo === 'opacity'),
    });
  },

  getRecipes(): string[] {
    return [...recipes.keys()];
  },

  // The copy is shallow: both arrays are still the registry's own, so changing them changes the
  // recipe.
  getRecipeMods(name: string): Recipe | undefined {
    const recipe = recipes.get(name);
    if (!recipe) log.error(TAG, `No such color recipe : ${name}`);
    return recipe && { ...recipe };
  },

  /** Objects keep what they wear. */
  removeRecipe(name: string): void {
    // setObjectRecipe ignores names that aren't registered, so a recipe has to be taken off its
    // objects before it is removed.
    recipes.delete(name);
  },
  clearRecipes(): void {
    recipes.clear();
  },

  setObjectRecipe(objectId: string, name: string, on: boolean): void {
    const object = scene.objects[objectId];
    const recipe = recipes.get(name);
    if (!object?.isLeaf() || !recipe) return;
    for (const { applyTo, value } of recipe.colorMods) {
      const modifier = on ? ({ applyTo, value } as ColorModifier) : null;
      object.setColorModifier(`${name}_${applyTo}`, modifier);
    }
    for (const { applyTo, value } of recipe.opacityMods) {
      object.setOpacityModifier(`${name}_${applyTo}`, on ? { value } : null);
    }
  },

  /** Whether the object wears the recipe. */
  hasTarget(name: string, objectId: string): boolean {
    const object = scene.objects[objectId];
    if (!object?.isLeaf() || !recipes.has(name)) return false;
    const modifierNames = [...object.colorModifiers.keys(), ...object.opacityModifiers.keys()];
    return modifierNames.some((modifier) => modifier.startsWith(name));
  },

  /** The plain modifiers, as content stores them. */
  createConfigFromMods({
    colorMods,
    opacityMods,
  }: Recipe): Required<Pick<ColorRecipeRecord, 'channels' | 'mods'>> {
    let channels = 0;
    const mods: number[] = [];
    // Colours before opacity keeps the order of CHANNELS, by which unpack reads the numbers back.
    for (const { applyTo, value } of [...colorMods, ...opacityMods]) {
      const channel = CHANNELS.find((each) => each.applyTo === applyTo);
      if (!channel || isFresnel(value)) continue;
      channels |= channel.bit;
      if (applyTo === 'tintColor') mods.push(value[0], value[1], value[2]);
      else mods.push(typeof value === 'number' ? value : value[0]);
    }
    return { channels, mods };
  },

  serializeRecipe(name: string): ColorRecipeRecord | undefined {
    const mods = colorRecipes.getRecipeMods(name);
    return mods && colorRecipes.createConfigFromMods(mods);
  },
};

/**
 * Walks the channels in stored order with one cursor. For channels 17 and the numbers 1, 1, 1,
 * 0.5, the tint takes the first three and leaves next at 3, so opacity reads 0.5. Where numbers
 * are missing, the value is undefined or the tint is shorter.
 */
function unpack(channels: number, numbers: number[]): RecipeModifier[] {
  let next = 0;
  return CHANNELS.filter(({ bit }) => channels & bit).map(({ applyTo }) => {
    if (applyTo !== 'tintColor') return { applyTo, value: numbers[next++] };
    next += 3;
    return { applyTo, value: numbers.slice(next - 3, next) };
  });
}

/** Each has its two ends, then the biases at both and the power. */
function unpackFresnels(channels: number, numbers: number[]): RecipeModifier[] {
  let next = 0;
  // The start is read before the second argument moves next, so each call goes on where the last
  // one ended.
  const take = (count: number) => numbers.slice(next, (next += count));
  return CHANNELS.filter(({ bit }) => channels & bit).map(({ applyTo }) => {
    if (applyTo === 'tintColor') {
      const [center, edge] = [take(3), take(3)];
      const [centerBias, edgeBias, power] = take(3);
      return { applyTo, value: new ColorFresnel(center, edge, centerBias, edgeBias, power) };
    }
    const [center, edge, centerBias, edgeBias, power] = take(5);
    return { applyTo, value: new ScalarFresnel(center, edge, centerBias, edgeBias, power) };
  });
}
