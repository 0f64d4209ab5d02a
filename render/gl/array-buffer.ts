/*
 * Wraps a WebGL buffer together with what a draw call needs to know of its contents: element type,
 * byte size and count. The constructor uploads the first data, and setData later reuses the store
 * or enlarges it. The flag for a successful allocation guards the other methods, so a buffer that
 * failed or was destroyed can still be called without effect. Upload steps leave the target
 * unbound, so callers bind again before drawing.
 */
import { errors, Plexora_error } from '../core/errors';
import type { GL } from '../types';

type TypedArray =
  Int8Array | Uint8Array | Int16Array | Uint16Array | Int32Array | Uint32Array | Float32Array;

/** Plain numbers are stored as floats. */
export type BufferData = TypedArray | number[];

/** A vertex or index buffer. */
export class ArrayBuffer {
  /**
   * Set once from the first data. Later data has to come in the same kind of array, as setData
   * doesn't look at the type again.
   */
  itemType: number;
  itemByteSize: number;
  /** How many elements were last given: a draw call reads that many. */
  numItems = 0;
  /** How many elements the store can hold. */
  length = 0;
  handle: WebGLBuffer | null = null;
  /**
   * True from a successful upload until destroy. The handle is null outside that time.
   */
  allocated = false;

  constructor(
    readonly gl: GL,
    readonly type: number,
    contents: BufferData,
    numItems: number,
    /** Components for each vertex. */
    readonly itemSize: number,
    readonly usage: number,
    readonly normalize = false,
  ) {
    const data = toTypedArray(contents);
    this.itemType = getItemType(gl, data);
    this.itemByteSize = data.BYTES_PER_ELEMENT;
    this.handle = gl.createBuffer();
    if (!this.handle) {
      // createBuffer also gives null when the context is lost, which says nothing about memory, so
      // that case ends quietly.
      if (gl.isContextLost()) return;
      Plexora_error.fatalError(errors.OUT_OF_VRAM, 'Failed to allocate WebGL ArrayBuffer');
      return;
    }
    gl.bindBuffer(type, this.handle);
    gl.bufferData(type, data, usage);
    gl.bindBuffer(type, null);
    this.numItems = numItems;
    // Counted in array elements, not in bytes or vertices, to be compared with data.length in
    // setData.
    this.length = data.length;
    this.allocated = true;
  }

  /** Less data keeps the store and draws less of it. */
  setData(contents: BufferData): void {
    if (!this.allocated) return;
    const data = toTypedArray(contents);
    const { gl, type } = this;
    gl.bindBuffer(type, this.handle);
    // With a store of 4, 6 elements allocate anew, while 2 overwrite the first two and leave the
    // others as they were. bufferSubData can't write past the end of a store, so larger data must
    // take the first branch.
    if (data.length > this.length) {
      gl.bufferData(type, data, this.usage);
      this.length = data.length;
    } else {
      gl.bufferSubData(type, 0, data);
    }
    gl.bindBuffer(type, null);
    this.numItems = data.length;
  }

  bind(): void {
    if (this.allocated) this.gl.bindBuffer(this.type, this.handle);
  }

  unbind(): void {
    if (this.allocated) this.gl.bindBuffer(this.type, null);
  }

  destroy(): void {
    if (!this.allocated) return;
    this.gl.deleteBuffer(this.handle);
    this.handle = null;
    this.allocated = false;
  }
}

/** A static buffer of all the data, for one attribute. */
export function createVertexBuffer(
  gl: GL,
  data: BufferData,
  itemSize: number,
  normalize = false,
): ArrayBuffer {
  // The item count passed on is that of components: three points of 2 components give 6.
  const { ARRAY_BUFFER, STATIC_DRAW } = gl;
  return new ArrayBuffer(gl, ARRAY_BUFFER, data, data.length, itemSize, STATIC_DRAW, normalize);
}

/**
 * A typed array is passed through without a copy; its class decides the GL type.
 */
function toTypedArray(data: BufferData): TypedArray {
  return Array.isArray(data) ? new Float32Array(data) : data;
}

function getItemType(gl: GL, data: TypedArray): number {
  if (data instanceof Uint8Array) return gl.UNSIGNED_BYTE;
  if (data instanceof Int8Array) return gl.BYTE;
  if (data instanceof Uint16Array) return gl.UNSIGNED_SHORT;
  if (data instanceof Int16Array) return gl.SHORT;
  if (data instanceof Uint32Array) return gl.UNSIGNED_INT;
  return data instanceof Int32Array ? gl.INT : gl.FLOAT;
}
