import { add, ball, cross, cut, grow, half, subtract, type Vec } from '../shapes';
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

it('closes both halves of a shape that two structures share', () => {
  const [left, right] = [1, -1].map((side) => half([0.2, 0, 0], [side, 0, 0]));
  const halves = createMeshes(
    [left, right].map((within) => ({
      ...bubble,
      shape: solid,
      lumen: undefined,
      within,
      wall: left,
    })),
  );
  for (const { positions, indices } of halves) {
    const at = (i: number) =>
      [...positions.subarray(3 * indices[i], 3 * indices[i] + 3)] as unknown as Vec;
    let facing: Vec = [0, 0, 0];
    for (let i = 0; i < indices.length; i += 3) {
      facing = add(facing, cross(subtract(at(i + 1), at(i)), subtract(at(i + 2), at(i))));
    }
    // Whatever is closed faces all ways alike.
    expect(Math.hypot(...facing)).toBeCloseTo(0, 1);
  }
});
