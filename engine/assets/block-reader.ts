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

  /** Cuts a block into equal parts. */
  takeShares<T extends BlockArray>(
    Type: BlockClass<T>,
    byteLength: number,
    count: number,
  ): T[] | undefined {
    if (byteLength % count) throw new Error(`Not ${count} equal parts: ${byteLength} bytes`);
    if (!byteLength) return undefined;
    return Array.from({ length: count }, () => this.take(Type, byteLength / count)!);
  }
}

/** Splits the numbers of a decode block, which may be followed by others. */
export function readPositionDecode(numbers: Float32Array) {
  if (numbers.length < 6) throw new Error('Incomplete decode block');
  return { translate: numbers.slice(0, 3), scale: numbers.slice(3, 6) };
}

/** What turns stored positions into real ones. */
export function createDecodeMatrix(translate: ArrayLike<number>, scale: ArrayLike<number>): mat4 {
  const matrix = mat4.create();
  for (let axis = 0; axis < 3; axis++) {
    matrix[5 * axis] = scale[axis];
    matrix[12 + axis] = translate[axis];
  }
  return matrix;
}
