/*
 * Wraps a texture that already has its contents: the constructor sets its sampling and makes
 * mipmaps where the filter needs them, and bind then puts it on a texture unit. A texture that
 * couldn't be set up, or was destroyed, makes bind return false instead of throwing.
 */
import { errors, Plexora_error } from '../core/errors';
import type { GL, TextureBinding } from '../types';

export interface TextureConfig {
  texture: WebGLTexture | null;
  target?: number;
  minFilter?: number;
  magFilter?: number;
  wrapS?: number;
  wrapT?: number;
  /** Called after every bind. */
  update?: (gl: GL) => void;
  compressed?: boolean;
  flipY?: boolean;
}

/** A texture that its maker has filled, and how it is sampled. */
export class Texture2D implements TextureBinding {
  readonly target: number;
  readonly minFilter?: number;
  readonly magFilter?: number;
  readonly wrapS?: number;
  readonly wrapT?: number;
  update?: (gl: GL) => void;
  texture: WebGLTexture | null;
  readonly compressed: boolean;
  /**
   * Set at the end of a setup that didn't throw. Until then bind refuses.
   */
  allocated = false;

  constructor(
    readonly gl: GL,
    config: TextureConfig,
  ) {
    const { minFilter, magFilter, wrapS, wrapT, flipY = true, compressed = false } = config;
    this.target = config.target ?? gl.TEXTURE_2D;
    this.minFilter = minFilter;
    this.magFilter = magFilter;
    this.wrapS = wrapS;
    this.wrapT = wrapT;
    this.update = config.update;
    this.texture = config.texture;
    this.compressed = compressed;
    try {
      // The calls below apply to the bound texture.
      gl.bindTexture(this.target, this.texture);
      // A parameter that is left out keeps the value the texture already has.
      if (minFilter) gl.texParameteri(this.target, gl.TEXTURE_MIN_FILTER, minFilter);
      if (magFilter) gl.texParameteri(this.target, gl.TEXTURE_MAG_FILTER, magFilter);
      if (wrapS) gl.texParameteri(this.target, gl.TEXTURE_WRAP_S, wrapS);
      if (wrapT) gl.texParameteri(this.target, gl.TEXTURE_WRAP_T, wrapT);
      // Affects uploads made after this, not the contents already there, and stays set on the
      // context.
      gl.pixelStorei(gl.UNPACK_FLIP_Y_WEBGL, flipY);
      // LINEAR and NEAREST read only the base level. A filter such as LINEAR_MIPMAP_LINEAR needs
      // the smaller levels too, which WebGL can't generate for compressed formats.
      const usesMipmaps = minFilter && minFilter !== gl.LINEAR && minFilter !== gl.NEAREST;
      if (usesMipmaps && !compressed) gl.generateMipmap(this.target);
      gl.bindTexture(this.target, null);
      this.allocated = true;
    } catch (error) {
      const message = `Failed to create texture: ${(error as Error).message}`;
      if (!gl.isContextLost()) Plexora_error.fatalError(errors.OUT_OF_VRAM, message);
    }
  }

  bind(unit: number): boolean {
    if (!this.allocated || !this.texture) return false;
    const { gl } = this;
    gl.activeTexture(gl.TEXTURE0 + unit);
    gl.bindTexture(this.target, this.texture);
    // Runs while the texture is bound to the chosen unit, so it can upload new contents right
    // away.
    this.update?.(gl);
    return true;
  }

  unbind(unit: number): void {
    const { gl } = this;
    gl.activeTexture(gl.TEXTURE0 + unit);
    gl.bindTexture(this.target, null);
  }

  destroy(): void {
    // A second call does nothing, and bind returns false from here on.
    if (!this.texture) return;
    this.gl.deleteTexture(this.texture);
    this.texture = null;
  }
}
