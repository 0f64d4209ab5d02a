/*
 * Checks the developers' tools on cubes in a real scene: the asset report, the tree counts and the
 * random choice of objects. One engine serves all tests, and the scene is emptied after each,
 * because the expected totals cover everything in it.
 */
import { Orvex } from '../orvex';
import { createCube } from '../scene/cube-for-tests';
import { startEngine } from '../start-for-tests';

const { renderer, scene, utils } = Orvex;

beforeAll(() => {
  startEngine();
  renderer.camera.setLookAt({ eye: { x: 0, y: 0, z: -10 }, look: { x: 0, y: 0, z: 0 } });
});
afterEach(() => scene.graph.destroySubtree(scene.rootObjects));

describe('inspection', () => {
  it('reports what the shown objects cost, the dearest first', () => {
    const mesh = { layer: 0 };
    createCube('near', { translate: { z: -2 } });
    // Two meshes here and one in `near` make three cubes: 3 × 12 = 36 triangles and 3 × 24 = 72
    // vertices. The objects below must add nothing.
    createCube('pair', { renderables: [mesh, mesh], translate: { z: 5 } });
    createCube('hidden', { shown: false });
    scene.createObject({ objectId: 'empty', shown: true });
    const picture = { type: 'texture', image: new ImageData(8, 4) };
    for (const objectId of ['near', 'pair']) {
      // Only the first mesh of each object gets the picture. Both have the same geometry, so it is
      // no atlas, and its 8 × 4 = 32 texels stay undivided.
      const [renderable] = (scene.objects[objectId] as ReturnType<typeof createCube>).renderables;
      renderable.textureNodes = [renderer.getScene().addNode(picture)!];
    }
    renderer.prepareFrame();
    const report = utils.visibleAssetReport();
    expect([report.totalVertices, report.totalTriangles]).toEqual([72, 36]);
    expect(Object.keys(report.objectStats)).toEqual(['near', 'pair']);
    expect(report.objectsByTrianglesPerPixel[0]).toMatchObject({ objectId: 'pair', triangles: 24 });
    const { min, max } = report.objectStats['near'].canvasBounds;
    // The front is 7 away and 2 wide, in a view of 8 halves.
    expect((max[0] - min[0]) / (max[1] - min[1])).toBeCloseTo(1);
    expect((max[0] + min[0]) / 2).toBeCloseTo(32);
    const [geometry] = report.geometriesByTriangleCount;
    expect(geometry).toMatchObject({ count: 3, triangles: 12, totalTriangles: 36 });
    const [texture] = report.texturesBySize;
    expect(texture).toMatchObject({ count: 2, atlas: false, adjustedTexels: 32 });
  });

  it('counts a tree, whose inner nodes may keep all that is below them', () => {
    for (const x of [-5, 0, 5]) createCube(`at${x}`, { translate: { x } });
    renderer.prepareFrame();
    // A root and two leaves at depth 2 give a `depthSum` of 4, and three objects in two leaves an
    // average of 1.5.
    expect(utils.kdTreeStats(scene.getKdTree())).toEqual({
      ...{ numNodes: 3, numLeaves: 2, numObjects: 3, depthSum: 4 },
      ...{ averageLeafObjects: 1.5, averageDepth: 2 },
    });
  });

  it('shows as many objects as it is told, and no others', () => {
    for (let i = 0; i < 9; i++) createCube(`number${i}`);
    // Copied beforehand, to show that the shuffle leaves the scene's own list in its order.
    const leaves = [...scene.getLeaves()];
    utils.setRandomVisibleObjects(4);
    expect(scene.getEnabledLeaves().length).toBe(4);
    expect(scene.getLeaves()).toEqual(leaves);
  });
});
