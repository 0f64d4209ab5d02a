import type { NodeConfig } from '../types';

/** Decodes quantized positions. */
export function decodeMatrix(scale: number, x = 0, y = 0, z = 0): Float32Array {
  return new Float32Array([scale, 0, 0, 0, 0, scale, 0, 0, 0, 0, scale, 0, x, y, z, 1]);
}

/** A row of triangles in the plane z = 0, each from one x to the next. Without shared vertices. */
export function triangleRow(...ranges: [from: number, to: number][]): number[] {
  return ranges.flatMap(([from, to]) => [from, 0, 0, to, 0, 0, to, 1, 0]);
}

/** A square of side 1 with its lower left corner in the middle, in as few bytes as there can be. */
export function quantizedQuad(config: NodeConfig = {}): NodeConfig {
  return {
    type: 'geometry',
    positions: new Uint16Array([0, 0, 0, 500, 0, 0, 500, 500, 0, 0, 500, 0]),
    positionDecodeMat: decodeMatrix(0.002),
    normals: new Int8Array(8),
    uvs: [new Uint16Array([0, 0, 200, 0, 200, 200, 0, 200])],
    uvDecodeMats: [new Float32Array([0.005, 0, 0, 0, 0.005, 0, 0, 0, 1])],
    indices: new Uint8Array([0, 1, 2, 0, 2, 3]),
    ...config,
  };
}
