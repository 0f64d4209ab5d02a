/*
 * Checks the material node both by drawn pixels and by its getters: how nested materials override
 * each other, when a change of alpha touches the object lists, and which values a shared or
 * incomplete config ends up with.
 */
import { createTestScene, expectPixel, material, quad } from '../display/test-scene';
import type { Material } from './material';

describe('material node', () => {
  it('holds for what is below it, and nothing beside', () => {
    const scene = createTestScene();
    const [left, right] = [quad({ right: 0 }), quad({ left: 0, top: 0 })];
    // The inner green wins over the outer red on the left half; the lower right quad has only the
    // red one above it. The upper right quad stands outside and stays white.
    scene.addNode(material(1, 0, 0, 1, material(0, 1, 0, 1, left), right));
    scene.addNode(quad({ left: 0, bottom: 0 }));
    expectPixel(scene, -0.5, 0.5, [0, 255, 0, 255]);
    expectPixel(scene, 0.5, -0.5, [255, 0, 0, 255]);
    expectPixel(scene, 0.5, 0.5, [255, 255, 255, 255]);
  });

  it('moves objects between the lists only when they turn translucent or opaque', () => {
    const scene = createTestScene();
    const node = scene.addNode({ type: 'material' }) as Material;
    const changesLists = (alpha?: number) => {
      // Rendering settles the flag, so what is read below was raised by setAlpha alone.
      scene.render();
      node.setAlpha(alpha);
      return scene.engine.display.objectListDirty;
    };
    expect([0.5, 0.3, 1, 1, 0.999, undefined].map(changesLists)).toEqual([
      true,
      false,
      true,
      false,
      true,
      true,
    ]);
  });

  it('gives what is left out its default', () => {
    const scene = createTestScene();
    const node = scene.addNode({
      type: 'material',
      coreId: 'skin',
      color: { r: 0, g: 0, b: 0 },
      baseColor: { r: 1 },
      emit: 1,
      shine: 5,
      workflow: 'metallic',
    }) as Material;
    // `color` goes before `baseColor`, and its zeros are kept as real values.
    expect(node.getBaseColor()).toEqual({ r: 0, g: 0, b: 0 });
    node.setBaseColor({ r: 0.5 }).setEmitColor({ g: 0.5 }).setShine().setEmit(null);
    expect(node.getColor()).toEqual({ r: 0.5, g: 1, b: 1 });
    expect(node.getEmitColor()).toEqual({ r: 1, g: 0.5, b: 1 });
    expect([node.getShine(), node.getEmit(), node.getMetallic()]).toEqual([70, 0, 1]);

    const config = { type: 'material', coreId: 'skin', baseColor: { r: 0 } };
    const sharing = scene.addNode(config) as Material;
    // The second user of the core brings r: 0, but finds 0.5: its config is not applied.
    expect([sharing.getBaseColor().r, sharing.getWorkflow()]).toEqual([0.5, 'metallic']);
    const error = vi.spyOn(console, 'error').mockImplementation(() => {});
    sharing.setWorkflow('toon');
    expect(error).toHaveBeenCalledWith('Unsupported Plexora material workflow: toon');
    expect(node.getWorkflow()).toBe('phong');
  });
});
