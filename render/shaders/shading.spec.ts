/*
 * Renders small scenes and compares single pixels with values that follow from the shading
 * formulas. The cases cover lights, normal maps, colour and opacity modifiers, and fog. Each test
 * builds its own scene, adds one node tree and checks channels from 0 to 255, so half brightness
 * shows as 128.
 */
import { createTestScene, expectPixel, material, quad } from '../display/test-scene';
import { paint } from '../nodes/test-pictures';
import { Plexora } from '../plexora';
import type { LightConfig, NodeConfig } from '../types';

const FACING = [0, 0, 1];
/** Turned away from the eye by 60 degrees. */
const TILTED = [0, Math.sin(Math.PI / 3), 0.5];

/**
 * Repeats one normal for the four corners. config comes after specular, so a case can turn
 * highlights back on, while nodes stays the quad.
 */
const lit = (normal: number[], config: NodeConfig) => ({
  type: 'material',
  specular: 0,
  ...config,
  nodes: [quad({}, { normals: [...normal, ...normal, ...normal, ...normal] })],
});

describe('lighting', () => {
  const white = { color: { r: 1, g: 1, b: 1 } };
  // Black scatters no diffuse light, so the highlight shows alone.
  const black = { color: { r: 0, g: 0, b: 0 }, specular: 1 };

  // The surface lies ten units before the eye.
  it.each<[string, LightConfig, NodeConfig, x: number, grey: number]>([
    ['from the eye', { dir: { z: -1 } }, lit(FACING, white), 0, 255],
    ['on a tilted surface', { dir: { z: -1 } }, lit(TILTED, white), 0, 128],
    ['from behind', { dir: { z: 1 } }, lit(FACING, white), 0, 0],
    ['that doesn’t scatter', { dir: { z: -1 }, diffuse: false }, lit(FACING, white), 0, 0],
    ['in a highlight', { dir: { z: -1 } }, lit(FACING, black), 0, 255],
    ['beside a highlight', { dir: { z: -1 } }, lit(FACING, black), 0.969, 184],
    [
      'of a lamp that fades with the distance',
      { mode: 'point', pos: { z: 5 }, linearAttenuation: 0.1 },
      lit(FACING, white),
      0,
      128,
    ],
    [
      'within the cone of a spot',
      { mode: 'spot', pos: { z: 1 }, dir: { z: -1 } },
      lit(FACING, white),
      0.5,
      228,
    ],
    [
      'outside the cone of a spot',
      { mode: 'spot', pos: { z: 1 }, dir: { z: -1 } },
      lit(FACING, white),
      0.96,
      0,
    ],
    [
      'on rough matter',
      { dir: { z: -1 } },
      lit(FACING, { workflow: 'metallic', metallic: 0, color: { r: 0.5, g: 0.5, b: 0.5 } }),
      0,
      186,
    ],
  ])('%s', (_name, light, node, x, grey) => {
    // The lamp at z 5 is 5 units away and loses 0.1 per unit: 1 - 0.5 = 0.5, or 128. Within the
    // cone at x 0.5, light falls at a slant with cosine 1 / sqrt(1.25) = 0.894, or 228. On rough
    // matter, 186 is 0.5 raised to 1 / 2.2.
    const scene = createTestScene();
    scene.setLights([light]);
    scene.addNode(node);
    expectPixel(scene, x, 0, [grey, grey, grey, 255]);
  });

  it.each<[string, LightConfig]>([
    ['is switched off', { diffuse: false, specular: false }],
    ['is too far away', { mode: 'point', pos: { z: 50 }, linearAttenuation: 0.1 }],
  ])('still comes from the others when one %s', (_name, light) => {
    const scene = createTestScene();
    // At distance 50 the falloff comes to 1 - 5 = -4, which findLight clamps to 0; otherwise the
    // lamp would take light away from the second one.
    scene.setLights([light, { dir: { z: -1 } }]);
    scene.addNode(lit(FACING, white));
    expectPixel(scene, 0, 0, [255, 255, 255, 255]);
  });

  it.each([
    ['finds no coordinates', { applyFrom: 'uv1' }],
    ['is faded out', { blendFactor: 0 }],
  ])('falls on the surface as it is where a normal map %s', (_name, config) => {
    const scene = createTestScene();
    scene.setLights([{ dir: { z: -1 } }]);
    const normals = [...FACING, ...FACING, ...FACING, ...FACING];
    const shape = quad({}, { normals, uv: [0, 0, 1, 0, 1, 1, 0, 1] });
    // The quad has uv but no uv1, so the first case cannot look up the map. The normal of the
    // surface then has to stay in force and face the light.
    const map = { type: 'texture', applyTo: 'normals', ...config, nodes: [shape] };
    scene.addNode({ type: 'material', specular: 0, nodes: [map] });
    expectPixel(scene, 0, 0, [255, 255, 255, 255]);
  });

  it.each<[string, NodeConfig, uv: number[], morphs: boolean]>([
    ['that lies on one texel', {}, [0, 0, 0, 0, 0, 0, 0, 0], false],
    ['that morphs without indices', { indices: undefined }, [0, 0, 1, 0, 1, 1, 0, 1], true],
  ])('falls on the relief of a surface %s', (_name, config, uv, morphs) => {
    const scene = createTestScene();
    scene.setLights([{ dir: { z: -1 } }]);
    const normals = [...FACING, ...FACING, ...FACING, ...FACING];
    // When all corners share one texel, uv has no slope from which to derive tangents.
    const shape = quad({}, { normals, uv, ...config });
    // Both targets equal the positions of the quad, so morphing runs without moving a corner.
    const target = { positions: shape['positions'] };
    const morph = { type: 'morphGeometry', keys: [0, 1], targets: [target, target] };
    // A byte of 128 stands for about 0 and 255 for 1, so this normal points straight out of the
    // surface.
    const image = paint(1, 1, ['#8080ff']);
    const nodes = [morphs ? { ...morph, nodes: [shape] } : shape];
    const map = { type: 'texture', applyTo: 'normals', image, nodes };
    scene.addNode({ type: 'material', specular: 0, nodes: [map] });
    expectPixel(scene, 0, -0.5, [255, 255, 255, 255]);
  });

  it.each([
    ['as it is', 1, [0, 0, 1, 0, 1, 1, 0, 1], 255, false],
    ['mirrored itself', -1, [0, 0, 1, 0, 1, 1, 0, 1], 255, false],
    ['whose map is mirrored', 1, [1, 0, 0, 0, 0, 1, 1, 1], 255, false],
    ['whose map is mirrored', 1, [1, 0, 0, 0, 0, 1, 1, 1], 255, true],
    ['whose map is upside down', 1, [0, 1, 1, 1, 1, 0, 0, 0], 0, false],
    ['whose map is upside down', 1, [0, 1, 1, 1, 1, 0, 0, 0], 0, true],
  ])('falls from above on a relief %s', (_, x, uv, grey, autoTangents) => {
    const scene = createTestScene({ autoTangents });
    // The map holds a normal of about (0, 0.71, 0.71), as 218 / 255 * 2 - 1 = 0.71. Light comes
    // from (0, 1, 1), so an upright map faces it fully, giving 255, and one with v flipped stands
    // at a right angle to it, giving 0.
    scene.setLights([{ dir: { y: -1, z: -1 } }]);
    const normals = [...FACING, ...FACING, ...FACING, ...FACING];
    const shape = quad({}, { normals, uv });
    // Rises upwards.
    const image = paint(1, 1, ['#80dada']);
    const map = { type: 'texture', applyTo: 'normals', image, nodes: [shape] };
    // Columns follow one another, and x scales the first axis: -1 mirrors the quad, which must not
    // turn the relief over.
    const elements = [x, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1];
    const nodes = [{ type: 'material', specular: 0, nodes: [map] }];
    scene.addNode({ type: 'xform', elements, nodes });
    expectPixel(scene, 0, 0, [grey, grey, grey, 255]);
  });

  it('goes through glass alike, however large it is drawn', () => {
    const scene = createTestScene();
    scene.setLights([{ mode: 'ambient' }]);
    const elements = [9, 0, 0, 0, 0, 9, 0, 0, 0, 0, 9, 0, 0, 0, 0, 1];
    scene.addNode({ type: 'xform', elements, nodes: [lit(FACING, { ...white, alpha: 0.2 })] });
    // White at alpha 0.2 is stored premultiplied, so 0.2 * 255 = 51 shows in the four channels,
    // whatever the scale of 9.
    expectPixel(scene, 0, 0, [51, 51, 51, 51]);
  });

  it('of the surroundings reaches what has no normals', () => {
    const scene = createTestScene();
    scene.setLights([{ mode: 'ambient', color: { r: 0.2, g: 0.2, b: 0.2 } }]);
    scene.addNode(material(0.5, 0.5, 0.5, 1, quad()));
    // lightWithoutNormals multiplies by 1 + ambient: 0.5 * 1.2 = 0.6, or 153.
    expectPixel(scene, 0, 0, [153, 153, 153, 255]);
  });
});

