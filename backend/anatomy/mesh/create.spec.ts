import { ball, cut, grow } from '../shapes';
import type { Structure } from '../structure';
import { createMeshes } from './create';

const solid = ball([0, 0, 0], 1);
const bubble: Structure = {
  key: 'Bubble',
  name: 'Bubble',
  latin: 'Bulla',
  group: 'Bubbles',
  material: 'Valve',
  cell: 0.2,
  shape: cut(solid, 0, grow(solid, -0.4)),
  lumen: grow(solid, -0.2),
};

it('starts a hollow mesh with its inner faces', () => {
  const [{ positions, indices }] = createMeshes([bubble]);
  const radii = [...indices].map((corner) =>
    Math.hypot(...positions.subarray(3 * corner, 3 * corner + 3)),
  );
  const outer = radii.findIndex((radius) => radius > 0.8);
  expect(outer).toBeGreaterThan(0);
  expect(Math.max(...radii.slice(0, outer))).toBeCloseTo(0.6, 1);
  expect(Math.min(...radii.slice(outer))).toBeCloseTo(1, 1);
});
