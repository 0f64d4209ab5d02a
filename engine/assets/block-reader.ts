import { mat4 } from 'gl-matrix';

type BlockArray = Float32Array | Uint32Array | Uint16Array | Uint8Array | Int8Array;
type BlockClass<T extends BlockArray> = {
  new (bytes: ArrayBuffer, offset: number, length: number): T;
  BYTES_PER_ELEMENT: number;
};

/** Reads a file block by block, as views on its bytes. A block that is misaligned or reaches beyond the end throws. */
export class BlockReader {
  constructor(
    private readonly bytes: ArrayBuffer,
    public offset: number,
  ) {}

  /** Nothing for an empty block. */
  take<T extends BlockArray>(Type: BlockClass<T>, byteLength: number): T | undefined {
    const start = this.offset;
    this.offset += byteLength;
    if (!byteLength) return undefined;
    return new Type(this.bytes, start, byteLength / Type.BYTES_PER_ELEMENT);
  }
}

/** Turns stored positions into real ones. */
export function createDecodeMatrix(translate: ArrayLike<number>, scale: ArrayLike<number>): mat4 {
  const matrix = mat4.create();
  for (let axis = 0; axis < 3; axis++) {
    matrix[5 * axis] = scale[axis];
    matrix[12 + axis] = translate[axis];
  }
  return matrix;
}
