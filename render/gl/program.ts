import { library } from '../core/library';
import { log } from '../core/log';
import type { GL, RenderStats, TextureBinding } from '../types';
import type { ArrayBuffer } from './array-buffer';
import { Attribute } from './attribute';
import { Shader } from './shader';
import { Uniform } from './uniform';

const SAMPLER_2D_SHADOW = 35682;
const PARALLEL_COMPILE = 'KHR_parallel_shader_compile';
const COMPLETION_STATUS = 0x91b1;

export interface ShaderSources {
  vertex: string;
  fragment: string;
}

/**
 * A program with what it takes. It is built when it is first used, or before, by a driver for which nobody waits, and again
 * on a restored context. Many are never built, so their sources aren't written before.
 */
export class Program {
  useCount = 0;
  allocated = false;
  handle: WebGLProgram | null = null;
  uniforms: Record<string, Uniform> = {};
  samplers: Record<string, WebGLUniformLocation | null> = {};
  attributes: Record<string, Attribute> = {};
  private shaders: Shader[] = [];
  private state: 'unbuilt' | 'building' | 'built' = 'unbuilt';

  constructor(
    readonly stats: RenderStats,
    public gl: GL,
    readonly hash: string,
    private readonly writeSources: () => ShaderSources,
  ) {}

  /** Begins anew on a restored context. */
  build(gl: GL): void {
    const isNeeded = this.state !== 'unbuilt';
    this.gl = gl;
    this.forget();
    this.state = 'unbuilt';
    if (isNeeded) this.startBuilding();
  }

  /** Hands the sources to the driver, which works on while other things are done. */
  startBuilding(): void {
    if (this.state !== 'unbuilt') return;
    this.state = 'building';
    const start = library.timer.now();
    const { gl } = this;
    const { vertex, fragment } = this.writeSources();
    this.shaders = [
      new Shader(this.stats, gl, gl.VERTEX_SHADER, vertex),
      new Shader(this.stats, gl, gl.FRAGMENT_SHADER, fragment),
    ];
    this.handle = gl.createProgram();
    if (this.isComplete()) {
      for (const shader of this.shaders) gl.attachShader(this.handle!, shader.handle!);
      gl.linkProgram(this.handle!);
    }
    this.stats.load.programCompilation += library.timer.now() - start;
  }

  /** Whether the driver is still at it. One that can't tell counts as done. */
  isBuilding(): boolean {
    const { gl, handle } = this;
    if (this.state !== 'building' || !handle) return false;
    const tells = library._getExtension(gl, PARALLEL_COMPILE) && !gl.isContextLost();
    return tells && !gl.getProgramParameter(handle, COMPLETION_STATUS);
  }

  /** Waits for the driver, tells what it finds wrong, and reads what the program takes. */
  finishBuilding(): void {
    if (this.state === 'built') return;
    this.startBuilding();
    this.state = 'built';
    if (!this.isComplete()) return;
    const start = library.timer.now();
    const { gl } = this;
    const handle = this.handle!;
    if (!gl.getProgramParameter(handle, gl.LINK_STATUS) && !gl.isContextLost()) {
      for (const shader of this.shaders) shader.reportFailure();
      log.error(`Shader program failed to link: ${gl.getProgramInfoLog(handle)}`);
    }
    this.readUniforms(handle);
    this.readAttributes(handle);
    this.stats.load.programCompilation += library.timer.now() - start;
    this.allocated = true;
  }

  /** Whether the context has made all objects that it needs. */
  private isComplete(): boolean {
    return !!this.handle && this.shaders.every((shader) => shader.handle);
  }

  private readUniforms(handle: WebGLProgram): void {
    const { gl } = this;
    const count = gl.getProgramParameter(handle, gl.ACTIVE_UNIFORMS) ?? 0;
    for (let index = 0; index < count; index++) {
      const info = gl.getActiveUniform(handle, index);
      if (!info) continue;
      const name = info.name.replace(/\0$/, '');
      const location = gl.getUniformLocation(handle, name);
      const isSampler = [gl.SAMPLER_2D, gl.SAMPLER_CUBE, SAMPLER_2D_SHADOW].includes(info.type);
      if (isSampler) this.samplers[name] = location;
      else this.uniforms[name] = new Uniform(gl, info.type, info.size, location);
    }
  }

  private readAttributes(handle: WebGLProgram): void {
    const { gl } = this;
    const count = gl.getProgramParameter(handle, gl.ACTIVE_ATTRIBUTES) ?? 0;
    for (let index = 0; index < count; index++) {
      const info = gl.getActiveAttrib(handle, index);
      if (!info) continue;
      this.attributes[info.name] = new Attribute(gl, gl.getAttribLocation(handle, info.name));
    }
  }

  bind(): void {
    this.finishBuilding();
    if (this.allocated) this.gl.useProgram(this.handle);
  }

  getUniform(name: string): Uniform | undefined {
    this.finishBuilding();
    return this.uniforms[name];
  }

  getUniformLocation(name: string): WebGLUniformLocation | null | undefined {
    return this.getUniform(name)?.getLocation();
  }

  getAttribute(name: string): Attribute | undefined {
    this.finishBuilding();
    return this.attributes[name];
  }

  setUniform(name: string, value: unknown): void {
    if (this.allocated) this.uniforms[name]?.setValue(value);
  }

  bindArrayBuffer(name: string, buffer: ArrayBuffer | null | undefined): void {
    if (this.allocated) this.attributes[name]?.bindArrayBuffer(buffer);
  }

  /** Whether the texture was bound: not without such a sampler, nor before the texture is there. */
  bindTexture(name: string, texture: TextureBinding, unit: number): boolean {
    const location = this.samplers[name];
    if (!this.allocated || !location || !texture.bind(unit)) return false;
    this.gl.uniform1i(location, unit);
    return true;
  }

  destroy(): void {
    if (this.handle) this.gl.deleteProgram(this.handle);
    for (const { handle } of this.shaders) this.gl.deleteShader(handle);
    this.forget();
    this.state = 'built';
  }

  private forget(): void {
    this.handle = null;
    this.shaders = [];
    this.uniforms = {};
    this.samplers = {};
    this.attributes = {};
    this.allocated = false;
  }
}
