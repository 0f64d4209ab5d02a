/*
 * Checks colour recipes on their way from content record to object and back, then the set helpers.
 * The recipe tests register a recipe, put it on a cube from createCube and read the cube's
 * modifiers. Recipes, objects and spies outlive a test, so afterEach removes them and lets the
 * next test use the same names again.
 */
import { Orvex } from '../orvex';
import { ColorFresnel, ScalarFresnel } from '../../render/plexora';
import { startEngine } from '../start-for-tests';
import { createCube } from './cube-for-tests';

const { log, scene } = Orvex;
const { colorRecipes, sets } = scene;

beforeAll(startEngine);
// Vitest runs a function that beforeEach returns as cleanup, and the spy is itself a function:
// void keeps it from being returned.
beforeEach(() => void vi.spyOn(log, 'error').mockReturnValue());
afterEach(() => {
  colorRecipes.clearRecipes();
  scene.graph.destroySubtree(scene.rootObjects);
  vi.restoreAllMocks();
});

describe('colour recipes', () => {
  it('are unpacked, put on, taken off and packed again', () => {
    // 31 sets all five bits, 16 + 8 + 4 + 2 + 1. The tint takes the first three numbers;
    // saturation, contrast, brightness and opacity then take one each.
    const record = { channels: 31, mods: [1, 0, 0.5, 0.1, 0.2, 0.3, 0.4] };
    colorRecipes.registerRecipe('fade', record);
    const cube = createCube('cube');
    scene.createObject({ objectId: 'group', group: true });
    for (const objectId of ['cube', 'group', 'nobody']) {
      colorRecipes.setObjectRecipe(objectId, 'fade', true);
      // The group is no leaf and nobody has no object, so setObjectRecipe passes over both.
      expect(colorRecipes.hasTarget('fade', objectId)).toBe(objectId === 'cube');
    }
    expect(cube.colorModifierConfigs.map(({ applyTo, value }) => [applyTo, value])).toEqual([
      ['tintColor', [1, 0, 0.5]],
      ['saturation', 0.1],
      ['contrast', 0.2],
      ['brightness', 0.3],
    ]);
    expect([...cube.opacityModifiers]).toEqual([['fade_opacity', { value: 0.4, range: null }]]);
    colorRecipes.setObjectRecipe('cube', 'fade', false);
    expect(cube.colorModifiers.size + cube.opacityModifiers.size).toBe(0);
    expect(colorRecipes.serializeRecipe('fade')).toEqual(record);
  });

  it('can change with the angle of view, which then counts', () => {
    const fresnelMods = [1, 0, 0, 0, 0, 1, 0.1, 0.9, 2, 0.3, 0.7, 0, 1, 3];
    const plain = { channels: 17, mods: [1, 1, 1, 0.5] };
    // Both halves have bits 16 and 1, so their modifiers meet under the keys rim_tintColor and
    // rim_opacity. The Fresnel ones are put on second and must be what the cube keeps.
    colorRecipes.registerRecipe('rim', { ...plain, fresnelChannels: 17, fresnelMods });
    const cube = createCube('cube');
    colorRecipes.setObjectRecipe('cube', 'rim', true);
    const tint = cube.colorModifiers.get('rim_tintColor')!.params.value;
    const opacity = cube.opacityModifiers.get('rim_opacity')!.value;
    expect(tint).toEqual(new ColorFresnel([1, 0, 0], [0, 0, 1], 0.1, 0.9, 2));
    expect(opacity).toEqual(new ScalarFresnel(0.3, 0.7, 0, 1, 3));
    expect(colorRecipes.serializeRecipe('rim')).toEqual(plain);
  });

  it('cost an object nothing that wears none of them', () => {
    const cube = createCube('cube');
    cube.setProperties();
    const draw = vi.spyOn(cube.propertiesNode!, 'setProperties');
    cube.setProperties();
    const { length } = draw.mock.calls;
    for (let n = 0; n < 20; n++) colorRecipes.registerRecipe(`r${n}`, { channels: 2, mods: [1] });
    cube.setProperties();
    // The spy goes on counting, so a second pass that costs as much as the first doubles the
    // count.
    expect(draw.mock.calls).toHaveLength(2 * length);
  });

  it('have names of their own', () => {
    colorRecipes.registerRecipe('dim', { channels: 2, mods: [-0.1] });
    colorRecipes.registerRecipe('dim', { channels: 2, mods: [-0.9] });
    expect(colorRecipes.getRecipes()).toEqual(['dim']);
    expect(colorRecipes.getRecipeMods('dim')!.colorMods[0].value).toBe(-0.1);
    colorRecipes.removeRecipe('dim');
    expect(colorRecipes.getRecipeMods('dim')).toBeUndefined();
    expect(vi.mocked(log.error).mock.calls).toEqual([
      ['Orvex.scene.color-recipes', 'Color mod recipe already exists : dim'],
      ['Orvex.scene.color-recipes', 'No such color recipe : dim'],
    ]);
  });
});

describe('sets', () => {
  const a = { a: 1, b: null, d: 0 };
  const b = { b: 2, c: null, d: null };

  // The results are computed while Vitest collects the tests, before startEngine runs, so the set
  // helpers have to work without it. In a union, null gives way to the other set's value, and a
  // key left with null is dropped: b becomes 2, c disappears, d keeps its 0.
  it.each([
    { result: sets.union(a, b), expected: { a: 1, b: 2, d: 0 } },
    { result: sets.union({ constructor: 1 }, {}), expected: { constructor: 1 } as object },
    { result: sets.intersection(a, b), expected: { b: 2, d: 0 } },
    { result: sets.difference(a, b), expected: { a: 1 } },
    {
      result: sets.union(a, b, (x, y) => x ?? y ?? 'none'),
      expected: { a: 1, b: 2, d: 0, c: 'none' },
    },
    { result: sets.jointKeys(b, a), expected: ['b', 'c', 'd', 'a'] },
    { result: sets.filterKeys(a, '[ab]'), expected: ['a', 'b'] },
    { result: sets.filterKeys(a, '['), expected: [] },
    { result: sets.keysWhere(a, (value) => value === 0), expected: ['d'] },
    { result: sets.isin('d', a), expected: true },
    { result: sets.isin(1, a), expected: false },
    { result: sets.isin('toString', a), expected: false },
  ])('give $expected', ({ result, expected }) => expect(result).toEqual(expected));

  it('can be walked as they were', () => {
    const set: Record<string, number> = { a: 1, b: 2 };
    const iterator = sets.getSetIterator(set);
    set['c'] = 3;
    // After a has been taken, current() already gives the value of b. The later c is not visited,
    // since the iterator was made before it.
    expect([iterator.next(), iterator.current()]).toEqual([{ key: 'a', value: 1 }, 2]);
    expect([iterator.next(), iterator.hasNext(), iterator.next()]).toEqual([
      { key: 'b', value: 2 },
      false,
      null,
    ]);
    expect([iterator.rewind(), iterator.hasNext()]).toEqual([1, true]);
  });
});
