/*
 * Renders small scenes and checks the display by the pixels, picks and program counts that come
 * out. Each case builds a scene of its own, so nothing carries over between them. Places for
 * pixels run from -1 to 1 across the picture, while places for picks are in canvas pixels, with 32
 * in the middle. Solids are mostly put together from sheets that face the eye or turn away from
 * it, which is enough for the display to tell near sides from far ones.
 */
import { TRANSPARENCY_FLAGS } from '../core/flags';
import { spyOnErrors } from '../gl/test-context';
import { decodeMatrix } from '../nodes/test-meshes';
import { loseContext, paint, paintURL } from '../nodes/test-pictures';
import type { NodeConfig, PostProcessStageConfig } from '../types';
import type { Plexora_Display } from './display';
import { createTestScene, expectPixel, GRAIN, material, quad, type TestScene } from './test-scene';

const getDisplay = (scene: TestScene): Plexora_Display => scene.engine.display;

/** Faces the eye, or away from it where the left is right. */
const sheets = (...places: [left: number, right: number, z: number][]) => ({
  type: 'geometry',
  positions: places.flatMap(([left, right, z]) => quad({ left, right, z }).positions),
  indices: places.flatMap((_, n) => [0, 1, 2, 0, 2, 3].map((corner) => 4 * n + corner)),
});

/**
 * Hands on the colours of the main framebuffer as they are, so the same pixels can be expected
 * with and without it.
 */
const COPY: PostProcessStageConfig = {
  id: 'copy',
  type: '__BLIT',
  textures: { uTexture: { framebuffer: '__MAIN', target: 'color' } },
};

