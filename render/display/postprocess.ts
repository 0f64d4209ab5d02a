import { ArrayBuffer } from '../gl/array-buffer';
import type { Attribute } from '../gl/attribute';
import { canBlendFloats, enableFloatBlending } from '../gl/float-blending';
import { Framebuffer } from '../gl/framebuffer';
import { Program } from '../gl/program';
import { Texture2D } from '../gl/texture-2d';
import type { Uniform } from '../gl/uniform';
import type {
  FramebufferParams,
  GL,
  PostProcessStageConfig,
  RenderStats,
  RenderTargetView,
  StageTexture,
  TextureBinding,
} from '../types';
import type { Plexora_Display } from './display';
import type { FrameContext } from './frame-context';
import {
  BLIT_SOURCE,
  FULL_SCREEN_SOURCE,
  OIT_RESOLVE_SOURCE,
  OPAQUE_FILL_SOURCE,
} from './postprocess-sources';

type UniformValue = number | Float32Array;

interface UniformSlot {
  name: string;
  handle: Uniform | undefined;
  value: UniformValue;
}

interface TextureSlot {
  name: string;
  texture: TextureBinding;
}

type DataInput = Extract<StageTexture, { data: unknown }>;

interface DataTexture {
  slot: TextureSlot;
  input: DataInput;
}

interface WeightedTransparency {
  /** Of the nearest transparent surfaces. */
  depth: Framebuffer;
  depthTarget: RenderTargetView;
  accumulation: Framebuffer;
  resolveStage: Plexora_PostProcessStage;
  /** One pixel as a share of the canvas. */
  texelOffset: Float32Array;
}

const QUAD = new Float32Array([-1, -1, 1, -1, -1, 1, 1, 1]);

const DATA_TEXTURE = {
  format: 'RGBA',
  type: 'UNSIGNED_BYTE',
  minFilter: 'NEAREST',
  magFilter: 'NEAREST',
  wrapS: 'CLAMP_TO_EDGE',
  wrapT: 'CLAMP_TO_EDGE',
};

/** The display's named framebuffers, and the full-screen stages that each frame goes through. */
export class PostProcessing {
  readonly framebuffers = new Map<string, Framebuffer>();
  readonly types = new Map<string, Plexora_PostProcess>();
  readonly stages = new Map<string, Plexora_PostProcessStage>();
  opaquePipeline: Plexora_PostProcessStage[] = [];
  finalPipeline: Plexora_PostProcessStage[] = [];
  /** Where frames are drawn that don't go to the canvas at once. */
  mainFramebuffer: Framebuffer | null = null;
  /** Copies the main framebuffer to the canvas. */
  blitStage: Plexora_PostProcessStage | null = null;
  oit: WeightedTransparency | null = null;
  /** Covers the screen in white. */
  opaqueFill: Plexora_PostProcess | null = null;
  private accumulates: boolean | null = null;

  constructor(private readonly display: Plexora_Display) {}

  init(): void {
    if (this.mainFramebuffer) return;
    const { mainFramebufferParams } = this.display;
    this.mainFramebuffer = this.createFramebuffer('__MAIN', mainFramebufferParams ?? {});
    this.createType('__BLIT', BLIT_SOURCE);
    this.blitStage = new Plexora_PostProcessStage(this.display, {
      id: '__BLIT',
      type: '__BLIT',
      textures: { uTexture: { framebuffer: '__MAIN', target: 'color' } },
    });
  }

  /** Whether transparent colours can be summed up, which the newest context was asked once. */
  canAccumulate(): boolean {
    const { stats, canvas } = this.display;
    const gl = canvas.gl!;
    if (this.accumulates !== null) return this.accumulates;
    const canBlend = canBlendFloats(stats, gl);
    // A lost context can't tell. The restored one is asked again.
    if (gl.isContextLost()) return true;
    this.accumulates = canBlend;
    return canBlend;
  }

  initOIT(): void {
    if (this.oit) return;
    this.init();
    enableFloatBlending(this.display.canvas.gl!);
    const accumulation = this.createFramebuffer('__OIT_ACCUMULATE', {
      colorAttachments: [{ type: 'FLOAT', minFilter: 'NEAREST', magFilter: 'NEAREST' }],
      sharedDepthBuffer: this.mainFramebuffer!,
    });
    const depth = this.createFramebuffer('__OIT_DEPTH', { colorAttachments: 0 });
    this.createType('__OIT', OIT_RESOLVE_SOURCE);
    const texelOffset = new Float32Array([1 / window.innerWidth, 1 / window.innerHeight]);
    const resolveStage = new Plexora_PostProcessStage(this.display, {
      id: '__OIT',
      type: '__OIT',
      uniforms: { uTexelOffset: texelOffset },
      textures: { uAccumulate: { framebuffer: '__OIT_ACCUMULATE', target: 'color' } },
    });
    const depthTarget = depth.getDepthTarget();
    this.oit = { depth, depthTarget, accumulation, resolveStage, texelOffset };
  }

