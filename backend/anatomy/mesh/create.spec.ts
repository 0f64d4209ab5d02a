import { ball, cut, grow, half } from '../shapes';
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

it('closes the wall of a hollow mesh where it is cut through', () => {
  const [{ positions, indices }] = createMeshes([
    { ...bubble, endsAt: half([0, 0, 0], [0, 1, 0]) },
  ]);
  const places = [...indices].map((corner) =>
    positions.subarray(3 * corner, 3 * corner + 3).join(),
  );
  const sides = places.map((place, i) => [place, places[i % 3 === 2 ? i - 2 : i + 1]]);
  const known = new Set(sides.map((side) => side.join(' ')));
  expect(sides.filter(([from, to]) => !known.has(`${to} ${from}`))).toEqual([]);
});
