import type { vec2 } from 'gl-matrix';
import type { Geometry, NodeConfig } from '../../render/types';
import { math } from '../core/math';
import type { Block } from './rectangle-packer';

/** A captured piece of the picture. */
export interface Patch extends Block {
  imageData: ImageData;
}

/** What has been painted on one mesh. */
export interface DrawMeshData {
  /** The painted triangles, and where their corners lie on the canvas or, once recorded, in their patch. */
  triangleUVs: Map<number, { patchId: number; uvs: vec2[] }>;
  patches: Map<number, Patch>;
  /** The box of all stored corners. */
  bb: { min: vec2; max: vec2 };
}

export function createDrawMeshData(): DrawMeshData {
  const data = { triangleUVs: new Map(), patches: new Map(), bb: { min: [0, 0], max: [0, 0] } };
  clearBox(data as DrawMeshData);
  return data as DrawMeshData;
}

export function clearBox({ bb }: DrawMeshData): void {
  bb.min = [Infinity, Infinity];
  bb.max = [-Infinity, -Infinity];
}

export function fitBox(data: DrawMeshData): void {
  clearBox(data);
  const { min, max } = data.bb;
  for (const { uvs } of data.triangleUVs.values()) {
    for (const uv of uvs) {
      for (let i = 0; i < 2; i++) {
        min[i] = Math.min(min[i], uv[i]);
        max[i] = Math.max(max[i], uv[i]);
      }
    }
  }
}

/**
 * A copy of a mesh in which no two triangles share a corner, so that each can have a paint of its own. Its last texture
 * coordinates are those of the paint: -1 where there is none.
 */
export function createDrawMesh(source: Geometry, id: string): NodeConfig {
  const positions = source.getPositions()!;
  const normals = source.getNormals();
  const indices =
    source.getIndices() ?? Uint32Array.from({ length: positions.length / 3 }, (_, i) => i);
  const uvs = (source.getUVs() ?? []).map((uv, set) => {
    const decode = source.getUVDecodeMat(set);
    const copy = new Float32Array(2 * indices.length);
    const point = [0, 0];
    indices.forEach((vertex, corner) => {
      point[0] = uv[2 * vertex];
      point[1] = uv[2 * vertex + 1];
      copy.set(decode ? math.decompressUV(point, point, decode) : point, 2 * corner);
    });
    return copy;
  });
  uvs.push(new Float32Array(2 * indices.length).fill(-1));
  return {
    type: 'geometry',
    primitive: 'triangles',
    id: `${id}_draw_geometry`,
    positionDecodeMat: source.getPositionDecodeMat() ?? undefined,
    positions: spread(positions, indices, 3),
    normals: normals ? spread(normals, indices, source.hasCompressedNormals() ? 2 : 3) : undefined,
    uvs,
  };
}

/** One entry for each corner, in the type of the source. */
function spread<T extends { length: number; subarray(start: number, end: number): T }>(
  source: T,
  indices: ArrayLike<number>,
  width: number,
): T {
  const copy = new (source.constructor as new (length: number) => any)(width * indices.length);
  for (let corner = 0; corner < indices.length; corner++) {
    const start = width * indices[corner];
    copy.set(source.subarray(start, start + width), width * corner);
  }
  return copy;
}