  initCoverage(): void {
    this.opaqueFill ??= this.createType('__OPAQUE_FILL', OPAQUE_FILL_SOURCE);
  }

  createFramebuffer(name: string, params: FramebufferParams = {}): Framebuffer {
    this.destroyFramebuffer(name);
    const framebuffer = new Framebuffer({ ...params, canvas: this.display.canvas });
    this.framebuffers.set(name, framebuffer);
    return framebuffer;
  }

  destroyFramebuffer(name: string): void {
    this.framebuffers.get(name)?.destroy();
    this.framebuffers.delete(name);
  }

  /** Stages of an older type of that name keep it. */
  createType(
    name: string,
    fragmentSource: string,
    { clear = false }: { clear?: boolean } = {},
  ): Plexora_PostProcess {
    const { stats, canvas } = this.display;
    const type = new Plexora_PostProcess(stats, canvas.gl!, fragmentSource, clear);
    this.types.set(name, type);
    return type;
  }

  replacePipeline(
    name: 'opaquePipeline' | 'finalPipeline',
    configs?: PostProcessStageConfig[] | null,
  ): void {
    if (configs?.length) this.init();
    for (const stage of this[name]) {
      if (this.stages.get(stage.id) === stage) this.stages.delete(stage.id);
      stage.destroy();
    }
    this[name] = (configs ?? []).map(
      (config) => new Plexora_PostProcessStage(this.display, config),
    );
    for (const stage of this[name]) this.stages.set(stage.id, stage);
    this.display.imageDirty = true;
  }

  webglRestored(gl: GL): void {
    this.accumulates = null;
    for (const framebuffer of this.framebuffers.values()) framebuffer.webglRestored(gl);
    for (const type of this.getTypes()) type.webglRestored(gl);
    for (const stage of this.stages.values()) stage.webglRestored(gl);
    if (this.oit) enableFloatBlending(gl);
  }

  destroy(): void {
    for (const type of this.getTypes()) type.destroy();
    this.replacePipeline('opaquePipeline');
    this.replacePipeline('finalPipeline');
    for (const framebuffer of this.framebuffers.values()) framebuffer.destroy();
  }

  /** Stages can hold types whose name has been taken over. */
  private getTypes(): Set<Plexora_PostProcess> {
    const types = new Set(this.types.values());
    for (const { type } of [...this.opaquePipeline, ...this.finalPipeline])
      if (type) types.add(type);
    return types;
  }
}

/** A program that covers the screen. Uniforms that a stage doesn't set stay as the last stage left them. */
export class Plexora_PostProcess {
  private readonly program: Program;
  private quad: ArrayBuffer;
  private position: Attribute | undefined;
  private readonly uniforms: UniformSlot[] = [];
  /** A texture's place is its texture unit. */
  private readonly textures: TextureSlot[] = [];

  constructor(
    stats: RenderStats,
    public gl: GL,
    fragmentSource: string,
    readonly clear: boolean,
  ) {
    this.program = new Program(stats, gl, 'post-process', FULL_SCREEN_SOURCE, fragmentSource);
    this.quad = createQuad(gl);
    this.position = this.program.getAttribute('aPosition');
  }

  setUniform(name: string, value: UniformValue): void {
    const slot = findSlot(this.uniforms, name);
    if (slot) slot.value = value;
    else this.uniforms.push({ name, handle: this.program.getUniform(name), value });
  }

  setTexture(name: string, texture: TextureBinding): void {
    const slot = findSlot(this.textures, name);
    if (slot) slot.texture = texture;
    else this.textures.push({ name, texture });
  }

  /** Hot: called for each stage of a frame. */
  draw({ VAO }: FrameContext): void {
    const { gl, program, uniforms, textures } = this;
    VAO?.bindVertexArrayOES(null);
    program.bind();
    this.position?.bindArrayBuffer(this.quad);
    for (let slot = 0; slot < uniforms.length; slot++) {
      uniforms[slot].handle?.setValue(uniforms[slot].value);
    }
    for (let slot = 0; slot < textures.length; slot++) {
      program.bindTexture(textures[slot].name, textures[slot].texture, slot);
    }
    if (this.clear) {
      gl.clearColor(0, 0, 0, 0);
      gl.clearDepth(1);
      gl.clear(gl.COLOR_BUFFER_BIT | gl.DEPTH_BUFFER_BIT);
    }
    gl.drawArrays(gl.TRIANGLE_STRIP, 0, 4);
  }

