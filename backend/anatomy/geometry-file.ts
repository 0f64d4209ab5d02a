/*
 * Writes meshes as plain, quantized or Draco files, and morphs in the quantized layout. Except for
 * the plain one, the writers go through `quantize`, which turns positions and uv into sixteen bits
 * with a shift and a scale for each axis, and normals into two bytes. Each file opens with a word
 * for its layout and the sizes a reader needs, followed by the padded id and the blocks.
 */
import draco3d from 'draco3d';
import type { Mesh } from './mesher';

/** A mesh in the numbers of the quantized layout. */
interface Quantized {
  /**
   * A stored number is read as number * scale + translate, axis by axis.
   */
  translate: Float32Array;
  scale: Float32Array;
  positions: Uint16Array;
  normals: Int8Array;
  uv?: { translate: Float32Array; scale: Float32Array; values: Uint16Array };
  indices: Uint8Array | Uint16Array | Uint32Array;
}

export interface MeshWithUV extends Mesh {
  uv?: Float32Array;
}

const PLAIN = 17;
const QUANTIZED = 18;
const DRACO = 19;
/**
 * The greatest number in sixteen bits, which the far end of each axis is stored as.
 */
const STEPS = 65_535;

/** The id inside a file is padded with blanks, so that the numbers behind it are aligned. */
function encodeId(id: string, start: number, alignment = 4): Buffer {
  const length = Buffer.byteLength(id);
  // Negating and masking gives the distance to the next multiple, so the alignment has to be a
  // power of two. With a start of 44 and 10 bytes of id, -54 & 3 adds 2 blanks. The length is in
  // bytes, as a character may take several.
  return Buffer.from(id + ' '.repeat(-(start + length) & (alignment - 1)));
}

function words(...values: number[]): Buffer {
  return Buffer.from(new Uint32Array(values).buffer);
}

/**
 * Shares memory with the array instead of copying it, and passes on offset and length because a
 * view may cover only part of its buffer. A missing array becomes an empty block of size 0.
 */
function bytesOf(array: ArrayBufferView | undefined): Buffer {
  if (!array) return Buffer.alloc(0);
  return Buffer.from(array.buffer as ArrayBuffer, array.byteOffset, array.byteLength);
}

export function writePlain(id: string, { positions, normals, indices, uv }: MeshWithUV): Buffer {
  const name = encodeId(id, 44);
  const blocks = [positions, normals, indices, uv].map(bytesOf);
  const sizes = blocks.map(({ length }) => length);
  return Buffer.concat([words(PLAIN, name.length, 0, ...sizes, 0, 0, 0, 0), name, ...blocks]);
}

export function writeQuantized(id: string, mesh: MeshWithUV): Buffer {
  const { translate, scale, positions, normals, uv, indices } = quantize(mesh);
  const headerSize = uv ? 44 : 36;
  const name = encodeId(id, headerSize);
  // Without uv two of these are missing and turn into empty blocks. Floats precede sixteen-bit
  // numbers and bytes, which keeps each block aligned.
  const blocks = [translate, scale, uv?.translate, uv?.scale, positions, uv?.values, normals].map(
    bytesOf,
  );
  const body = Buffer.concat([name, ...blocks]);
  // Indices may be four bytes wide, so they have to start on a whole word.
  const padding = Buffer.alloc(-(headerSize + body.length) & 3);
  const header = Buffer.alloc(headerSize);
  const put = (values: number[]) =>
    values.forEach((value, i) => header.writeUInt32LE(value, 4 * i));
  const indicesOffset = headerSize + body.length + padding.length;
  put([QUANTIZED, name.length, 0, headerSize, indicesOffset]);
  // From here on fields are addressed by byte, since some are narrower than a word.
  header.writeUInt32LE(positions.byteLength, 20);
  header.writeUInt32LE(normals.byteLength, 24);
  header.writeUInt32LE(indices.byteLength, 28);
  // The bytes of `translate` and `scale`: six floats here, four for uv below.
  header.writeUInt16LE(24, 32);
  header.writeUInt8(indices.BYTES_PER_ELEMENT, 34);
  header.writeUInt8(uv ? 1 : 0, 35);
  if (uv) {
    header.writeUInt32LE(uv.values.byteLength, 36);
    header.writeUInt16LE(16, 40);
  }
  return Buffer.concat([header, body, padding, bytesOf(indices)]);
}

export async function writeDraco(id: string, mesh: MeshWithUV): Promise<Buffer> {
  const { translate, scale, positions, normals, indices } = quantize(mesh);
  const draco: any = await draco3d.createEncoderModule({});
  const builder = new draco.MeshBuilder();
  const encoder = new draco.Encoder();
  const target = new draco.Mesh();
  const result = new draco.DracoInt8Array();
  const count = positions.length / 3;
  // Widened again, as `quantize` may have narrowed them to one or two bytes.
  builder.AddFacesToMesh(target, indices.length / 3, new Uint32Array(indices));
  builder.AddUInt16Attribute(target, draco.POSITION, count, 3, positions);
  builder.AddInt8Attribute(target, draco.GENERIC, count, 2, normals);
  const size = encoder.EncodeMeshToDracoBuffer(target, result);
  // Taken out number by number before `result` is destroyed. The module's objects are not garbage
  // collected, so each has to be released by hand.
  const payload = Buffer.from(
    Int8Array.from({ length: size }, (_, i) => result.GetValue(i)).buffer,
  );
  for (const object of [result, target, encoder, builder]) draco.destroy(object);

  const name = encodeId(id, 24);
  const header = Buffer.concat([words(DRACO, name.length, 0, 24, size), Buffer.alloc(4)]);
  return Buffer.concat([header, name, bytesOf(translate), bytesOf(scale), payload]);
}

