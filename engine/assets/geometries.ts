/*
 * Turns binary mesh files into geometry nodes below one library node and keeps the resulting
 * assets by id. The first word of a file picks the path: plain and quantized files are read at
 * once, while Draco files go to a worker and return through its message handler. All three paths
 * end in createGeometry, which checks a mesh before it takes the place of anything. init has to
 * run first, since it makes the library node and, if asked to, the workers.
 */
import type { Geometry, Node, NodeConfig } from '../../render/types';
import { log } from '../core/log';
import { request } from '../core/request';
import { workers } from '../core/workers';
import { renderer } from '../renderer/renderer';
import type { Boundary } from '../types';
import { BlockReader, createDecodeMatrix, readPositionDecode } from './block-reader';
import { findBoundary } from './mesh-boundary';

export interface GeometryAsset {
  type: 'geometry';
  geometry: Geometry;
  /** Whether its numbers are stored in fewer bits. */
  compressed: boolean;
  /**
   * Taken from the config if it has one, else computed from the vertices.
   */
  boundary: Boundary;
  center: [x: number, y: number, z: number];
  /** Minima, then maxima. */
  axisBoundary: Float32Array;
}

/**
 * What the readers hand to createGeometry. A worker's result is used as one too, so the context
 * sent to it must already carry these fields.
 */
interface GeometryConfig {
  geometry: NodeConfig;
  boundary?: Boundary;
  compressed: boolean;
}

/**
 * Gets null when no asset came of the file. Errors thrown while parseAsset itself runs go to its
 * caller instead.
 */
type Done = (asset: GeometryAsset | null) => void;

/** A file begins with its layout; any other word stands for quantized numbers. */
const PLAIN = 17;
const DRACO = 19;
const PLAIN_HEADER_SIZE = 44;
/**
 * Table entries are 6 bytes apart and begin with the layer's size in bytes: layer 0 is read at 36,
 * layer 1 at 42.
 */
const UV_TABLE_OFFSET = 36;
/**
 * Six floats of 4 bytes for the positions; a texture layer has four floats, hence 16 bytes.
 */
const DECODE_SIZE = 24;
const UV_DECODE_SIZE = 16;
/**
 * Keyed by the bytes that one index takes.
 */
const INDEX_TYPES = { 1: Uint8Array, 2: Uint16Array, 4: Uint32Array } as const;

let libraryNode: Node;
/** Take turns. */
let decoders: Worker[] = [];
/**
 * Files posted and not yet answered, by asset id. The decoder is kept with each so that its
 * failure ends just its own tasks.
 */
const decoding = new Map<string, { decoder: Worker; done: Done }>();

/** The meshes. Whoever draws one shares the state of its node. */
export const geometries = {
  geometries: Object.create(null) as Record<string, GeometryAsset>,

  init(): void {
    // Without this parameter no worker is started, and decodeDraco throws for every Draco file.
    if (request.getSearchParam('__qvo_engine_draco') === 'true') {
      decoders = [startDecoder(), startDecoder()];
    }
    const config = { type: 'library', data: 'Geometry library' };
    libraryNode = renderer.getLibraryRoot().addNode(config)!;
  },

  parseAsset(assetId: string, bytes: ArrayBuffer, done: Done): void {
    const layout = new DataView(bytes).getUint32(0, true);
    if (layout === DRACO) return decodeDraco(assetId, bytes, done);
    const config = layout === PLAIN ? readPlain(bytes) : readQuantized(bytes);
    // An asset refused because its id is taken still answers with the one already loaded; null is
    // left for an id that has none.
    done(geometries.createGeometry(assetId, config) ?? geometries.geometries[assetId] ?? null);
  },

  // Every check comes before the old geometry is destroyed, so a refused replacement leaves the
  // loaded asset as it was. Refusals are logged and return undefined, not thrown.
  createGeometry(assetId: string, config: GeometryConfig): GeometryAsset | undefined {
    const refuse = (message: string) => {
      log.error('Orvex.assets.geometries.createGeometry', `${message}: ${assetId}`);
      return undefined;
    };
    const existing = geometries.geometries[assetId];
    // With local content only, a second load under the same id replaces the first.
    if (existing && !globalThis.localContentOnly) return refuse('Geometry already loaded');
    if (!config.geometry) return refuse("Mandatory attribute 'geometryId' expected on geometry");
    const node = { ...config.geometry, type: 'geometry' } as NodeConfig;
    // Computed even when the config brings its own boundary, because it doubles as the check that
    // the vertices are usable.
    const ownBoundary = findBoundary(node['positions'], node['positionDecodeMat']);
    if (!ownBoundary) return refuse('Vertices missing or out of reach');
    if (!hasVertices(node)) return refuse('Triangles without vertices');

    existing?.geometry.destroy();
    const boundary = config.boundary ?? ownBoundary;
    const { xmin, ymin, zmin, xmax, ymax, zmax } = boundary;
    const asset: GeometryAsset = {
      type: 'geometry',
      geometry: libraryNode.addNode(node) as Geometry,
      compressed: config.compressed,
      boundary,
      center: [(xmin + xmax) / 2, (ymin + ymax) / 2, (zmin + zmax) / 2],
      axisBoundary: new Float32Array([xmin, ymin, zmin, xmax, ymax, zmax]),
    };
    geometries.geometries[assetId] = asset;
    return asset;
  },

  getCompressionStats(): { compressed: number; uncompressed: number } {
    const all = Object.values(geometries.geometries);
    const compressed = all.filter((asset) => asset.compressed).length;
    return { compressed, uncompressed: all.length - compressed };
  },

  /** Without an id, all of them. */
  destroyAsset(assetId?: string): void {
    if (!assetId) return geometries.reset();
    geometries.geometries[assetId]?.geometry.destroy();
    delete geometries.geometries[assetId];
  },

  reset(): void {
    // The keys are a copy taken up front, so destroyAsset can delete entries while the loop runs.
    for (const assetId of Object.keys(geometries.geometries)) geometries.destroyAsset(assetId);
  },
};