describe('display', () => {
  it('shares programs between objects that look alike, and lets go of them', () => {
    const scene = createTestScene();
    // Two quads side by side under one material, so they need the same shaders but remain two
    // objects.
    const look = scene.addNode(material(1, 0, 0, 1, quad({ right: 0 }), quad({ left: 0 })))!;
    scene.render();
    const [a, b] = getDisplay(scene).opaqueObjects;
    expect(a.program!.draw).toBe(b.program!.draw);
    // One use for each of the two objects.
    expect(a.program!.draw.useCount).toBe(2);
    expect(a.sortKey).not.toBe(b.sortKey);
    expect(scene.stats.state.programs).toBe(6);

    const { program } = a;
    scene.needFrame();
    // The colour of the fog is only a uniform and leaves the program alone. Switching fog on
    // changes the shader, so it takes another one.
    scene.setFogColor(1, 0, 0);
    scene.render();
    expect(a.program).toBe(program);
    scene.setFogEnabled(true);
    scene.render();
    expect(a.program).not.toBe(program);

    // Nothing else is in the scene, so neither a program nor a cached chunk may be left after the
    // next frame.
    look.destroy();
    scene.render();
    expect(scene.stats.state.programs).toBe(0);
    expect(getDisplay(scene).chunkFactory.chunks.size).toBe(0);
  });

  it('builds programs for what it draws, those for picks after the first picture, and no others', () => {
    const scene = createTestScene();
    const gl = scene.getGL()!;
    const link = vi.spyOn(gl, 'linkProgram');
    // Holds, for each draw call, how many programs had been linked by then.
    const linkedAtDrawing: number[] = [];
    // Taken before the spy replaces it, so that the mock can still draw without calling itself.
    const { drawElements } = gl;
    vi.spyOn(gl, 'drawElements').mockImplementation((...params) => {
      linkedAtDrawing.push(link.mock.calls.length);
      drawElements.apply(gl, params);
    });
    scene.addNode(quad());
    // Only the first of these frames draws, as nothing changes afterwards. The others leave room
    // for work that was put off until after the picture.
    for (let frame = 0; frame < 9; frame++) scene.render();
    scene.pick(32, 32);
    // The first draw call had one program linked before it, and the one for the pick had two. The
    // total below shows that none followed.
    expect(linkedAtDrawing).toEqual([1, 2]);
    expect(link).toHaveBeenCalledTimes(2);
  });

  it('builds no programs for a look that comes back', () => {
    const scene = createTestScene();
    scene.addNode(quad());
    // Renders and picks, so that a look has its programs for both before it is left.
    const showFog = (enabled: boolean) => {
      scene.setFogEnabled(enabled);
      scene.render();
      scene.pick(32, 32);
    };
    for (const enabled of [false, true]) showFog(enabled);
    // Set up once both looks have been built, so any link from here on is one too many.
    const link = vi.spyOn(scene.getGL()!, 'linkProgram');
    showFog(false);
    expect(link).not.toHaveBeenCalled();
    expect(scene.stats.state.programs).toBe(6);
  });

  it('lists an object that is opaque in parts twice, with programs for both', () => {
    const scene = createTestScene();
    // Half transparent by its modifier, but declared opaque in parts. Whether that gives one entry
    // or two depends on the transparency mode.
    scene.addNode({
      type: 'properties',
      properties: { opacityModifiers: [{ value: 0.5 }], partiallyOpaque: true },
      nodes: [quad()],
    });
    const display = getDisplay(scene);
    scene.render();
    expect([display.opaqueObjects.length, display.transparentObjects.length]).toEqual([0, 1]);
    const { program } = display.transparentObjects[0];
    // One bit further is another mode, in which the opaque parts are listed separately. The
    // transparent entry then needs another program, too.
    scene.setTransparencyMode(scene.engine.display.transparencyMode << 1);
    scene.render();
    expect([display.opaqueObjects.length, display.transparentObjects.length]).toEqual([1, 1]);
    expect(display.transparentObjects[0].program).not.toBe(program);
  });

  it('shows a mesh also after one that shares it was decoded as a quantized morph', () => {
    const scene = createTestScene();
    const shared = quad({}, { coreId: 'shared' });
    // Twelve zeros are four corners in one spot, and no matrix can pull them apart. Such a mesh
    // covers no pixel, so the white below can come only from the shared one.
    const quantized = { positions: new Uint16Array(12), positionDecodeMat: decodeMatrix(0.1) };
    const targets = [quantized, quantized];
    // The morph takes the shared mesh as its child, though its targets are quantized and the mesh
    // itself is not. Drawn on its own, the mesh must not be decoded with their matrix.
    const morph = { type: 'morphGeometry', keys: [0, 1], targets, nodes: [shared] };
    scene.addNode({
      type: 'properties',
      properties: { forceTransparent: true, partiallyOpaque: true },
      nodes: [quad({}, quantized), shared, morph],
    });
    for (const mode of [TRANSPARENCY_FLAGS.ALPHA, TRANSPARENCY_FLAGS.IMPROVED_ALPHA]) {
      scene.setTransparencyMode(mode);
      expectPixel(scene, 0.5, 0.5, [255, 255, 255, 255]);
    }
  });

  it('draws transparent objects by layer', () => {
    const scene = createTestScene();
    scene.addNode(material(1, 0, 0, 0.5, quad({}, { layer: 1 })));
    scene.addNode(material(0, 1, 0, 0.5, quad({ z: -1 }, { layer: 0 })));
    // Green is in the lower layer and comes first, giving (0, 0.5, 0) with alpha 0.5. Red at one
    // half over it leaves 0.5 red, 0.25 green and an alpha of 0.5 + 0.5 * 0.5 = 0.75, which is
    // 191. In the order of adding, red and green would change places.
    expectPixel(scene, 0, 0, [128, 64, 0, 191]);
  });

  it('drops an object that is switched off, without a new program', () => {
    const scene = createTestScene();
    const properties = scene.addNode({
      type: 'properties',
      properties: {},
      nodes: [material(1, 0, 0, 1, quad())],
    }) as any;
    expectPixel(scene, 0, 0, [255, 0, 0, 255]);
    // Remembered while the object is visible, to be compared by identity once it has been off and
    // on again.
    const { program } = Object.values(getDisplay(scene)._objects)[0];
    properties.setProperties({ enabled: false });
    expectPixel(scene, 0, 0, [0, 0, 0, 0]);
    properties.setProperties({ enabled: true });
    expectPixel(scene, 0, 0, [255, 0, 0, 255]);
    expect(Object.values(getDisplay(scene)._objects)[0].program).toBe(program);
  });

  it('cuts objects open, shows what is solid inside, and spares those that are not clipped', () => {
    const scene = createTestScene();
    // A red front at z = 1 and a back at z = -1 that faces away, with nothing at the sides. That
    // is enough for a solid, as the two face opposite ways in equal measure.
    const box = (left: number, properties: object) => ({
      type: 'properties',
      properties: { solid: true, solidColor: { r: 0, g: 1, b: 0 }, ...properties },
      nodes: [
        material(
          1,
          0,
          0,
          1,
          quad({ left, right: left + 1, z: 1 }),
          // Seen from behind.
          quad({ left: left + 1, right: left, z: -1 }),
        ),
      ],
    });
    scene.addNode(box(-1, {}));
    scene.addNode(box(0, { clipping: false }));
    expectPixel(scene, -0.5, 0, [255, 0, 0, 255]);
    // Cuts away what lies at positive z, and so the red front. The left box then shows its green
    // inside, while the right one isn't clipped and stays red.
    scene.setClips([{ n: [0, 0, 1], d: 0 }]);
    expectPixel(scene, -0.5, 0, [0, 255, 0, 255], GRAIN);
    expectPixel(scene, 0.5, 0, [255, 0, 0, 255]);
    // What is left of the skin in the pixel would show in the seam between two solids.
    const { width } = scene.getCanvas()!;
    // With a width of 64, the plane lies at x = -0.479, and all to the right of it is cut away.
    // The pixel that starts at -0.5 has its centre at -0.484, so a sliver of red skin is left
    // there, which has to appear green. The next pixel to the left is skin again.
    scene.setClips([{ n: [1, 0, 0], d: 0.495 - 1 / width }]);
    expectPixel(scene, -0.5, 0, [0, 255, 0, 255], GRAIN);
    expectPixel(scene, -0.5 - 2 / width, 0, [255, 0, 0, 255]);
  });

  it.each([
    ['', {}, []],
    [' through an effect', {}, [COPY]],
    [' through an effect on a newer context', { webgl2: true }, [COPY]],
  ])('covers what lies in a cut solid, and shows what lies in its room%s', (_, options, stages) => {
    const scene = createTestScene(options);
    // Faces of cuts are found with the stencil, so the framebuffer that an effect reads from needs
    // one as well as the canvas does.
    scene.postProcessFinal(stages);
    const add = (properties: object, color: [number, number, number], shape: NodeConfig) =>
      scene.addNode({ type: 'properties', properties, nodes: [material(...color, 1, shape)] });
    add({ name: 'content' }, [0, 0, 1], quad({ z: -0.5 }));
    // The first two sheets are the outer walls at z = 1 and -1. The other two bound a room in the
    // right half, from 0.8 down to -0.8, and face into it. Blue lies at -0.5, so it is within the
    // material on the left and in the open room on the right.
    const outside = sheets([-1, 1, 1], [1, -1, -1], [1, 0, 0.8], [0, 1, -0.8]);
    add({ name: 'solid', solid: true, solidColor: { r: 0, g: 1, b: 0 } }, [1, 0, 0], outside);
    // A strip below y = -0.5 that isn't clipped and lies before the plane, so the face of the cut
    // must not cover it.
    add({ clipping: false }, [1, 1, 0], quad({ z: 0.5, top: -0.5 }));
    scene.setClips([{ n: [0, 0, 1], d: 0 }]);
    expectPixel(scene, -0.5, 0, [0, 255, 0, 255], GRAIN);
    expectPixel(scene, 0.5, 0, [0, 0, 255, 255]);
    expectPixel(scene, -0.5, -0.8, [255, 255, 0, 255]);
    const { width, height } = scene.getCanvas()!;
    // The picks have to agree with the picture: the solid on the left, where its face hides the
    // content, and the content on the right.
    const pick = (x: number) => scene.pick({ canvasPos: [x * width, height / 2] })?.name;
    expect([pick(0.25), pick(0.75)]).toEqual(['solid', 'content']);
  });

  it.each([
    ['as it is', 1, 'ccw'],
    ['mirrored', -1, 'cw'],
  ])(
    'tells where the face of a cut lies before the far side of a solid %s',
    (_, way, frontface) => {
      const scene = createTestScene();
      // Solid in the left half, with a room in the right half between z = 0.8 and -0.8.
      const solid = sheets([-1, 1, 1], [1, -1, -1], [1, 0, 0.8], [0, 1, -0.8]);
      // With -1 the x axis is mirrored, which reverses the winding of the triangles; the front
      // face of that case is set to match. Solid half and room change sides as well, so all places
      // are multiplied by the same sign.
      const elements = [way, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1];
      scene.addNode({
        type: 'properties',
        properties: { solid: true, frontface },
        nodes: [{ type: 'xform', elements, nodes: [solid] }],
      });
      const look = (x: number) => {
        const { worldPos, facePos } = scene.pick({
          canvasPos: [32 + 32 * x, 32],
          rayPick: true,
        })!;
        return [worldPos![2], facePos && [...facePos]];
      };
      // Uncut, the ray hits the near wall at z = 1, and there is no face to report.
      expect(look(-0.5 * way)).toEqual([1, undefined]);
      scene.setClips([{ n: [0.6, 0, 0.8], d: 0 }]);
      // On the plane, 0.6 * x + 0.8 * z = 0, so x = -0.5 gives z = 0.375. The ray itself goes on
      // to the far wall at z = -1, which remains the world position.
      const face = [-0.5 * way, 0, 0.375 * way].map((place) => expect.closeTo(place));
      expect(look(-0.5 * way)).toEqual([-1, face]);
      // In its room, one sees the wall itself.
      expect(look(0.5 * way)).toEqual([expect.closeTo(-0.8), undefined]);
    },
  );

  it('shows a solid that no plane cuts before the faces of others', () => {
    const scene = createTestScene();
    const add = (name: string, clipping: boolean, size: number, z: number) => {
      const shape = sheets([-size, size, z], [size, -size, z - 1]);
      const properties = { name, clipping, solid: true, solidColor: { r: 0, g: 1, b: 0 } };
      scene.addNode({ type: 'properties', properties, nodes: [material(1, 0, 0, 1, shape)] });
    };
    // Cut at z = 0, between its near side at 0.5 and its far side at -0.5. The larger one reaches
    // from z = 2 to 1 and is nearer to the eye throughout, so its red skin has to win over the
    // green face.
    add('cut', true, 0.5, 0.5);
    add('whole', false, 1, 2);
    scene.setClips([{ n: [0, 0, 1], d: 0 }]);
    expectPixel(scene, 0, 0, [255, 0, 0, 255]);
    expect(scene.pick({ canvasPos: [32, 32] })?.name).toBe('whole');
  });

  it.each([
    { type: 'ortho', left: -1, right: 1, bottom: -1, top: 1, near: 1, far: 30 },
    { type: 'perspective', fov: 8, aspect: 1, near: 1, far: 30 },
  ])('closes the faces of a solid that is cut from all sides in $type view', (projection) => {
    const scene = createTestScene();
    scene.setProjection(projection as any);
    scene.setCamera({ eye: [10, 0, 10] });
    const add = (properties: object, color: [number, number, number], size: number) => {
      const nodes = [material(...color, 1, { type: 'geometry/box', size: [size, 2, size] })];
      return scene.addNode({ type: 'properties', properties, nodes });
    };
    // Reaches 0.2 from the middle and so crosses the planes at 0.1. Blue would show if the faces
    // of the solid didn't cover it.
    add({ name: 'content' }, [0, 0, 1], 0.4);
    add({ name: 'solid', solid: true, solidColor: { r: 0, g: 1, b: 0 } }, [1, 0, 0], 2);
    // What is left is a column that turns an edge to the eye.
    scene.setClips([
      { n: [1, 0, 0], d: -0.1 },
      { n: [0, 0, 1], d: -0.1 },
      { n: [-1, 0, 0], d: -0.5 },
      { n: [0, 0, -1], d: -0.5 },
    ]);
    // The column spans -0.5 to 0.1 in x and in z. Seen along the diagonal, its outer edges are 0.6
    // / √2 = 0.42 from the middle, so all these pixels lie on it and 0.5 is beside it.
    for (let x = -0.38; x < 0.4; x += 0.04) expectPixel(scene, x, 0, [0, 255, 0, 255], GRAIN);
    expectPixel(scene, 0.5, 0, [0, 0, 0, 0]);
    for (const x of [22, 32, 42]) {
      const { name, facePos } = scene.pick({ canvasPos: [x, 32], rayPick: true })!;
      // A ray enters through the plane at x = 0.1 or the one at z = 0.1, and the larger coordinate
      // of the spot is 0.1 on either.
      expect([name, Math.max(facePos![0], facePos![2])]).toEqual(['solid', expect.closeTo(0.1)]);
    }
    // Pixel 50 is at (50 - 32) / 32 = 0.56, past the edge of the column.
    expect(scene.pick({ canvasPos: [50, 32] })).toBeUndefined();
  });

  it('shows the whole face of the smallest solid where several overlap', () => {
    const scene = createTestScene();
    const add = (solidColor: object, width: number) => {
      // The far side lies in steps.
      const steps = [-1, -0.61, -0.23, 0.17, 0.59, 1].map((place) => place * width);
      // Five strips at z = 0 to -4, with left and right swapped so that they face away. Together
      // they are as wide as the near side, so the solid counts as one without holes.
      const far = steps.slice(1).map((right, n): [number, number, number] => [right, steps[n], -n]);
      const shape = material(0, 0, 0, 1, sheets([-width, width, 3], ...far));
      scene.addNode({
        type: 'properties',
        properties: { name: `${width}`, solid: true, solidColor },
        nodes: [shape],
      });
    };
    // The smallest is added between the other two, so neither the first nor the last one added
    // could pass for it.
    add({ r: 1, g: 0, b: 0 }, 0.99);
    add({ r: 0, g: 1, b: 0 }, 0.97);
    add({ r: 0, g: 0, b: 1 }, 0.98);
    // The plane runs from about z = 1.9 on the left to 0.6 on the right. That is behind the near
    // side at 3 and before all the strips, so the face has to be whole despite their different
    // depths.
    scene.setClips([{ n: [0.6, 0, 0.8], d: -1 }]);
    for (let x = -0.9; x < 0.95; x += 0.1) expectPixel(scene, x, 0, [0, 255, 0, 255], GRAIN);
    expect(scene.pick({ canvasPos: [32, 32] })?.name).toBe('0.97');
  });

  it('draws an object of any id', () => {
    const scene = createTestScene();
    // Plain objects inherit a property of this name, and a lookup by id must not take that for an
    // object that is already there.
    scene.addNode(material(1, 0, 0, 1, quad({}, { id: 'constructor' })));
    expectPixel(scene, 0, 0, [255, 0, 0, 255]);
  });

  it('draws what mirrors its surroundings also before its region map has a picture', async () => {
    const scene = createTestScene();
    // With an intensity of 0, the reflection adds no colour, but its cube map still takes up a
    // texture unit.
    scene.createReflection('sky', { src: Array(6).fill(paintURL(1, 1, ['white'])), intensity: 0 });
    scene.activateReflection('sky');
    const normals = [0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1];
    const shape = quad({}, { normals, uvs: [[0, 0, 1, 0, 1, 1, 0, 1]] });
    const glow = { workflow: 'metallic', emit: 1, emitColor: { r: 1, g: 0, b: 0 } };
    const map = scene.addNode({
      type: 'regionMap',
      mode: 'hide',
      nodes: [{ ...material(0, 0, 0, 1, shape), ...glow }],
    }) as any;
    const { reflections } = getDisplay(scene).reflections;
    // The cube map has to be in use before the first picture, while the region map has no image
    // yet; it is the two samplers together that matter here.
    await vi.waitFor(() => expect(reflections['sky'].texture).toBeDefined());
    expectPixel(scene, 0.5, 0, [255, 0, 0, 255]);
    map.setImage(paint(2, 1, ['white', 'black']));
    // Black is the colour of the regions to hide, and the image has it on the right only. So the
    // left half stays red and the right half disappears.
    map.setRegionColor({ r: 0, g: 0, b: 0 });
    expectPixel(scene, -0.5, 0, [255, 0, 0, 255]);
    expectPixel(scene, 0.5, 0, [0, 0, 0, 0]);
  });

  it('comes back after a lost context', async () => {
    const scene = createTestScene();
    scene.setTransparencyMode(16);
    scene.addNode(material(1, 0, 0, 1, quad()));
    scene.addNode(material(0, 0, 1, 0.5, quad({ z: 1, left: 0 })));
    // Blue at one half over opaque red gives half of each. The same pixel after the loss shows
    // that both objects and their blending are back.
    expectPixel(scene, 0.5, 0, [128, 0, 128, 255]);
    await loseContext(scene);
    expectPixel(scene, -0.5, 0, [255, 0, 0, 255]);
    expectPixel(scene, 0.5, 0, [128, 0, 128, 255]);
  });

  it('forgets the programs that nobody uses with a lost context', async () => {
    const fatalError = spyOnErrors();
    const scene = createTestScene();
    scene.addNode(quad());
    scene.render();
    // The programs without fog lose their only user here. They are still around when the context
    // goes, and bringing the scene back must not stumble over them.
    scene.setFogEnabled(true);
    scene.compile();
    await loseContext(scene);
    scene.render();
    expect(fatalError).not.toHaveBeenCalled();
  });
});
