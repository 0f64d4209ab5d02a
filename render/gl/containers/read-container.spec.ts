/*
 * Builds small compressed texture files in memory and follows them through reading and uploading.
 * The support records are probed from plain objects that play the extensions, so results don't
 * depend on the GPU, except that the upload test also asks a test context for S3TC. Files start
 * from one valid description per container, and single header words are replaced to reach the
 * special cases.
 */
import type { GL } from '../../types';
import { createTestContext } from '../test-context';
import { readContainer, type CompressedImage, type ContainerFormat } from './read-container';
import { probeCompressedTextureSupport } from './support';
import { uploadLevels } from './upload-levels';

const PVRTC = {
  COMPRESSED_RGB_PVRTC_4BPPV1_IMG: 0x8c00,
  COMPRESSED_RGB_PVRTC_2BPPV1_IMG: 0x8c01,
  COMPRESSED_RGBA_PVRTC_4BPPV1_IMG: 0x8c02,
  COMPRESSED_RGBA_PVRTC_2BPPV1_IMG: 0x8c03,
};
const ETC1 = { COMPRESSED_RGB_ETC1_WEBGL: 0x8d64 };
const S3TC = {
  COMPRESSED_RGB_S3TC_DXT1_EXT: 0x83f0,
  COMPRESSED_RGBA_S3TC_DXT3_EXT: 0x83f2,
  COMPRESSED_RGBA_S3TC_DXT5_EXT: 0x83f3,
};

/** No GPU has them all. */
const probe = (extensions: Record<string, object>) =>
  probeCompressedTextureSupport({
    // Gives null for an extension that isn't listed, as a real context does.
    getExtension: (name: string) => extensions[name] ?? null,
  } as unknown as GL);
const everything = probe({
  WEBKIT_WEBGL_compressed_texture_pvrtc: PVRTC,
  WEBGL_compressed_texture_etc1: ETC1,
  WEBGL_compressed_texture_s3tc: S3TC,
});
/**
 * A context without any of these extensions: its format and size tables are empty.
 */
const nothing = probe({});

/** A file of 8 by 4 texels in DXT1, with 3 levels of 16, 8 and 8 bytes, made of words by their offsets. */
const FILES: Record<ContainerFormat, { header: number; levels: number; words: object }> = {
  dds: {
    header: 128,
    levels: 32,
    words: { 0: 0x20534444, 8: 0x20000, 12: 4, 16: 8, 28: 3, 80: 4, 84: 0x31545844 },
  },
  pvr: {
    header: 52,
    levels: 32,
    words: { 0: 0x03525650, 8: 7, 24: 4, 28: 8, 44: 3 },
  },
  ktx: {
    header: 64,
    levels: 44,
    words: {
      ...{ 0: 0x58544bab, 4: 0xbb313120, 8: 0x0a1a0a0d, 28: 0x83f0, 36: 8, 40: 4, 56: 3 },
      ...{ 64: 16, 84: 8, 96: 8 },
    },
  },
};
const FORMATS = Object.keys(FILES) as ContainerFormat[];

/**
 * Builds a file from its words, with changes replacing or adding words by byte offset. Bytes that
 * no word covers stay zero.
 */
function createFile(format: ContainerFormat, changes: Record<number, number> = {}): Uint8Array {
  const { header, levels, words } = FILES[format];
  // This is the global ArrayBuffer, not the vertex buffer class of the same name.
  const view = new DataView(new ArrayBuffer(header + levels));
  for (const [offset, value] of Object.entries({ ...words, ...changes })) {
    // The readers expect little-endian words, whatever the machine uses.
    view.setUint32(+offset, value, true);
  }
  return new Uint8Array(view.buffer);
}

const read = (format: ContainerFormat, changes: Record<number, number>, support = everything) =>
  readContainer(createFile(format, changes), format, support);

const INVALID = {
  dds: 'Invalid DDS File: Magic number invalid.',
  pvr: 'Invalid PVR File: Magic number invalid.',
  ktx: 'Invalid KTX File: Identifier invalid.',
};