function readPlain(bytes: ArrayBuffer): GeometryConfig {
  const header = new Uint32Array(bytes, 0, PLAIN_HEADER_SIZE / 4);
  // The sizes are in bytes and stand in the order of the blocks. The reader moves on with each
  // take, so the blocks must be taken in this same order.
  const [, idSize, skippedSize, positionsSize, normalsSize, indicesSize, uvSize] = header;
  const reader = new BlockReader(bytes, PLAIN_HEADER_SIZE + idSize + skippedSize);
  const positions = reader.take(Float32Array, positionsSize);
  const normals = reader.take(Float32Array, normalsSize);
  const indices = reader.take(Uint32Array, indicesSize);
  const uv = reader.take(Float32Array, uvSize);
  const vertexCount = (positions?.length ?? 0) / 3;
  const geometry: NodeConfig = {
    primitive: 'triangles',
    ...(positions && { positions }),
    ...(normals && { normals }),
    ...(uv && { uv }),
    ...(indices && { indices: narrow(indices, vertexCount) }),
  };
  return { geometry, compressed: false };
}

function narrow(indices: Uint32Array, vertexCount: number) {
  // 256 vertices have indices 0 to 255, which fit in one byte; 257 need two.
  if (vertexCount <= 256) return new Uint8Array(indices);
  return vertexCount <= 65_536 ? new Uint16Array(indices) : indices;
}

/**
 * Reads a file of small integers along with the matrices that scale them back. Decode numbers,
 * positions, texture layers and normals follow one another, while the indices have an offset of
 * their own in the header.
 */
function readQuantized(bytes: ArrayBuffer): GeometryConfig {
  const header = new DataView(bytes);
  const word = (offset: number) => header.getUint32(offset, true);
  const indexSize = header.getUint8(34) as keyof typeof INDEX_TYPES;
  const layerCount = header.getUint8(35);
  if (!INDEX_TYPES[indexSize]) throw new Error(`Invalid index size: ${indexSize}`);

  const reader = new BlockReader(bytes, word(12) + word(4) + word(8));
  const decodeSize = header.getUint16(32, true);
  const decode = readDecode(reader, decodeSize, layerCount);
  const positions = reader.take(Uint16Array, word(20));
  // A layer without data becomes an empty array, so that each layer keeps the same place here as
  // in uvDecodeMats.
  const uvs = Array.from({ length: layerCount }, (_, layer) => {
    const size = word(UV_TABLE_OFFSET + 6 * layer);
    return reader.take(Uint16Array, size) ?? new Uint16Array();
  });
  const normals = reader.take(Int8Array, word(24));
  // A reader of its own, as the block starts at the offset in the header and not where the normals
  // end.
  const indices = new BlockReader(bytes, word(16)).take<any>(INDEX_TYPES[indexSize], word(28));
  const geometry: NodeConfig = {
    primitive: 'triangles',
    ...decode,
    ...(positions && { positions }),
    ...(layerCount && { uvs }),
    ...(normals && { normals }),
    ...(indices && { indices }),
  };
  return { geometry, compressed: true };
}

