/*
 * Checks the morph geometry node from its blend arithmetic up to drawn pixels. The first tests
 * read the core directly: the pair of targets, the factor between them, the callbacks, and what a
 * target takes over from its neighbours. The next ones break the config or the upload and expect
 * the mesh below to be drawn unmorphed. The last ones render and pick, to see that shader, picking
 * tree and buffers agree on the deformed shape, also after the context was lost.
 */
import { errors, Plexora_error } from '../core/errors';
import { createTestScene, expectPixel, quad, type Pixel } from '../display/test-scene';
import type { NodeConfig } from '../types';
import type { MorphGeometry } from './morph-geometry';
import { decodeMatrix, quantizedQuad } from './test-meshes';
import { loseContext, paint } from './test-pictures';

const WHITE: Pixel = [255, 255, 255, 255];
const NOTHING: Pixel = [0, 0, 0, 0];

const positions = [0, 0, 0, 1, 0, 0, 0, 1, 0];
/**
 * Two encoded bytes for each of the three corners.
 */
const normals = new Int8Array(6);

/**
 * Three equal targets at keys 0, 10 and 20 unless the config says otherwise, which makes blends
 * easy to work out: 15 lies halfway between the second and the third.
 */
function addMorph(config: NodeConfig = {}, scene = createTestScene()): MorphGeometry {
  const targets = [{ positions }, { positions }, { positions }];
  const row = { type: 'morphGeometry', keys: [0, 10, 20], targets };
  return scene.addNode({ ...row, ...config }) as MorphGeometry;
}

const getBlend = ({ core: { key1, key2, factor } }: MorphGeometry) => [key1, key2, factor];

