/*
 * Checks both ways in which layFibres lays pictures: across a sheet u must stay steady along the
 * strands, and around separate strands v must agree wherever a corner is doubled.
 */
import { layFibres } from './fibres';

it('lets the fibres of a sheet run as its strands do, also between them', () => {
  const strands = [
    [0, 0],
    [4, 2],
    [8, 8],
  ].map(([x, y]) => [
    [x, y, 0, 1, 0.5],
    [x + 10, y, 0, 1, 0.5],
  ]);
  // A line parallel to the strands, at a height where none of them runs.
  const way = [7, 8, 9, 10, 11, 12, 13, 14, 15].map((x) => [x, 5, 0.4]);
  const positions = new Float32Array(way.flat());
  // A sheet's pictures depend on positions alone, so the normals are a mere filler and no
  // triangles are needed.
  const mesh = { positions, normals: positions, indices: new Uint32Array() };
  const { uv } = layFibres(mesh, { strands, isSheet: true });
  const across = way.map((_, i) => uv![2 * i]);
  // A picture shows dozens of fibres side by side.
  expect(Math.max(...across) - Math.min(...across)).toBeLessThan(0.01);
});

it('lets sinew pass into flesh without a break where a short strand joins a long one', () => {
  const strands = [
    [0, 10],
    [2, 5],
  ].map(([y, end]) => [0, 0.5, 1].map((share) => [share * end, y, 0, 1 - Math.abs(share - 0.5)]));
  // A zigzag strip that climbs from one strand past the other. Each corner has its own y, which
  // later identifies its copies.
  const row = Array.from({ length: 22 }, (_, i) => [4 + 0.4 * (i % 2), 0.1 * i, 0.5]);
  const positions = new Float32Array(row.flat());
  const indices = new Uint32Array(row.slice(2).flatMap((_, i) => [i, i + 1, i + 2]));
  const mesh = layFibres({ positions, normals: positions, indices }, { strands });
  const shades = new Map<number, Set<number>>();
  for (let i = 0; 2 * i < mesh.uv!.length; i++) {
    const place = mesh.positions[3 * i + 1];
    shades.set(place, (shades.get(place) ?? new Set()).add(mesh.uv![2 * i + 1]));
  }
  // All 22 heights must turn up, or the check below could pass without having seen every corner.
  expect(shades.size).toBe(row.length);
  expect([...shades.values()].filter(({ size }) => size > 1)).toEqual([]);
});
