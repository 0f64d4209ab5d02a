/*
 * Builds a DDS file from a square picture: the picture is halved until one pixel is left, each
 * level is cut into blocks, and all levels follow the header, largest first. A block has 8 bytes
 * of colour, and in DXT5 8 bytes of alpha before them. The size has to be a power of two, as
 * `halve` needs an even one at each step.
 */
import { halve, type Picture } from './picture';

const HEADER_SIZE = 128;
/** Caps, height, width, format and number of levels are given. */
const FIELDS = 0x21007;
const HAS_FORMAT = 4;
const TEXTURE_WITH_LEVELS = 0x401008;

/** Blocks of four by four pixels that GPUs read as they are, in all sizes down to one pixel. */
export function writeDDS(picture: Picture, format: 'DXT1' | 'DXT5'): Uint8Array {
  const levels = [picture];
  while (levels.at(-1)!.size > 1) levels.push(halve(levels.at(-1)!));
  const blocks = levels.map((level) => compress(level, format === 'DXT5'));
  // The sum starts at the header size: 8 pixels in DXT1 give 128 + 32 + 8 + 8 + 8 = 184 bytes.
  const bytes = new Uint8Array(blocks.reduce((sum, { length }) => sum + length, HEADER_SIZE));
  const header = new DataView(bytes.buffer);
  const fields = {
    4: HEADER_SIZE - 4,
    8: FIELDS,
    12: picture.size,
    16: picture.size,
    20: blocks[0].length,
    28: levels.length,
    76: 32,
    80: HAS_FORMAT,
    108: TEXTURE_WITH_LEVELS,
  };
  // The keys are byte offsets, which arrive as text and are turned into numbers by the plus. What
  // is not listed stays zero.
  for (const [offset, value] of Object.entries(fields)) header.setUint32(+offset, value, true);
  const encode = (text: string) => new TextEncoder().encode(text);
  bytes.set(encode('DDS '), 0);
  bytes.set(encode(format), 84);
  let offset = HEADER_SIZE;
  for (const block of blocks) {
    bytes.set(block, offset);
    offset += block.length;
  }
  return bytes;
}

function compress({ size, pixels }: Picture, hasAlpha: boolean): Uint8Array {
  // Rounded up, since levels of two pixels and one still fill a whole block.
  const across = Math.ceil(size / 4);
  const blockSize = hasAlpha ? 16 : 8;
  const bytes = new Uint8Array(across * across * blockSize);
  const view = new DataView(bytes.buffer);
  for (let block = 0; block < across * across; block++) {
    const left = 4 * (block % across);
    const top = 4 * Math.floor(block / across);
    const texels = Array.from({ length: 16 }, (_, i) => {
      // Past the edge of a small level the last column or row is repeated.
      const x = Math.min(left + (i % 4), size - 1);
      const y = Math.min(top + (i >> 2), size - 1);
      return pixels.subarray(4 * (y * size + x), 4 * (y * size + x) + 4);
    });
    const start = block * blockSize;
    if (hasAlpha) {
      compressAlpha(
        texels.map((texel) => texel[3]),
        view,
        start,
      );
    }
    compressColor(texels, view, start + blockSize - 8);
  }
  return bytes;
}

const pack = ([r, g, b]: ArrayLike<number> & Iterable<number>) =>
  ((r >> 3) << 11) | ((g >> 2) << 5) | (b >> 3);

/** Two colours, and for each pixel its place on the way between them. */
function compressColor(texels: Uint8Array[], view: DataView, start: number): void {
  const brightness = (texel: Uint8Array) => 2 * texel[0] + 4 * texel[1] + texel[2];
  const sorted = [...texels].sort((a, b) => brightness(b) - brightness(a));
  let [first, last] = [sorted[0], sorted[15]];
  // The first must be the greater number, or the block would mean something else.
  if (pack(first) < pack(last)) [first, last] = [last, first];
  view.setUint16(start, pack(first), true);
  view.setUint16(start + 2, pack(last), true);
  // Codes left at zero make all pixels read the first colour.
  if (pack(first) === pack(last)) return;
  const way = [0, 1, 2].map((i) => last[i] - first[i]);
  const squared = way.reduce((sum, part) => sum + part * part, 0) || 1;
  let codes = 0;
  texels.forEach((texel, i) => {
    // Projects the pixel onto the line between the two colours; divided by `squared`, 0 is the
    // first and 1 the last.
    const along = way.reduce((sum, part, axis) => sum + part * (texel[axis] - first[axis]), 0);
    const step = Math.min(Math.max(Math.round((3 * along) / squared), 0), 3);
    // The ends have codes 0 and 1, so steps 0 to 3 become 0, 2, 3, 1. Adding powers of four keeps
    // the sum positive, where a shift into the top bit would not.
    codes += [0, 2, 3, 1][step] * 4 ** i;
  });
  view.setUint32(start + 4, codes, true);
}

/** The same with one number a pixel, in eight steps. */
function compressAlpha(values: number[], view: DataView, start: number): void {
  const [most, least] = [Math.max(...values), Math.min(...values)];
  // The greater value goes first, which is what selects eight steps instead of six.
  view.setUint8(start, most);
  view.setUint8(start + 1, least);
  if (most === least) return;
  let codes = 0n;
  values.forEach((value, i) => {
    // Between 200 and 60, a value of 160 is step 2 and gets code 3, which reads as (5 * 200 + 2 *
    // 60) / 7 = 160.
    const step = Math.round((7 * (most - value)) / (most - least));
    codes |= BigInt([0, 2, 3, 4, 5, 6, 7, 1][step]) << BigInt(3 * i);
  });
  for (let i = 0; i < 6; i++) view.setUint8(start + 2 + i, Number((codes >> BigInt(8 * i)) & 255n));
}
