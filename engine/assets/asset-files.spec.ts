import { Orvex } from '../orvex';
import { Plexora_error } from '../../render/plexora';
import type { AssetType } from './assets';
import { startEngine } from '../start-for-tests';
import { files } from './test-files';

const { assets, log } = Orvex;
/**
 * Gives each load an id not used before, so no answer can stem from an earlier file.
 */
let count = 0;

/** Has the file arrive from the server, and returns what callers get. */
function load(type: AssetType, file: unknown): any {
  vi.spyOn(assets.server, 'getAsset').mockImplementation((_type, _id, done) => done(file));
  const answers: unknown[] = [];
  assets.getAsset(`m/file${count++}`, type, (asset) => answers.push(asset));
  // Callers must hear back exactly once, and before getAsset returns, also when the file is bad.
  expect(answers.length).toBe(1);
  return answers[0];
}

describe('asset files', () => {
  const onFatalError = vi.fn();

  beforeAll(() => {
    startEngine();
    Plexora_error.setFatalErrorHandler(onFatalError);
  });
  beforeEach(() => {
    vi.spyOn(log, 'error').mockImplementation(() => {});
    onFatalError.mockClear();
  });
  afterEach(() => vi.restoreAllMocks());

  // Indices count from 0: 256 vertices end at 255, which fits a byte, while 257 need two bytes and
  // 65,537 end at 65,536, one more than two bytes hold.
  it.each([
    [256, Uint8Array],
    [257, Uint16Array],
    [65_537, Uint32Array],
  ])('gives a plain mesh of %d vertices the smallest indices', (vertexCount, IndexArray) => {
    const { geometry, boundary, center, compressed } = load(
      'geometry',
      files.plainGeometry(vertexCount),
    );
    const { positions, normals, indices, uvs } = geometry.core.arrays;
    expect(indices).toBeInstanceOf(IndexArray);
    expect([...indices]).toEqual([0, 1, 2]);
    expect([...positions.slice(0, 9)]).toEqual([0, 0, 0, 2, 0, 0, 0, 4, 1]);
    expect([...normals.slice(0, 3)]).toEqual([0, 0, 1]);
    expect([...uvs[0]]).toEqual([0, 0, 1, 0, 0, 1]);
    expect(boundary).toEqual({ xmin: 0, ymin: 0, zmin: 0, xmax: 2, ymax: 4, zmax: 1 });
    expect(center).toEqual([1, 2, 0.5]);
    expect(compressed).toBe(false);
  });

  it('keeps a quantized mesh small, with what makes it large again', () => {
    const { geometry, axisBoundary, compressed } = load('geometry', files.quantizedGeometry());
    const { arrays, positionDecodeMat, uvDecodeMats } = geometry.core;
    expect([...arrays.positions]).toEqual([0, 0, 0, 2, 0, 0, 0, 4, 1]);
    expect([...arrays.indices]).toEqual([0, 1, 2]);
    expect(arrays.uvs.map((uv: Uint16Array) => [...uv])).toEqual([
      [0, 0, 1, 0, 0, 1],
      [0, 0, 1, 0, 0, 1],
    ]);
    // Stored by columns: scale by 10, then shift by 1, 2, 3. The stored corner 0, 4, 1 thus
    // becomes 1, 42, 13, and the axis boundary below is in these decoded units.
    expect([...positionDecodeMat]).toEqual([10, 0, 0, 0, 0, 10, 0, 0, 0, 0, 10, 0, 1, 2, 3, 1]);
    expect([...uvDecodeMats[1]]).toEqual([7, 0, 0, 0, 8, 0, 5, 6, 1]);
    expect([...axisBoundary]).toEqual([1, 2, 3, 21, 42, 13]);
    expect(compressed).toBe(true);
  });

  it('gives each shape of a morph its share', () => {
    const plain = load('morph', files.plainMorph());
    expect(plain.center).toEqual([3, 6, 1.5]);
    const quantized = load('morph', files.quantizedMorph());
    expect(quantized.boundary).toEqual({ xmin: 0, ymin: 0, zmin: 0, xmax: 21, ymax: 41, zmax: 11 });
    for (const { morphGeometry } of [plain, quantized]) {
      const targets = morphGeometry.getTargets();
      // Nine numbers are three vertices, one such set for each of the two keys.
      expect(targets.map(({ positions }: any) => positions.length)).toEqual([9, 9]);
      expect(morphGeometry.core.keys).toEqual([0, 10]);
    }
  });

  it.each([
    ['plain mesh', 'geometry', files.plainGeometry(), [1, 2, 3, 4, 5, 6]],
    ['quantized mesh', 'geometry', files.quantizedGeometry(), [1, 2, 3, 4, 5, 6, 7]],
    ['plain morph', 'morph', files.plainMorph(), [1, 2, 3, 4, 5, 6]],
    ['quantized morph', 'morph', files.quantizedMorph(), [1, 2, 3, 5, 6]],
  ] as const)('takes a damaged %s for none', (_, type, file, wordsOfSizes) => {
    const expectNone = (damaged: ArrayBuffer) => {
      expect(load(type, damaged)).toBe(null);
      const reason = expect.stringContaining('Error parsing asset: m/file');
      // The mock gathers calls over the whole loop, so only the latest one tells of this file.
      expect(log.error).toHaveBeenLastCalledWith('Orvex.assets', reason);
    };
    for (let length = 0; length < file.byteLength; length++) expectNone(file.slice(0, length));
    for (const word of wordsOfSizes) {
      // Works on a copy, since the next round needs the file whole.
      const damaged = file.slice();
      // Flips bits 16 to 30, so a size of 3 becomes 2,147,418,115, far more than the file holds.
      // The top bit stays, which keeps the number positive even if it is read as signed.
      new Uint32Array(damaged, 0, 8)[word] ^= 0x7fff_0000;
      expectNone(damaged);
    }
    let seed = 1;
    // A fixed start gives the same noise on each run. The products stay below 2 to the 53rd, so
    // they are exact; the shift drops the lowest bits, and the array keeps the next eight: the
    // first value, 48,271, gives 188.
    const random = () => (seed = (seed * 48_271) % 0x7fff_ffff);
    for (let i = 0; i < 200; i++) {
      const noise = Uint8Array.from({ length: 200 }, () => random() >> 8);
      // The first four bytes read as 17 and 18 by turns; the other 196 stay noise.
      noise.set([17 + (i % 2), 0, 0, 0]);
      expectNone(noise.buffer);
    }
    expect(onFatalError).not.toHaveBeenCalled();
  });

  it.each([
    [
      'a vertex that is no number',
      { positions: [0, 0, 0, 1, NaN, 0, 0, 1, 0], indices: [0, 1, 2] },
    ],
    ['a vertex beyond all', { positions: [0, 0, 0, 1, 1e9, 0, 0, 1, 0], indices: [0, 1, 2] }],
    ['no vertex', { positions: [], indices: [] }],
    ['a corner without vertex', { positions: [0, 0, 0, 1, 0, 0, 0, 1, 0], indices: [0, 1, 3] }],
  ])('takes no mesh with %s', (_, geometry) => {
    const config = { geometry: { type: 'geometry', ...geometry }, compressed: false };
    // Called directly, without a file to parse, and the answer for a refused mesh is undefined
    // here, not the null that load returns.
    expect(assets.geometries.createGeometry('m/wrong', config)).toBeUndefined();
    expect(log.error).toHaveBeenCalledOnce();
  });

  it.each([
    ['an index of three bytes', 'geometry', files.quantizedGeometry(3)],
    ['a Draco mesh without a decoder', 'geometry', files.dracoGeometry([1])],
    ['a single shape', 'morph', files.plainMorph('[0]')],
    ['shapes that share nothing evenly', 'morph', files.plainMorph('[0,1,2,3,4]')],
    ['keys that are none', 'morph', files.plainMorph('"ab"')],
    ['a shape beyond all', 'morph', files.plainMorph('[0, 10]', 1e9)],
    ['a material that is a text', 'material', 'red'],
    ['a picture without layers', 'material', { type: 'texture' }],
  ] as const)('refuses %s', (_, type, file) => {
    expect(load(type, file)).toBe(null);
    expect(log.error).toHaveBeenCalledOnce();
    expect(onFatalError).not.toHaveBeenCalled();
  });
});