/** The shapes that a mesh takes at certain times. */
export function writeMorph(id: string, keys: number[], targets: Mesh[]): Buffer {
  const name = encodeId(id, 36);
  const text = JSON.stringify({ keys });
  const json = Buffer.from(text + ' '.repeat(-Buffer.byteLength(text) & 3));
  // Each shape is squeezed into its own range and so brings its own 24 bytes of shift and scale.
  // The indices are left empty, because triangles are not stored in a morph.
  const shapes = targets.map((target) => quantize({ ...target, indices: new Uint32Array() }));
  const decodes = shapes.flatMap(({ translate, scale }) => [bytesOf(translate), bytesOf(scale)]);
  // All positions come before all normals, both in the order of the targets.
  const positions = Buffer.concat(shapes.map((shape) => bytesOf(shape.positions)));
  const normals = Buffer.concat(shapes.map((shape) => bytesOf(shape.normals)));
  // The offset and size of the indices, at 16 and 28, stay zero.
  const header = Buffer.alloc(36);
  header.writeUInt32LE(QUANTIZED, 0);
  header.writeUInt32LE(name.length, 4);
  header.writeUInt32LE(json.length, 8);
  header.writeUInt32LE(36, 12);
  header.writeUInt32LE(positions.length, 20);
  header.writeUInt32LE(normals.length, 24);
  // Sixteen bits hold this for up to 2730 shapes; beyond that the write throws.
  header.writeUInt16LE(24 * shapes.length, 32);
  return Buffer.concat([header, name, json, ...decodes, positions, normals]);
}

function quantize({ positions, normals, indices, uv }: MeshWithUV): Quantized {
  const vertexCount = positions.length / 3;
  const place = squeeze(positions, 3);
  // The highest index is one less than the count, so 256 corners still fit in a byte.
  const narrow = vertexCount <= 256 ? Uint8Array : vertexCount <= STEPS ? Uint16Array : Uint32Array;
  const encoded = new Int8Array(2 * vertexCount);
  for (let i = 0; i < vertexCount; i++) {
    encoded.set(encodeNormal(normals[3 * i], normals[3 * i + 1], normals[3 * i + 2]), 2 * i);
  }
  return {
    translate: place.translate,
    scale: place.scale,
    positions: place.values,
    normals: encoded,
    indices: new narrow(indices),
    ...(uv && { uv: squeeze(uv, 2) }),
  };
}

/** Whole numbers between the least and the greatest on each axis. */
function squeeze(numbers: Float32Array, width: number) {
  const translate = new Float32Array(width).fill(Infinity);
  const most = new Float32Array(width).fill(-Infinity);
  numbers.forEach((value, i) => {
    translate[i % width] = Math.min(translate[i % width], value);
    most[i % width] = Math.max(most[i % width], value);
  });
  // An axis on which all numbers are equal would have a scale of 0; with 1 instead, they are
  // stored as 0 and read back as `translate`.
  const scale = most.map((value, axis) => (value - translate[axis]) / STEPS || 1);
  // The scale is rounded to a 32-bit float, so a step might land just past the end, and 65536
  // would wrap to 0 without the limit.
  const values = Uint16Array.from(numbers, (value, i) =>
    Math.min(Math.max(Math.round((value - translate[i % width]) / scale[i % width]), 0), STEPS),
  );
  return { translate, scale, values };
}

/** A direction as a place on an octahedron that is unfolded to a square. */
function encodeNormal(x: number, y: number, z: number): [number, number] {
  // A normal of length zero is divided by 1, not 0, and stays at the centre.
  const sum = Math.abs(x) + Math.abs(y) + Math.abs(z) || 1;
  let [u, v] = [x / sum, y / sum];
  // The lower half is folded outwards into the corners of the square: (0, 0, -1) becomes (1, 1).
  // Zero counts as positive, or the fold would lose it.
  if (z < 0) {
    [u, v] = [(1 - Math.abs(v)) * (u >= 0 ? 1 : -1), (1 - Math.abs(u)) * (v >= 0 ? 1 : -1)];
  }
  // Spreads -1 to 1 over all 256 values: -1 becomes -128 and 1 becomes 127. Reading takes (2 *
  // byte + 1) / 255.
  const toByte = (value: number) =>
    Math.min(Math.max(Math.round((value * 255 - 1) / 2), -128), 127);
  return [toByte(u), toByte(v)];
}
