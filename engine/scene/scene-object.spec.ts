/*
 * Drives a started engine through its scene and checks a leaf object from outside: by the pixel it
 * draws, by a pick, by events and by its serialized record. One engine and one camera at z -5
 * serve the whole file, while the objects are destroyed after each test. The pixel helpers prepare
 * their own frames, so a test changes the cube and reads at once. Place is tested first, then
 * looks, then the way into a record and back.
 */
import { Orvex } from '../orvex';
import { vec3 } from 'gl-matrix';
import { ColorFresnel, ScalarFresnel } from '../../render/plexora';
import { startEngine } from '../start-for-tests';
import { createCube } from './cube-for-tests';
import type { Transform } from './node-record';
import type { SceneObject } from './scene-object';

/**
 * Taken when the module loads, before `startEngine` runs, so the start has to keep these same
 * objects.
 */
const { events, renderer, scene } = Orvex;
const { camera, pick } = renderer;
const { colorRecipes } = scene;

/**
 * Times 255 this gives 204, 102, 51, the plain pixel from which the colours expected below can be
 * worked out.
 */
const BROWN = { emitColor: { r: 0.8, g: 0.4, b: 0.2 } };

/** The middle of the picture. */
function readPixel(): number[] {
  renderer.prepareFrame();
  // What the camera sees of depth follows one frame later.
  renderer.prepareFrame();
  const pixel = { x: 32, y: 32, r: 0, g: 0, b: 0, a: 0 };
  renderer.getScene().readPixels([pixel], 1);
  return [pixel.r, pixel.g, pixel.b, pixel.a];
}

function expectPixel(expected: number[]): void {
  const pixel = readPixel();
  // A channel may be off by less than 3, which absorbs rounding: 0.9 of 255 is 229.5, where 230 is
  // expected.
  const isNear = pixel.every((value, channel) => Math.abs(value - expected[channel]) < 3);
  expect(isNear, `${pixel} instead of ${expected}`).toBe(true);
}

beforeAll(() => {
  startEngine();
  camera.setLookAt({ eye: { x: 0, y: 0, z: -5 }, look: { x: 0, y: 0, z: 0 } });
});
afterEach(() => scene.graph.destroySubtree(scene.rootObjects));

describe('place', () => {
  // The first case fixes the order of the parts: x 2 less the pivot is 1, scaled 2, turned about z
  // it points along y, and with pivot and translation added it is 1, 2, 5. The other two tell the
  // order of the turns, x before y before z: with y first, the second case would end at 1, 0, 0.
  it.each<{ transform: Transform; from: number[]; to: number[] }>([
    {
      transform: { pivot: { x: 1 }, scale: { x: 2 }, rotate: { z: 90 }, translate: { z: 5 } },
      from: [2, 0, 0],
      to: [1, 2, 5],
    },
    { transform: { rotate: { x: 90, y: 90 } }, from: [0, 0, 1], to: [0, -1, 0] },
    { transform: { rotate: { y: 90, z: 90 } }, from: [1, 0, 0], to: [0, 0, -1] },
  ])('$transform takes $from to $to', ({ transform, from, to }) => {
    const config = { objectId: 'group', group: true, translate: { x: 100 } };
    scene.createObject(config);
    const { worldMatrix } = createCube('cube', { parentObjectId: 'group', ...transform });
    // The matrix was picked up before this frame, so the same array has to hold the final place
    // afterwards. The group adds 100 to x.
    scene.onFrame();
    const point = vec3.transformMat4(vec3.create(), from as vec3, worldMatrix);
    expect(vec3.distance(point, [to[0] + 100, to[1], to[2]])).toBeLessThan(1e-4);
  });

  // One, one, two and three mirrored axes, counted over group and cube together. An odd count
  // turns the winding; two mirrorings cancel out.
  it.each<{ group: Transform; own: Transform }>([
    { group: {}, own: { scale: { x: -1 } } },
    { group: { scale: { y: -1 } }, own: {} },
    { group: { scale: { x: -1, z: -1 } }, own: {} },
    { group: { scale: { x: -1 } }, own: { scale: { y: -1, z: -1 } } },
  ])('shows its outside when mirrored by $group and $own', ({ group, own }) => {
    scene.createObject({ objectId: 'group', group: true });
    createCube('first', { parentObjectId: 'group', ...own });
    (scene.objects['group'] as SceneObject).setTransform(group);
    // Covers both ways to a mirrored group: `first` is already there when the group's transform
    // arrives, `later` is born under it and must find out for itself.
    for (const objectId of ['first', 'later']) {
      if (objectId === 'later') {
        scene.destroyObject('first');
        createCube('later', { parentObjectId: 'group', ...own });
      }
      renderer.prepareFrame();
      // The eye is at z -5, so the near face of the cube lies at -1 and the far one at +1.
      expect(pick.pick(32, 32, { rayPick: true })!.worldPos![2], objectId).toBeCloseTo(-1);
    }
  });

  it('is waited for, also that of a group above', () => {
    // A `transformId` without a transform keeps an object waiting. The cube gets its own first,
    // but stays unplaced until the group above has one too; an empty transform is enough.
    scene.createObject({ objectId: 'group', group: true, transformId: 'g/place' });
    const cube = createCube('cube', { parentObjectId: 'group', transformId: 'c/place' });
    const onRenderable = vi.fn();
    events.on('scene.objectRenderable', onRenderable);
    cube.setTransform({});
    expect(cube.isRenderable()).toBe(false);
    (scene.objects['group'] as SceneObject).setTransform({});
    // A group announces nothing for itself: its check only goes on to its children, so the cube is
    // the one that is heard.
    expect(onRenderable).toHaveBeenCalledExactlyOnceWith({ objectId: 'cube' });
    events.off('scene.objectRenderable', onRenderable);
    expect(cube.isVisible() && scene.objects['group'].isVisible()).toBe(true);
  });
});

