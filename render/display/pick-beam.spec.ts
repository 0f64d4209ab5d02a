/*
 * Checks the beam on a crowd of 200 triangles picked at 100 places: it must rule out most of the
 * objects it is asked about, yet change no answer.
 */
import { PickBeam } from './pick-beam';
import { createTestScene } from './test-scene';

describe('pick beam', () => {
  afterEach(() => vi.restoreAllMocks());

  it('leaves out most of a crowd, and nothing that is hit', () => {
    const scene = createTestScene();
    scene.setProjection({ type: 'perspective', fov: 60, aspect: 1, near: 0.1, far: 100 });
    scene.setCamera({ eye: [3, 2, 8], look: [0, 0, 0], up: [0, 1, 0] });
    let seed = 1;
    // The seed is fixed, so each run has the same crowd. The product stays below 2 ** 46, where
    // whole numbers are still exact.
    const random = () => (seed = (seed * 16807) % 2147483647) / 2147483647;
    const randoms = (count: number, size: number) =>
      Array.from({ length: count }, () => size * (random() - 0.5));
    for (let id = 1; id <= 200; id++) {
      // Stretched, sheared and mirrored; some reach behind the eye.
      const [a, b, c, d, e, f, g, h, i] = randoms(9, id % 10 ? 1 : 8);
      const elements = [a, b, c, 0, d, e, f, 0, g, h, i, 0, ...randoms(3, 6), 1];
      const shape = { type: 'geometry', id: `${id}`, positions: randoms(9, 4) };
      scene.addNode({ type: 'xform', elements, nodes: [shape] });
    }
    const places = Array.from({ length: 100 }, () => [64 * random(), 64 * random()]);
    const pickAll = () => places.map(([x, y]) => scene.pick(x, y)?.objectId);

    const mayMeet = vi.spyOn(PickBeam.prototype, 'mayMeet');
    const picked = pickAll();
    const met = mayMeet.mock.results.filter(({ value }) => value).length;
    expect(met / mayMeet.mock.calls.length).toBeLessThan(0.3);

    // The second round lets every object through. The share had to be taken before, as these calls
    // are counted too.
    mayMeet.mockReturnValue(true);
    expect(picked).toEqual(pickAll());
    // Undefined may be one of the values, so at least five objects were hit.
    expect(new Set(picked).size).toBeGreaterThan(5);
  });
});