describe('compressed texture containers', () => {
  it.each(FORMATS)('uploads the levels of a %s file as far as they go', (format) => {
    const gl = createTestContext();
    gl.getExtension('WEBGL_compressed_texture_s3tc');
    gl.bindTexture(gl.TEXTURE_2D, gl.createTexture());
    const upload = vi.spyOn(gl, 'compressedTexImage2D');
    // Inside a larger buffer, at an odd place
    const file = createFile(format);
    // With the file starting at byte 3, a reader that forgets the view's byteOffset would read the
    // wrong words.
    const whole = new Uint8Array(file.length + 6);
    whole.set(file, 3);

    const numLevels: number[] = [];
    // Cuts the file at every possible length. Less than a header must give the error text, and
    // anything longer must give the number of levels that are there in full.
    for (let length = 0; length <= file.length; length++) {
      const image = readContainer(whole.subarray(3, 3 + length), format, everything);
      if (length < FILES[format].header) expect(image).toBe(INVALID[format]);
      else numLevels.push(uploadLevels(gl, image as CompressedImage, everything));
    }
    // A KTX level has its own size in 4 bytes before it, so it takes that much more to be
    // complete.
    const sizeWord = format === 'ktx' ? 4 : 0;
    // Lists the expected count for each length from the bare header on. For DDS, 128 to 143 bytes
    // hold no whole level, 144 to 151 hold one, 152 to 159 hold two, and the full 160 hold three.
    const counts = [16, 8, 8].flatMap((bytes, level) => Array(bytes + sizeWord).fill(level));
    expect(numLevels).toEqual([...counts, 3]);
    // The last three calls belong to the last round, in which the file was whole.
    const levels = upload.mock.calls.slice(-3).map(([, level, type, width, height, , bytes]) => {
      return [level, type, width, height, (bytes as Uint8Array).length];
    });
    expect(levels).toEqual([
      [0, 0x83f0, 8, 4, 16],
      [1, 0x83f0, 4, 2, 8],
      [2, 0x83f0, 2, 1, 8],
    ]);
    expect(gl.getError()).toBe(gl.NO_ERROR);
  });

  it('halves odd sizes down to a single texel', () => {
    const compressedTexImage2D = vi.fn();
    // The header claims 99 levels of 5 by 3 texels. The levels take 16, 8 and 8 bytes, which is
    // just the 32 there are, and the upload ends at 1 by 1 with 3 levels.
    const image = read('dds', { 12: 3, 16: 5, 28: 99 }) as CompressedImage;
    const gl = { compressedTexImage2D } as unknown as GL;
    expect(uploadLevels(gl, image, everything)).toBe(3);
    const sizes = compressedTexImage2D.mock.calls.map(([, , , width, height]) => [width, height]);
    expect(sizes).toEqual([
      [5, 3],
      [2, 1],
      [1, 1],
    ]);
  });

  // Each row changes one header word. With 15 bytes of metadata, the data of the 84 byte PVR
  // starts at 52 + 15 = 67 and leaves 17 bytes. A metadata size beyond the end must give empty
  // data rather than throw.
  it.each<[string, ContainerFormat, Record<number, number>, object | string]>([
    ['a DDS that says nothing of levels', 'dds', { 8: 0 }, { numLevels: 1 }],
    ['a DDS without levels', 'dds', { 28: 0 }, { numLevels: 0 }],
    ['a DDS without a FourCC', 'dds', { 80: 0 }, 'Invalid DDS File: FourCC required.'],
    ['an unknown FourCC', 'dds', { 84: 0x30315844 }, { extension: '', format: undefined }],
    ['a PVR with metadata', 'pvr', { 48: 15 }, { data: new Uint8Array(17) }],
    ['a PVR with more metadata than bytes', 'pvr', { 48: 2 ** 32 - 1 }, { data: new Uint8Array() }],
    ['a PVR in PVRTC', 'pvr', { 8: 3 }, { format: 0x8c02 }],
    ['a KTX of version 2', 'ktx', { 4: 0xbb303220 }, INVALID.ktx],
    ['a KTX in ETC1', 'ktx', { 28: 0x8d64 }, { extension: 'WEBGL_compressed_texture_etc1' }],
  ])('reads %s', (_, format, changes, expected) => {
    const image = read(format, changes);
    // A string stands for an error and must match exactly; an object names just the fields that
    // matter to its row.
    if (typeof expected === 'string') expect(image).toBe(expected);
    else expect(image).toMatchObject(expected);
  });

  // The PVR reader takes the extension from its own table, whatever the context offers. The DDS
  // reader blanks it when the format is unknown, and the KTX reader finds no name to look it up
  // by.
  it('names the extension that is missing only for PVR', () => {
    const extensions = FORMATS.map((format) => {
      return (read(format, {}, nothing) as CompressedImage).extension;
    });
    expect(extensions).toEqual(['', 'WEBGL_compressed_texture_s3tc', '']);
  });

  // The 5 by 3 size shows the rounding: 2 by 1 blocks of 8 bytes make 16. The PVRTC formats have a
  // smallest size instead, so 5 by 3 and 1 by 1 both take 32 bytes.
  it.each([
    [S3TC.COMPRESSED_RGB_S3TC_DXT1_EXT, [32768, 16, 8]],
    [S3TC.COMPRESSED_RGBA_S3TC_DXT5_EXT, [65536, 32, 16]],
    [ETC1.COMPRESSED_RGB_ETC1_WEBGL, [32768, 16, 8]],
    [PVRTC.COMPRESSED_RGB_PVRTC_2BPPV1_IMG, [16384, 32, 32]],
    [PVRTC.COMPRESSED_RGBA_PVRTC_4BPPV1_IMG, [32768, 32, 32]],
  ])('knows the bytes of a level in format %d', (format, expected) => {
    const getSize = everything.SIZE_FUNCTIONS[format];
    expect([getSize(256, 256), getSize(5, 3), getSize(1, 1)]).toEqual(expected);
  });
});
