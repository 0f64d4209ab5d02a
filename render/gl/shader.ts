/*
 * Makes one shader, hands its source to the driver and explains a failed compilation on request.
 * The constructor doesn't ask for the result, because asking would wait for the driver; Program
 * calls reportFailure only once linking has failed.
 */
import { errors, Plexora_error } from '../core/errors';
import { library } from '../core/library';
import { log } from '../core/log';
import type { GL, RenderStats } from '../types';
import { isModern, modernizeShader } from './modern-shader';

export class Shader {
  handle: WebGLShader | null;
  /**
   * Says that the source was handed over, not that it compiled.
   */
  allocated = false;

  constructor(
    stats: RenderStats,
    private readonly gl: GL,
    type: number,
    private readonly source: string,
  ) {
    const start = library.timer.now();
    this.handle = gl.createShader(type);
    if (!this.handle) {
      // A lost context is no lack of memory, so it isn't reported.
      if (gl.isContextLost()) return;
      Plexora_error.fatalError(errors.OUT_OF_VRAM, 'Failed to create WebGL shader');
      return;
    }
    const isVertex = type === gl.VERTEX_SHADER;
    // The stage matters for the newer language, where a varying is an out of the vertex shader and
    // an in of the fragment shader.
    gl.shaderSource(this.handle, isModern(gl) ? modernizeShader(source, isVertex) : source);
    gl.compileShader(this.handle);
    stats.load.shaderCompilation += library.timer.now() - start;
    this.allocated = true;
  }

  /** Whether it has compiled. Whoever asks waits for the driver. */
  get valid(): boolean {
    return !!this.handle && this.gl.getShaderParameter(this.handle, this.gl.COMPILE_STATUS);
  }

  /** Tells why it hasn't compiled, if so. */
  reportFailure(): void {
    if (this.valid) return;
    log.error(`Shader program failed to compile: ${this.gl.getShaderInfoLog(this.handle!)}`);
    log.error('Shader source:');
    // Numbers the source as it was passed in, from 1: 'a\nb' becomes '1: a' and '2: b'.
    log.error(this.source.split('\n').map((line, index) => `${index + 1}: ${line}`));
    const message = 'Shader program failed to compile';
    Plexora_error.fatalError(errors.SHADER_COMPILATION_FAILURE, message);
  }
}
