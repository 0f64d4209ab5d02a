/*
 * Tests cube maps by drawing a quad that faces the viewer and reading back its pixel, and by
 * looking at the compiled state. Each face has a colour of its own, so the pixel tells which one
 * was sampled. Pictures load asynchronously, so the drawing tests first check the scene without
 * them and then retry until the colour arrives, once more after a lost context.
 */
import { Plexora_error } from '../core/errors';
import { createTestScene, expectPixel, quad, readPixel, type Pixel } from '../display/test-scene';
import type { NodeConfig } from '../types';
import type { Cubemap } from './cubemap';
import { loseContext, paintURL } from './test-pictures';

/** Along x, y and z, first the positive side. */
const COLORS = ['red', 'cyan', 'lime', 'magenta', 'blue', 'yellow'];
/**
 * The colour of the positive z face, fifth in the list.
 */
const BLUE: Pixel = [0, 0, 255, 255];

const faces = (width = 8, height = width) =>
  COLORS.map((color) => paintURL(width, height, [color]));

/**
 * All four normals point along positive z, towards the viewer, so a reflection goes back to the
 * blue face.
 */
const facing = (): NodeConfig => quad({}, { normals: [0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1] });

function createLitScene() {
  const scene = createTestScene();
  scene.setLights([{ mode: 'ambient', color: { r: 1, g: 1, b: 1 } }]);
  return scene;
}

describe('cube maps', () => {
  afterEach(() => vi.restoreAllMocks());

  // The sizes cover a power of two, a size that is none, and faces that are not square. The last
  // are scaled to the shorter side, so 8 by 16 gives 8 and three mip levels.
  it.each([
    [8, 8],
    [12, 12],
    [8, 16],
  ])('mirror what lies behind the eye, %d by %d texels', async (size, height) => {
    const scene = createLitScene();
    const config = { type: 'cubemap', src: faces(size, height), nodes: [facing()] };
    const { core } = scene.addNode(config) as Cubemap;
    // Without its texture the cube map leaves the white ambient light as it is.
    expectPixel(scene, 0, 0, [255, 255, 255, 255]);
    await vi.waitFor(() => expectPixel(scene, 0, 0, BLUE));
    expect(core.mipLevels).toBeCloseTo(Math.log2(size));
    await loseContext(scene);
    await vi.waitFor(() => expectPixel(scene, 0, 0, BLUE));
  });

  it('light the whole scene, also after a lost context', async () => {
    // No light is set here, so whatever the quad shows comes from the lightmap.
    const scene = createTestScene();
    const metal = { type: 'material', workflow: 'metallic', metallic: 0, nodes: [facing()] };
    scene.addNode(metal);
    scene.createLightmap('studio', { src: faces() });
    scene.activateLightmap('studio');
    const isLit = () => {
      const [r, , b] = readPixel(scene, 0, 0);
      expect([r, b > 200]).toEqual([0, true]);
    };
    expectPixel(scene, 0, 0, [0, 0, 0, 255]);
    await vi.waitFor(isLit);
    await loseContext(scene);
    await vi.waitFor(isLit);
    scene.destroyLightmap('studio');
    expectPixel(scene, 0, 0, [0, 0, 0, 255]);
  });

  it('stay empty while a face is missing', async () => {
    const scene = createTestScene();
    const [, ...others] = faces();
    const missing = scene.addNode({ type: 'cubemap', src: ['data:,', ...others] }) as Cubemap;
    const whole = scene.addNode({ type: 'cubemap', src: faces() }) as Cubemap;
    // Waiting for the complete cube gives the test an end, since a texture that never comes can
    // not be awaited.
    await vi.waitFor(() => expect(whole.core.texture).toBeDefined());
    expect(missing.core.texture).toBeUndefined();
  });

  it('add up from the outermost node to the innermost', () => {
    const scene = createTestScene();
    const light = { type: 'cubemap', applyTo: 'light', space: 'view', nodes: [quad()] };
    scene.addNode({ type: 'cubemap', space: 'view', blendMode: 'add', nodes: [light] });
    scene.render();
    const [object] = Object.values(scene.engine.display._objects);
    // The outer node reflects by default, and reflections are forced to world space although it
    // asks for view. The inner one keeps view and gets the default blend mode.
    expect(object.cubemap.hash).toBe('/1/world/add/2/view/multiply');
  });

  it('report what they can not be', () => {
    // The mock does nothing, so `_init` runs on and reports all three mistakes in one go.
    const fatalError = vi.spyOn(Plexora_error, 'fatalError').mockImplementation(() => {});
    const scene = createTestScene();
    const config = { type: 'cubemap', applyTo: 'toString', blendMode: 'over', space: 'screen' };
    // Every object inherits a `toString`, so a bare lookup in the flags could find a function
    // instead of nothing.
    expect((scene.addNode(config) as Cubemap).core.applyTo).toBe(0);
    expect(fatalError.mock.calls).toEqual([
      [4, "cubemap blendMode value is unsupported - should be either 'add' or 'multiply'"],
      [4, "cubemap applyTo value is unsupported - should be either 'reflect' or 'light'"],
      [5, "cubemap 'space' value is unsupported: 'screen' - should be 'view' or 'world'"],
    ]);
    const error = vi.spyOn(console, 'error').mockImplementation(() => {});
    scene.createReflection('studio', { space: 'screen' });
    expect(error).toHaveBeenCalledWith(
      "cubemap 'space' value is unsupported: 'screen' - should be 'view' or 'world' - defaulting to 'world'",
    );
    expect(scene.engine.display.reflections.reflections['studio'].hash).toBe('world');
  });
});
