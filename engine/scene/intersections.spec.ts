/*
 * Checks the geometric tests, first on bare boxes and planes, then on cubes in a running engine.
 * The cubes are made directly from the libraries and `scene.createObject`, without a server. Two
 * closed ones stand in a row along x for rays through the scene, and one without its +y side is
 * tested in its own space. The expected distances and triangle numbers follow from the places and
 * sizes given in `beforeAll` and from the order of faces in `CUBE`.
 */
import { Orvex } from '../orvex';
import { mat4, type vec3 } from 'gl-matrix';
import type { Geometry } from '../../render/types';
import { startEngine } from '../start-for-tests';
import type { Plane } from '../types';

const { assets, renderer, scene } = Orvex;
const { intersections } = Orvex.math;

const MIN = [-1, -1, -1];
const MAX = [1, 1, 1];

// Ranges are in lengths of `dir`: from x = -5 the box begins 4 away and ends 6 away, which is 2
// and 3 for a direction of length 2. From inside, the range begins at 0. In the last case x allows
// 4 to 6 and y allows 7 to 9, so there is no common part.
it.each([
  { origin: [-5, 0, 0], dir: [2, 0, 0], range: [2, 3] },
  { origin: [0, 0, 0], dir: [0, 1, 0], range: [0, 1] },
  { origin: [5, 0, 0], dir: [1, 0, 0], range: null },
  { origin: [-5, 2, 0], dir: [1, 0, 0], range: null },
  { origin: [-5, -5, 0], dir: [1, 1, 0], range: [4, 6] },
  { origin: [-5, -8, 0], dir: [1, 1, 0], range: null },
])('a ray from $origin along $dir is in a box for $range', ({ origin, dir, range }) => {
  // Starting with NaN shows that a miss leaves `out` untouched.
  const out = [NaN, NaN];
  expect(intersections.rayAabb(origin, dir, MIN, MAX, out)).toBe(!!range);
  expect(out).toEqual(range ?? [NaN, NaN]);
});

it('sorts boxes by planes, and stops at the first that cuts one away', () => {
  const plane = (x: number, d: number): Plane => ({ n: [x, 0, 0], d });
  // The side where x·n + d is positive is cut away. Over the box the four give -6 to -4, -2 to 0,
  // -1 to 1, and 1 to 3.
  const [keeps, touches, crosses, cuts] = [plane(1, -5), plane(1, -1), plane(-1, 0), plane(1, 2)];
  const results = [7, 7, 7, 7, 7, 7];
  expect(intersections.planesAabb([keeps, touches], MIN, MAX, results)).toBe(1);
  expect(intersections.planesAabb([keeps, crosses, touches], MIN, MAX, results)).toBe(0);
  // The three places without a plane keep their 7, because no plane has cut the box away.
  expect(results).toEqual([1, 0, 1, 7, 7, 7]);
  expect(intersections.planesAabb([keeps, crosses, cuts, keeps], MIN, MAX, results)).toBe(-1);
  // The fourth plane is not tested after the cut, so its place is null and not 1.
  expect(results).toEqual([1, 0, -1, null, null, null]);

  const sortByFading = (fadeDistance: number) =>
    intersections.planesAabb([{ ...cuts, fade: true, fadeDistance }], MIN, MAX);
  // The box begins 1 behind the plane, which is too far for a fade distance of 0.5 but within 1.5.
  expect([0.5, 1.5].map(sortByFading)).toEqual([-1, 0]);
});

