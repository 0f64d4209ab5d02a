/*
 * Checks geometry nodes from the outside: a test adds a node to a small scene, then reads back
 * pixels, picks, stored arrays, buffer sizes or engine counts. Tests of later changes go through
 * the setters and look again, which shows whether data derived from the mesh was renewed. Several
 * lose the graphics context on purpose and expect the same picture afterwards. Errors are caught
 * by a spy in place of the fatal handler, and the spies are taken off after each test.
 */
import { errors, Plexora_error } from '../core/errors';
import { createTestScene, expectPixel, quad, type Pixel } from '../display/test-scene';
import { Plexora } from '../plexora';
import type { NodeConfig } from '../types';
import type { Geometry } from './geometry';
import { quantizedQuad } from './test-meshes';
import { loseContext, paint } from './test-pictures';

const WHITE: Pixel = [255, 255, 255, 255];
const NOTHING: Pixel = [0, 0, 0, 0];

/**
 * One normal for each of a quad's four corners, all along z. The texture coordinates below follow
 * the same corner order, starting at (0, 0) and going around.
 */
const facing = [0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1];
const wholePicture = [0, 0, 1, 0, 1, 1, 0, 1];

/**
 * The replacement does nothing, so code after a reported error keeps running and the test can look
 * at the state it leaves.
 */
function spyOnErrors() {
  return vi.spyOn(Plexora_error, 'fatalError').mockImplementation(() => {});
}

/**
 * The default scene is made anew for each call, so nodes share a scene only when a test passes one
 * in.
 */
function addGeometry(config: NodeConfig, scene = createTestScene()): Geometry {
  return scene.addNode({ type: 'geometry', ...config }) as Geometry;
}