describe('morph geometry node', () => {
  afterEach(() => vi.restoreAllMocks());

  it('finds the targets around a factor and tells what has changed', () => {
    const node = addMorph();
    const calls: string[] = [];
    node.onUpdate = ({ factor }) => calls.push(`blend ${factor}`);
    node.onFrameUpdate = ({ key1, target1 }) => {
      calls.push(`key ${key1}`);
      // The callback must see the new pair already, not the one it is leaving.
      expect(target1).toBe(node.getTargets()![key1]);
    };
    // The steps build on each other, since the search starts from the last pair. That is why 10
    // appears twice with different results: coming from below it is the end of the first pair,
    // coming from above the start of the second. Both describe the same shape. Beyond the keys the
    // blend leaves the range from 0 to 1, and what is not a number counts as 0.
    const steps: [factor: unknown, blend: number[], calls: string[]][] = [
      [10, [0, 1, 1], ['blend 1']],
      [15, [1, 2, 0.5], ['blend 0.5', 'key 1']],
      [16, [1, 2, 0.6], ['blend 0.6']],
      [16, [1, 2, 0.6], []],
      [10, [1, 2, 0], ['blend 0']],
      [25, [1, 2, 1.5], ['blend 1.5']],
      [-5, [0, 1, -0.5], ['blend -0.5', 'key 0']],
      [undefined, [0, 1, 0], ['blend 0']],
      ['none', [0, 1, 0], []],
    ];
    for (const [factor, blend, expected] of steps) {
      calls.length = 0;
      node.setFactor(factor);
      expect([getBlend(node), calls], `${factor}`).toEqual([blend, expected]);
    }
  });

  it('starts at its own factor, which all who share the targets then have', () => {
    const scene = createTestScene();
    const node = addMorph({ coreId: 'beat', factor: 15 }, scene);
    expect([getBlend(node), node.getFactor()]).toEqual([[1, 2, 0.5], 15]);
    addMorph({ coreId: 'beat' }, scene);
    expect(getBlend(node)).toEqual([1, 2, 0]);
    addMorph({ coreId: 'beat', factor: 4 }, scene);
    // The factor 4 belongs to the first pair, 0.4 of the way from key 0 to key 10, and the older
    // node sees it through the common core.
    expect(getBlend(node)).toEqual([0, 1, 0.4]);
  });

  it('gives a target what it lacks', () => {
    const raised = new Uint16Array(9);
    const node = addMorph({
      targets: [
        { positions: raised, positionDecodeMat: decodeMatrix(2) },
        { normals },
        { positions },
      ],
    });
    const [first, second, third] = node.getTargets()!;
    // The first target has no earlier one to take normals from, so it gets the first that any
    // target brings; the third inherits them from the second.
    expect([first.normals, second.normals, third.normals]).toEqual([normals, normals, normals]);
    expect([...second.positions!]).toEqual([...raised]);
    expect(second.positionDecodeMat).toBeUndefined();
    expect([...third.positions!]).toEqual(positions);
    node.getScene().render();
    // One letter for each of positions, normals, uv and uv2: the first two have buffers, the
    // others do not.
    expect(node.core).toMatchObject({ hash: 'ttff', compressedPositions: true });
    // Normals in an Int8Array are uploaded as normalized pairs.
    expect(first.normalBuf).toMatchObject({ itemSize: 2, normalize: true });
  });

  it.each([
    [[0], 1, 'morphGeometry node should have at least two targets'],
    [[0, 1, 2], 2, 'morphGeometry node mismatch in number of keys and targets'],
  ])('draws the plain mesh for %o keys and %i targets', (keys, count, message) => {
    const fatalError = vi.spyOn(Plexora_error, 'fatalError').mockImplementation(() => {});
    const scene = createTestScene();
    const targets = new Array(count).fill({ positions: new Array(12).fill(0) });
    const node = addMorph({ keys, targets, factor: 1, nodes: [quad()] }, scene);
    expect(fatalError.mock.calls).toEqual([[errors.ILLEGAL_NODE_CONFIG, message]]);
    node.setFactor(0.5);
    // Without targets setFactor returns before it touches the core, so the blend stays 0.
    expect([node.getKeys(), node.core.factor]).toEqual([keys, 0]);
    expectPixel(scene, 0.5, 0.5, WHITE);
  });

  it('draws the plain mesh when there is no room for the targets', () => {
    const fatalError = vi.spyOn(Plexora_error, 'fatalError').mockImplementation(() => {});
    const scene = createTestScene();
    const upload = vi.spyOn(scene.getGL()!, 'bufferData');
    // Fails a single upload; later ones go through again.
    upload.mockImplementationOnce(() => {
      throw new Error('too large');
    });
    const target = { positions: new Uint16Array(12), positionDecodeMat: decodeMatrix(1) };
    const node = addMorph({ keys: [0, 1], targets: [target, target] }, scene);
    const message = 'Failed to allocate VBO(s) for morphGeometry: too large';
    expect(fatalError.mock.calls).toEqual([[errors.ERROR, message]]);
    // Added only now, so that the failing upload is spent on a target and the quad gets its own
    // buffers.
    node.addNode(quad());
    expectPixel(scene, 0.5, 0.5, WHITE);
  });

  it('morphs several meshes, each with triangles of its own', () => {
    const scene = createTestScene();
    const target = { positions: quad()['positions'] };
    // The two halves of a quad. The geometries bring only indices; their positions come from the
    // targets above.
    const [lower, upper] = [
      [0, 1, 2],
      [0, 2, 3],
    ].map((indices, id) => ({ type: 'geometry', indices, id }));
    addMorph({ keys: [0, 1], targets: [target, target], nodes: [lower, upper] }, scene);
    const pickAt = (x: number, y: number) => scene.pick(x, y, { rayPick: true });
    expect([pickAt(48, 56)?.objectId, pickAt(16, 8)?.objectId]).toEqual([0, 1]);
    const trees = [0, 1].map((id) => (scene.findNode(id) as any).getKdTree());
    expect(trees[0]).not.toBe(trees[1]);
    // A single triangle already spans the whole quad, so both boxes are equal although the trees
    // are not.
    expect([...trees[0].bb.min, ...trees[0].bb.max]).toEqual([-1, -1, 0, 1, 1, 0]);
    // Counted within the indices of the mesh itself: the upper triangle is the first of its own
    // list.
    expect(pickAt(16, 8)!.primitiveIndex).toBe(0);
  });

  it('reads plain normals of targets for a quantized mesh', () => {
    const scene = createTestScene();
    scene.setLights([{ dir: { z: -1 } }]);
    // A unit vector 60 degrees away from the z axis. Light along z meets it with a cosine of 0.5,
    // which gives the grey of 128 below.
    const tilted = [0, Math.sin(Math.PI / 3), 0.5];
    const target = { normals: [...tilted, ...tilted, ...tilted, ...tilted] };
    const morph = { type: 'morphGeometry', keys: [0, 1], targets: [target, target] };
    const nodes = [{ ...morph, nodes: [quantizedQuad()] }];
    scene.addNode({ type: 'material', specular: 0, nodes });
    expectPixel(scene, 0.5, 0.5, [128, 128, 128, 255]);
  });

  it('bends light as the plain mesh does, whatever its targets bring', () => {
    // The picture lies askew on the mesh, whose numbers are closer together across than along.
    const uvs = [[0, 0, 1, -1, 2, 0, 1, 1]];
    const facing = { normals: [0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1] };
    const positionDecodeMat = decodeMatrix(0.002, -1, -1);
    // Across, 100 steps of 0.02 cover the same length of 2 as 1000 steps of 0.002 do along. A
    // direction taken from the undecoded numbers would tilt away from the diagonal.
    positionDecodeMat[0] = 0.02;
    const quantized = {
      positions: new Uint16Array([0, 0, 0, 100, 0, 0, 100, 1000, 0, 0, 1000, 0]),
      positionDecodeMat,
    };
    // Targets with normals only, with plain positions and with quantized ones. In each case both
    // targets are the same, so the shape does not change and neither may the shading.
    for (const target of [facing, { positions: quad()['positions'] }, quantized]) {
      const scene = createTestScene();
      scene.setLights([{ dir: { x: -1 }, specular: false }]);
      const shape = quad({}, { ...quantized, ...facing, uvs });
      const morph = { type: 'morphGeometry', keys: [0, 1], targets: [target, target] };
      // Its normals point along the first texture coordinate.
      const image = paint(4, 4, ['rgb(255, 128, 128)']);
      const nodes = [{ ...morph, nodes: [shape] }];
      scene.addNode({ type: 'texture', applyTo: 'normals', image, nodes });
      // The first texture coordinate grows along the diagonal of the quad, 45 degrees from the
      // light: 255 * 0.707 is about 180.
      expectPixel(scene, 0, 0, [180, 180, 180, 255]);
    }
  });

  it('moves a quantized mesh from target to target, also on a restored context', async () => {
    const scene = createTestScene();
    const shape = quantizedQuad();
    // To the upper right, the upper left, the lower left.
    const places = [decodeMatrix(0.002), decodeMatrix(0.002, -1), decodeMatrix(0.002, -1, -1)];
    const targets = places.map((positionDecodeMat) => ({
      positions: shape['positions'],
      positionDecodeMat,
    }));
    delete shape['normals'];
    const node = addMorph({ targets, nodes: [shape] }, scene);
    // Samples the centres of the four quadrants. The quad must cover the one around the given
    // point and leave the other three empty, so a quad that is stretched instead of moved fails
    // too.
    const expectQuadAt = (x: number, y: number) => {
      for (const left of [-0.9, 0.1]) {
        for (const bottom of [-0.9, 0.1]) {
          const isCovered = Math.abs(left + 0.4 - x) < 0.5 && Math.abs(bottom + 0.4 - y) < 0.5;
          expectPixel(scene, left + 0.4, bottom + 0.4, isCovered ? WHITE : NOTHING);
        }
      }
    };
    expectQuadAt(0.5, 0.5);
    node.setFactor(10);
    expectQuadAt(-0.5, 0.5);
    node.setFactor(20);
    expectQuadAt(-0.5, -0.5);
    // A pick through the lower left finds the mesh only if the ray is tested against the morphed
    // positions.
    expect(scene.pick(16, 48, { rayPick: true })!.position![1]).toBeCloseTo(-0.5, 1);
    await loseContext(scene);
    // No setFactor in between: the blend outlives the context, and only the buffers are made anew.
    expectQuadAt(-0.5, -0.5);
    node.setFactor(0);
    expectQuadAt(0.5, 0.5);
    expect(scene.pick(48, 16, { rayPick: true })!.position![1]).toBeCloseTo(0.5, 1);
  });
});
