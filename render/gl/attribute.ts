/*
 * Points a program's attribute at a buffer, using the layout that the buffer carries; without a
 * buffer the attribute stays as it was.
 */
import type { GL } from '../types';
import type { ArrayBuffer } from './array-buffer';

/** A vertex attribute of a program. */
export class Attribute {
  constructor(
    readonly gl: GL,
    readonly location: number,
  ) {}

  bindArrayBuffer(buffer: ArrayBuffer | null | undefined): void {
    if (!buffer) return;
    const { gl, location } = this;
    // vertexAttribPointer records whichever buffer is bound at that moment, so the binding comes
    // first.
    buffer.bind();
    gl.enableVertexAttribArray(location);
    gl.vertexAttribPointer(location, buffer.itemSize, buffer.itemType, buffer.normalize, 0, 0);
  }
}
