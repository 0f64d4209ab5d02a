import {
  Plexora_math_buildTangents,
  Plexora_math_getPickColors,
  Plexora_math_getPickPrimitives,
} from '../core/math';
import type { ArrayBuffer } from '../gl/array-buffer';
import type { Box, Id, RenderStats, StateCore } from '../types';
import { buildGeometryTree, type TriangleKdNode } from './kd-tree';
import type { MorphGeometryCore } from './morph-geometry';
import { MorphedMesh } from './morphed-mesh';

export type IndexArray = Uint8Array | Uint16Array | Uint32Array;
type PositionArray = Float32Array | Uint16Array;
export type BufferArray = Float32Array | Uint16Array | Int8Array | Uint8Array | IndexArray;

/** The vertex data in main memory. */
export interface GeometryArrays {
  positions?: PositionArray;
  /** Three floats a vertex, or two bytes that encode an octahedron's point. */
  normals?: Float32Array | Int8Array;
  uvs?: (Float32Array | Uint16Array)[];
  /** There when tangents can be built: true for each set of texture coordinates that has its own. */
  tangents?: true[];
  colors?: Uint8Array;
  indices?: IndexArray;
  pointScaleRotations?: Float32Array;
  pointUVTranslates?: Float32Array;
}

/** Makes a static vertex buffer on the scene's context. */
export type CreateBuffer = (
  data: BufferArray,
  itemSize: number,
  normalize?: boolean,
) => ArrayBuffer;

/** A mesh, in main memory and on the GPU. Quantized data stays quantized in both. */
export class Plexora_GeometryCore implements StateCore {
  coreId: Id | null = null;
  stateId = 0;
  useCount = 0;
  primitive?: number;
  primitiveName = 'triangles';
  pointSize = 1;
  pointUVScale: ArrayLike<number> = new Float32Array([1, 1]);
  compressedPositions = false;
  compressedNormals = false;
  compressedUVs = false;
  arrays: GeometryArrays | null = null;
  positionDecodeMat: ArrayLike<number> | null = null;
  uvDecodeMats: ArrayLike<number>[] | null = null;
  transparent = false;
  vertexBuf?: ArrayBuffer;
  normalBuf?: ArrayBuffer;
  uvBufs?: ArrayBuffer[];
  /** Which set of texture coordinates each of them holds: empty ones have no buffer. */
  uvSets: number[] = [];
  colorBuf?: ArrayBuffer;
  indexBuf?: ArrayBuffer;
  pointScaleRotationBuf?: ArrayBuffer;
  pointUVTranslateBuf?: ArrayBuffer;
  pickPositionsBuf?: ArrayBuffer;
  pickColorsBuf?: ArrayBuffer;
  tangentBufs: ArrayBuffer[] = [];
  /** How much of what is stored is drawn. */
  drawnVertices = Infinity;
  drawnIndices = Infinity;
  /** What the morphs above have made of it. */
  readonly morphed = new Map<MorphGeometryCore, MorphedMesh>();
  kdTree: TriangleKdNode | null = null;
  kdTreeDirty = true;
  private boundary: Box | null = null;
  hash = '';
  webglRestored?: () => void;
  createBuffer?: CreateBuffer;
  stats?: RenderStats;

  constructor(readonly type = 'geometry') {}

  /** The corners of all triangles, one after the other. */
  getPickPositions(): ArrayBuffer | undefined {
    if (!this.pickColorsBuf) this.buildPickBuffers();
    return this.pickPositionsBuf;
  }

  /** The number of its triangle as a colour for each of those corners. */
  getPickColors(): ArrayBuffer | undefined {
    if (!this.pickColorsBuf) this.buildPickBuffers();
    return this.pickColorsBuf;
  }

  private buildPickBuffers(): void {
    const positions = this.getDrawnPositions();
    const indices = this.getDrawnIndices();
    let colors: Uint8Array;
    if (positions) {
      const pick = Plexora_math_getPickPrimitives(positions, indices, this.compressedPositions);
      this.pickPositionsBuf = this.createBuffer!(pick.positions, 3);
      this.stats!.memory.pickPositions += pick.positions.byteLength;
      colors = pick.colors;
    } else if (indices) {
      colors = Plexora_math_getPickColors(indices);
    } else {
      return;
    }
    this.pickColorsBuf = this.createBuffer!(colors, 4, true);
    this.stats!.memory.pickColors += colors.byteLength;
  }

