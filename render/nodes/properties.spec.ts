/*
 * Checks that a properties node asks the display for no more work than a change calls for, that it
 * sorts objects into the right passes, and that its values survive being read and written back.
 * The tests share one scene and read the dirty marks or the derived fields of a node's core.
 * Rendering clears the marks, so the tests on marks render between making a node and changing it.
 */
import { createTestScene } from '../display/test-scene';
import { ColorFresnel, ScalarFresnel } from './fresnel-values';
import type { Properties, PropertiesConfig } from './properties';

const scene = createTestScene();
const addProperties = (properties?: PropertiesConfig) =>
  scene.addNode({ type: 'properties', properties }) as Properties;

const range = { center: [1, 2, 3], minRadius: 2, maxRadius: 5 };

describe('properties node', () => {
  // The second entry names the marks expected beyond the image. An opacity of 0.5 changes both the
  // pass and the hash, so it needs list and branch, while xray changes just the pass.
  it.each<[PropertiesConfig, string[]]>([
    [{ picking: false, glassFactor: 0.2, depthTest: 'disabled', frontface: 'cw' }, []],
    [{ enabled: false }, ['list']],
    [{ clipping: false }, ['branch']],
    [{ billboard: true }, ['branch']],
    [{ fragmentShaderFooter: 'fragColor.r = 0.0;' }, ['branch']],
    [{ xray: true }, ['list']],
    [{ forceTransparent: true }, ['list']],
    [{ partiallyOpaque: true }, ['branch']],
    [{ opacityModifiers: [{ value: 0.5 }] }, ['list', 'branch']],
  ])('asks for no more work than %j needs', (properties, work) => {
    const node = addProperties({});
    scene.render();
    node.setProperties(properties);
    const { imageDirty, objectListDirty } = scene.engine.display;
    const marks = { list: objectListDirty, branch: node.branchDirty };
    expect(imageDirty).toBe(true);
    expect(marks).toEqual({ list: work.includes('list'), branch: work.includes('branch') });
  });

  it('marks nothing for a setter that changes nothing', () => {
    const node = addProperties({});
    scene.render();
    // These are the defaults, and 1 counts as true, so no setter finds a difference.
    node.setReflective(true).setPicking(1).setFrontface('ccw');
    expect([scene.engine.display.imageDirty, node.branchDirty]).toEqual([false, false]);
    node.setReflective(false);
    expect([scene.engine.display.imageDirty, node.branchDirty]).toEqual([true, true]);
  });

  // A value below 1 without a range leaves nothing for the opaque pass; with a range, both passes
  // are needed. Stochastic alpha takes an object out of the transparent pass, unless it is forced
  // there.
  it.each<[PropertiesConfig, transparent: boolean, partiallyOpaque: boolean]>([
    [{ opacityModifiers: [{ value: 0.5 }] }, true, false],
    [{ opacityModifiers: [{ value: 0.5, range }] }, true, true],
    [{ opacityModifiers: [{ value: 1 }] }, false, true],
    [{ opacityModifiers: [{ value: 1 }], xray: true }, true, false],
    [{ opacityModifiers: [{ value: new ScalarFresnel(0, 1, 1, 0, 1) }] }, true, true],
    [{ opacityModifiers: [{ value: 0.5 }], stochasticAlpha: true }, false, false],
    [{ stochasticAlpha: true, forceTransparent: true }, true, false],
  ])('works out the passes for %j', (properties, transparent, partiallyOpaque) => {
    const { core } = addProperties(properties);
    expect([core.transparent, core.partiallyOpaque]).toEqual([transparent, partiallyOpaque]);
  });

  it('names in its hash what the shaders depend on', () => {
    const node = addProperties();
    expect(node.core.hash).toBe('refl;;;;;;;');
    node.setProperties({
      solid: true,
      colorModifiers: [
        { applyTo: 'brightness', value: 0.2, range },
        { applyTo: 'tintColor', value: new ColorFresnel([1, 0, 0], [0, 0, 1], 1, 0, 1) },
        { applyTo: 'contrast', value: new ScalarFresnel(0, 1, 1, 0, 1) },
      ],
      opacityModifiers: [{ value: 0.5 }, { value: 0.5, range }],
      fragmentShaderHeader: 'h',
    });
    // Kinds of values and the presence of ranges show up here, but none of the numbers, so a
    // brightness of 0.3 would give the same hash.
    expect(node.core.hash).toBe('refl;;s;;;;;brnvtcfcsf;onvrnv;h;;');
  });

  it('takes back what it gave out', () => {
    const node = addProperties({
      solidColor: { r: 0.5 },
      depthTest: 'alwaysPass',
      colorModifiers: [
        { applyTo: 'contrast', value: 0, range },
        { applyTo: 'saturation', value: 0.25 },
      ],
    });
    // Held on to, because the list is refilled in place and must stay the same array.
    const { colorModifiers } = node.core;
    node.setProperties(node.getProperties());
    expect(node.getSolidColor()).toEqual({ r: 0.5, g: 1, b: 1 });
    expect(node.getProperties().depthTest).toBe('alwaysPass');
    expect(node.core.colorModifiers).toBe(colorModifiers);
    // The second radius is the width of the range, 5 - 2 = 3.
    const stored = { center: new Float32Array([1, 2, 3]), radius: new Float32Array([2, 3]) };
    // Contrast 0 was stored as 1 and marked normalized, so the second pass left it at 1 instead of
    // making it 2.
    expect(colorModifiers).toEqual([
      { applyTo: 4, value: 1, normalized: true, range: stored },
      { applyTo: 1, value: 0.25, range: null },
    ]);
    node.setProperties({ colorModifiers: [] });
    expect([colorModifiers.length, node.core.colorModRange]).toEqual([0, false]);
  });
});
