/*
 * Binds a shared full-screen program to the uniforms and textures of one use. The constructor
 * looks up type, framebuffer and input textures by name, so these have to be registered before a
 * stage is made. Several stages can share one type, which is why draw() hands over all values
 * again right before the type draws. Textures made from raw data belong to the stage, which
 * uploads them again for a new context and destroys them; those of framebuffers are only borrowed.
 */
import type { Framebuffer } from '../gl/framebuffer';
import { Texture2D } from '../gl/texture-2d';
import type { GL, PostProcessStageConfig, StageTexture, TextureBinding } from '../types';
import type { Plexora_Display } from './display';
import type { FrameContext } from './frame-context';
import type { Plexora_PostProcess, TextureSlot, UniformValue } from './postprocess';

type DataInput = Extract<StageTexture, { data: unknown }>;

interface DataTexture {
  /**
   * The same object as in the stage's textures, so a new texture put in here is what draw() uses
   * next.
   */
  slot: TextureSlot;
  input: DataInput;
}

const DATA_TEXTURE = {
  format: 'RGBA',
  type: 'UNSIGNED_BYTE',
  minFilter: 'NEAREST',
  magFilter: 'NEAREST',
  wrapS: 'CLAMP_TO_EDGE',
  wrapT: 'CLAMP_TO_EDGE',
};

/** One use of a type: with values and textures of its own, into a framebuffer of its own or the one that is bound. */
export class Plexora_PostProcessStage {
  readonly id: string;
  readonly type: Plexora_PostProcess | undefined;
  /** The caller's own record. */
  readonly uniforms: Record<string, UniformValue>;
  /**
   * draw() doesn't bind it; that has to be done before.
   */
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
      // An input without a texture is left out, and the stage still draws with the others.
      if (!texture) continue;
      const slot = { name, texture };
      this.textures.push(slot);
      if (isData(input)) this.dataTextures.push({ slot, input });
    }
  }

  setUniform(name: string, value: UniformValue): void {
    // Writes into the record that the caller passed in. Changing that record directly also reaches
    // the next draw, but doesn't mark the image as dirty.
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
    // Only slots filled by createDataTexture() are listed here, so the cast holds.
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
    // An input with neither a framebuffer nor data gives null, which the constructor skips.
    return isData(input) ? createDataTexture(this.display.canvas.gl!, input) : null;
  }
}

function isData(input: StageTexture): input is DataInput {
  return 'data' in input && !!input.data;
}

function createDataTexture(gl: GL, input: DataInput): Texture2D {
  const { width, height, data } = input;
  // The input comes last, so its own names win: with only magFilter 'LINEAR' given, minFilter
  // stays 'NEAREST'.
  const names = { ...DATA_TEXTURE, ...input };
  const getEnum = (name: string) => (gl as any)[name] as number;
  const format = getEnum(names.format);
  const texture = gl.createTexture();
  gl.bindTexture(gl.TEXTURE_2D, texture);
  // This setting belongs to the context and outlasts an upload. Without the reset, a flip left on
  // elsewhere would turn the data upside down; now its first row lies at v = 0.
  gl.pixelStorei(gl.UNPACK_FLIP_Y_WEBGL, false);
  const type = getEnum(names.type);
  // WebGL 1 wants the internal format to equal the format, hence the same value twice.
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