  /** Where the buffer lies that a texture names: by its place or, if that is beyond the last, by its set. */
  getUVPlace(uvLayer: number): number {
    const place = this.uvSets.indexOf(uvLayer);
    return uvLayer < this.uvSets.length || place < 0 ? uvLayer : place;
  }

  getTangents(uvSet: number): ArrayBuffer | null {
    if (this.tangentBufs[uvSet]) return this.tangentBufs[uvSet];
    const { positions, uvs, tangents } = this.arrays ?? {};
    if (!positions || !uvs?.[uvSet]?.length || !tangents) return null;
    const data = Plexora_math_buildTangents(
      positions,
      this.getDrawnIndices(),
      uvs[uvSet],
      this.positionDecodeMat,
      this.uvDecodeMats?.[uvSet],
    );
    tangents[uvSet] = true;
    this.tangentBufs[uvSet] = this.createBuffer!(data, 3);
    this.stats!.memory.tangents += data.byteLength;
    return this.tangentBufs[uvSet];
  }

  /** Around all stored vertices. */
  getBoundary(): Box | null {
    const { positions } = this.arrays ?? {};
    if (positions) this.boundary ??= computeBoundary(positions, this.positionDecodeMat);
    return this.boundary;
  }

  /** The vertices have moved, or others are drawn. */
  dropShape(): void {
    this.kdTreeDirty = true;
    this.boundary = null;
    if (this.pickColorsBuf || this.tangentBufs.length || this.morphed.size) this.dropDerived();
  }

  /** What was built on demand from data that has changed. */
  dropDerived(): void {
    this.pickPositionsBuf?.destroy();
    this.pickColorsBuf?.destroy();
    this.pickPositionsBuf = undefined;
    this.pickColorsBuf = undefined;
    this.dropTangents();
    for (const mesh of this.morphed.values()) mesh.destroy();
  }

  dropTangents(): void {
    for (const mesh of this.morphed.values()) mesh.dropTangents();
    for (const buffer of this.tangentBufs) buffer?.destroy();
    this.tangentBufs = [];
    if (this.arrays?.tangents) this.arrays.tangents = [];
  }

  getDrawnIndices(): IndexArray | undefined {
    return this.arrays?.indices?.subarray(0, this.drawnIndices);
  }

  private getDrawnPositions(): PositionArray | undefined {
    const { positions, indices } = this.arrays ?? {};
    return indices ? positions : positions?.subarray(0, 3 * this.drawnVertices);
  }

  getMorphed(morph: MorphGeometryCore): MorphedMesh {
    let mesh = this.morphed.get(morph);
    if (!mesh) this.morphed.set(morph, (mesh = new MorphedMesh(morph, this)));
    return mesh;
  }

  buildKdTree(): void {
    const positions = this.getDrawnPositions();
    if (!this.kdTreeDirty || !positions) return;
    const { positionDecodeMat } = this;
    this.kdTree = buildGeometryTree({ positions, positionDecodeMat }, this.getDrawnIndices());
    this.kdTreeDirty = false;
  }

  getKdTree(): TriangleKdNode | null {
    this.buildKdTree();
    return this.kdTree;
  }

  destroyBuffers(): void {
    this.dropDerived();
    const buffers = [
      this.vertexBuf,
      this.normalBuf,
      ...(this.uvBufs ?? []),
      this.colorBuf,
      this.indexBuf,
      this.pointScaleRotationBuf,
      this.pointUVTranslateBuf,
    ];
    for (const buffer of buffers) buffer?.destroy();
    this.vertexBuf = undefined;
    this.normalBuf = undefined;
    this.uvBufs = undefined;
    this.colorBuf = undefined;
    this.indexBuf = undefined;
    this.pointScaleRotationBuf = undefined;
    this.pointUVTranslateBuf = undefined;
  }
}

function computeBoundary(positions: ArrayLike<number>, decode: ArrayLike<number> | null): Box {
  const min = [Infinity, Infinity, Infinity];
  const max = [-Infinity, -Infinity, -Infinity];
  for (let i = 0; i < positions.length; i++) {
    const axis = i % 3;
    const value = decode ? positions[i] * decode[5 * axis] + decode[12 + axis] : positions[i];
    min[axis] = Math.min(min[axis], value);
    max[axis] = Math.max(max[axis], value);
  }
  const [xmin, ymin, zmin] = min;
  const [xmax, ymax, zmax] = max;
  return { xmin, ymin, zmin, xmax, ymax, zmax };
}
