/*
 * Renders small scenes and checks the geometry chunk in two ways: by the number of buffer bindings
 * in a frame, and by the pixels that come out. The counts show when bindings are reused, the
 * pixels that the right buffers and decode matrices were in place. Most shapes are half as wide as
 * the picture, so a wrong target shows up as white on the wrong side.
 */
import { library } from '../../core/library';
import type { MorphGeometry } from '../../nodes/morph-geometry';
import { decodeMatrix, quantizedQuad } from '../../nodes/test-meshes';
import { paint } from '../../nodes/test-pictures';
import type { NodeConfig } from '../../types';
import { createTestScene, expectPixel, quad, type Pixel, type TestScene } from '../test-scene';

const WHITE: Pixel = [255, 255, 255, 255];
const NOTHING: Pixel = [0, 0, 0, 0];

/**
 * A quad over x from -1 to 0 and the full height; the one below is the same, moved by 1 to x from
 * 0 to 1.
 */
const left = [-1, -1, 0, 0, -1, 0, 0, 1, 0, -1, 1, 0];
const right = left.map((value, index) => (index % 3 === 0 ? value + 1 : value));

/**
 * The keys are the target indices, so a factor of 1 is exactly the second target and 1.5 is
 * halfway to the third.
 */
const morph = (targets: object[], ...nodes: NodeConfig[]): NodeConfig => ({
  type: 'morphGeometry',
  keys: targets.map((_, index) => index),
  targets,
  nodes,
});

/** Draws a frame and counts the buffers that it binds. */
function countBindings(scene: TestScene): number {
  scene.render({ force: true });
  return scene.stats.frame.bindArray;
}

describe('geometry chunk', () => {
  afterEach(() => vi.restoreAllMocks());

  it('binds the buffers of an object once, and those of a morph for each pair of targets', () => {
    const scene = createTestScene();
    const targets = [left, right, left].map((positions) => ({ positions }));
    const node = scene.addNode(morph(targets, quad())) as MorphGeometry;
    const move = (factor: number) => {
      node.setFactor(factor);
      return countBindings(scene);
    };
    // The first frame binds the positions of targets 0 and 1. Factors 0.4 and 1 stay within that
    // pair and change uniforms only. 1.5 needs targets 1 and 2, which makes two more, and 2 stays
    // within them.
    expect([move(0), move(0.4), move(1), move(1.5), move(2)]).toEqual([2, 0, 0, 2, 0]);
    expectPixel(scene, -0.5, 0, WHITE);
    expectPixel(scene, 0.5, 0, NOTHING);
    move(1);
    expectPixel(scene, 0.5, 0, WHITE);
    // The new quad binds its positions once; the morph beside it keeps its own bindings and adds
    // nothing.
    scene.addNode(quad());
    expect([countBindings(scene), countBindings(scene)]).toEqual([1, 0]);
  });

  it.each(['uv', 'uv1'])(
    'uses the only coordinates that there are for a picture that names “%s”',
    (applyFrom) => {
      const scene = createTestScene();
      scene.setLights([{ dir: { y: -1, z: -1 } }]);
      const { uvs, uvDecodeMats } = quantizedQuad() as Record<string, any>;
      // The empty first set moves the real coordinates to the second place, and both names have to
      // lead to them.
      const shape = quantizedQuad({
        uvs: [new Uint16Array(), ...uvs],
        uvDecodeMats: [new Float32Array(9), ...uvDecodeMats],
      });
      // Its left half rises upwards, its right one downwards.
      const image = paint(4, 1, ['#80dada', '#80dada', '#8024da', '#8024da']);
      const relief = { type: 'texture', applyTo: 'normals', applyFrom, image, nodes: [shape] };
      scene.addNode({ type: 'material', specular: 0, nodes: [relief] });
      expectPixel(scene, 0.2, 0.5, WHITE);
      expectPixel(scene, 0.8, 0.5, [0, 0, 0, 255]);
    },
  );

  it('binds them for each frame where a context cannot keep them', () => {
    // Taken before the spy is installed; otherwise the mock would call itself.
    const getExtension = library._getExtension;
    vi.spyOn(library, '_getExtension').mockImplementation((gl, name) =>
      name === 'OES_vertex_array_object' ? null : getExtension(gl, name),
    );
    const scene = createTestScene();
    const colors = new Array(4).fill([0, 255, 0, 255]).flat();
    scene.addNode(quad({ right: 0 }, { colors }));
    scene.addNode(quad({ left: 0 }));
    // Positions and colours of the first quad and positions of the second make three, and the
    // second frame has to repeat them all.
    expect([countBindings(scene), countBindings(scene)]).toEqual([3, 3]);
    expectPixel(scene, -0.5, 0, [0, 255, 0, 255]);
    expectPixel(scene, 0.5, 0, WHITE);
  });

  it.each<[name: string, targets: object[], shape: NodeConfig, x: number]>([
    [
      'plain targets of a quantized mesh',
      [{ positions: left }, { positions: left }],
      quantizedQuad(),
      16,
    ],
    [
      'targets without indices',
      [{ positions: [...left.slice(0, 9)] }, { positions: [...left.slice(0, 9)] }],
      { type: 'geometry', positions: [0, 0, 0, 0, 0, 0, 0, 0, 0] },
      24,
    ],
    [
      'targets that have normals alone',
      [{ normals: new Float32Array(12) }, { normals: new Float32Array(12) }],
      quantizedQuad({ positionDecodeMat: decodeMatrix(0.004, -2, -1), normals: undefined }),
      16,
    ],
  ])('draws and picks %s', (_, targets, shape, x) => {
    const scene = createTestScene();
    scene.setLights([{ mode: 'ambient' }]);
    scene.addNode(morph(targets, shape));
    // From pixels to the range -1 to 1 in a picture 64 wide: 16 gives -0.5 and 24 gives -0.25.
    // Likewise row 40 lies at -0.25, counted upwards.
    const place = (x - 32) / 32;
    const hit = scene.pick(x, 40, { rayPick: true })!;
    expect(hit.position![0]).toBeCloseTo(place, 1);
    expect(hit.position![1]).toBeCloseTo(-0.25, 1);
    expectPixel(scene, place, -0.25, WHITE);
    expectPixel(scene, 0.5, -0.25, NOTHING);
  });

  it('decodes the targets of one plain mesh and not those of the next', () => {
    const scene = createTestScene();
    const positionDecodeMat = decodeMatrix(0.01, -1, -1);
    // Scaled by 0.01 and moved by -1, the values 0, 100 and 200 become -1, 0 and 1, which is the
    // left quad again.
    const quantized = new Uint16Array([0, 0, 0, 100, 0, 0, 100, 200, 0, 0, 200, 0]);
    const target = { positions: quantized, positionDecodeMat };
    scene.addNode(morph([{ positions: right }, { positions: right }], quad()));
    scene.addNode(morph([target, target], quad()));
    expectPixel(scene, 0.5, 0, WHITE);
    expectPixel(scene, -0.5, 0, WHITE);
  });

  it('frees what an object has bound', () => {
    const scene = createTestScene();
    const node = scene.addNode(quad())!;
    scene.render();
    const VAO = scene.getGL()!.getExtension('OES_vertex_array_object')!;
    const release = vi.spyOn(VAO, 'deleteVertexArrayOES');
    node.destroy();
    scene.render({ force: true });
    // A record that never got a vertex array is released with null, and such calls don't count
    // here.
    const released = release.mock.calls.filter(([array]) => array);
    expect(released.length).toBe(1);
    expect(VAO.isVertexArrayOES(released[0][0])).toBe(false);
  });
});
