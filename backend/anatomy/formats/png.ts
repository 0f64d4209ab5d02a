/*
 * Writes a picture as a PNG: the signature, then a chunk each for the header, the deflated rows
 * and the end.
 */
import { deflateSync } from 'node:zlib';
import type { Picture } from './picture';

const SIGNATURE = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]);
const BITS_PER_CHANNEL = 8;
const RED_GREEN_BLUE_ALPHA = 6;

export function writePNG({ size, pixels }: Picture): Buffer {
  const rowLength = 4 * size;
  // Each row begins with its filter: none.
  const rows = Buffer.alloc(size * (rowLength + 1));
  for (let row = 0; row < size; row++) {
    // The buffer starts zeroed, so skipping a byte sets the filter. At two pixels, rows are 9
    // bytes long and the second row's pixels start at 10.
    rows.set(pixels.subarray(row * rowLength, (row + 1) * rowLength), row * (rowLength + 1) + 1);
  }
  // The last three bytes stay zero: standard compression and filtering, no interlacing.
  const header = Buffer.alloc(13);
  header.writeUInt32BE(size, 0);
  header.writeUInt32BE(size, 4);
  header.set([BITS_PER_CHANNEL, RED_GREEN_BLUE_ALPHA], 8);
  return Buffer.concat([
    SIGNATURE,
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(rows)),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}

function chunk(type: string, data: Buffer): Buffer {
  // The checksum covers type and data, while the length counts the data alone.
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data]);
  const length = Buffer.alloc(4);
  const checksum = Buffer.alloc(4);
  length.writeUInt32BE(data.length);
  checksum.writeUInt32BE(crc(body));
  return Buffer.concat([length, body, checksum]);
}

function crc(bytes: Buffer): number {
  let value = -1;
  for (const byte of bytes) {
    value ^= byte;
    for (let bit = 0; bit < 8; bit++) value = (value >>> 1) ^ (value & 1 ? 0xedb88320 : 0);
  }
  // Made unsigned, as `writeUInt32BE` rejects negative numbers.
  return ~value >>> 0;
}
