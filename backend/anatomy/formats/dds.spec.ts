/*
 * Reads blocks back as a GPU would and compares them with the painted colours, first for DXT1
 * through all levels, then for the alpha half of a DXT5 block.
 */
import { writeDDS } from './dds';
import { paint } from './picture';

const HEADER_SIZE = 128;

/** Colours of a block, as GPUs read them. */
function readBlock(view: DataView, start: number): number[][] {
  const [first, last] = [view.getUint16(start, true), view.getUint16(start + 2, true)].map(
    (packed) => [(packed >> 11) / 31, ((packed >> 5) & 63) / 63, (packed & 31) / 31],
  );
  // Codes 0 and 1 are the stored colours; 2 and 3 lie one and two thirds of the way from the first
  // to the last.
  const between = (share: number) => first.map((value, i) => value + share * (last[i] - value));
  const colors = [first, last, between(1 / 3), between(2 / 3)];
  const codes = view.getUint32(start + 4, true);
  return Array.from({ length: 16 }, (_, i) => colors[(codes >>> (2 * i)) & 3]);
}

describe('writeDDS', () => {
  it('keeps the colours, in all sizes down to one pixel', () => {
    const file = writeDDS(
      paint(8, (u) => [u, 0.5 * u, 0]),
      'DXT1',
    );
    const view = new DataView(file.buffer);
    // Eight pixels take two by two blocks; the levels of 4, 2 and 1 pixels take one block each.
    const blocks = 4 + 1 + 1 + 1;
    expect(file.length).toBe(HEADER_SIZE + 8 * blocks);
    expect(view.getUint32(28, true)).toBe(4);
    const [left, right] = [0, 1].map((block) => readBlock(view, HEADER_SIZE + 8 * block));
    [...left.slice(0, 4), ...right.slice(0, 4)].forEach(([r, g, b], column) => {
      const u = (column + 0.5) / 8;
      expect(Math.abs(r - u)).toBeLessThan(0.04);
      expect(Math.abs(g - 0.5 * u)).toBeLessThan(0.04);
      expect(b).toBe(0);
    });
    // The last block is the level of one pixel, where the ramp has averaged to a half.
    expect(readBlock(view, file.length - 8)[0][0]).toBeCloseTo(0.5, 1);
  });

  it('stores alpha in steps of its own', () => {
    const view = new DataView(
      writeDDS(
        paint(4, (_u, v) => [0, 0, 0, v]),
        'DXT5',
      ).buffer,
    );
    const [most, least] = [view.getUint8(HEADER_SIZE), view.getUint8(HEADER_SIZE + 1)];
    const steps = [most, least];
    for (let i = 1; i < 7; i++) steps.push(((7 - i) * most + i * least) / 7);
    // The sixteen codes of three bits fill 48 bits, more than bitwise operators on plain numbers
    // can hold.
    let codes = 0n;
    for (let i = 0; i < 6; i++)
      codes |= BigInt(view.getUint8(HEADER_SIZE + 2 + i)) << BigInt(8 * i);
    for (let row = 0; row < 4; row++) {
      const code = Number((codes >> BigInt(12 * row)) & 7n);
      expect(Math.abs(steps[code] / 255 - (row + 0.5) / 4)).toBeLessThan(0.08);
    }
  });
});
