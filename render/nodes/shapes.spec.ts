/*
 * Builds the shapes in test scenes and checks what reaches the geometry: core ids, buffer sizes,
 * the turn of the triangles, texture coordinates and sharing. One helper adds a node and hands
 * back its geometry, another measures volume and orientation from the buffers.
 */
import { createTestScene } from '../display/test-scene';
import type { NodeConfig } from '../types';
import type { Geometry } from './geometry';

/**
 * The shape's node only wraps the geometry, which is its first child. Each call gets a scene of
 * its own unless one is passed, as a test of sharing must do.
 */
function addShape(config: NodeConfig, scene = createTestScene()): Geometry {
  return scene.addNode(config)!.getFirstNode() as Geometry;
}

/** Twice the volume beneath its triangles, and whether they all turn their front the way their normals point. */
function inspect(shape: Geometry) {
  const [positions, normals] = [shape.getPositions()!, shape.getNormals()!];
  const indices = shape.getIndices()!;
  const at = (array: ArrayLike<number>, i: number) => [0, 1, 2].map((axis) => array[3 * i + axis]);
  const cross = (a: number[], b: number[]) =>
    [0, 1, 2].map((i) => a[(i + 1) % 3] * b[(i + 2) % 3] - a[(i + 2) % 3] * b[(i + 1) % 3]);
  const dot = (a: number[], b: number[]) => a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
  let volume = 0;
  let facesOutward = true;
  for (let t = 0; t < indices.length; t += 3) {
    const [a, b, c] = [0, 1, 2].map((corner) => at(positions, indices[t + corner]));
    const front = cross(
      b.map((value, axis) => value - a[axis]),
      c.map((value, axis) => value - a[axis]),
    );
    // The signed volume of the tetrahedron between the triangle and the origin. Over a closed
    // surface that faces outward these add up to the volume within.
    volume += dot(a, cross(b, c)) / 6;
    // Sphere triangles at the poles have no area, so their front is about zero. The margin keeps
    // rounding from failing them.
    if (dot(front, at(normals, indices[t])) < -1e-6) facesOutward = false;
  }
  return { volume, facesOutward };
}

describe('shapes', () => {
  // The radius of 0 falls back to 1, as the id shows. A sphere has (4 + 1) · (3 + 1) = 20 vertices
  // and 4 · 3 · 6 = 72 indices for 4 by 3 bands.
  it.each([
    [{ type: 'geometry/box' }, 'geometry/box_1_1_1_solid', 24, 36],
    [{ type: 'geometry/box', xSize: 2, wire: true }, 'geometry/box_2_1_1wire', 24, 36],
    [{ type: 'geometry/quad' }, 'geometry/quad_solid', 4, 6],
    [{ type: 'geometry/quad', wire: true }, 'geometry/quadwire', 4, 6],
    [{ type: 'geometry/sphere', radius: 0 }, 'geometry/sphere__solid1_30_30', 961, 5400],
    [
      { type: 'geometry/sphere', longitudeBands: 4, latitudeBands: 3, wire: true },
      'geometry/sphere_wire1_4_3',
      20,
      72,
    ],
    [{ type: 'geometry/plane' }, 'geometry/plane_1_1_1_1', 4, 6],
    [
      { type: 'geometry/plane', width: 0.5, heightSegments: 2, wire: true },
      'geometry/plane_wire_0.5_1_1_2',
      6,
      12,
    ],
  ])('makes %o', (config, coreId, numVertices, numIndices) => {
    const shape = addShape(config);
    expect(shape.getCoreId()).toBe(coreId);
    expect(shape.getPrimitive()).toBe('wire' in config ? 'lines' : 'triangles');
    expect(shape.getPositions()).toHaveLength(3 * numVertices);
    expect(shape.getUV()).toHaveLength(2 * numVertices);
    expect(shape.getIndices()).toHaveLength(numIndices);
    // Holds for the wire shapes too, as they carry the same indices as the solid ones.
    expect(inspect(shape).facesOutward).toBe(true);
  });

  it('closes its solids', () => {
    const box = addShape({ type: 'geometry/box', size: [2, 1, 0.5] });
    // The sizes reach from the centre to the faces, so the box measures 4 by 2 by 1.
    expect(inspect(box).volume).toBeCloseTo(8, 5);
    const sphere = addShape({ type: 'geometry/sphere', radius: 2 });
    // The flat triangles lie inside the round sphere and enclose a little less, hence the coarse
    // precision.
    expect(Math.abs(inspect(sphere).volume)).toBeCloseTo((4 / 3) * Math.PI * 8, 0);
  });

  it('lays pictures on them upright, and as often as a box is wide', () => {
    const plane = addShape({ type: 'geometry/plane' });
    expect([...plane.getPositions()!]).toEqual([
      -0.5, 0.5, 0, 0.5, 0.5, 0, -0.5, -0.5, 0, 0.5, -0.5, 0,
    ]);
    expect([...plane.getUV()!]).toEqual([0, 1, 1, 1, 0, 0, 1, 0]);
    expect([...plane.getIndices()!]).toEqual([0, 2, 3, 3, 1, 0]);
    const uv = [...addShape({ type: 'geometry/box', size: [2, 3, 1] }).getUV()!];
    for (let face = 0; face < 6; face++) {
      // Four corners with two coordinates each make eight numbers a face.
      const corners = uv.slice(8 * face, 8 * face + 8);
      expect(new Set(corners.filter((_, index) => index % 2 === 0))).toEqual(new Set([0, 2]));
      expect(new Set(corners.filter((_, index) => index % 2 === 1))).toEqual(new Set([0, 3]));
    }
  });

  it('makes equal ones once', () => {
    const scene = createTestScene();
    const [first, second] = [1, 2].map(() => addShape({ type: 'geometry/box' }, scene));
    expect(second.core).toBe(first.core);
    expect(first.core.useCount).toBe(2);
    expect(addShape({ type: 'geometry/box', zSize: 2 }, scene).core).not.toBe(first.core);
    // Three nodes, but two meshes, since the first two share theirs.
    expect(scene.stats.geometry.meshes).toBe(2);
  });
});
