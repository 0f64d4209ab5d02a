/*
 * Paints square pictures from a colour function and encodes them as PNG or as DDS with block
 * compression. Both writers take the same picture of RGBA bytes. The PNG path packs its rows into
 * checksummed chunks; the DDS path first halves the picture down to one pixel, then compresses
 * each size, largest first, block by block.
 */
import { deflateSync } from 'node:zlib';

/** A square picture with four bytes a pixel, from the top left. */
export interface Picture {
  size: number;
  pixels: Uint8Array;
}

type Color = readonly [r: number, g: number, b: number, a?: number];

/** Asks for the colour at each place, from 0 to 1. */
export function paint(size: number, colorAt: (u: number, v: number) => Color): Picture {
  const pixels = new Uint8Array(4 * size * size);
  for (let row = 0; row < size; row++) {
    for (let column = 0; column < size; column++) {
      // Colours are asked for at the middle of a pixel: with a size of 4, the first column is at
      // 0.125.
      const [r, g, b, a = 1] = colorAt((column + 0.5) / size, (row + 0.5) / size);
      pixels.set(
        [r, g, b, a].map((value) => Math.min(Math.max(value, 0), 1) * 255),
        4 * (row * size + column),
      );
    }
  }
  return { size, pixels };
}

export function writePNG({ size, pixels }: Picture): Buffer {
  // Each row starts with a byte for its filter. It stays zero, which means none, so the pixels are
  // written one byte further on.
  const rows = Buffer.alloc(size * (4 * size + 1));
  for (let row = 0; row < size; row++) {
    rows.set(pixels.subarray(4 * row * size, 4 * (row + 1) * size), row * (4 * size + 1) + 1);
  }
  const header = Buffer.alloc(13);
  header.writeUInt32BE(size, 0);
  header.writeUInt32BE(size, 4);
  header.set([8, 6, 0, 0, 0], 8);
  const signature = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]);
  const chunks = [chunk('IHDR', header), chunk('IDAT', deflateSync(rows)), chunk('IEND')];
  return Buffer.concat([signature, ...chunks]);
}

function chunk(type: string, data = Buffer.alloc(0)): Buffer {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data]);
  const frame = Buffer.alloc(8);
  frame.writeUInt32BE(data.length, 0);
  // The checksum covers the type and the data, but not the length.
  frame.writeUInt32BE(crc(body), 4);
  return Buffer.concat([frame.subarray(0, 4), body, frame.subarray(4)]);
}

function crc(bytes: Buffer): number {
  let value = -1;
  for (const byte of bytes) {
    value ^= byte;
    for (let bit = 0; bit < 8; bit++) value = (value >>> 1) ^ (value & 1 ? 0xedb88320 : 0);
  }
  // The shift makes the number unsigned, as writeUInt32BE throws on negative ones.
  return ~value >>> 0;
}

/** Blocks of four by four pixels that GPUs read as they are, in all sizes down to one pixel. */
export function writeDDS(picture: Picture, format: 'DXT1' | 'DXT5'): Buffer {
  const header = Buffer.alloc(128);
  const levels = [picture];
  // The size has to be a power of two, or halving would reach fractions. A size of 256 gives nine
  // levels.
  while (levels.at(-1)!.size > 1) levels.push(halve(levels.at(-1)!));
  header.write('DDS ', 0, 'latin1');
  const fields = {
    4: 124,
    8: 0x21007,
    12: picture.size,
    16: picture.size,
    28: levels.length,
    76: 32,
    80: 4,
  };
  // The keys are byte offsets in the header; entries returns them as strings, hence the plus.
  for (const [offset, value] of Object.entries(fields)) header.writeUInt32LE(value, +offset);
  header.write(format, 84, 'latin1');
  return Buffer.concat([header, ...levels.map((level) => compress(level, format === 'DXT5'))]);
}

