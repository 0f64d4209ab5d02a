/*
 * Sends one small mesh, and a morph made of it, through the plain and the quantized writers, lets
 * the engine's own readers parse the bytes, and compares what they keep with the numbers that went
 * in. The renderer is stubbed before each test, so nothing is drawn. `decode` and `decodeNormals`
 * undo the quantizing and let plain numbers pass, so the same expectations serve both layouts.
 */
import { geometries } from '../../../engine/assets/geometries';
import { morphs } from '../../../engine/assets/morphs';
import { renderer } from '../../../engine/renderer/renderer';
import { writePlainGeometry, writeQuantizedGeometry } from './geometry';
import { writePlainMorph, writeQuantizedMorph } from './morph';
import type { Mesh } from './quantize';

/**
 * The axes have different ranges, two normals point to negative z and so take the folded path of
 * the encoder, and the uv leave the range from 0 to 1.
 */
const mesh: Mesh = {
  positions: new Float32Array([-3, 0, 1, 5, 0, 1, -3, 20, 1, -3, 0, 4]),
  normals: new Float32Array([0, 0, -1, 0.6, 0.8, 0, -0.6, 0, -0.8, 0, -1, 0]),
  indices: new Uint32Array([0, 1, 2, 0, 3, 1]),
  uv: new Float32Array([0, 0, 3, 0.5, 1, 1, 2, -1]),
};
const moved = { ...mesh, positions: mesh.positions.map((value) => 2 * value + 1) };

/** Reads stored numbers as a mesh with their decode matrix shows them. */
function decode(values: ArrayLike<number>, matrix: ArrayLike<number> | undefined): number[] {
  // The matrix is stored column by column: the scale of an axis sits at 0, 5 or 10, its shift at
  // 12, 13 or 14.
  return Array.from(values, (value, i) =>
    matrix ? value * matrix[5 * (i % 3)] + matrix[12 + (i % 3)] : value,
  );
}

function decodeNormals(values: ArrayLike<number>): number[] {
  if (!(values instanceof Int8Array)) return [...(values as Float32Array)];
  return Array.from({ length: values.length / 2 }, (_, i) => {
    // A stored byte b stands for (2b + 1) / 255, so -128 reads as -1 and 127 as 1.
    const [u, v] = [values[2 * i], values[2 * i + 1]].map((value) => (2 * value + 1) / 255);
    const z = 1 - Math.abs(u) - Math.abs(v);
    // Below zero the point lies in a folded corner. For (0, 0, -1) the file holds 127 and 127,
    // which read as u = v = 1 and z = -1, and folding brings both back to 0.
    const fold = (a: number, b: number) => (z < 0 ? (1 - Math.abs(b)) * (a < 0 ? -1 : 1) : a);
    const normal = [fold(u, v), fold(v, u), z];
    return normal.map((part) => part / Math.hypot(...normal));
  }).flat();
}

function expectNear(values: number[], expected: ArrayLike<number>, tolerance: number): void {
  // The gaps are counted along `values` alone, so missing numbers would go unnoticed without this.
  expect(values.length).toBe(expected.length);
  const gaps = values.map((value, i) => Math.abs(value - expected[i]));
  expect(Math.max(...gaps)).toBeLessThan(tolerance);
}

describe('asset files', () => {
  beforeEach(() => {
    // Keeps what the readers make of a file instead of drawing it.
    const library = { addNode: (config: object) => ({ ...config, getTargets: () => [] }) };
    vi.spyOn(renderer, 'getLibraryRoot').mockReturnValue({ addNode: () => library } as any);
    geometries.init();
    morphs.init();
  });

  it.each([
    ['plain', writePlainGeometry],
    ['quantized', writeQuantizedGeometry],
  ])('bring a %s mesh to the engine', (_, write) => {
    // The ids differ in length by two, so that different numbers of blanks are tried behind them.
    for (const [id, { uv, ...bare }] of [
      ['body/odd', { ...mesh, uv: mesh.uv }],
      ['body/even1', { ...mesh, uv: undefined }],
    ] as const) {
      const name = `${id}-${write.name}`;
      const file = write(`body/geometry/${name}`, { ...bare, uv });
      geometries.parseAsset(name, file.buffer, () => {});
      const { geometry, boundary } = geometries.geometries[name] as any;
      // The longest axis spans 20, so a step is 20 / 65535, about 0.0003, and rounding stays
      // within the tolerance.
      expectNear(decode(geometry.positions, geometry.positionDecodeMat), mesh.positions, 1e-3);
      expectNear(decodeNormals(geometry.normals), mesh.normals, 0.02);
      expect([...geometry.indices]).toEqual([...mesh.indices]);
      expect(boundary.ymax).toBeCloseTo(20, 3);
      expect(!!(geometry.uv ?? geometry.uvs)).toBe(!!uv);
    }
  });

  it.each([
    ['plain', writePlainMorph],
    ['quantized', writeQuantizedMorph],
  ])('bring a %s morph to the engine', (_, write) => {
    const name = `body/${write.name}`;
    // Only the middle shape differs, so a reader that took the wrong stretch of positions would
    // show here.
    const file = write(`body/morphs/${name}`, [0, 0.5, 1], [mesh, moved, mesh]);
    morphs.parseAsset(name, file.buffer, () => {});
    const { keys, targets } = morphs.morphs[name].morphGeometry as any;
    expect(keys).toEqual([0, 0.5, 1]);
    const { positions, positionDecodeMat, normals } = targets[1];
    expectNear(decode(positions, positionDecodeMat), moved.positions, 1e-3);
    expectNear(decodeNormals(normals), mesh.normals, 0.02);
  });
});