describe('look', () => {
  // Tint multiplies: red 0.8 * 0.5 and green 0.4 * 1 both give 102. Contrast 1 doubles the
  // distance from 0.5: green 0.4 becomes 0.3, or 76, while red and blue run into the ends of the
  // range.
  it.each<{ name: string; change: (cube: SceneObject) => void; pixel: number[] }>([
    { name: 'plain', change: () => {}, pixel: [204, 102, 51, 255] },
    { name: 'hidden', change: (cube) => cube.show(false), pixel: [0, 0, 0, 0] },
    { name: 'tinted', change: (cube) => cube.setTintColor(0.5, 1, 0), pixel: [102, 102, 0, 255] },
    { name: 'grey', change: (cube) => cube.setSaturation(-1), pixel: [127, 127, 127, 255] },
    { name: 'harsh', change: (cube) => cube.setContrast(1), pixel: [255, 76, 0, 255] },
    { name: 'brighter', change: (cube) => cube.setBrightness(0.1), pixel: [230, 128, 77, 255] },
    { name: 'highlighted', change: (cube) => cube.setHighlight(true), pixel: [255, 153, 26, 255] },
    {
      name: 'highlighted on top of the rest',
      // Brightness acts first although it is set second: green is 0.4 + 0.1 = 0.5, and the
      // highlight's factor of 1.5 makes it 191. The other way round it would be 0.7, about 179.
      change: (cube) => {
        cube.setHighlight(true);
        cube.setBrightness(0.1);
      },
      pixel: [255, 191, 38, 255],
    },
    {
      name: 'tinted last',
      // With the tint last, red is (0.8 + 0.1) * 0 = 0. Were brightness last, 0.1 of red would
      // remain, about 26.
      change: (cube) => {
        scene.setColorModPriority('__TINT_COLOR', 5);
        cube.setTintColor(0, 1, 1);
        cube.setBrightness(0.1);
        // Both modifiers exist by now, so a new priority must also reorder what a cube already
        // has.
        scene.setColorModPriority('__TINT_COLOR', 0);
        scene.setColorModPriority('__TINT_COLOR', 5);
      },
      pixel: [0, 128, 77, 255],
    },
    {
      name: 'made anew',
      // The black tint and the highlight must both go, whoever set them. `glassFactor` is named
      // because it would otherwise fall back to 0.
      change: (cube) => {
        cube.setTintColor(0, 0, 0);
        cube.setHighlight(true);
        cube.setProperties({ shown: true, glassFactor: 1 });
      },
      pixel: [204, 102, 51, 255],
    },
  ])('can be $name', ({ change, pixel }) => {
    change(createCube('cube', {}, BROWN));
    expectPixel(pixel);
  });

  it('can be faded, also from its record on', () => {
    const cube = createCube('cube', { opacity: 0.5 }, BROWN);
    // A precision of -0.5 allows a difference of about 1.6: half of 255 is 127.5, not 128.
    expect(readPixel()[3]).toBeCloseTo(128, -0.5);
    cube.setOpacity(0.25);
    expect(readPixel()[3]).toBeCloseTo(64, -0.5);
    cube.setOpacity(false);
    expectPixel([204, 102, 51, 255]);
  });

  it('is denser for as long as it is highlighted', () => {
    const cube = createCube('cube', { opacity: 0.125 });
    const highlight = () => cube.setHighlight(true);
    // Either end must bring alpha back from 128 to 32, which is 0.125 of 255. The steps run in
    // turn, each followed by its own reading.
    const ends = [() => cube.setHighlight(false), () => cube.clearColorModifiers()];
    const alphas = ends
      .flatMap((end) => [highlight, end])
      .map((step) => {
        step();
        return readPixel()[3];
      });
    expect(alphas).toEqual([128, 32, 128, 32]);
    // The highlight's extra density stays out of the record.
    expect(cube.serialize()).toMatchObject({ opacity: 0.125 });
  });

  it('leave something to see, or nothing, also of a group', () => {
    const group = scene.createObject({ objectId: 'group', group: true })!;
    const cube = createCube('cube', { parentObjectId: 'group' });
    const looks = [{}, { opacity: 0.1 }, { opacity: 0 }, { shown: false }];
    const isSeen = looks.map((look) => {
      // What a look leaves out returns to its default, so the opacity of one round does not reach
      // the next. `shown: false` comes later in the spread and wins.
      cube.setProperties({ shown: true, ...look });
      return [cube.isSeen(), group.isSeen()];
    });
    expect(isSeen).toEqual([true, true, false, false].map((seen) => [seen, seen]));
  });

  it('can be glass, or x-ray, where the surface turns away', () => {
    // Turned by 70 degrees and stretched, the cube meets the eye at a slant, where glass gets
    // denser. The low alpha leaves room for the difference to show.
    const turnedAway = { scale: { x: 3, z: 0.7 }, rotate: { y: 70 } };
    const cube = createCube('cube', turnedAway, { ...BROWN, alpha: 0.2 });
    const glass = readPixel();
    cube.setGlassFactor(0);
    const plain = readPixel();
    expect(glass[3]).toBeGreaterThan(plain[3] + 50);
    cube.setXRay(true);
    const [red, , blue, alpha] = readPixel();
    expect(blue).toBeGreaterThan(red);
    expect(alpha).toBeGreaterThan(50);
    cube.setXRay(false);
    expect(readPixel()).toEqual(plain);
  });

  it('changes nothing when it is set again', () => {
    const cube = createCube('cube');
    cube.setTintColor(1, 0, 0);
    cube.setOpacity([0.2, 0.8, 0, 1, 1]);
    const setProperties = vi.spyOn(cube.propertiesNode!, 'setProperties');
    // Three numbers and an array of the same three count as one value.
    cube.setTintColor([1, 0, 0]);
    cube.setOpacity([0.2, 0.8, 0, 1, 1]);
    expect(setProperties).not.toHaveBeenCalled();
    // A typed array is not the same value as a plain one, even with equal numbers, so the node is
    // written once more.
    cube.setTintColor(new Float32Array([1, 0, 0]));
    expect(setProperties).toHaveBeenCalledOnce();
  });

  it('keeps a range only as long as it is given', () => {
    const cube = createCube('cube');
    const range = { center: [0, 0, 0], minRadius: 1, maxRadius: 2 };
    cube.setColorModifier('glow', { applyTo: 'brightness', value: 0.5, range });
    // The second call leaves out two things that fare differently: `applyTo` is kept, `range` is
    // dropped.
    cube.setColorModifier('glow', { value: 0.7 });
    expect(cube.colorModifierConfigs).toEqual([{ applyTo: 'brightness', value: 0.7, range: null }]);
    cube.setColorModifier('glow', null);
    expect(cube.colorModifierConfigs).toEqual([]);
  });

  it('lets a modifier cover those that act before it', () => {
    const cube = createCube('cube');
    cube.setColorModifier('paint', { applyTo: 'tintColor', value: [0, 0, 1] });
    // Hides the tint, which acts before it, but not the brightness, which acts after. The tint is
    // not lost: it is back once `mark` is removed.
    cube.setColorModifier('mark', { applyTo: 'saturation', value: -1, covers: true });
    cube.setColorModifier('glow', { applyTo: 'brightness', value: 0.5 });
    const list = () => cube.colorModifierConfigs.map(({ applyTo }) => applyTo);
    expect(list()).toEqual(['saturation', 'brightness']);
    cube.setColorModifier('mark', null);
    expect(list()).toEqual(['tintColor', 'brightness']);
  });
});

