import { errors, Plexora_error } from '../core/errors';
import { library } from '../core/library';
import { log } from '../core/log';
import type { GL, RenderStats } from '../types';
import { isModern, modernizeShader } from './modern-shader';

export class Shader {
  handle: WebGLShader | null;
  valid = false;
  allocated = false;

  constructor(stats: RenderStats, gl: GL, type: number, source: string) {
    const start = library.timer.now();
    this.handle = gl.createShader(type);
    if (!this.handle) {
      if (gl.isContextLost()) return;
      Plexora_error.fatalError(errors.OUT_OF_VRAM, 'Failed to create WebGL shader');
      return;
    }
    const isVertex = type === gl.VERTEX_SHADER;
    gl.shaderSource(this.handle, isModern(gl) ? modernizeShader(source, isVertex) : source);
    gl.compileShader(this.handle);
    this.valid = gl.getShaderParameter(this.handle, gl.COMPILE_STATUS);
    if (!this.valid && !gl.isContextLost()) {
      log.error(`Shader program failed to compile: ${gl.getShaderInfoLog(this.handle)}`);
      log.error('Shader source:');
      log.error(source.split('\n').map((line, index) => `${index + 1}: ${line}`));
      const message = 'Shader program failed to compile';
      Plexora_error.fatalError(errors.SHADER_COMPILATION_FAILURE, message);
    }
    stats.load.shaderCompilation += library.timer.now() - start;
    this.allocated = true;
  }
}
