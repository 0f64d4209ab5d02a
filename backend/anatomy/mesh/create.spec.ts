/*
 * Checks on simple shapes that createMeshes puts inner faces first and leaves no holes, whether a
 * shape is cut in two or made of many blended pieces. The tests share one hollow ball and override
 * what they need. Holes are found by adding up the directions of all faces.
 */
import type { Mesh } from '../formats/quantize';
import { add, ball, cross, cut, grow, half, subtract, tube, type Vec } from '../shapes';
import type { Structure } from '../structure';
import { createMeshes } from './create';

const solid = ball([0, 0, 0], 1);
/**
 * The wall lies between the radii 0.6 and 1. The lumen's radius of 0.8 runs through the middle of
 * it, which tells inner faces from outer ones.
 */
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
  // Fails both when no outer corner is found, which gives -1, and when the mesh starts with one.
  expect(outer).toBeGreaterThan(0);
  expect(Math.max(...radii.slice(0, outer))).toBeCloseTo(0.6, 1);
  expect(Math.min(...radii.slice(outer))).toBeCloseTo(1, 1);
});

it('closes both halves of a shape that two structures share', () => {
  // Two half spaces that meet at x = 0.2 and face opposite ways.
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
  for (const mesh of halves) expect(measureOpening(mesh)).toBeCloseTo(0, 5);
  // Where they touched, one would show through the other.
  const [below, above] = halves.map(({ positions }) => positions.filter((_, i) => i % 3 === 0));
  expect(Math.min(...above) - Math.max(...below)).toBeCloseTo(0.002, 4);
});

it('closes a tube whose soft seams add up', () => {
  // The knots span only 0.12 with a radius of 0.2, so all thirteen overlap.
  const shape = tube(
    Array.from({ length: 13 }, (_, i) => [0, 0.01 * i, 0, 0.2] as const),
    0.3,
  );
  const [mesh] = createMeshes([{ ...bubble, shape, lumen: undefined, cell: 0.03 }]);
  expect(measureOpening(mesh)).toBeCloseTo(0, 2);
});

/** Whatever is closed faces all ways alike. */
function measureOpening({ positions, indices }: Mesh): number {
  // Here i counts entries of indices, not corners.
  const at = (i: number) =>
    [...positions.subarray(3 * indices[i], 3 * indices[i] + 3)] as unknown as Vec;
  let facing: Vec = [0, 0, 0];
  for (let i = 0; i < indices.length; i += 3) {
    // Each product is twice a triangle's area, so one flat hole leaves twice its own area as the
    // result.
    facing = add(facing, cross(subtract(at(i + 1), at(i)), subtract(at(i + 2), at(i))));
  }
  return Math.hypot(...facing);
}