describe('properties', () => {
  it.each<{ set: (cube: SceneObject) => void; record: Record<string, unknown> }>([
    { set: () => {}, record: { shown: true, glassFactor: 1 } },
    {
      set: (cube) => {
        cube.setTintColor(1, 0, 0.5);
        cube.setMarkerOcclusion('never');
        cube.setPickable(false);
        cube.setBrightness(0.1);
      },
      record: {
        ...{ shown: true, glassFactor: 1, pickable: false, markerOcclusion: 'never' },
        ...{ tintColor: [1, 0, 0.5], brightness: 0.1 },
      },
    },
    {
      set: (cube) => {
        // Five numbers make a fresnel value, which has to pack into the same five again.
        cube.setOpacity([0.2, 0.8, 0.1, 0.9, 2]);
        cube.setTintColor([[1, 0, 0], [0, 0, 1], 0, 1, 1]);
        expect(cube.opacity).toBeInstanceOf(ScalarFresnel);
        expect(cube.tintColor).toBeInstanceOf(ColorFresnel);
      },
      record: {
        ...{ shown: true, glassFactor: 1, opacity: [0.2, 0.8, 0.1, 0.9, 2] },
        tintColor: [[1, 0, 0], [0, 0, 1], 0, 1, 1],
      },
    },
    {
      // JSON turns a typed array into an object with index keys, and `setProperties` must accept
      // that form too.
      set: (cube) => cube.setTintColor(new Float32Array([1, 0, 0.5])),
      record: { shown: true, glassFactor: 1, tintColor: { 0: 1, 1: 0, 2: 0.5 } },
    },
  ])('go to $record and back', ({ set, record }) => {
    const cube = createCube('cube', {}, BROWN);
    set(cube);
    const pixel = readPixel();
    const stored = JSON.parse(JSON.stringify(cube.serialize()));
    expect(stored).toEqual(record);
    scene.destroyObject('cube');
    createCube('other', {}, BROWN).setProperties(stored);
    expect(readPixel()).toEqual(pixel);
  });

  it('go back to their defaults, but for recipes that are named', () => {
    colorRecipes.registerRecipe('dim', { channels: 2, mods: [-0.1] });
    colorRecipes.registerRecipe('blue', { channels: 16, mods: [0, 0, 1] });
    const cube = createCube('cube', {}, BROWN);
    colorRecipes.setObjectRecipe('cube', 'blue', true);
    cube.setProperties({ shown: true, opacity: 0.5, dim: true });
    // `blue` was switched on directly and is not named in the properties, so it has gone; `dim` is
    // named and comes back.
    expect([...cube.colorModifiers.keys()]).toEqual(['dim_brightness']);
    cube.setProperties();
    expect(cube.getProperties()).toEqual(cube.getDefaultProperties());
    expect(cube.colorModifierConfigs.length + cube.opacityModifierConfigs.length).toBe(0);
    // Recipes belong to the scene, not to the cube, and would outlive this test.
    colorRecipes.clearRecipes();
  });

  it('of an object without meshes change what is said of it', () => {
    const object = scene.createObject({ objectId: 'empty' }) as SceneObject;
    const onShown = vi.fn();
    events.on('scene.objectShown', onShown);
    // Without meshes there is no properties node. The fields `shown` and `opacity` still change,
    // but no event is fired and the tint does not enter the record.
    object.setProperties({ shown: true, opacity: 0.5, tintColor: [1, 0, 0] });
    events.off('scene.objectShown', onShown);
    expect(onShown).not.toHaveBeenCalled();
    expect(object).toMatchObject({ shown: true, opacity: 0.5 });
    expect(object.serialize()).toEqual({ shown: true, opacity: 0.5 });
  });
});
