/*
 * Quantizes a mesh, has Draco compress the result, and puts the payload behind a header, the
 * padded id and the numbers that undo the quantizing. The encoder module is kept between calls.
 */
import draco3d from 'draco3d';
import { concat, encodeText, writeHeader } from './bytes';
import { encodeNormals, squeeze, type Mesh } from './quantize';

const DRACO = 19;
const HEADER_SIZE = 24;

/** A mesh file that is compressed once more. The order of its corners gets lost. */
export async function writeDracoGeometry(requestId: string, mesh: Mesh): Promise<Uint8Array> {
  const place = squeeze(mesh.positions, 3);
  const uv = mesh.uv && squeeze(mesh.uv, 2);
  const count = mesh.positions.length / 3;

  const draco = (encoder ??= await draco3d.createEncoderModule({}));
  const builder = new draco.MeshBuilder();
  const target = new draco.Mesh();
  const result = new draco.DracoInt8Array();
  const coder = new draco.Encoder();
  builder.AddFacesToMesh(target, mesh.indices.length / 3, mesh.indices);
  // These are whole numbers already, so `translate` and `scale` still apply after decoding.
  // Normals go in as generic pairs because they are two octahedron bytes, not three parts.
  builder.AddUInt16Attribute(target, draco.POSITION, count, 3, place.values);
  builder.AddInt8Attribute(target, draco.GENERIC, count, 2, encodeNormals(mesh.normals));
  if (uv) builder.AddUInt16Attribute(target, draco.TEX_COORD, count, 2, uv.values);
  const size = coder.EncodeMeshToDracoBuffer(target, result);
  // Copied out first, as `result` is gone once destroyed.
  const payload = Int8Array.from({ length: size }, (_, i) => result.GetValue(i));
  // The garbage collector does not free these objects. Destroying them before the check also
  // covers a failed encoding.
  for (const object of [coder, result, target, builder]) draco.destroy(object);
  if (!size) throw new Error(`Not to be encoded: ${requestId}`);

  const id = encodeText(requestId, HEADER_SIZE);
  const header = writeHeader([
    [4, DRACO],
    [4, id.length],
    [4, 0],
    [4, HEADER_SIZE],
    [4, size],
    [2, 0],
    [1, uv ? 1 : 0],
    [1, 0],
  ]);
  const decodes = [place, ...(uv ? [uv] : [])].flatMap(({ translate, scale }) => [
    translate,
    scale,
  ]);
  return concat([header, id, ...decodes, payload]);
}

let encoder: any;