function halve({ size, pixels }: Picture): Picture {
  const half = size / 2;
  const smaller = new Uint8Array(4 * half * half);
  for (let i = 0; i < smaller.length; i++) {
    const [channel, pixel] = [i % 4, i >> 2];
    // The top left of four pixels, two columns and two rows apart for each new pixel. From size 4
    // to 2, pixel 3 starts at 8 + 32 = 40, which is row 2, column 2.
    const first = 8 * (pixel % half) + 8 * size * Math.floor(pixel / half) + channel;
    const sum =
      pixels[first] + pixels[first + 4] + pixels[first + 4 * size] + pixels[first + 4 * size + 4];
    smaller[i] = sum / 4;
  }
  return { size: half, pixels: smaller };
}

function compress({ size, pixels }: Picture, hasAlpha: boolean): Buffer {
  const blocks: Buffer[] = [];
  for (let top = 0; top < size; top += 4) {
    for (let left = 0; left < size; left += 4) {
      const texels = Array.from({ length: 16 }, (_, i) => {
        // Levels of two pixels or one don't fill a block, so their last row and column are
        // repeated.
        const [x, y] = [Math.min(left + (i % 4), size - 1), Math.min(top + (i >> 2), size - 1)];
        return pixels.subarray(4 * (y * size + x), 4 * (y * size + x) + 4);
      });
      if (hasAlpha) blocks.push(compressAlpha(texels.map((texel) => texel[3])));
      blocks.push(compressColor(texels));
    }
  }
  return Buffer.concat(blocks);
}

/** Two colours, and for each pixel its place on the way between them. */
function compressColor(texels: Uint8Array[]): Buffer {
  const brightness = (texel: Uint8Array) => 2 * texel[0] + 4 * texel[1] + texel[2];
  // Sorts a copy, since the codes below need the texels in their places.
  const sorted = [...texels].sort((a, b) => brightness(b) - brightness(a));
  const pack = ([r, g, b]: Uint8Array) => ((r >> 3) << 11) | ((g >> 2) << 5) | (b >> 3);
  let [first, last] = [sorted[0], sorted[15]];
  // The larger number has to come first: in DXT1 the other order means three colours and a
  // transparent one.
  if (pack(first) < pack(last)) [first, last] = [last, first];
  const way = [0, 1, 2].map((i) => last[i] - first[i]);
  const squared = way.reduce((sum, part) => sum + part * part, 0) || 1;
  const block = Buffer.alloc(8);
  block.writeUInt16LE(pack(first), 0);
  block.writeUInt16LE(pack(last), 2);
  if (pack(first) === pack(last)) return block;
  let codes = 0;
  texels.forEach((texel, i) => {
    const along = way.reduce((sum, part, axis) => sum + part * (texel[axis] - first[axis]), 0);
    const step = Math.min(Math.max(Math.round((3 * along) / squared), 0), 3);
    // Code 1 is the last colour, 2 and 3 lie between. With reds of 200 and 80 alone, 160 is a
    // third of the way: step 1, code 2. Adding powers avoids the sign that 32-bit shifts would
    // give the last pixel.
    codes += [0, 2, 3, 1][step] * 4 ** i;
  });
  block.writeUInt32LE(codes, 4);
  return block;
}

function compressAlpha(values: number[]): Buffer {
  const [most, least] = [Math.max(...values), Math.min(...values)];
  const block = Buffer.alloc(8);
  // The larger value first selects eight levels, with six between the ends.
  block.set([most, least]);
  if (most === least) return block;
  let codes = 0n;
  values.forEach((value, i) => {
    const step = Math.round((7 * (most - value)) / (most - least));
    // Sixteen codes of three bits need 48 bits, more than number operators keep. Between 255 and
    // 0, a value of 200 rounds to step 2, code 3.
    codes |= BigInt([0, 2, 3, 4, 5, 6, 7, 1][step]) << BigInt(3 * i);
  });
  for (let i = 0; i < 6; i++) block[2 + i] = Number((codes >> BigInt(8 * i)) & 255n);
  return block;
}