describe('geometry node', () => {
  afterEach(() => vi.restoreAllMocks());

  it('draws quantized data without widening it', () => {
    const scene = createTestScene();
    scene.setLights([{ dir: { z: -1 }, specular: false }]);
    const node = scene.addNode({
      type: 'texture',
      image: paint(64, 64, ['red'], ['blue']),
      nodes: [quantizedQuad({ id: 'quad' })],
    });
    expectPixel(scene, 0.5, 0.8, [255, 0, 0, 255]);
    expectPixel(scene, 0.5, 0.2, [0, 0, 255, 255]);
    expectPixel(scene, -0.2, 0.2, NOTHING);

    const gl = scene.getGL()!;
    const { vertexBuf, normalBuf, uvBufs, hash } = node!.node('quad').core;
    // The quad has four vertices, so dividing by 4 gives bytes per vertex: 6 for three 16-bit
    // positions, 2 for two 8-bit normal values and 4 for two 16-bit texture coordinates. Floats
    // would give 12 for the positions.
    const bytes = [vertexBuf, normalBuf, uvBufs[0]].map((buffer) => {
      buffer.bind();
      return gl.getBufferParameter(gl.ARRAY_BUFFER, gl.BUFFER_SIZE) / 4;
    });
    expect(bytes).toEqual([6, 2, 4]);
    // Read in order: normals and tangents present, no colors, primitive 4 (triangles), then
    // positions, normals and texture coordinates all compressed, no point attributes, and one
    // texture set that is not empty.
    expect(hash).toBe('ttf4tttff;uvst');
  });

  it('reads plain numbers', () => {
    const colors = [255, 0, 0, 128];
    const points = { primitive: 'points', positions: [1, 2, 3], colors, normals: 'auto' };
    // Scaling comes first and the origin is subtracted after it: x is 1 * 2 = 2, y stays 2, and z
    // is 3 - 1 = 2. Automatic normals need triangles, so these points end up with none.
    const node = addGeometry({ ...points, scale: { x: 2 }, origin: { z: 1 }, indices: [0] });
    expect(node.getPositions()).toEqual(new Float32Array([2, 2, 2]));
    expect([node.getIndices(), node.getNormals()]).toEqual([new Uint32Array([0]), null]);
    expect([node.getPrimitive(), node.getUVDecodeMat()]).toEqual(['points', null]);
    // The hash is written when the node is compiled, so the scene has to be rendered before the
    // hash is read.
    node.getScene().render();
    expect(node.core.hash).toBe('fft0fffff;uvs');
  });

  it('leaves out empty texture coordinates', () => {
    const [first, last] = [wholePicture, wholePicture.map((value) => value / 2)];
    // Sets 0 and 2 hold data while set 1 is empty, so there are two buffers for three sets. The
    // number of a set is therefore not its place among the buffers.
    const node = addGeometry(quad({}, { uvs: [first, []], uv2: last, normals: facing }));
    expect(node.core.uvBufs).toHaveLength(2);
    expect([...node.getUV2()!]).toEqual(last);
    // Set 1 was empty when the node was made and has no buffer, so this call changes nothing and
    // the set still has no tangents. Set 2 has them: four vertices with three values each make 12.
    node.setUV(1, last);
    expect([node.core.getTangents(1), node.core.getTangents(5)]).toEqual([null, null]);
    expect(node.core.getTangents(2)!.numItems).toBe(12);
  });

  it('gives each vertex the mean normal of its triangles', () => {
    // Two triangles at right angles share an edge; the last vertex has none.
    const positions = [0, 0, 0, 0, 1, 0, 1, 0, 0, 0, 0, 1, 5, 5, 5];
    // The first triangle faces along z and the second along x. Vertices 0 and 1 belong to both and
    // get (0.5, 0, 0.5), which is a plain mean and not brought back to length 1. The unused fifth
    // vertex gets zeros instead of a division by 0.
    const node = addGeometry({ positions, indices: [0, 2, 1, 0, 1, 3], normals: 'auto' });
    const expected = [0.5, 0, 0.5, 0.5, 0, 0.5, 0, 0, 1, 1, 0, 0, 0, 0, 0];
    expect([...node.getNormals()!]).toEqual(expected);
  });

  it('draws nothing for a primitive that there is not', () => {
    const fatalError = spyOnErrors();
    const scene = createTestScene();
    addGeometry(quad({ right: 0, z: 1 }, { primitive: 'quads', id: 'none' }), scene);
    addGeometry(quad({ left: 0 }, { id: 'right' }), scene);
    const message =
      "geometry primitive unsupported: 'quads' - supported types are: 'points', 'lines', " +
      "'line-loop', 'line-strip', 'triangles', 'triangle-strip' and 'triangle-fan'";
    expect(fatalError.mock.calls).toEqual([[errors.ILLEGAL_NODE_CONFIG, message]]);
    expectPixel(scene, -0.5, 0, NOTHING);
    // This pixel lies at the quad's corner. Falling back to constant 0, which means points, would
    // leave marks at the corners and not in the middle.
    expectPixel(scene, -0.97, -0.97, NOTHING);
    expect(scene.pick(48, 32)!.objectId).toBe('right');
  });

  it('draws as many points as it was last given, also on a restored context', async () => {
    const scene = createTestScene();
    const positions = new Float32Array([-0.5, 0, 0, 0.5, 0, 0]);
    const node = addGeometry({ primitive: 'points', pointSize: 10, positions }, scene);
    expectPixel(scene, 0.5, 0, WHITE);
    // One point replaces two. The draw count falls to 1, although the stored array keeps room for
    // both.
    node.setPositions(new Float32Array([0, 0.5, 0]));
    const expectOnePoint = () => {
      expectPixel(scene, 0, 0.5, WHITE);
      expectPixel(scene, -0.5, 0, NOTHING);
      expectPixel(scene, 0.5, 0, NOTHING);
    };
    expectOnePoint();
    // Restoring uploads the whole stored array again, including the old second point, so the draw
    // count has to outlive the context for that point to stay hidden.
    await loseContext(scene);
    expectOnePoint();
    // The first three values were overwritten and the last three are left over from the original
    // data.
    expect([...node.getPositions()!]).toEqual([0, 0.5, 0, 0.5, 0, 0]);
    // Nine values no longer fit into the stored six, so this takes the other path, where a longer
    // copy replaces the stored array. The second loss shows that the copy is what gets uploaded.
    node.setPositions([-0.5, 0, 0, 0.5, 0, 0, 0, -0.5, 0]);
    expectPixel(scene, 0, -0.5, WHITE);
    await loseContext(scene);
    expectPixel(scene, 0, -0.5, WHITE);
    expect(node.getPositions()).toHaveLength(9);
  });

  it.each([1, 2])('draws points of one size, with %d pixels for each of the page', (scaling) => {
    const scene = createTestScene({ resolutionScaling: scaling });
    // Size 99 is cut to 40. Half of that is 20 of the 32 pixels between the middle and the edge,
    // or 0.625, which lies between the two places looked at below.
    Plexora.setMaxPointSize(40);
    const point = { type: 'geometry', primitive: 'points', pointSize: 99, positions: [0, 0, 0] };
    scene.addNode({ type: 'properties', properties: { roundPoints: true }, nodes: [point] });
    expectPixel(scene, 0.55, 0, WHITE);
    expectPixel(scene, 0.7, 0, NOTHING);
    // The limit belongs to Plexora and not to the scene, so it would otherwise carry over into the
    // tests that follow.
    Plexora.setMaxPointSize(Infinity);
  });

  it.each([
    { perspectivePoints: true, edge: 0.625 },
    { perspectivePoints: false, edge: 0.156 },
  ])(
    'enlarges points that shrink with the distance: $perspectivePoints',
    ({ perspectivePoints, edge }) => {
      const scene = createTestScene();
      // Without perspective the point keeps its 10 pixels: 5 / 32 is about 0.156, and the scale
      // has no effect. With it the edge is at 0.625, or 20 pixels from the middle, so the point is
      // 40 pixels wide.
      scene.setProjection({ ...scene.getProjection(), pointScale: 2 });
      const point = { type: 'geometry', primitive: 'points', pointSize: 10, positions: [0, 0, 0] };
      scene.addNode({ type: 'properties', properties: { perspectivePoints }, nodes: [point] });
      expectPixel(scene, edge - 0.05, 0, WHITE);
      expectPixel(scene, edge + 0.05, 0, NOTHING);
    },
  );

  it('turns a picture of a sheet without the pictures beside it', () => {
    const scene = createTestScene();
    const sheet = paint(64, 64, ['lime', 'red'], ['red', 'red']);
    const point = {
      type: 'geometry',
      primitive: 'points',
      pointSize: 40,
      positions: [0, 0, 0],
      pointScaleRotations: [1, Math.PI / 4],
      pointUVTranslates: [0, 0.5],
      pointUVScale: [0.5, 0.5],
    };
    scene.addNode({ type: 'texture', image: sheet, nodes: [point] });
    expectPixel(scene, 0, 0, [0, 255, 0, 255]);
    // The point reaches 0.625 from its middle. These places are about 0.707 away along the
    // diagonal, which is one of the picture's own axes after an eighth of a turn. They fall
    // outside the lime quarter and must stay empty, not show the red beside it.
    for (const corner of [-0.5, 0.5]) expectPixel(scene, corner, corner, NOTHING);
  });

  it('is picked where it has moved to', () => {
    const scene = createTestScene();
    const node = addGeometry(quad({ right: 0 }), scene);
    const pickAt = (x: number) => scene.pick(x, 32, { rayPick: true })?.position?.[2];
    expect([pickAt(16), pickAt(48)]).toEqual([0, undefined]);
    expect(node.getBoundary()).toMatchObject({ xmin: -1, xmax: 0 });
    // The tree is kept so that the test can tell a rebuilt one from the old one after the move.
    const tree = node.getKdTree();
    node.setPositions([0, -1, 2, 1, -1, 2, 1, 1, 2, 0, 1, 2]);
    expect([pickAt(16), pickAt(48)]).toEqual([undefined, 2]);
    expect(node.getBoundary()).toMatchObject({ xmin: 0, xmax: 1, zmin: 2 });
    expect(node.getKdTree()).not.toBe(tree);
    expect(node.getKdTree()!.bb.min[2]).toBe(2);
  });

  it.each([false, true])('is not picked where it is no longer drawn, morphed %s', (isMorphed) => {
    const scene = createTestScene();
    const [back, front] = [quad(), quad({ z: 2 })];
    const positions = [...back['positions'], ...front['positions']];
    const indices = [0, 1, 2, 0, 2, 3, 4, 5, 6, 4, 6, 7];
    const shape = { type: 'geometry', positions, indices };
    // Both targets equal the original positions, so morphing leaves the shape alone and the two
    // cases can expect the same depths.
    const targets = [{ positions }, { positions }];
    const morph = { type: 'morphGeometry', keys: [0, 1], targets, nodes: [shape] };
    const added = scene.addNode(isMorphed ? morph : shape)!;
    const node = (isMorphed ? added.nodes[0] : added) as Geometry;
    const pickDepth = () => scene.pick(40, 20, { rayPick: true })!.position![2];
    expect([pickDepth(), node.getKdTree()!.bb.max[2]]).toEqual([2, 2]);
    // The first six indices are the back quad at depth 0. The stored array still holds all twelve,
    // so picking and the tree have to go by the number drawn.
    node.setIndices(indices.slice(0, 6));
    expect([pickDepth(), node.getKdTree()!.bb.max[2]]).toEqual([0, 0]);
  });

  it('bends light anew when its triangles or texture coordinates change', () => {
    const scene = createTestScene();
    scene.setLights([{ dir: { x: -1 }, specular: false }]);
    const { positions, indices } = quad();
    const shape = {
      ...{ type: 'geometry', id: 'quad', normals: [...facing, 0, 0, 1] },
      // Another triangle beside the picture turns its whole side.
      positions: [...positions, -11, -1, 0],
      uvs: [[...wholePicture, 0.1, 0]],
      indices: [...indices, 0, 3, 4],
    };
    // Its normals point along the first texture coordinate.
    const image = paint(4, 4, ['rgb(255, 128, 128)']);
    const node = scene.addNode({ type: 'texture', applyTo: 'normals', image, nodes: [shape] })!;
    const geometry = node.node('quad') as Geometry;
    // In the added triangle the first texture coordinate grows towards negative x, and steeply in
    // space. That pulls the tangents at the left corners away from the light, and the middle goes
    // dark with them.
    expectPixel(scene, 0, 0, [0, 0, 0, 255]);
    geometry.setIndices(indices);
    expectPixel(scene, 0, 0, WHITE);
    // Mirrors the picture: the coordinate now grows to the left, so the bent normals face away
    // from the light again.
    geometry.setUV(0, [1, 0, 0, 0, 0, 1, 1, 1]);
    expectPixel(scene, 0, 0, [0, 0, 0, 255]);
  });

  it('shares a mesh, but not how it is drawn', () => {
    const scene = createTestScene();
    const maker = addGeometry(quad({}, { coreId: 'mesh', backfaces: false, layer: 3 }), scene);
    // The second user of a core has its config ignored, so the states given here are dropped and
    // the defaults remain. Point size is different: it lives in the core, so setting it on one
    // node shows on the other.
    const node = addGeometry({ coreId: 'mesh', backfaces: false, layer: 3 }, scene);
    expect([maker.getBackfaces(), maker.getLayer(), maker.getAddBlend()]).toEqual([
      false,
      3,
      false,
    ]);
    expect([node.getBackfaces(), node.getLayer(), node.getAddBlend()]).toEqual([true, 0, false]);
    expect(node.getBoundary()).toBeNull();
    node.setPointSize(7);
    expect(maker.getPointSize()).toBe(7);

    scene.render();
    node.setLayer(2);
    node.setBackfaces(false);
    expect(node.getObject()).toMatchObject({ layer: 2, backfaces: false });
    const { handle } = maker.core.vertexBuf!;
    const { stats } = scene;
    // The maker still uses the mesh, so only this node's display object goes. The buffer and the
    // counted bytes stay: 12 floats make 48 and 6 indices of 4 bytes make 24.
    node.destroy();
    scene.render({ force: true });
    expect([node.getObject(), scene.getGL()!.isBuffer(handle!)]).toEqual([null, true]);
    expect(stats.memory).toMatchObject({ positions: 48, indices: 24 });
    maker.destroy();
    scene.render({ force: true });
    expect(scene.getGL()!.isBuffer(handle!)).toBe(false);
    expect(stats.memory).toMatchObject({ positions: 0, indices: 0 });
    expect(stats.geometry).toEqual({ meshes: 0, vertices: 4, triangles: 2 });
  });

  it('leaves the picture with its branch, and comes back with it', () => {
    const scene = createTestScene();
    const onObjectCreate = vi.fn();
    const node = addGeometry(quad({}, { onObjectCreate, nodes: [quad()] }), scene);
    expectPixel(scene, 0, 0, WHITE);
    node.disconnect();
    expectPixel(scene, 0, 0, NOTHING);
    scene.addNode(node);
    expectPixel(scene, 0, 0, WHITE);
    // Coming back builds a new display object, and the callback must have been given that one
    // last.
    expect(onObjectCreate).toHaveBeenLastCalledWith(node.getObject());
  });

  it('frees what it got when there is no room for the rest', () => {
    const fatalError = spyOnErrors();
    const scene = createTestScene();
    const gl = scene.getGL()!;
    const create = vi.spyOn(gl, 'createBuffer');
    // The first two uploads do nothing and the third throws, so two finished buffers must be given
    // back when the mesh fails halfway.
    const upload = vi.spyOn(gl, 'bufferData').mockImplementationOnce(() => {});
    upload.mockImplementationOnce(() => {});
    upload.mockImplementationOnce(() => {
      throw new Error('too large');
    });
    const node = addGeometry(quad({}, { uvs: [wholePicture, wholePicture] }), scene);
    expect(fatalError.mock.calls).toEqual([
      [errors.ERROR, 'Failed to allocate geometry: too large'],
    ]);
    const [first, second] = create.mock.results.map(({ value }) => gl.isBuffer(value));
    expect([first, second, node.core.vertexBuf]).toEqual([false, false, undefined]);
  });

  it('survives a lost context, even when it was made meanwhile', async () => {
    const fatalError = spyOnErrors();
    const scene = createTestScene();
    const left = quad({ right: 0 }, { colors: new Array(16).fill(255) });
    addGeometry(left, scene);
    // Picking before the loss makes whatever picking needs from the old context, so the pick at
    // the end shows that it works anew.
    scene.pick(16, 32, { rayPick: true });
    await loseContext(scene, () => {
      // This node gets its buffers while the context is gone. It must not report an error, and it
      // has to appear once the context is back.
      addGeometry(
        { ...quad({ left: 0 }), colors: new Array(4).fill([0, 255, 0, 255]).flat() },
        scene,
      );
      scene.render();
    });
    expectPixel(scene, -0.5, 0, WHITE);
    expectPixel(scene, 0.5, 0, [0, 255, 0, 255]);
    expect(scene.pick(16, 32, { rayPick: true })!.position![0]).toBeCloseTo(-0.5, 1);
    expect(fatalError).not.toHaveBeenCalled();
  });
});
