/*
 * Issues the GL draw call for one object, from the buffers that the geometry chunk has bound
 * before. When objects are picked, it first sends a running number as a colour, by which the
 * object can be told from the pixel.
 */
import type { Program } from '../../gl/program';
import type { Uniform } from '../../gl/uniform';
import type { Plexora_GeometryCore } from '../../nodes/geometry-core';
import { UNIFORMS } from '../../shaders/names';
import type { RenderMode } from '../../types';
import type { FrameContext } from '../frame-context';
import { Chunk } from './chunk';

interface DrawHandles {
  pickColor: Uniform;
}

/**
 * One array for all calls: its content lasts until the next encodePickIndex.
 */
const pickColor = new Float32Array(4); // scratch

/** Issues an object's draw call. */
export class DrawChunk extends Chunk<DrawHandles, [Plexora_GeometryCore]> {
  /**
   * Two objects in a row may share this chunk, and the second would not appear if the repeat were
   * skipped.
   */
  override readonly unique = true;
  private geometry!: Plexora_GeometryCore;

  override build(): void {
    super.build();
    this.geometry = this.cores[0]!;
  }

  protected override findHandles(program: Program, mode: RenderMode): DrawHandles | null {
    const uniform = mode === 'pick' ? program.getUniform(UNIFORMS.pickColor) : undefined;
    return uniform ? { pickColor: uniform } : null;
  }

  override draw(mode: RenderMode, frameCtx: FrameContext): void {
    const { gl } = frameCtx;
    const { geometry } = this;
    if (frameCtx.pickObject) {
      const handles = this.getHandles(mode);
      // The index advances before the primitive is checked, so an object without one still uses up
      // a number.
      if (handles) handles.pickColor.setValue(encodePickIndex(frameCtx.pickIndex++));
    }
    const { primitive } = geometry;
    if (primitive === undefined) return;
    if (frameCtx.pickTriangle) {
      const colors = geometry.getPickColors();
      // Unindexed, to match the unshared vertices that GeometryChunk binds for this pass. With
      // four components to a colour, 24 items make 6 vertices.
      if (colors) gl.drawArrays(primitive, 0, colors.numItems / 4);
      return;
    }
    const { indexBuf, vertexBuf } = geometry;
    if (indexBuf) gl.drawElements(primitive, geometry.drawnIndices, indexBuf.itemType, 0);
    else if (vertexBuf) gl.drawArrays(primitive, 0, geometry.drawnVertices);
  }
}

/** The lowest byte is red. */
function encodePickIndex(index: number): Float32Array {
  // Index 258 is 1 * 256 + 2, so red becomes 2 / 255, green 1 / 255, and blue and alpha 0.
  for (let byte = 0; byte < 4; byte++) pickColor[byte] = ((index >> (8 * byte)) & 255) / 255;
  return pickColor;
}
