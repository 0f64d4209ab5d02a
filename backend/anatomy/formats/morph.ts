import { concat, encodeText, writeHeader } from './bytes';
import { encodeNormals, squeeze, type Mesh } from './quantize';

/** The first word of a file tells its layout. */
const PLAIN = 17;
const QUANTIZED = 18;

const DECODE_SIZE = 24;
const PLAIN_HEADER_SIZE = 44;
const HEADER_SIZE = 36;

/** The shape of a mesh at a time. Its corners are those of the mesh, in the same order. */
export type MorphTarget = Pick<Mesh, 'positions' | 'normals'>;

/** A morph file in plain numbers. The id is the one by which the file is asked for. */
export function writePlainMorph(
  requestId: string,
  keys: number[],
  targets: MorphTarget[],
): Uint8Array<ArrayBuffer> {
  const id = encodeText(requestId, PLAIN_HEADER_SIZE);
  const times = encodeText(JSON.stringify(keys));
  const positions = concat(targets.map((target) => target.positions));
  const normals = concat(targets.map((target) => target.normals));
  const sizes = [id, times, positions, normals].map(({ length }) => length);
  const words = [PLAIN, ...sizes, 0, 0, 0, 0, 0, 0];
  return concat([new Uint32Array(words), id, times, positions, normals]);
}

/** A morph file in numbers of sixteen and eight bits. */
export function writeQuantizedMorph(
  requestId: string,
  keys: number[],
  targets: MorphTarget[],
): Uint8Array<ArrayBuffer> {
  const id = encodeText(requestId, HEADER_SIZE);
  const settings = encodeText(JSON.stringify({ keys }));
  const places = targets.map((target) => squeeze(target.positions, 3));
  const positions = concat(places.map(({ values }) => values));
  const normals = concat(targets.map((target) => encodeNormals(target.normals)));
  const header = writeHeader([
    [4, QUANTIZED],
    [4, id.length],
    [4, settings.length],
    [4, HEADER_SIZE],
    [4, 0],
    [4, positions.length],
    [4, normals.length],
    [4, 0],
    [2, DECODE_SIZE * targets.length],
    [2, 0],
  ]);
  const decodes = places.flatMap(({ translate, scale }) => [translate, scale]);
  return concat([header, id, settings, ...decodes, positions, normals]);
}