describe('meshes', () => {
  /** Twelve triangles: -z, +z, -x, +x, -y, +y. */
  const CUBE = {
    positions: [0, 1, 2, 3, 4, 5, 6, 7].flatMap((i) => [i & 1, (i >> 1) & 1, i >> 2]),
    indices: [
      ...[0, 2, 3, 0, 3, 1, 4, 5, 7, 4, 7, 6, 0, 4, 6, 0, 6, 2],
      ...[1, 3, 7, 1, 7, 5, 0, 1, 5, 0, 5, 4, 2, 6, 7, 2, 7, 3],
    ],
  };

  /** A cube of that size, from `place` on. */
  function createCube(objectId: string, place: vec3, size: number, faces = 6): Geometry {
    const ids = { geometryId: `${objectId}/geometry`, materialId: `${objectId}/material` };
    // Six indices make the two triangles of a face. Five faces leave out the last one, +y, and
    // keep triangles 0 to 9.
    const geometry = { type: 'geometry', ...CUBE, indices: CUBE.indices.slice(0, 6 * faces) };
    const mesh = assets.geometries.createGeometry(ids.geometryId, { geometry, compressed: false })!;
    assets.materials.createMaterial(ids.materialId, { material: {} }, () => {});
    const [x, y, z] = place;
    // The unit cube has a corner at its origin, so it reaches from `place` to `place` plus `size`
    // on every axis.
    const transform = { translate: { x, y, z }, scale: { x: size, y: size, z: size } };
    const config = { objectId, ...ids, ...transform, shown: true };
    const object = scene.createObject(config)! as any;
    const [renderable] = object.renderables;
    renderable.attachAsset('geometry', mesh);
    renderable.attachAsset('material', assets.materials.materials[ids.materialId]);
    return renderable.geometryNode;
  }

  let open: Geometry;
  beforeAll(() => {
    startEngine();
    createCube('near', [0, 0, 0], 2);
    createCube('far', [10, 0, 0], 4);
    open = createCube('open', [0, 50, 0], 1, 5);
    renderer.compile();
    renderer.prepareFrame();
    // The tests below count on world matrices that are up to date, so this makes sure first.
    expect(mat4.getScaling([0, 0, 0], scene.objects['far'].getWorldMatrix())).toEqual([4, 4, 4]);
  });

  it('are hit by rays from either side, at the nearest triangle', () => {
    // 'near' begins at x = 0 and 'far' at x = 10. With a direction of length 2 that is 5 / 2 and
    // 15 / 2.
    const hits = intersections.rayScene([-5, 1, 1.5], [2, 0, 0])!;
    expect(hits.map(({ objectId, t }) => [objectId, t])).toEqual([
      ['near', 2.5],
      ['far', 7.5],
    ]);
    // Triangles 4 and 5 make up the -x face, where the ray comes in.
    expect([4, 5]).toContain(hits[0].triangleIndex);
    expect(hits[0].u + hits[0].v + hits[0].w).toBeCloseTo(1);
    const fromInside = intersections.rayScene([1, 1.2, 1.5], [1, 0, 0])!;
    // From x = 1 the ray meets the +x face of 'near' from behind at x = 2, then 'far' at x = 10.
    expect(fromInside.map(({ t }) => t)).toEqual([1, 9]);
    expect([6, 7]).toContain(fromInside[0].triangleIndex);

    const isFar = ({ objectId }: { objectId: string }) => objectId === 'far';
    expect(intersections.rayScene([-5, 1, 1.5], [1, 0, 0], isFar)).toHaveLength(1);
    expect(intersections.rayScene([-5, 1, 1.5], [1, 0, 0], null, () => false)).toBeNull();
    expect(intersections.rayScene([-5, 9, 1.5], [1, 0, 0])).toBeNull();
  });

  it('enclose points, even with a side missing', () => {
    expect(intersections.pointObject([0.4, 0.7, 1.9], 'near')).toBe(true);
    expect(intersections.pointObject([2.1, 0.7, 1.9], 'near')).toBe(false);
    // The ray towards +y leaves through the gap and crosses nothing. The other four cross one face
    // each, and four votes of five are enough.
    expect(intersections.pointPolyhedron([0.3, 0.4, 0.6], open)).toBe(true);
    expect(intersections.pointPolyhedron([0.3, 1.4, 0.6], open)).toBe(false);
  });

  it('are crossed once where triangles meet', () => {
    // Rays from the middle leave through the diagonals of all faces.
    expect(intersections.pointPolyhedron([0.5, 0.5, 0.5], open)).toBe(true);
    // Each ray meets two triangles at one distance here. Counted as two crossings, they would be
    // even and put the point outside.
    expect(intersections.pointObject([1, 1, 1], 'near')).toBe(true);
    expect(intersections.pointPolyhedron([-1, 0.5, 0.5], open)).toBe(false);
    expect(intersections.rayObject([-5, 1, 1], [1, 0, 0], 'near', null)!.t).toBe(5);
  });

  it('tell which triangles a sphere reaches, and which it holds', () => {
    const all = Array.from({ length: 10 }, (_, index) => index);
    const reached = (center: number[], radius: number) =>
      intersections.spherePolyhedron(open, center, radius).sort((a, b) => a - b);
    expect(reached([0.5, 0.5, 0.5], 0.1)).toEqual(all);
    const allButBack = all.filter((triangle) => triangle !== 2 && triangle !== 3);
    // The sphere around each triangle has a radius of about 0.71. Added to 0.25 that reaches the
    // sides, 0.86 away, but not the +z face, 1.2 away, whose triangles are 2 and 3.
    expect(reached([0.5, 0.5, -0.2], 0.25)).toEqual(allButBack);
    expect(reached([0.5, 0.5, -2], 0.5)).toEqual([]);
    // The corners of the -z face are about 0.71 from the centre, the other four about 1.22.
    const held = intersections.sphereInPolyhedron(open, [0.5, 0.5, 0], 0.75);
    expect(held.sort()).toEqual([0, 1]);
  });
});
