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
  const way = [7, 8, 9, 10, 11, 12, 13, 14, 15].map((x) => [x, 5, 0.4]);
  const positions = new Float32Array(way.flat());
  const mesh = { positions, normals: positions, indices: new Uint32Array() };
  const { uv } = layFibres(mesh, { strands, isSheet: true });
  const across = way.map((_, i) => uv![2 * i]);
  // A picture shows dozens of fibres side by side.
  expect(Math.max(...across) - Math.min(...across)).toBeLessThan(0.01);
});