/** What turns the stored numbers into real ones. */
function readDecode(reader: BlockReader, positionsSize: number, layerCount: number) {
  const numbers = reader.take(Float32Array, positionsSize);
  const decode = numbers && readPositionDecode(numbers);
  const uvDecodeMats = Array.from({ length: layerCount }, () => {
    const [u, v, scaleU, scaleV] = reader.take(Float32Array, UV_DECODE_SIZE)!;
    // Column by column, so the shift stands at 6 and 7. With scaleU 0.01 and u 0.5, a stored 100
    // becomes 100 * 0.01 + 0.5 = 1.5.
    return new Float32Array([scaleU, 0, 0, 0, scaleV, 0, u, v, 1]);
  });
  return {
    ...(decode && { positionDecodeMat: createDecodeMatrix(decode.translate, decode.scale) }),
    ...(layerCount && { uvDecodeMats }),
  };
}

/** Whether all triangles lie between vertices that are there. Hot: reads every mesh whole. */
function hasVertices({ positions, indices = [] }: NodeConfig): boolean {
  // Numbers that don't fill a whole vertex are not counted: 10 numbers make 3 vertices, so index 2
  // passes and 3 is refused.
  const count = Math.floor(positions.length / 3);
  for (let i = 0; i < indices.length; i++) if (!(indices[i] < count)) return false;
  return true;
}

// Draco

function startDecoder(): Worker {
  const decoder = workers.loadWorker('draco/worker.js');
  decoder.onmessage = ({ data: [status, assetId, result] }) => {
    const done = decoding.get(assetId)?.done;
    // Removed before the result is used, so that a later failure of the worker does not answer
    // this task again.
    decoding.delete(assetId);
    try {
      // With any status but 1, the result is the error's message.
      if (status !== 1) throw new Error(result);
      done?.(geometries.createGeometry(assetId, result) ?? geometries.geometries[assetId] ?? null);
    } catch (error) {
      log.error('Orvex.assets.geometries', `${(error as Error).message} : ${assetId}`);
      done?.(null);
    }
  };
  // Its script can't be loaded: it will never answer.
  decoder.onerror = ({ message }) => {
    log.error('Orvex.assets.geometries', `Draco worker failed: ${message}`);
    decoders = decoders.filter((other) => other !== decoder);
    // A Map may lose entries while it is being walked. Tasks of the other decoder stay and are
    // answered as usual.
    for (const [assetId, task] of decoding) {
      if (task.decoder !== decoder) continue;
      decoding.delete(assetId);
      task.done(null);
    }
  };
  return decoder;
}

/** The bytes go to the worker for good, so that everything else is read from them before. */
function decodeDraco(assetId: string, bytes: ArrayBuffer, done: Done): void {
  if (!decoders.length) throw new Error('No Draco decoder');
  const header = new DataView(bytes);
  const word = (offset: number) => header.getUint32(offset, true);
  const layerCount = header.getUint8(22);
  const reader = new BlockReader(bytes, word(12) + word(4) + word(8));
  const decode = readDecode(reader, DECODE_SIZE, layerCount);
  const payload = reader.take(Uint8Array, word(16));
  if (!payload) throw new Error('No mesh');
  // The 4 by 4 matrix holds its translation at 12 to 14 and its scale on the diagonal at 0, 5 and
  // 10; the 3 by 3 ones for uvs hold theirs at 6 and 7, and at 0 and 4.
  const { positionDecodeMat: matrix = [], uvDecodeMats = [] } = decode;
  // Travels to the worker and comes back with the decoded arrays added to its geometry, ready for
  // createGeometry.
  const context = {
    geometry: { primitive: 'triangles', ...decode },
    draco: true,
    compressed: true,
    positionTranslate: Float32Array.of(matrix[12], matrix[13], matrix[14]),
    positionScale: Float32Array.of(matrix[0], matrix[5], matrix[10]),
    uvTranslates: uvDecodeMats.map((uv) => uv.slice(6, 8)),
    uvScales: uvDecodeMats.map((uv) => Float32Array.of(uv[0], uv[4])),
  };
  // Moving the first to the end makes them alternate: A and B become B and A, so the next file
  // goes to B.
  const decoder = decoders.shift()!;
  decoders.push(decoder);
  decoder.postMessage([payload, assetId, context], [bytes]);
  // The answer arrives as a later event, so the entry is there in time; if posting throws, no
  // entry is left behind.
  decoding.set(assetId, { decoder, done });
}
