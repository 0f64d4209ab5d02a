/** One after the other. */
export function concat(parts: readonly ArrayBufferView[]): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(parts.reduce((sum, { byteLength }) => sum + byteLength, 0));
  let offset = 0;
  for (const part of parts) {
    bytes.set(new Uint8Array(part.buffer, part.byteOffset, part.byteLength), offset);
    offset += part.byteLength;
  }
  return bytes;
}

/** Text with blanks behind it, so that the numbers that follow are aligned. */
export function encodeText(text: string, start = 0): Uint8Array {
  const length = new TextEncoder().encode(text).length;
  return new TextEncoder().encode(text + ' '.repeat(-(start + length) & 3));
}

/** Blanks the rest of a word. */
export function pad(length: number): Uint8Array {
  return new Uint8Array(-length & 3);
}

/** A header from its numbers: what size each has in bytes, and its value. */
export function writeHeader(fields: [size: 1 | 2 | 4, value: number][]): Uint8Array {
  const size = fields.reduce((sum, [width]) => sum + width, 0);
  const view = new DataView(new ArrayBuffer(size + (-size & 3)));
  let offset = 0;
  for (const [width, value] of fields) {
    if (width === 4) view.setUint32(offset, value, true);
    else if (width === 2) view.setUint16(offset, value, true);
    else view.setUint8(offset, value);
    offset += width;
  }
  return new Uint8Array(view.buffer);
}
