import { Plexora } from '../../render/plexora';

type ReadWord = (offset: number) => number;

export interface TextureFormat {
  /** What the GPU must know. */
  extension: string;
  suffix: string;
  container: 'dds' | 'pvr';
  /** Whether the GPU takes a picture with such a side. */
  takesSide: (side: number) => boolean;
  /** The codes that files of this format may carry, with the bytes of 16 texels in each. */
  blockSizes: Record<number, number>;
}

const S3TC: TextureFormat = {
  extension: 'WEBGL_compressed_texture_s3tc',
  suffix: '-dxt1.dds',
  container: 'dds',
  takesSide: (side) => side % 4 === 0,
  // "DXT1", "DXT3" and "DXT5"
  blockSizes: { 0x31545844: 8, 0x33545844: 16, 0x35545844: 16 },
};
const PVRTC: TextureFormat = {
  extension: 'WEBGL_compressed_texture_pvrtc',
  suffix: '-pvrtc.pvr',
  container: 'pvr',
  takesSide: (side) => Number.isInteger(Math.log2(side)),
  blockSizes: { 0: 4, 1: 4, 2: 8, 3: 8 },
};
const ETC1: TextureFormat = {
  extension: 'WEBGL_compressed_texture_etc1',
  suffix: '-etc1.pvr',
  container: 'pvr',
  takesSide: () => true,
  blockSizes: { 6: 8 },
};

/** The formats that stay compressed on the GPU, best first. */
export const TEXTURE_FORMATS = [S3TC, PVRTC, ETC1];

/** S3TC has a better one for normal maps, whose channels lie in other places. */
export const SWIZZLED_NORMALS: TextureFormat = { ...S3TC, suffix: '-sw-dxt5.dds' };

const HEADERS = {
  dds: (word: ReadWord) => ({
    isValid: word(0) === 0x20534444 && (word(80) & 4) > 0,
    code: word(84),
    width: word(16),
    height: word(12),
    end: 128,
  }),
  pvr: (word: ReadWord) => ({
    isValid: word(0) === 0x03525650,
    code: word(8),
    width: word(28),
    height: word(24),
    end: 52 + word(48),
  }),
};

/**
 * Whether the GPU will show the file. To the render library, an unreadable texture is a fatal error, which one bad file
 * must not cause.
 */
export function holdsTexture(
  bytes: ArrayBuffer,
  { container, blockSizes, takesSide }: TextureFormat,
): boolean {
  const view = new DataView(bytes);
  const readWord = (offset: number) =>
    offset + 4 <= bytes.byteLength ? view.getUint32(offset, true) : 0;
  const { isValid, code, width, height, end } = HEADERS[container](readWord);
  const size = Math.ceil(width / 4) * Math.ceil(height / 4) * blockSizes[code];
  const largest = Plexora.WEBGL_INFO.MAX_TEXTURE_SIZE ?? Infinity;
  const isTaken = [width, height].every((side) => side <= largest && takesSide(side));
  return isValid && isTaken && size > 0 && end + size <= bytes.byteLength;
}
