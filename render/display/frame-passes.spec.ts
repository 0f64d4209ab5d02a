/*
 * Renders small scenes and compares single pixels with colours worked out by hand, to pin down how
 * opaque, see-through, cut, faded and post-processed objects combine in a frame. Many tests stack
 * quads along z before a viewer on the positive side, so that a greater z is nearer, and read a
 * point in the left or right half. Pixels read from the scene are premultiplied: green at half
 * opacity is 0, 128, 0, 128. The order in which nodes are added matters, since some modes depend
 * on it. The last tests watch the calls to the GL instead of colours.
 */
import { ScalarFresnel } from '../nodes/fresnel-values';
import type { Properties } from '../nodes/properties';
import { loseContext, paint } from '../nodes/test-pictures';
import { Plexora } from '../plexora';
import {
  createTestScene,
  expectPixel,
  GRAIN,
  material,
  quad,
  readPixel,
  type TestScene,
} from './test-scene';

const { TRANSPARENCY_FLAGS } = Plexora;

describe('frame passes', () => {
  /** Green, half transparent, before blue, half transparent, before opaque red on the left half. */
  const layers = () => [
    material(0, 1, 0, 0.5, quad({ z: 2 })),
    material(0, 0, 1, 0.5, quad({ z: 1 })),
    material(1, 0, 0, 1, quad({ right: 0 })),
  ];

  // Over red, IMPROVED_ALPHA lets both layers count in list order: green halves the red and adds
  // 128, then blue halves both to 64 and adds its own 128. ADD_ALPHA takes nothing from the red.
  // Over nothing, the alphas follow the same sums: 0.5 + 0.5 × 0.5 gives 191, and 0.5 + 0.5 gives
  // 255.
  it.each([
    // In list order the green one comes first and, writing its depth, hides the blue one.
    ['ALPHA', [128, 128, 0, 255], [0, 128, 0, 128]],
    ['IMPROVED_ALPHA', [64, 64, 128, 255], [0, 64, 128, 191]],
    ['ADD_ALPHA', [255, 128, 128, 255], [0, 128, 128, 255]],
  ] as const)('blend %s', (mode, onRed, onNothing) => {
    const scene = createTestScene();
    scene.setTransparencyMode(TRANSPARENCY_FLAGS[mode]);
    for (const layer of layers()) scene.addNode(layer);
    expectPixel(scene, -0.5, 0, [...onRed]);
    expectPixel(scene, 0.5, 0, [...onNothing]);
  });

  it.each([
    ['', {}, true],
    ['on a newer context', { webgl2: true }, true],
    ['without depth textures', {}, false],
  ])('blend without an order %s', (_, options, depthTexturesSupported) => {
    const scene = createTestScene(options);
    // Replaced before the mode is chosen, so that whatever the mode sets up already sees it.
    Plexora.WEBGL_INFO = { ...Plexora.WEBGL_INFO, depthTexturesSupported };
    scene.setTransparencyMode(TRANSPARENCY_FLAGS.WEIGHTED_OIT);
    for (const layer of layers()) scene.addNode(layer);
    // The nearer colour weighs more, and a quarter of what lies behind shows through.
    const [r, g, b, a] = readPixel(scene, -0.5, 0);
    // A precision of -1 allows a difference of less than 5. Two layers at 0.5 leave a quarter of
    // the red, which is 64, and green and blue share the other 191.
    expect(r).toBeCloseTo(64, -1);
    // Without depth textures the two may come out equal, so green only has to be no less than
    // blue.
    expect(g).toBeGreaterThan(depthTexturesSupported ? b : b - 1);
    expect(g + b).toBeCloseTo(191, -1);
    expect(a).toBe(255);
  });

  /** Two red walls as one mesh, the first at the one depth and the second at the other. */
  const createWalls = (first: number, second: number, normals?: number[]) => {
    // The corners run counter-clockwise for the viewer; those of the second wall are numbers 4 to
    // 7 in the shared positions.
    const wall = (z: number) => [-1, -1, z, 1, -1, z, 1, 1, z, -1, 1, z];
    const positions = [...wall(first), ...wall(second)];
    const indices = [0, 1, 2, 0, 2, 3, 4, 5, 6, 4, 6, 7];
    return material(1, 0, 0, 1, { type: 'geometry', positions, normals, indices });
  };
  const addWalls = (scene: TestScene, first: number, second: number, range?: object) => {
    const properties = { opacityModifiers: [{ value: 0.5, range }] };
    scene.addNode({ type: 'properties', properties, nodes: [createWalls(first, second)] });
  };

  // Two walls that both blended would give 0.5 + 0.5 × 0.5, an alpha of 191, so 128 proves that
  // one is seen. Triangles of one mesh are drawn in the order of its indices, which no sorting of
  // objects can change; hence both orders are tried.
  it.each([
    ['nearer', 1, 0],
    ['farther', 0, 1],
  ])('show one wall of something that fades, whose mesh names the %s one first', (_, z, other) => {
    const scene = createTestScene();
    addWalls(scene, z, other);
    expectPixel(scene, 0.5, 0, [128, 0, 0, 128]);
  });

  it.each([
    ['nearer', 1, 0],
    ['farther', 0, 1],
  ])('show one wall of glass, whose mesh names the %s one first', (_, z, other) => {
    const scene = createTestScene();
    const half = { r: 0.5, g: 0.5, b: 0.5 };
    const glass = { applyTo: 'alpha', centerColor: half, edgeColor: half };
    const normals = new Array<number[]>(8).fill([0, 0, 1]).flat();
    scene.addNode({ type: 'fresnel', ...glass, nodes: [createWalls(z, other, normals)] });
    expectPixel(scene, 0.5, 0, [0, 0, 0, 128]);
  });

  it('show the next wall where only the nearest one fades', () => {
    const scene = createTestScene();
    // The wall at z 1 is about 3 away from the centre, inside the smaller radius, and the one at z
    // 0 about 4, beyond the larger. The near wall gives half of the red, and the far one at full
    // opacity fills in the rest.
    addWalls(scene, 0, 1, { center: [0, 0, 4], minRadius: 3.5, maxRadius: 3.6 });
    expectPixel(scene, 0.5, 0, [255, 0, 0, 255]);
  });

  it.each([
    ['ALPHA', [1, 2], {}],
    ['ALPHA', [2, 1], {}],
    ['ALPHA', [2, 1], { webgl2: true }],
    ['IMPROVED_ALPHA', [1, 2], {}],
    ['IMPROVED_ALPHA', [2, 1], {}],
  ] as const)(
    'lay what a soft cut fades over what lies behind it in mode %s, added as %s with %j',
    (mode, places, options) => {
      const scene = createTestScene(options);
      scene.setTransparencyMode(TRANSPARENCY_FLAGS[mode]);
      // Opacity falls from 1 at the plane to 0 at a distance of 4, so the wall at z 2 keeps 0.5
      // and the one at z 1 keeps 0.75.
      scene.setClips([{ n: [0, 0, 1], d: 0, fade: true, fadeDistance: 4 }]);
      for (const z of places) {
        const wall = material(z === 1 ? 1 : 0, z === 2 ? 1 : 0, 0, 1, quad({ z }));
        const properties = { forceTransparent: true, partiallyOpaque: true };
        scene.addNode({ type: 'properties', properties, nodes: [wall] });
      }
      // Green in front gives 0.5 × 255 = 128, and red behind it 0.75 × 0.5 × 255 = 96. The alpha
      // is 0.5 + 0.375 = 0.875, or 223, whichever wall was added first.
      expectPixel(scene, 0.5, 0, [96, 128, 0, 223]);
    },
  );

  it('keep what is see-through beside an object that adds its colour, without an order', () => {
    const scene = createTestScene();
    scene.setTransparencyMode(TRANSPARENCY_FLAGS.WEIGHTED_OIT);
    scene.addNode(material(0, 0, 1, 0.5, quad({ right: 0 })));
    scene.addNode(material(0, 1, 0, 0.5, quad({ left: 0 }, { addBlend: true })));
    expectPixel(scene, -0.5, 0, [0, 0, 128, 128]);
    expectPixel(scene, 0.5, 0, [0, 128, 0, 128]);
  });

  it.each(['ALPHA', 'IMPROVED_ALPHA', 'ADD_ALPHA', 'ALPHA_TO_COVERAGE', 'WEIGHTED_OIT'] as const)(
    'add light in mode %s, and leave all else as it is',
    (mode) => {
      const scene = createTestScene();
      scene.setTransparencyMode(TRANSPARENCY_FLAGS[mode]);
      const light = (red: number, place: object) =>
        scene.addNode(material(red, 0, 0, 1, quad(place, { addBlend: true })));
      // This light is black, nearest and added first. If it wrote its depth, it would hide all
      // that lies behind it.
      light(0, { z: 3 });
      light(0.5, { z: 2, left: 0 });
      scene.addNode(material(0, 0, 1, 0.5, quad({ z: 1, bottom: 0 })));
      scene.addNode(material(0, 1, 0, 1, quad({ top: 0 })));
      // The bottom left is the green surface alone, and at the bottom right the light adds 128 of
      // red without taking any green away. At the top left, blue keeps its alpha of 128 although a
      // black light of full opacity lies before it.
      expectPixel(scene, -0.5, -0.5, [0, 255, 0, 255]);
      expectPixel(scene, 0.5, -0.5, [128, 255, 0, 255]);
      expectPixel(scene, -0.5, 0.5, [0, 0, 128, 128]);
    },
  );

  it.each([
    ['an opaque surface', 1, [128, 0, 128, 255]],
    ['nothing', 0, [255, 0, 0, 128]],
  ])('cover half of the samples of a pixel, over %s', (_, behind, expected) => {
    // Alpha to coverage needs a target with several samples per pixel, which a canvas has only if
    // its context is asked for antialiasing.
    const scene = createTestScene({}, { contextAttr: { antialias: true } });
    scene.setTransparencyMode(TRANSPARENCY_FLAGS.ALPHA_TO_COVERAGE);
    scene.addNode(material(1, 0, 0, 0.5, quad({ z: 1 })));
    if (behind) scene.addNode(material(0, 0, 1, 1, quad()));
    scene.render();
    // Only the canvas itself has samples.
    const copy = document.createElement('canvas').getContext('2d')!;
    copy.drawImage(scene.getCanvas()!, 0, 0);
    // A 2D canvas hands out colours that are not premultiplied, so red that covers half of the
    // samples over nothing reads as 255 with an alpha of 128.
    const pixel = copy.getImageData(32, 32, 1, 1).data;
    expect([...pixel].map((value) => Math.round(value / 16))).toEqual(
      expected.map((value) => Math.round(value / 16)),
    );
  });

  it('fall back to another transparency where floats can’t be blended', () => {
    const scene = createTestScene();
    const { checkFramebufferStatus } = WebGLRenderingContext.prototype;
    // Zero is not FRAMEBUFFER_COMPLETE, so the probe for float targets fails.
    scene.getGL().checkFramebufferStatus = () => 0;
    expect(scene.getWeightedOITSupported()).toBe(false);
    // The real method is back before the mode is chosen, yet the frame below has the colours of
    // IMPROVED_ALPHA. The first answer therefore has to be remembered, not asked for again.
    scene.getGL().checkFramebufferStatus = checkFramebufferStatus;
    vi.spyOn(console, 'warn').mockReturnValue();
    scene.setTransparencyMode(TRANSPARENCY_FLAGS.WEIGHTED_OIT);
    for (const layer of layers()) scene.addNode(layer);
    expectPixel(scene, -0.5, 0, [64, 64, 128, 255]);
  });

  it('take a transparency that is chosen while the context is lost', async () => {
    const scene = createTestScene();
    const choose = () => scene.setTransparencyMode(TRANSPARENCY_FLAGS.WEIGHTED_OIT);
    await loseContext(scene, choose);
    expect(scene.engine.display.transparencyMode).toBe(TRANSPARENCY_FLAGS.WEIGHTED_OIT);
    for (const layer of layers()) scene.addNode(layer);
    // A quarter of the red is left when both layers blend. Green alone, hiding blue as in mode
    // ALPHA, would leave 128.
    expect(readPixel(scene, -0.5, 0)[0]).toBeCloseTo(64, -1);
  });

  it('fill a solid that is cut with its own colour, also without an order', () => {
    const scene = createTestScene();
    scene.setTransparencyMode(TRANSPARENCY_FLAGS.WEIGHTED_OIT);
    scene.setClips([{ n: [0, 0, 1], d: 0 }]);
    // Left and right are swapped, which reverses the winding, so the viewer looks at the back of
    // the quad through the plane of the cut.
    const seenFromBehind = quad({ left: 1, right: -1, z: -1 });
    scene.addNode({
      type: 'properties',
      properties: { solid: true, solidColor: { r: 0.8, g: 0.4, b: 0.2 } },
      nodes: [material(0, 0, 1, 0.5, seenFromBehind)],
    });
    // The fill is solidColor times 255: 0.8 gives 204, 0.4 gives 102 and 0.2 gives 51. Its alpha
    // is 255 although the material is half transparent.
    expectPixel(scene, 0, 0, [204, 102, 51, 255], GRAIN);
  });

  it.each([false, true])(
    'draw as many pixels as a hashed alpha says (newer context: %s)',
    (webgl2) => {
      const scene = createTestScene({ webgl2 });
      scene.setTransparencyMode(TRANSPARENCY_FLAGS.IMPROVED_ALPHA);
      const shape = quad({}, { uvs: [[0, 0, 1, 0, 1, 1, 0, 1]] });
      const veil = { type: 'texture', image: paint(1, 1, ['#808080']), applyTo: 'alpha' };
      const properties = { stochasticAlpha: true };
      scene.addNode({ type: 'properties', properties, nodes: [{ ...veil, nodes: [shape] }] });
      const row = Array.from({ length: 64 }, (_, x) => ({ x, y: 32, a: 0 }));
      scene.readPixels(row, 64);
      const share = row.filter(({ a }) => a > 0).length / 64;
      // The grey picture makes the alpha about 0.5, so around half of the row should be drawn; the
      // bounds allow 17 to 47 pixels of 64. Plain blending would touch all of them and give a
      // share of 1.
      expect(share).toBeGreaterThan(0.25);
      expect(share).toBeLessThan(0.75);
    },
  );

  it('sort by depth on request', () => {
    const scene = createTestScene();
    for (const layer of layers()) scene.addNode(layer);
    scene.setDepthSort(true);
    // With the farthest first, blue goes down before green, which adds 128 and leaves 64 of the
    // blue.
    expectPixel(scene, 0.5, 0, [0, 128, 64, 191]);
    scene.setCamera({ eye: [0, 0, -10] });
    // From behind, left and right are swapped, so this point now looks past the red quad, and blue
    // is the nearer of the two.
    expectPixel(scene, -0.5, 0, [0, 64, 128, 191]);
  });

  it.each([
    ['is faded out', { opacityModifiers: [{ value: 0 }] }],
    [
      'is faded out there',
      {
        opacityModifiers: [{ value: 0, range: { center: [0, 0, 1], minRadius: 1, maxRadius: 2 } }],
      },
    ],
    ['is an x-ray', { xray: true }],
  ])('keep what lies behind something that %s, and pick that', (_, properties) => {
    const scene = createTestScene();
    const normals = [0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1];
    const veil = quad({ z: 1 }, { normals });
    const node = scene.addNode({ type: 'properties', properties, nodes: [veil] }) as any;
    const glass = { type: 'properties', properties: { name: 'glass' } };
    scene.addNode({ ...glass, nodes: [material(0, 0, 1, 0.5, quad())] });
    expectPixel(scene, 0, 0, [0, 0, 128, 128]);
    expect(scene.pick(32, 32)!.name).toBe('glass');
    // The change is made on a live node, which now has to cover the glass and take the pick. It
    // has no name, so the pick finds something whose name is null.
    node.setProperties({ xray: false, opacityModifiers: [{ value: 1 }] });
    expectPixel(scene, 0, 0, [0, 0, 0, 255]);
    expect(scene.pick(32, 32)!.name).toBeNull();
  });

  it('show the outline that is left of a chosen object through others that have faded', () => {
    const scene = createTestScene();
    const normals = [1, 0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0]; // seen edge-on
    const properties = { opacityModifiers: [{ value: new ScalarFresnel(0, 0.125, 1, 0, 1) }] };
    const add = (z: number) =>
      scene.addNode({ type: 'properties', properties, nodes: [quad({ z }, { normals })] });
    add(1);
    const chosen = add(0) as Properties;
    // Edge-on the opacity is 0.125, or 32 of 255. Both outlines blended would give about 60, so
    // this is one alone.
    expectPixel(scene, 0, 0, [0, 0, 0, 32]);
    chosen.setProperties({ highlight: true });
    // The chosen outline now counts as well: 0.125 + 0.875 × 0.5 = 0.5625, or 143.
    expectPixel(scene, 0, 0, [0, 0, 0, 143]);
  });

  it('show a chosen object whole that others which are drawn later would cover', () => {
    const scene = createTestScene();
    scene.setTransparencyMode(TRANSPARENCY_FLAGS.IMPROVED_ALPHA);
    const [chosen] = [
      material(0, 1, 0, 0.5, quad({ z: 1 })),
      material(0, 0, 1, 0.5, quad()),
      material(1, 0, 0, 1, quad({ z: 2, right: 0 })),
    ].map((node) => scene.addNode({ type: 'properties', nodes: [node] }) as Properties);
    expectPixel(scene, 0.5, 0, [0, 64, 128, 191]);
    chosen.setProperties({ highlight: true });
    // Before, blue lay over green because it was added later; now the chosen green is laid over
    // blue.
    expectPixel(scene, 0.5, 0, [0, 128, 64, 191]);
    // The opaque red at z 2 is still in front, so being chosen doesn't lift an object out of the
    // depth test.
    expectPixel(scene, -0.5, 0, [255, 0, 0, 255]);
    chosen.setProperties({ highlight: false });
    expectPixel(scene, 0.5, 0, [0, 64, 128, 191]);
  });

  it('leave no hole in what has faded to its outline where it faces the viewer', () => {
    const scene = createTestScene();
    const properties = { opacityModifiers: [{ value: new ScalarFresnel(0, 1, 1, 0, 1) }] };
    const add = (z: number, normal: number[]) => {
      const normals = [normal, normal, normal, normal].flat();
      scene.addNode({ type: 'properties', properties, nodes: [quad({ z }, { normals })] });
    };
    // The nearer quad faces the viewer, where its opacity is 0, and the farther one is edge-on,
    // where its own would be 1. The empty pixel means that the nearer one covers the farther one
    // even where it can't be seen itself.
    add(1, [0, 0, 1]);
    add(0, [1, 0, 0]);
    expectPixel(scene, 0, 0, [0, 0, 0, 0]);
  });

  it('show something that has faded in again behind glass', () => {
    const scene = createTestScene();
    scene.addNode(material(0, 0, 1, 0.5, quad({ z: 1 })));
    // A modifier of 1 changes no colour, but having a modifier makes an object count as
    // transparent. Drawn merely in list order, the red quad would come after the glass before it
    // and couldn't show through.
    const properties = { opacityModifiers: [{ value: 1 }] };
    scene.addNode({ type: 'properties', properties, nodes: [material(1, 0, 0, 1, quad())] });
    expectPixel(scene, 0, 0, [128, 0, 128, 255]);
  });

  it('draw x-rays as silhouettes', () => {
    const scene = createTestScene();
    scene.setXrayColor(1, 0, 0);
    // The first two corners, at the bottom, face the viewer and the others are edge-on, so the
    // x-ray grows stronger towards the top.
    const normals = [0, 0, 1, 0, 0, 1, 1, 0, 0, 1, 0, 0];
    scene.addNode({
      type: 'properties',
      properties: { xray: true },
      nodes: [quad({}, { normals })],
    });
    const facing = readPixel(scene, 0, -0.95);
    const edge = readPixel(scene, 0, 0.95);
    expect(edge[0]).toBeGreaterThan(facing[0] + 100);
  });

  it.each([
    { mode: 'ALPHA', alpha: 0.5, behind: 128 },
    { mode: 'IMPROVED_ALPHA', alpha: 1, behind: 255 },
  ] as const)('show what lies behind the holes of a picture in mode $mode', (example) => {
    const { mode, alpha, behind } = example;
    const scene = createTestScene();
    scene.setTransparencyMode(TRANSPARENCY_FLAGS[mode]);
    const shape = quad({ z: 1 }, { uvs: [[0, 0, 1, 0, 1, 1, 0, 1]] });
    // White makes the left half opaque and black makes the right half a hole; nearest filtering
    // keeps the border between them sharp.
    const image = paint(2, 1, ['white', 'black']);
    const holes = { type: 'texture', image, applyTo: 'alpha', magFilter: 'nearest' };
    const properties = scene.addNode({
      type: 'properties',
      properties: { xray: true },
      nodes: [{ ...holes, nodes: [material(1, 0, 0, 1, shape)] }],
    }) as any;
    // With properties of its own, it is drawn after the veil.
    scene.addNode({ type: 'properties', nodes: [material(0, 0, 1, alpha, quad())] });
    scene.render();
    // Its programs are made for what it is now.
    properties.setProperties({ xray: false });
    expectPixel(scene, -0.5, 0, [255, 0, 0, 255]);
    expectPixel(scene, 0.5, 0, [0, 0, behind, behind]);
  });

  it('run stages between the opaque and the transparent objects, and at the end', () => {
    const scene = createTestScene();
    for (const layer of layers().slice(1)) scene.addNode(layer);
    const header = 'precision mediump float; uniform sampler2D uPicture; varying vec2 vUV;';
    const read = 'vec4 color = texture2D(uPicture, vUV);';
    scene.createPostProcessType(
      'swap',
      `${header} void main() { ${read} gl_FragColor = color.grba; }`,
    );
    scene.createPostProcessType(
      'dim',
      `${header} uniform float uFactor; void main() { ${read} gl_FragColor = uFactor * color; }`,
    );
    scene.createFramebuffer('copy');
    const from = (framebuffer: string) => ({
      uPicture: { framebuffer, target: 'color' as const },
    });
    scene.postProcessFinal([
      { id: 'dim', type: 'dim', uniforms: { uFactor: 0.5 }, textures: from('__MAIN') },
    ]);
    // Blue over red is 128, 0, 128, 255, and the stage halves all four channels, the alpha
    // included.
    expectPixel(scene, -0.5, 0, [64, 0, 64, 128]);

    // A stage can't read the framebuffer it draws to, so the swapped picture goes to a copy and is
    // then brought back with a factor of 1.
    scene.postProcessOpaque([
      { id: 'swap', type: 'swap', framebuffer: 'copy', textures: from('__MAIN') },
      { id: 'back', type: 'dim', framebuffer: '__MAIN', textures: from('copy') },
    ]);
    scene.getPostProcessStage('back')!.setUniform('uFactor', 1);
    // The swap turns the red green, blue over it makes 0, 128, 128, 255, and the final stage still
    // halves that.
    expectPixel(scene, -0.5, 0, [0, 64, 64, 128]);

    scene.postProcessOpaque([]);
    scene.postProcessFinal([]);
    expect(scene.getPostProcessStage('dim')).toBeUndefined();
    expectPixel(scene, -0.5, 0, [128, 0, 128, 255]);
  });

  it('lay a picture of bytes over the frame, also after a lost context', async () => {
    const scene = createTestScene();
    const fragment = `precision mediump float; uniform sampler2D uPicture;
      void main() { gl_FragColor = texture2D(uPicture, vec2(0.5)); }`;
    scene.createPostProcessType('cover', fragment);
    // A lost context takes its textures with it, so the second picture can only come from bytes
    // that are still held outside the GL.
    const uPicture = { data: new Uint8Array([0, 128, 255, 255]), width: 1, height: 1 };
    scene.postProcessFinal([{ id: 'cover', type: 'cover', textures: { uPicture } }]);
    expectPixel(scene, 0, 0, [0, 128, 255, 255]);
    await loseContext(scene);
    expectPixel(scene, 0, 0, [0, 128, 255, 255]);
  });

  it('never wait for an answer of the GL, also when they cut', () => {
    const scene = createTestScene();
    scene.addNode({ type: 'properties', properties: { solid: true }, nodes: [quad()] });
    scene.setClips([{ n: [0, 0, 1], d: 0 }]);
    scene.render();
    // getParameter makes the caller wait for the GL's answer. It is watched only from the second
    // frame on, as the first may still set things up.
    const ask = vi.spyOn(scene.getGL(), 'getParameter');
    scene.needFrame();
    expect(scene.render()).toBe(true);
    expect(ask).not.toHaveBeenCalled();
  });

  it('leave the GL alone while nothing changes', () => {
    const scene = createTestScene();
    const node = scene.addNode(material(1, 0, 0, 1, quad()))!;
    // In the first still frame, the program for picks is completed.
    for (let frame = 0; frame < 2; frame++) scene.render();
    const gl = scene.getGL() as any;
    let calls = 0;
    // The names include inherited ones, so the methods of the context's prototype are found too.
    // Each is shadowed by a counting one on the context itself, and constants are passed over.
    for (const name in gl) {
      const call = gl[name];
      if (typeof call !== 'function') continue;
      gl[name] = (...args: unknown[]) => {
        calls++;
        return call.apply(gl, args);
      };
    }
    expect(scene.render()).toBe(false);
    expect(calls).toBe(0);
    (node as any).setColor({ r: 0, g: 1, b: 0 });
    expect(scene.render()).toBe(true);
    expect(calls).toBeGreaterThan(0);
  });
});