describe('modifiers', () => {
  /** Half as strong in the middle of the pixel at 0.5. */
  const range = { center: [0, 0, 0], minRadius: 17 / 64, maxRadius: 49 / 64 };

  // Orange is (1, 0.5, 0) with a luminance of 0.3 + 0.295 = 0.595, or 152. In the last case
  // brightness passes 1 before the tint: 1.2 * 0.5 = 0.6, or 153, where clamping in between would
  // give 128.
  it.each<[object[], x: number, pixel: [r: number, g: number, b: number]]>([
    [[{ applyTo: 'saturation', value: -1 }], 0, [152, 152, 152]],
    [[{ applyTo: 'brightness', value: 0.2 }], 0, [255, 179, 51]],
    [[{ applyTo: 'contrast', value: -0.5 }], 0, [191, 128, 64]],
    [[{ applyTo: 'tintColor', value: [0.5, 1, 1] }], 0, [128, 128, 0]],
    [[{ applyTo: 'tintColor', value: [0, 1, 1], range }], 0.1, [0, 128, 0]],
    [[{ applyTo: 'tintColor', value: [0, 1, 1], range }], 0.5, [128, 128, 0]],
    [[{ applyTo: 'tintColor', value: [0, 1, 1], range }], 0.9, [255, 128, 0]],
    [
      [
        { applyTo: 'brightness', value: 0.2 },
        { applyTo: 'tintColor', value: [0.5, 0.5, 0.5] },
      ],
      0,
      [153, 89, 26],
    ],
  ])('%j turn orange at %d into %j', (colorModifiers, x, pixel) => {
    const scene = createTestScene();
    const nodes = [material(1, 0.5, 0, 1, quad())];
    scene.addNode({ type: 'properties', properties: { colorModifiers }, nodes });
    expectPixel(scene, x, 0, [...pixel, 255]);
  });

  it('let a surface fade around a place', () => {
    const scene = createTestScene();
    const opacityModifiers = [{ value: 0.2, range }];
    const nodes = [material(1, 1, 1, 1, quad())];
    scene.addNode({ type: 'properties', properties: { opacityModifiers }, nodes });
    expectPixel(scene, 0.1, 0, [51, 51, 51, 51]);
    // Half range mixes 1 and 0.2 to 0.6, or 153, and the premultiplied colour follows the alpha.
    expectPixel(scene, 0.5, 0, [153, 153, 153, 153]);
    expectPixel(scene, 0.9, 0, [255, 255, 255, 255]);
  });
});

