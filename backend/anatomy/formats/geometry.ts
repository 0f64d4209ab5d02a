/*
 * Lays a mesh out as bytes in two ways, as full floats or squeezed to sixteen and eight bits. In
 * both, a header with block sizes comes first, then the padded id, then the numbers, so a reader
 * finds each block by adding up what precedes it.
 */
import { concat, encodeText, pad, writeHeader } from './bytes';
import { encodeNormals, squeeze, type Mesh } from './quantize';

/** The first word of a file tells its layout. */
const PLAIN = 17;
const QUANTIZED = 18;

/**
 * Six floats: a shift and a scale for each of three axes. For uv it is four.
 */
const DECODE_SIZE = 24;
const UV_DECODE_SIZE = 16;
const PLAIN_HEADER_SIZE = 44;

/** A mesh file in plain numbers. The id is the one by which the file is asked for. */
export function writePlainGeometry(requestId: string, mesh: Mesh): Uint8Array<ArrayBuffer> {
  const { positions, normals, indices, uv = new Float32Array() } = mesh;
  const id = encodeText(requestId, PLAIN_HEADER_SIZE);
  const blocks = [positions, normals, indices, uv];
  const sizes = blocks.map(({ byteLength }) => byteLength);
  // Eleven words, which make up the 44 bytes of the header. Without uv the fourth size is 0.
  const words = [PLAIN, id.length, 0, ...sizes, 0, 0, 0, 0];
  return concat([new Uint32Array(words), id, ...blocks]);
}

/** A mesh file in numbers of sixteen and eight bits. */
export function writeQuantizedGeometry(requestId: string, mesh: Mesh): Uint8Array<ArrayBuffer> {
  const place = squeeze(mesh.positions, 3);
  const normals = encodeNormals(mesh.normals);
  const uv = mesh.uv && squeeze(mesh.uv, 2);
  const indices = narrow(mesh.indices, mesh.positions.length / 3);

  // The uv fields add six bytes to 36, and `writeHeader` fills the 42 up to 44.
  const headerSize = uv ? 44 : 36;
  const id = encodeText(requestId, headerSize);
  // Floats come first, then sixteen bits, then eight, so each block starts aligned to its own
  // width.
  const body = concat([
    id,
    place.translate,
    place.scale,
    ...(uv ? [uv.translate, uv.scale] : []),
    place.values,
    ...(uv ? [uv.values] : []),
    normals,
  ]);
  const gap = pad(headerSize + body.length);
  const header = writeHeader([
    [4, QUANTIZED],
    [4, id.length],
    [4, 0],
    [4, headerSize],
    [4, headerSize + body.length + gap.length],
    [4, place.values.byteLength],
    [4, normals.byteLength],
    [4, indices.byteLength],
    [2, DECODE_SIZE],
    [1, indices.BYTES_PER_ELEMENT],
    [1, uv ? 1 : 0],
    ...(uv
      ? ([
          [4, uv.values.byteLength],
          [2, UV_DECODE_SIZE],
        ] as [4 | 2, number][])
      : []),
  ]);
  return concat([header, body, gap, indices]);
}

function narrow(indices: Uint32Array, vertexCount: number) {
  // The highest index is one less than the count, so 256 corners still fit in a byte.
  if (vertexCount <= 256) return new Uint8Array(indices);
  return vertexCount <= 65_536 ? new Uint16Array(indices) : indices;
}
