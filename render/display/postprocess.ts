/*
 * Draws a quad over the whole viewport with a given fragment shader. Values and textures are first
 * collected by name in setUniform() and setTexture(), without touching the context; draw() then
 * binds the program, sends everything collected and draws into whatever framebuffer is bound.
 * After a context loss, webglRestored() has to run before the next draw.
 */
import { ArrayBuffer } from '../gl/array-buffer';
import { Program } from '../gl/program';
import type { GL, RenderStats, TextureBinding } from '../types';
import type { FrameContext } from './frame-context';
import { FULL_SCREEN_SOURCE } from './postprocess-sources';

export type UniformValue = number | Float32Array;

interface UniformSlot {
  name: string;
  value: UniformValue;
}

export interface TextureSlot {
  name: string;
  texture: TextureBinding;
}

/**
 * Corners in strip order: the first three make the lower left triangle, the last three the upper
 * right one.
 */
const QUAD = new Float32Array([-1, -1, 1, -1, -1, 1, 1, 1]);

/** A program that covers the screen. Uniforms that a stage doesn't set stay as the last stage left them. */
export class Plexora_PostProcess {
  private readonly program: Program;
  private quad: ArrayBuffer;
  private readonly uniforms: UniformSlot[] = [];
  /** A texture's place is its texture unit. */
  private readonly textures: TextureSlot[] = [];

  constructor(
    stats: RenderStats,
    public gl: GL,
    fragment: string,
    readonly clear: boolean,
  ) {
    const sources = { vertex: FULL_SCREEN_SOURCE, fragment };
    this.program = new Program(stats, gl, 'post-process', () => sources);
    this.quad = createQuad(gl);
  }

  setUniform(name: string, value: UniformValue): void {
    const slot = findSlot(this.uniforms, name);
    if (slot) slot.value = value;
    else this.uniforms.push({ name, value });
  }

  setTexture(name: string, texture: TextureBinding): void {
    // A name keeps the place it first got, so setting it again in each frame neither lengthens the
    // list nor moves other textures to new units.
    const slot = findSlot(this.textures, name);
    if (slot) slot.texture = texture;
    else this.textures.push({ name, texture });
  }

  /** Hot: called for each stage of a frame. */
  draw({ VAO }: FrameContext): void {
    const { gl, program, uniforms, textures } = this;
    // The quad's attribute setup would otherwise be recorded in the vertex array that is still
    // bound, and spoil it for its owner.
    VAO?.bindVertexArrayOES(null);
    program.bind();
    program.bindArrayBuffer('aPosition', this.quad);
    for (let slot = 0; slot < uniforms.length; slot++) {
      program.setUniform(uniforms[slot].name, uniforms[slot].value);
    }
    for (let slot = 0; slot < textures.length; slot++) {
      program.bindTexture(textures[slot].name, textures[slot].texture, slot);
    }
    // Clears colour to transparent and depth to the far end, in the bound framebuffer.
    if (this.clear) {
      gl.clearColor(0, 0, 0, 0);
      gl.clearDepth(1);
      gl.clear(gl.COLOR_BUFFER_BIT | gl.DEPTH_BUFFER_BIT);
    }
    gl.drawArrays(gl.TRIANGLE_STRIP, 0, 4);
  }

  webglRestored(gl: GL): void {
    this.gl = gl;
    // Buffers of the lost context can't be used in the new one. The collected uniform values are
    // plain data and stay.
    this.quad = createQuad(gl);
    this.program.build(gl);
  }

  destroy(): void {
    this.quad.destroy();
    this.program.destroy();
  }
}

function createQuad(gl: GL): ArrayBuffer {
  return new ArrayBuffer(gl, gl.ARRAY_BUFFER, QUAD, QUAD.length, 2, gl.STATIC_DRAW);
}

function findSlot<Slot extends { name: string }>(slots: Slot[], name: string): Slot | undefined {
  for (let slot = 0; slot < slots.length; slot++) if (slots[slot].name === name) return slots[slot];
  return undefined;
}
