/*
 * Finds out which compressed texture formats a context offers and how many bytes a level takes in
 * each. Probing asks for the three extensions, drops the formats whose extension is missing, and
 * builds two tables from the rest. One leads from format names to GL constants, the other from
 * those constants to size functions.
 */
import { library } from '../../core/library';
import type { GL } from '../../types';

/** Bytes of one mip level of a size in texels. */
type SizeFunction = (width: number, height: number) => number;

/** The compressed formats that the context offers. */
export interface CompressedTextureSupport {
  PVRTC_SUPPORTED: boolean;
  ETC1_SUPPORTED: boolean;
  DXT_SUPPORTED: boolean;
  FORMAT_ENUMS: Record<string, number>;
  SIZE_FUNCTIONS: Record<number, SizeFunction>;
}

export const PVRTC = 'WEBGL_compressed_texture_pvrtc';
export const ETC1 = 'WEBGL_compressed_texture_etc1';
export const S3TC = 'WEBGL_compressed_texture_s3tc';

/**
 * Formats of 4 by 4 texel blocks: partial blocks count in full, so 5 by 3 texels take 2 * 1
 * blocks.
 */
const blocks =
  (blockBytes: number): SizeFunction =>
  (width, height) =>
    Math.floor((width + 3) / 4) * Math.floor((height + 3) / 4) * blockBytes;
/**
 * Two bits for each texel, with at least 16 by 8 texels counted: 1 by 1 takes 128 / 4 = 32 bytes.
 */
const pvrtc2: SizeFunction = (width, height) => (Math.max(width, 16) * Math.max(height, 8)) / 4;
const pvrtc4: SizeFunction = (width, height) => (Math.max(width, 8) * Math.max(height, 8)) / 2;

const FORMATS: [extension: string, name: string, size: SizeFunction][] = [
  [PVRTC, 'COMPRESSED_RGB_PVRTC_2BPPV1_IMG', pvrtc2],
  [PVRTC, 'COMPRESSED_RGBA_PVRTC_2BPPV1_IMG', pvrtc2],
  [PVRTC, 'COMPRESSED_RGB_PVRTC_4BPPV1_IMG', pvrtc4],
  [PVRTC, 'COMPRESSED_RGBA_PVRTC_4BPPV1_IMG', pvrtc4],
  [ETC1, 'COMPRESSED_RGB_ETC1_WEBGL', blocks(8)],
  [S3TC, 'COMPRESSED_RGB_S3TC_DXT1_EXT', blocks(8)],
  [S3TC, 'COMPRESSED_RGBA_S3TC_DXT3_EXT', blocks(16)],
  [S3TC, 'COMPRESSED_RGBA_S3TC_DXT5_EXT', blocks(16)],
];

let support: CompressedTextureSupport | undefined;

/** The record is made from the first context that asks, and kept. */
export function getCompressedTextureSupport(gl: GL): CompressedTextureSupport {
  support ??= probeCompressedTextureSupport(gl);
  return support;
}

/**
 * Leaves the kept record alone, so different contexts can be probed side by side.
 */
export function probeCompressedTextureSupport(gl: GL): CompressedTextureSupport {
  const extensions: Record<string, any> = {
    [PVRTC]: library._getExtension(gl, PVRTC),
    [ETC1]: library._getExtension(gl, ETC1),
    [S3TC]: library._getExtension(gl, S3TC),
  };
  // Must come before the tables are built, as they read constants from the extension objects, and
  // a missing one has none.
  const offered = FORMATS.filter(([extension]) => extensions[extension]);
  return {
    PVRTC_SUPPORTED: !!extensions[PVRTC],
    ETC1_SUPPORTED: !!extensions[ETC1],
    DXT_SUPPORTED: !!extensions[S3TC],
    FORMAT_ENUMS: Object.fromEntries(
      offered.map(([extension, name]) => [name, extensions[extension][name]]),
    ),
    SIZE_FUNCTIONS: Object.fromEntries(
      offered.map(([extension, name, size]) => [extensions[extension][name], size]),
    ),
  };
}
