/*
 * Turns the bytes of a DDS, PVR or KTX file into one common description of a compressed picture.
 * The reader for the given format checks length and magic number first, then takes size, level
 * count and format from fixed header offsets. Bad headers come back as a message instead of an
 * exception, so callers must tell a string from a picture. The format is resolved against what the
 * context supports, and the level data is a view into the caller's memory, not a copy.
 */
import type { CompressedTextureSupport } from './support';
import { ETC1, PVRTC, S3TC } from './support';

export type ContainerFormat = 'dds' | 'pvr' | 'ktx';

/** A compressed picture, as its container describes it. */
export interface CompressedImage {
  /** All levels, the largest first. */
  data: Uint8Array;
  /** The extension that the format needs; empty for a format that the context doesn't know. */
  extension: string;
  /**
   * The GL constant. DDS and PVR leave it undefined if the context doesn't offer the format, while
   * KTX keeps the number from its header.
   */
  format: number | undefined;
  width: number;
  height: number;
  numLevels: number;
  /** Whether each level has its size before it. */
  hasSizes: boolean;
}

const DDS_HEADER = 128;
const DDS_MAGIC = 0x20534444;
const DDS_HAS_MIP_COUNT = 0x20000;
const DDS_HAS_FOURCC = 4;
/**
 * Keyed by the four characters in the DDS header. The KTX reader also searches it, by format name,
 * to find the extension.
 */
const DDS_FORMATS: Record<string, [extension: string, format: string]> = {
  DXT1: [S3TC, 'COMPRESSED_RGB_S3TC_DXT1_EXT'],
  DXT3: [S3TC, 'COMPRESSED_RGBA_S3TC_DXT3_EXT'],
  DXT5: [S3TC, 'COMPRESSED_RGBA_S3TC_DXT5_EXT'],
  ETC1: [ETC1, 'COMPRESSED_RGB_ETC1_WEBGL'],
};

const PVR_HEADER = 52;
const PVR_VERSION = 0x03525650;
const PVR_FORMATS: Record<number, [extension: string, format: string]> = {
  0: [PVRTC, 'COMPRESSED_RGB_PVRTC_2BPPV1_IMG'],
  1: [PVRTC, 'COMPRESSED_RGBA_PVRTC_2BPPV1_IMG'],
  2: [PVRTC, 'COMPRESSED_RGB_PVRTC_4BPPV1_IMG'],
  3: [PVRTC, 'COMPRESSED_RGBA_PVRTC_4BPPV1_IMG'],
  6: [ETC1, 'COMPRESSED_RGB_ETC1_WEBGL'],
  7: [S3TC, 'COMPRESSED_RGB_S3TC_DXT1_EXT'],
  9: [S3TC, 'COMPRESSED_RGBA_S3TC_DXT3_EXT'],
  11: [S3TC, 'COMPRESSED_RGBA_S3TC_DXT5_EXT'],
};

const KTX_HEADER = 64;
const KTX_IDENTIFIER = [0x58544bab, 0xbb313120, 0x0a1a0a0d];

const READERS = { dds: readDDS, pvr: readPVR, ktx: readKTX };

/** Reads the header of a container, or returns what is wrong with it. */
export function readContainer(
  bytes: ArrayBuffer | ArrayBufferView,
  format: ContainerFormat,
  support: CompressedTextureSupport,
): CompressedImage | string {
  // A view may cover just part of its buffer, so its offset and length must be kept.
  const view = ArrayBuffer.isView(bytes)
    ? new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
    : new DataView(bytes);
  return READERS[format](view, support);
}

/**
 * The level count is read from the header only if the flags say that it is there; otherwise the
 * file has one level.
 */
function readDDS(view: DataView, support: CompressedTextureSupport): CompressedImage | string {
  // The length is tested first, because reading a word past the end of a DataView throws a
  // RangeError.
  if (view.byteLength < DDS_HEADER || word(view, 0) !== DDS_MAGIC) {
    return 'Invalid DDS File: Magic number invalid.';
  }
  if (!(word(view, 80) & DDS_HAS_FOURCC)) return 'Invalid DDS File: FourCC required.';
  // Read byte by byte, so the characters come out in file order.
  const fourCC = String.fromCharCode(...[84, 85, 86, 87].map((offset) => view.getUint8(offset)));
  const [extension, name] = DDS_FORMATS[fourCC] ?? ['', ''];
  const format = support.FORMAT_ENUMS[name];
  return {
    data: bytesFrom(view, DDS_HEADER),
    extension: format === undefined ? '' : extension,
    format,
    height: word(view, 12),
    width: word(view, 16),
    numLevels: word(view, 8) & DDS_HAS_MIP_COUNT ? word(view, 28) : 1,
    hasSizes: false,
  };
}

function readPVR(view: DataView, support: CompressedTextureSupport): CompressedImage | string {
  if (view.byteLength < PVR_HEADER || word(view, 0) !== PVR_VERSION) {
    return 'Invalid PVR File: Magic number invalid.';
  }
  // The format is a number in the header. One that the table lacks ends up with no format and an
  // empty extension.
  const [extension, name] = PVR_FORMATS[word(view, 8)] ?? ['', ''];
  return {
    data: bytesFrom(view, PVR_HEADER + word(view, 48)),
    extension,
    format: support.FORMAT_ENUMS[name],
    height: word(view, 24),
    width: word(view, 28),
    numLevels: word(view, 44),
    hasSizes: false,
  };
}

function readKTX(view: DataView, support: CompressedTextureSupport): CompressedImage | string {
  const isKTX =
    view.byteLength >= KTX_HEADER &&
    KTX_IDENTIFIER.every((expected, index) => word(view, 4 * index) === expected);
  if (!isKTX) return 'Invalid KTX File: Identifier invalid.';
  // The header holds the GL constant itself, so the name has to be found backwards, by value,
  // among the formats that the context offers.
  const format = word(view, 28);
  const name = Object.keys(support.FORMAT_ENUMS).find(
    (key) => support.FORMAT_ENUMS[key] === format,
  );
  const [extension = ''] = Object.values(DDS_FORMATS).find((entry) => entry[1] === name) ?? [];
  return {
    data: bytesFrom(view, KTX_HEADER + word(view, 60)),
    extension,
    format,
    width: word(view, 36),
    height: word(view, 40),
    numLevels: word(view, 56),
    hasSizes: true,
  };
}

function word(view: DataView, offset: number): number {
  return view.getUint32(offset, true);
}

/**
 * Offsets count from the start of the view, so byteOffset is added for the underlying buffer. The
 * start is held to the view's length: for 84 bytes and an offset of 100, the result is empty
 * instead of a RangeError.
 */
function bytesFrom({ buffer, byteOffset, byteLength }: DataView, offset: number): Uint8Array {
  const start = Math.min(offset, byteLength);
  return new Uint8Array(buffer, byteOffset + start, byteLength - start);
}