  webglRestored(gl: GL): void {
    this.gl = gl;
    this.quad = createQuad(gl);
    this.program.build(gl);
    this.position = this.program.getAttribute('aPosition');
    for (const slot of this.uniforms) slot.handle = this.program.getUniform(slot.name);
  }

  destroy(): void {
    this.quad.destroy();
    this.program.destroy();
  }
}

/** One use of a type: with values and textures of its own, into a framebuffer of its own or the one that is bound. */
export class Plexora_PostProcessStage {
  readonly id: string;
  readonly type: Plexora_PostProcess | undefined;
  /** The caller's own record. */
  readonly uniforms: Record<string, UniformValue>;
  readonly framebuffer: Framebuffer | null;
  private textures: TextureSlot[] = [];
  private dataTextures: DataTexture[] = [];

  constructor(
    private readonly display: Plexora_Display,
    { id, type, uniforms = {}, framebuffer, textures = {} }: PostProcessStageConfig,
  ) {
    const { types, framebuffers } = display.postprocessing;
    this.id = id;
    this.type = types.get(type);
    this.uniforms = uniforms;
    this.framebuffer = (framebuffer && framebuffers.get(framebuffer)) || null;
    for (const [name, input] of Object.entries(textures)) {
      const texture = this.createTexture(input);
      if (!texture) continue;
      const slot = { name, texture };
      this.textures.push(slot);
      if (isData(input)) this.dataTextures.push({ slot, input });
    }
  }

  setUniform(name: string, value: UniformValue): void {
    this.uniforms[name] = value;
    this.display.imageDirty = true;
  }

  /** Hot: called in every frame. */
  draw(frameCtx: FrameContext): void {
    const { type, uniforms, textures } = this;
    if (!type) return;
    for (const name in uniforms) type.setUniform(name, uniforms[name]);
    for (let slot = 0; slot < textures.length; slot++) {
      type.setTexture(textures[slot].name, textures[slot].texture);
    }
    type.draw(frameCtx);
  }

  /** Framebuffers bring their textures back themselves. */
  webglRestored(gl: GL): void {
    for (const { slot, input } of this.dataTextures) slot.texture = createDataTexture(gl, input);
  }

  destroy(): void {
    for (const { slot } of this.dataTextures) (slot.texture as Texture2D).destroy();
    this.dataTextures = [];
    this.textures = [];
  }

  private createTexture(input: StageTexture): TextureBinding | null {
    if ('framebuffer' in input && input.framebuffer) {
      const framebuffer = this.display.postprocessing.framebuffers.get(input.framebuffer);
      if (!framebuffer) {
        console.log(`Framebuffer not found: ${input.framebuffer}`);
        return null;
      }
      if (input.target === 'color') return framebuffer.getColorTarget(input.attachment ?? 0);
      if (input.target === 'depth') return framebuffer.getDepthTarget();
      console.log(`Invalid target: ${input.target}`);
      return null;
    }
    return isData(input) ? createDataTexture(this.display.canvas.gl!, input) : null;
  }
}

function isData(input: StageTexture): input is DataInput {
  return 'data' in input && !!input.data;
}

function createDataTexture(gl: GL, input: DataInput): Texture2D {
  const { width, height, data } = input;
  const names = { ...DATA_TEXTURE, ...input };
  const getEnum = (name: string) => (gl as any)[name] as number;
  const format = getEnum(names.format);
  const texture = gl.createTexture();
  gl.bindTexture(gl.TEXTURE_2D, texture);
  gl.pixelStorei(gl.UNPACK_FLIP_Y_WEBGL, false);
  const type = getEnum(names.type);
  gl.texImage2D(gl.TEXTURE_2D, 0, format, width, height, 0, format, type, data);
  return new Texture2D(gl, {
    texture,
    minFilter: getEnum(names.minFilter),
    magFilter: getEnum(names.magFilter),
    wrapS: getEnum(names.wrapS),
    wrapT: getEnum(names.wrapT),
    flipY: false,
  });
}

function createQuad(gl: GL): ArrayBuffer {
  return new ArrayBuffer(gl, gl.ARRAY_BUFFER, QUAD, QUAD.length, 2, gl.STATIC_DRAW);
}

function findSlot<Slot extends { name: string }>(slots: Slot[], name: string): Slot | undefined {
  for (let slot = 0; slot < slots.length; slot++) if (slots[slot].name === name) return slots[slot];
  return undefined;
}
