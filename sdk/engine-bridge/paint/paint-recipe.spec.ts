/*
 * Checks the way between recipes in percent and the engine's shares of 1, and the helpers that
 * merge, compare and sort recipes. A recipe goes through toEngine, fromEngine or both, and what
 * comes out is held against plain objects. Absent, false and zero are kept apart throughout, since
 * each means something else. The last case puts objects into the global scene and has to remove
 * them itself.
 */
import { EngineRecipe, getColorRecipe } from './engine-recipe';
import { ColorFresnelSetting } from './fresnel-settings';
import { FadeRecipe, OriginalRecipe, RedTintRecipe } from './paint-presets';
import { PaintRecipe } from './paint-recipe';

describe('PaintRecipe', () => {
  // The two ends differ in colour and in bias, so a swap of centre and edge in either direction
  // would show.
  const tint = new ColorFresnelSetting({
    center: [1, 0, 0],
    edge: [0, 0, 1],
    centerBias: 0.5,
    edgeBias: 0.1,
    power: 2,
  });

  it.each([
    ['absent stays absent', { opacity: 40 }, { opacity: 0.4 }],
    [
      'false stays false',
      OriginalRecipe,
      { tintColor: false, saturation: false, contrast: false, brightness: false, opacity: false },
    ],
    [
      'numbers become shares, settings that change with the view become lists',
      FadeRecipe,
      {
        tintColor: [0, 0, 0],
        saturation: -1,
        contrast: false,
        brightness: 0.55,
        opacity: [0, 1, 1, 0, 1],
      },
    ],
    ['so do colours', { tintColor: tint }, { tintColor: [[1, 0, 0], [0, 0, 1], 0.5, 0.1, 2] }],
  ])('translates for the engine: %s', (_, recipe, expected) => {
    // toEqual passes over undefined members, so the first row holds although toEngine writes all
    // six keys.
    expect(PaintRecipe.toEngine(recipe)).toEqual(expected);
  });

  it('comes back from the engine without its label', () => {
    const roundTrip = (recipe: PaintRecipe) => PaintRecipe.fromEngine(PaintRecipe.toEngine(recipe));
    // 55 / 100 * 100 is not quite 55 in floating point, while -100 comes back exactly.
    expect(roundTrip(FadeRecipe)).toEqual({
      ...FadeRecipe,
      brightness: 55.00000000000001,
      label: undefined,
    });
    expect(roundTrip({ tintColor: tint })).toEqual({ tintColor: tint });
    // toEqual tells a Float32Array from an array, so this also asks for a copy into a plain one.
    const white = new Float32Array([1, 1, 1]) as unknown as number[];
    expect(PaintRecipe.fromEngine({ tintColor: white })).toEqual({ tintColor: [1, 1, 1] });
  });

  it('leaves out what embedding pages send in place of numbers', () => {
    // One NaN makes the whole colour unusable, but the good saturation beside it still gets
    // through as -100.
    const recipe = { tintColor: [1, NaN, 0], opacity: NaN, saturation: -1 };
    expect(PaintRecipe.fromEngine(recipe)).toEqual({ saturation: -100 });
  });

  it('merges what the update holds, false too', () => {
    // An undefined member must not wipe out the 5 of the base, while false has to replace the 40.
    const update = { opacity: false, saturation: undefined } as const;
    const base = { tintColor: [1, 0, 0], opacity: 40, saturation: 5 };
    const merged = { tintColor: [1, 0, 0], opacity: false, saturation: 5 };
    expect(PaintRecipe.mergeRecipes(base, update)).toEqual(merged);
    expect(base.opacity).toBe(40);
    // Without a base the update stands alone.
    expect(PaintRecipe.mergeRecipes(null, update)).toEqual({ opacity: false });
  });

  it('tells what a recipe changes', () => {
    // An empty recipe counts as real: only false in all five members means that nothing is
    // painted.
    expect([OriginalRecipe, {}, RedTintRecipe].map(PaintRecipe.isRealRecipe)).toEqual([
      false,
      true,
      true,
    ]);
    // Zero and false change nothing, but any number counts for opacity, even a full 100.
    const recipe = { saturation: 0, brightness: -5, opacity: 100, contrast: false } as const;
    expect(PaintRecipe.modifiesSaturation(recipe)).toBe(false);
    expect(PaintRecipe.modifiesContrast(recipe)).toBe(false);
    expect(PaintRecipe.modifiesBrightness(recipe)).toBe(true);
    expect(PaintRecipe.modifiesOpacity(recipe)).toBe(true);
    expect(PaintRecipe.modifiesOpacity(FadeRecipe)).toBe(true);
  });
});

describe('EngineRecipe', () => {
  // No colour gives -10, which is below the 0 of red and so has a place of its own.
  it.each([
    [[1, 0, 0], 0],
    [[1, 1, 0], 60],
    [[0, 0.5, 1], 210],
    [[1, 0, 1], 300],
    [false, -10],
  ] as const)('the hue of %j is %d', (tintColor, hue) => {
    // The table is readonly, so each colour is copied into an array that can be changed; false
    // passes through as it is.
    expect(EngineRecipe.hue({ tintColor: tintColor && [...tintColor] })).toBe(hue);
  });

  it('compares by what is there, whatever the order', () => {
    const bright = { brightness: 0.5, contrast: 0.1 };
    const same = { tintColor: undefined, contrast: 0.1, brightness: 0.5 };
    expect(EngineRecipe.isEqual(bright, same)).toBe(true);
    expect(EngineRecipe.isEqual(bright, { brightness: 0.5 })).toBe(false);
    // Two missing recipes do not count as equal.
    expect(EngineRecipe.isEqual(undefined, undefined)).toBe(false);
    const dark = { brightness: -0.5 };
    // Of two equal recipes the first stays, and the order is kept.
    expect(EngineRecipe.generateUniqueRecipes([bright, dark, same])).toEqual([bright, dark]);
    expect(EngineRecipe.recipeIndexOf([dark, bright], same)).toBe(1);
    expect(EngineRecipe.isRealRecipe({ opacity: false })).toBe(false);
    expect(EngineRecipe.isRealRecipe(dark)).toBe(true);
  });

  it('sorts by hue, then by opacity, where none counts as full', () => {
    const blue = { tintColor: [0, 0, 1] };
    const red = { tintColor: [1, 0, 0], opacity: false } as EngineRecipe;
    const faintRed = { tintColor: [1, 0, 0], opacity: 0.5 };
    const plain = { brightness: 1 };
    // The hues are -10 for plain, 0 for both reds and 240 for blue; between the reds 0.5 comes
    // before false, which counts as 1.
    const sorted = [blue, red, faintRed, plain].sort(EngineRecipe.compare);
    expect(sorted).toEqual([plain, faintRed, red, blue]);
  });

  it('reads what an object wears', () => {
    const objects = Orvex.scene.objects;
    objects['leaf'] = new Orvex.scene.Object({ objectId: 'leaf' });
    objects['group'] = new Orvex.scene.Group({ objectId: 'group' });
    expect(getColorRecipe(Orvex, 'leaf')).toEqual({
      tintColor: new Float32Array([1, 1, 1]),
      brightness: 0,
      saturation: 0,
      contrast: 0,
      opacity: 1,
    });
    // A group has no colour of its own and answers like an id that isn't there.
    expect(getColorRecipe(Orvex, 'group')).toBeNull();
    expect(getColorRecipe(Orvex, 'gone')).toBeNull();
    delete objects['leaf'];
    delete objects['group'];
  });
});
