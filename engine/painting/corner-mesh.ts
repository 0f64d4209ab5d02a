import type { Geometry, MorphGeometry, NodeConfig } from '../../render/types';
import { math } from '../core/math';

type Numbers = Float32Array | Uint16Array | Int8Array;

/** The vertex at each corner of the triangles that a mesh draws. */
export function listCorners({ core }: Geometry): ArrayLike<number> {
  return core.getDrawnIndices() ?? Uint32Array.from({ length: core.drawnVertices }, (_, i) => i);
}

/**
 * A copy of a mesh in which no two triangles share a corner, so that each can have texture coordinates of its own in a
 * set that comes last: -1 for now.
 */
export function copyByCorner(source: Geometry, corners: ArrayLike<number>): NodeConfig {
  const positions = source.getPositions()!;
  const normals = source.getNormals();
  const uvs = (source.getUVs() ?? []).map((uv, set) => {
    const decode = source.getUVDecodeMat(set);
    const copy = Float32Array.from(spread(uv, corners, 2));
    for (let i = 0; decode && i < copy.length; i += 2) {
      const point = copy.subarray(i, i + 2);
      math.decompressUV(point, point, decode);
    }
    return copy;
  });
  return {
    type: 'geometry',
    primitive: 'triangles',
    positionDecodeMat: source.getPositionDecodeMat() ?? undefined,
    positions: spread(positions, corners, 3),
    normals: normals ? spread(normals, corners, getNormalWidth(normals)) : undefined,
    uvs: [...uvs, new Float32Array(2 * corners.length).fill(-1)],
  };
}

/** The same of a morph. */
export function copyMorphByCorner(source: MorphGeometry, corners: ArrayLike<number>): NodeConfig {
  const targets = source.getTargets()!.map(({ positions, positionDecodeMat, normals }) => ({
    positionDecodeMat,
    positions: positions && spread(positions, corners, 3),
    normals: normals && spread(normals, corners, getNormalWidth(normals)),
  }));
  return { type: 'morphGeometry', keys: source.getKeys(), targets, factor: source.getFactor() };
}

/** Encoded normals have two numbers. */
function getNormalWidth(normals: Numbers): number {
  return normals instanceof Int8Array ? 2 : 3;
}

/** One entry for each corner, in the type of the source. */
function spread<T extends Numbers>(source: T, corners: ArrayLike<number>, width: number): T {
  const copy = new (source.constructor as new (length: number) => T)(width * corners.length);
  for (let corner = 0; corner < corners.length; corner++) {
    for (let i = 0; i < width; i++) copy[width * corner + i] = source[width * corners[corner] + i];
  }
  return copy;
}
