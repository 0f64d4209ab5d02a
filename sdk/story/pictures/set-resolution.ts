const INCH = 0.0254; // m
const PNG_SIGNATURE = [0x89, 0x50, 0x4e, 0x47];
/** Behind the signature and the header. */
const PNG_SECOND_CHUNK = 33;

/** The picture with a note of how many pixels make an inch, which printers go by. */
export async function setResolution(picture: Blob, dpi: number): Promise<Blob> {
  const bytes = new Uint8Array(await picture.arrayBuffer());
  const isPng = PNG_SIGNATURE.every((byte, index) => bytes[index] === byte);
  const parts = isPng
    ? [bytes.slice(0, PNG_SECOND_CHUNK), createPngNote(dpi), bytes.slice(PNG_SECOND_CHUNK)]
    : [writeJpegNote(bytes, dpi)];
  return new Blob(parts, { type: picture.type });
}

/** JFIF headers hold a unit, here inches, and a density for each direction. */
function writeJpegNote(bytes: Uint8Array<ArrayBuffer>, dpi: number): Uint8Array<ArrayBuffer> {
  const isJfif = bytes[2] === 0xff && bytes[3] === 0xe0;
  if (!isJfif) return bytes;
  const view = new DataView(bytes.buffer);
  view.setUint8(13, 1);
  view.setUint16(14, dpi);
  view.setUint16(16, dpi);
  return bytes;
}

/** A chunk "pHYs", which counts by the metre. */
function createPngNote(dpi: number): Uint8Array<ArrayBuffer> {
  const chunk = new Uint8Array(21);
  const view = new DataView(chunk.buffer);
  const perMetre = Math.round(dpi / INCH);
  view.setUint32(0, 9);
  chunk.set(new TextEncoder().encode('pHYs'), 4);
  view.setUint32(8, perMetre);
  view.setUint32(12, perMetre);
  view.setUint8(16, 1);
  view.setUint32(17, getChecksum(chunk.subarray(4, 17)));
  return chunk;
}

/** CRC-32, as PNG wants it. */
function getChecksum(bytes: Uint8Array): number {
  let sum = 0xffffffff;
  for (const byte of bytes) {
    sum ^= byte;
    for (let bit = 0; bit < 8; bit++) sum = (sum >>> 1) ^ (sum & 1 ? 0xedb88320 : 0);
  }
  return ~sum >>> 0;
}
