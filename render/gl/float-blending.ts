/*
 * Finds out by experiment whether a context can blend into float textures. It draws the same
 * triangle twice into a float texture of one texel, adding the colours, and reads the sum back.
 * The texture and framebuffer must be bound and complete before the drawing starts, and they are
 * deleted afterwards.
 */
import { library } from '../core/library';
import type { GL, RenderStats } from '../types';
import { createVertexBuffer } from './array-buffer';
import { Program } from './program';

const SOURCES = {
  vertex: 'attribute vec2 aPosition; void main() { gl_Position = vec4(aPosition, 0.0, 1.0); }',
  fragment: 'precision mediump float; void main() { gl_FragColor = vec4(0.25); }',
};
/**
 * Reaches far enough past the corner at (1, 1) to cover the whole viewport with a single triangle.
 */
const TRIANGLE = new Float32Array([-1, -1, 3, -1, -1, 3]);

/** Not every context lets float textures be drawn into without being asked. */
export function enableFloatBlending(gl: GL): void {
  // Asking for an extension is what turns it on, so the results aren't needed here.
  library._getExtension(gl, 'WEBGL_color_buffer_float');
  library._getExtension(gl, 'EXT_color_buffer_float');
  library._getExtension(gl, 'EXT_float_blend');
}

/** Tries it out: some devices read float textures, but can't draw into them, or can't blend there. */
export function canBlendFloats(stats: RenderStats, gl: GL): boolean {
  if (!library.WEBGL_INFO.floatTexturesSupported) return false;
  enableFloatBlending(gl);
  const texture = gl.createTexture();
  const framebuffer = gl.createFramebuffer();
  gl.bindTexture(gl.TEXTURE_2D, texture);
  gl.texImage2D(gl.TEXTURE_2D, 0, getFloatFormat(gl), 1, 1, 0, gl.RGBA, gl.FLOAT, null);
  gl.bindFramebuffer(gl.FRAMEBUFFER, framebuffer);
  const { FRAMEBUFFER, COLOR_ATTACHMENT0, TEXTURE_2D } = gl;
  gl.framebufferTexture2D(FRAMEBUFFER, COLOR_ATTACHMENT0, TEXTURE_2D, texture, 0);
  const isComplete = gl.checkFramebufferStatus(gl.FRAMEBUFFER) === gl.FRAMEBUFFER_COMPLETE;
  // An incomplete framebuffer is never drawn into. Two layers of 0.25 make 0.5, while a draw that
  // replaces instead of adding would leave 0.25. Both numbers are exact in binary, so a strict
  // comparison works.
  const canBlend = isComplete && blendTwice(stats, gl) === 0.5;
  gl.bindFramebuffer(gl.FRAMEBUFFER, null);
  // The test shrank the viewport to one pixel, so it is set back to the whole drawing buffer.
  gl.viewport(0, 0, gl.drawingBufferWidth, gl.drawingBufferHeight);
  gl.deleteFramebuffer(framebuffer);
  gl.deleteTexture(texture);
  return canBlend;
}

/** What the picture's texels are stored as: the newer contexts name it apart. */
export function getFloatFormat(gl: GL): number {
  return 'RGBA32F' in gl ? (gl as unknown as WebGL2RenderingContext).RGBA32F : gl.RGBA;
}

/**
 * Draws into whatever framebuffer is bound and returns the red channel. Depth test, culling and
 * blending are left off, so later drawing has to enable what it needs.
 */
function blendTwice(stats: RenderStats, gl: GL): number {
  const program = new Program(stats, gl, 'float-blending', () => SOURCES);
  const triangle = createVertexBuffer(gl, TRIANGLE, 2);
  const pixel = new Float32Array(4);
  gl.viewport(0, 0, 1, 1);
  gl.disable(gl.DEPTH_TEST);
  gl.disable(gl.CULL_FACE);
  gl.enable(gl.BLEND);
  gl.blendFunc(gl.ONE, gl.ONE);
  gl.clearColor(0, 0, 0, 0);
  gl.clear(gl.COLOR_BUFFER_BIT);
  program.bind();
  program.bindArrayBuffer('aPosition', triangle);
  for (let time = 0; time < 2; time++) gl.drawArrays(gl.TRIANGLES, 0, 3);
  // Has to run while the test framebuffer is still bound, since readPixels reads from that.
  gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.FLOAT, pixel);
  gl.disable(gl.BLEND);
  triangle.destroy();
  program.destroy();
  return pixel[0];
}
