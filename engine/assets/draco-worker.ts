/*
 * Decodes Draco meshes off the main thread. A message carries a payload, an asset id and a
 * context; the indices and attributes are read out of the mesh, and the reply returns the context
 * with these arrays merged into its geometry. A failure to decode is posted as well, so that the
 * sender can stop waiting for that id.
 */
import createDecoderModule from 'draco3d/draco_decoder_nodejs.js';
import wasmBinary from 'draco3d/draco_decoder.wasm';

/** Runs in a worker of its own: takes compressed meshes and posts them back as plain arrays. */
const decoderModule = createDecoderModule({ wasmBinary });

const scope = self as unknown as {
  onmessage: (event: MessageEvent<[Uint8Array, string, DecodeContext]>) => void;
  postMessage(message: unknown, transfer?: ArrayBuffer[]): void;
};

interface DecodeContext {
  geometry: Record<string, unknown>;
}

scope.onmessage = async ({ data: [payload, assetId, context] }) => {
  try {
    // Messages that arrive before the module is ready wait here on the same promise.
    const arrays = decode(await decoderModule, payload);
    // The uvs are a list of arrays, hence the flattening. Each array has a buffer of its own, so
    // all of them can be moved to the main thread instead of copied.
    const buffers = Object.values(arrays)
      .flat()
      .map((array: any) => array.buffer);
    const geometry = { ...context.geometry, ...arrays };
    scope.postMessage([1, assetId, { ...context, geometry }], buffers);
  } catch (error) {
    scope.postMessage([0, assetId, (error as Error).message]);
  }
};

/** Numbers stay in the types in which they were stored: the decode matrices expect that. */
function decode(draco: any, payload: Uint8Array): Record<string, any> {
  const decoder = new draco.Decoder();
  const mesh = new draco.Mesh();
  // These objects live in the module's own memory, which the garbage collector does not reach, so
  // they are destroyed even when decoding throws.
  try {
    const status = decoder.DecodeArrayToMesh(payload, payload.length, mesh);
    if (!status.ok()) throw new Error(status.error_msg());
    const arrays: Record<string, any> = { indices: readIndices(draco, decoder, mesh) };
    // Texture coordinates gather in attribute order, one array for each such attribute, while a
    // second set of positions or normals would replace the first.
    for (let index = 0; index < mesh.num_attributes(); index++) {
      const attribute = decoder.GetAttribute(mesh, index);
      const values = readAttribute(draco, decoder, mesh, attribute);
      const type = attribute.attribute_type();
      if (type === draco.POSITION) arrays['positions'] = values;
      else if (type === draco.TEX_COORD) (arrays['uvs'] ??= []).push(values);
      else if (type === draco.NORMAL || type === draco.GENERIC) arrays['normals'] = values;
    }
    return arrays;
  } finally {
    draco.destroy(mesh);
    draco.destroy(decoder);
  }
}

function readIndices(draco: any, decoder: any, mesh: any): Uint32Array | Uint16Array {
  const count = 3 * mesh.num_faces();
  const bytes = copyOut(draco, 4 * count, (size, pointer) =>
    decoder.GetTrianglesUInt32Array(mesh, size, pointer),
  );
  const indices = new Uint32Array(bytes);
  // 65,536 points have indices 0 to 65,535, the most that 16 bits hold; one point more needs the
  // 32-bit array.
  return mesh.num_points() <= 65_536 ? new Uint16Array(indices) : indices;
}

function readAttribute(draco: any, decoder: any, mesh: any, attribute: any) {
  const types = new Map<number, any>([
    [draco.DT_INT8, Int8Array],
    [draco.DT_UINT16, Uint16Array],
    [draco.DT_FLOAT32, Float32Array],
  ]);
  const dataType = attribute.data_type();
  const ArrayType = types.get(dataType);
  if (!ArrayType) throw new Error(`Unsupported type of numbers: ${dataType}`);
  const count = mesh.num_points() * attribute.num_components();
  const bytes = copyOut(draco, count * ArrayType.BYTES_PER_ELEMENT, (size, pointer) =>
    decoder.GetAttributeDataArrayForAllPoints(mesh, attribute, dataType, size, pointer),
  );
  return new ArrayType(bytes);
}

/** The decoder writes into memory of its own. */
function copyOut(draco: any, size: number, write: (size: number, pointer: number) => void) {
  const pointer = draco._malloc(size);
  try {
    write(size, pointer);
    // The slice copies the bytes out before they are freed. HEAPU8 is looked up only after the
    // write, because the module replaces that view when its memory grows.
    return draco.HEAPU8.slice(pointer, pointer + size).buffer as ArrayBuffer;
  } finally {
    draco._free(pointer);
  }
}