describe('fog', () => {
  // Linear fog covers 10 / 40 = 0.25, or 64. FOG_EXP gives 1 - exp(-0.1 * 10) = 0.632, or 161.
  // FOG_EXP2 starts at 5 and counts the remaining 5 units: 1 - exp(-0.5 * 0.5) = 0.221, or 56.
  it.each([
    ['FOG_LINEAR', 0, 64],
    ['FOG_LINEAR', 20, 0],
    ['FOG_EXP', 0, 161],
    ['FOG_EXP2', 5, 56],
  ] as const)('%s from %d on covers %d of 255 at a distance of 10', (mode, start, red) => {
    const scene = createTestScene();
    scene.addNode(material(0, 0, 0, 1, quad()));
    scene.setFogEnabled(true);
    scene.setFogMode(Plexora.DISPLAY_FLAGS[mode]);
    scene.setFogStart(start);
    scene.setFogEnd(start + 40);
    scene.setFogMin(0);
    scene.setFogMax(1);
    scene.setFogDensity(0.1);
    scene.setFogColor(1, 0, 0);
    expectPixel(scene, 0, 0, [red, 0, 0, 255]);
  });

  it('dims what adds its light', () => {
    const scene = createTestScene();
    scene.addNode(material(1, 1, 1, 1, quad({}, { addBlend: true })));
    scene.setFogEnabled(true);
    scene.setFogEnd(40);
    scene.setFogColor(1, 0, 0);
    // The fog covers 0.25, so 0.75 of the light is left, or 191. No red appears, because fog
    // colour in an added surface would brighten what lies behind it.
    expectPixel(scene, 0, 0, [191, 191, 191, 191]);
  });
});
