import type { GL } from '../../types';
import type { CompressedImage } from './read-container';
import type { CompressedTextureSupport } from './support';

/** Uploads the levels into the bound texture, as far as the data reaches, and returns how many there were. */
export function uploadLevels(
  gl: GL,
  { data, format, width, height, numLevels, hasSizes }: CompressedImage,
  support: CompressedTextureSupport,
): number {
  const view = new DataView(data.buffer, data.byteOffset, data.byteLength);
  const getSize = support.SIZE_FUNCTIONS[format!];
  let offset = 0;
  for (let level = 0; level < numLevels; level++) {
    if (hasSizes && offset + 4 > data.length) return level;
    const size = hasSizes ? view.getUint32(offset, true) : getSize(width, height);
    if (hasSizes) offset += 4;
    if (offset + size > data.length) return level;
    const bytes = data.subarray(offset, offset + size);
    gl.compressedTexImage2D(gl.TEXTURE_2D, level, format!, width, height, 0, bytes);
    // Nothing is smaller than one texel: a header that promises more levels is wrong.
    if (width === 1 && height === 1) return level + 1;
    width = Math.max(1, width >> 1);
    height = Math.max(1, height >> 1);
    offset += size;
  }
  return numLevels;
}
