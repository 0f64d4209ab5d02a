/*
 * Keeps an off-screen render target whose size follows the drawing buffer of a canvas. Each bind
 * compares the drawing buffer with the size noted at the last allocation and, where they differ,
 * deletes and remakes the color textures, the depth and the framebuffer together. Views handed out
 * for sampling look up the current texture on every call, so they outlive such a replacement. A
 * depth can be borrowed from another Framebuffer, which stays its owner and has to be bound first.
 * On a lost context nothing is allocated; webglRestored drops the old objects and the next bind
 * starts over.
 */
import type { Plexora_Canvas } from '../core/canvas';
import { errors, Plexora_error } from '../core/errors';
import { library } from '../core/library';
import type { AttachmentParams, FramebufferParams, GL, RenderTargetView } from '../types';
import { getFloatFormat } from './float-blending';
import { isModern } from './modern-shader';

/**
 * The settings of a texture as WebGL constants, looked up from the names in AttachmentParams.
 */
interface Attachment {
  format: number;
  type: number;
  minFilter: number;
  magFilter: number;
  wrapS: number;
  wrapT: number;
}

type DepthTarget = WebGLTexture | WebGLRenderbuffer | null;

/**
 * What one allocation makes, replaced as a whole. The width and height are already scaled by
 * sizeRatio, and depthTarget may belong to sharedDepthBuffer.
 */
interface Buffers {
  framebuf: WebGLFramebuffer | null;
  colorTargets: (WebGLTexture | null)[];
  depthTarget: DepthTarget;
  width: number;
  height: number;
}

const DEFAULT_ATTACHMENT: Required<AttachmentParams> = {
  format: 'RGBA',
  type: 'UNSIGNED_BYTE',
  minFilter: 'LINEAR',
  magFilter: 'LINEAR',
  wrapS: 'CLAMP_TO_EDGE',
  wrapT: 'CLAMP_TO_EDGE',
};

/** Older contexts only name it in an extension. */
const UNSIGNED_INT_24_8 = 0x84fa;

/**
 * Names that are looked up on the context to turn a status into readable text.
 */
const INCOMPLETE_STATUSES = [
  'FRAMEBUFFER_INCOMPLETE_ATTACHMENT',
  'FRAMEBUFFER_INCOMPLETE_MISSING_ATTACHMENT',
  'FRAMEBUFFER_INCOMPLETE_DIMENSIONS',
  'FRAMEBUFFER_UNSUPPORTED',
] as const;

/** A picture to draw into that has the size of the canvas, or a share of it. It is made when first bound. */
export class Framebuffer {
  readonly canvas: Plexora_Canvas;
  gl: GL;
  /** The drawing buffer's size when this one was made. */
  canvasWidth = 0;
  canvasHeight = 0;
  readonly sizeRatio: number;
  readonly numColorAttachments: number;
  readonly colorAttachments: Attachment[];
  /**
   * Lends its depth target. This one never deletes it.
   */
  readonly sharedDepthBuffer?: Framebuffer;
  readonly hasDepthAttachment: boolean;
  /**
   * Fixed at construction, as it decides how the depth is made, attached and deleted. All three
   * have to agree.
   */
  readonly useDepthTextures: boolean;
  drawBuffers: WEBGL_draw_buffers | null;
  /**
   * Null before the first bind, after destroy, and when the context was lost while allocating or
   * has been restored.
   */
  buf: Buffers | null = null;
  /**
   * Changed only by this object's own methods. Binding another framebuffer in between leaves it
   * true, and bind() then does nothing, so call unbind() before coming back to this one.
   */
  bound = false;
  private readonly depthView: RenderTargetView;

  constructor(params: FramebufferParams) {
    const { colorAttachments = 1 } = params;
    this.canvas = params.canvas!;
    this.gl = this.canvas.gl!;
    const { gl } = this;
    this.sizeRatio = params.sizeRatio ?? 1;
    // A number asks for that many attachments with default settings, so 2 becomes two empty
    // records; 0 leaves only the depth.
    const records =
      typeof colorAttachments === 'number'
        ? Array.from({ length: colorAttachments }, (): AttachmentParams => ({}))
        : colorAttachments;
    this.colorAttachments = records.map((record) => resolveAttachment(gl, record));
    this.numColorAttachments = records.length;
    this.sharedDepthBuffer = params.sharedDepthBuffer;
    this.hasDepthAttachment = params.depthAttachment !== false;
    // A borrower takes over its owner's choice, because a texture and a render buffer are attached
    // by different calls.
    this.useDepthTextures =
      params.sharedDepthBuffer?.useDepthTextures ??
      (!!library.WEBGL_INFO.depthTexturesSupported && !(globalThis as any).localContentOnly);
    this.drawBuffers = library._getExtension(gl, 'WEBGL_draw_buffers');
    // Render buffers can't be sampled, so the view then has no texture and its bind returns false.
    this.depthView = this.createView(() =>
      this.useDepthTextures ? (this.buf?.depthTarget ?? null) : null,
    );
  }

  bind(): void {
    // Comes before the check of bound: a new allocation resets that flag, so that the new
    // framebuffer's viewport gets set.
    this.allocate();
    if (this.bound || !this.buf) return;
    const { gl, buf } = this;
    gl.bindFramebuffer(gl.FRAMEBUFFER, buf.framebuf);
    gl.viewport(0, 0, buf.width, buf.height);
    this.bound = true;
  }

  clear(): void {
    if (!this.bound) {
      // On a lost context bind() may have had nothing to bind, which isn't the caller's mistake.
      if (this.gl.isContextLost()) return;
      throw new Error('Render buffer not bound');
    }
    const { gl } = this;
    // Follows the scissor, the write masks and the clear color in force at the time.
    gl.clear(gl.COLOR_BUFFER_BIT | gl.DEPTH_BUFFER_BIT);
    gl.disable(gl.BLEND);
  }

  /** The pixel at a place of the canvas, measured from its top left. */
  read(x: number, y: number): Uint8Array {
    const { gl } = this;
    const pixel = new Uint8Array(4);
    // Reads from whichever framebuffer is bound, so bind() comes first. Rows count from the bottom
    // here: y = 1 in a drawing buffer 4 high gives row 3.
    gl.readPixels(x, gl.drawingBufferHeight - y, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel);
    return pixel;
  }

  unbind(): void {
    const { gl } = this;
    gl.bindFramebuffer(gl.FRAMEBUFFER, null);
    // bind() set the viewport to this target's size, which can be smaller than the canvas.
    gl.viewport(0, 0, gl.drawingBufferWidth, gl.drawingBufferHeight);
    this.bound = false;
  }

  getColorTarget(index = 0): RenderTargetView {
    return this.createView(() => this.buf?.colorTargets[index] ?? null);
  }

  getDepthTarget(): RenderTargetView {
    // Asks the owner, so the view always leads to the depth that is really in use, even when the
    // owner borrows its own.
    return this.sharedDepthBuffer?.getDepthTarget() ?? this.depthView;
  }

  /**
   * Can be called twice. A later bind would allocate again, as there are no buffers then.
   */
  destroy(): void {
    this.deleteBuffers();
    this.bound = false;
  }

  /** What there was died with the old context; the next bind makes it anew. */
  webglRestored(gl: GL): void {
    this.gl = gl;
    this.drawBuffers = library._getExtension(gl, 'WEBGL_draw_buffers');
    // Dropped without deleting anything, since these objects belong to the context as it was
    // before the loss.
    this.buf = null;
    this.bound = false;
  }

  /**
   * Takes a function instead of a texture, so that a view made once keeps working after a resize
   * or a restored context.
   */
  private createView(getTexture: () => WebGLTexture | null): RenderTargetView {
    const bindTo = (unit: number, texture: WebGLTexture | null) => {
      this.gl.activeTexture(this.gl.TEXTURE0 + unit);
      this.gl.bindTexture(this.gl.TEXTURE_2D, texture);
    };
    return {
      bind(unit) {
        const texture = getTexture();
        // Without a texture the unit keeps what it had, and the caller learns of it from the
        // false.
        if (texture) bindTo(unit, texture);
        return !!texture;
      },
      unbind: (unit) => bindTo(unit, null),
      texture: getTexture,
    };
  }

  /**
   * Makes the buffers if there are none or the drawing buffer has changed size. It leaves the new
   * framebuffer bound, but the viewport is up to bind().
   */
  private allocate(): void {
    const { gl } = this;
    const { drawingBufferWidth, drawingBufferHeight } = gl;
    const isCurrent =
      this.buf &&
      this.canvasWidth === drawingBufferWidth &&
      this.canvasHeight === drawingBufferHeight;
    if (isCurrent || gl.isContextLost()) return;

    this.deleteBuffers();
    this.canvasWidth = drawingBufferWidth;
    this.canvasHeight = drawingBufferHeight;
    // A hidden canvas has a drawing buffer of one pixel, and none can't be drawn into.
    const width = Math.max(1, Math.floor(drawingBufferWidth * this.sizeRatio));
    // With a ratio of 0.5, a height of 1 gives floor(0.5) = 0, which is raised to 1.
    const height = Math.max(1, Math.floor(drawingBufferHeight * this.sizeRatio));
    const framebuf = gl.createFramebuffer();
    // The attach calls below work on the bound framebuffer, so it has to be bound before them.
    gl.bindFramebuffer(gl.FRAMEBUFFER, framebuf);
    const colorTargets = this.colorAttachments.map((attachment, index) =>
      this.attachColor(attachment, index, width, height),
    );
    // Without this call only the first attachment would be written. Two color targets give
    // COLOR_ATTACHMENT0 and COLOR_ATTACHMENT0 + 1.
    this.drawBuffers?.drawBuffersWEBGL(colorTargets.map((_, i) => gl.COLOR_ATTACHMENT0 + i));
    const depthTarget = this.hasDepthAttachment ? this.attachDepth(width, height) : null;
    gl.bindTexture(gl.TEXTURE_2D, null);
    this.buf = { framebuf, colorTargets, depthTarget, width, height };
    // Makes bind() go on and set the viewport to the new size, even if the previous buffers were
    // bound.
    this.bound = false;
    // Comes after buf is set, because it sets buf back to null if the context was lost on the way.
    this.reportStatus(framebuf);
  }

  private attachColor(attachment: Attachment, index: number, width: number, height: number) {
    const { gl } = this;
    const texture = gl.createTexture();
    gl.bindTexture(gl.TEXTURE_2D, texture);
    const { format, type } = attachment;
    // Float RGBA needs a storage format that depends on the context; otherwise the storage is
    // named like the format.
    const storage = type === gl.FLOAT && format === gl.RGBA ? getFloatFormat(gl) : format;
    // Passing null reserves the storage, which WebGL fills with zeros.
    gl.texImage2D(gl.TEXTURE_2D, 0, storage, width, height, 0, format, type, null);
    this.setSampling(attachment);
    const point = gl.COLOR_ATTACHMENT0 + index;
    gl.framebufferTexture2D(gl.FRAMEBUFFER, point, gl.TEXTURE_2D, texture, 0);
    return texture;
  }

  private attachDepth(width: number, height: number): DepthTarget {
    const { gl, sharedDepthBuffer } = this;
    // Takes the owner's depth as it is at this moment: null if the owner was never bound, and
    // outdated if the canvas was resized and the owner hasn't been bound since. Bind the owner
    // first. Both also need the same size to make a complete framebuffer.
    const target = sharedDepthBuffer
      ? (sharedDepthBuffer.buf?.depthTarget ?? null)
      : this.createDepthTarget(width, height);
    const point = gl.DEPTH_STENCIL_ATTACHMENT;
    if (this.useDepthTextures) {
      gl.framebufferTexture2D(gl.FRAMEBUFFER, point, gl.TEXTURE_2D, target, 0);
    } else {
      gl.framebufferRenderbuffer(gl.FRAMEBUFFER, point, gl.RENDERBUFFER, target);
    }
    return target;
  }

  private createDepthTarget(width: number, height: number): DepthTarget {
    const { gl } = this;
    if (!this.useDepthTextures) {
      const buffer = gl.createRenderbuffer();
      gl.bindRenderbuffer(gl.RENDERBUFFER, buffer);
      // Of depths alone, older contexts only keep 16 bits: surfaces that touch would show through one another.
      gl.renderbufferStorage(gl.RENDERBUFFER, gl.DEPTH_STENCIL, width, height);
      gl.bindRenderbuffer(gl.RENDERBUFFER, null);
      return buffer;
    }
    const texture = gl.createTexture();
    gl.bindTexture(gl.TEXTURE_2D, texture);
    const format = gl.DEPTH_STENCIL;
    // WebGL 2 wants a sized storage format for this type, whereas WebGL 1 wants storage and format
    // to be the same.
    const storage = isModern(gl) ? (gl as any).DEPTH24_STENCIL8 : format;
    gl.texImage2D(gl.TEXTURE_2D, 0, storage, width, height, 0, format, UNSIGNED_INT_24_8, null);
    // Newer contexts mix no depths: they would read 0 everywhere.
    const sampling = isModern(gl) ? { minFilter: 'NEAREST', magFilter: 'NEAREST' } : {};
    this.setSampling(resolveAttachment(gl, sampling));
    return texture;
  }

  /**
   * Applies to the texture that is bound to TEXTURE_2D, so callers bind theirs first.
   */
  private setSampling({ minFilter, magFilter, wrapS, wrapT }: Attachment): void {
    const { gl } = this;
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, minFilter);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, magFilter);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_S, wrapS);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_T, wrapT);
  }

  private reportStatus(framebuf: WebGLFramebuffer | null): void {
    const { gl } = this;
    // A name from createFramebuffer only counts as a framebuffer once it has been bound, which
    // allocate() has done.
    const isFramebuffer = gl.isFramebuffer(framebuf);
    const status = gl.checkFramebufferStatus(gl.FRAMEBUFFER);
    // A context can be lost at any call; the restored one gets a framebuffer of its own.
    if (gl.isContextLost()) {
      // With no buffers, bind() returns without marking this one as bound, and a later bind tries
      // again.
      this.buf = null;
      return;
    }
    if (!isFramebuffer) {
      Plexora_error.fatalError(errors.INVALID_FRAMEBUFFER, 'Invalid framebuffer');
    }
    if (status === gl.FRAMEBUFFER_COMPLETE) return;
    // Falls back to the bare number for a status that isn't listed.
    const name = INCOMPLETE_STATUSES.find((candidate) => gl[candidate] === status) ?? status;
    Plexora_error.fatalError(errors.ERROR, `Incomplete framebuffer: ${name}`);
  }

  /**
   * Deletes what this object owns. The noted canvas size stays, but a null buf is enough to make
   * the next bind allocate.
   */
  private deleteBuffers(): void {
    const { gl, buf } = this;
    if (!buf) return;
    for (const texture of buf.colorTargets) gl.deleteTexture(texture);
    // A borrowed depth is left alone, as its owner and other borrowers may still use it.
    if (!this.sharedDepthBuffer) {
      if (this.useDepthTextures) gl.deleteTexture(buf.depthTarget as WebGLTexture);
      else gl.deleteRenderbuffer(buf.depthTarget as WebGLRenderbuffer);
    }
    gl.deleteFramebuffer(buf.framebuf);
    this.buf = null;
  }
}

/**
 * Fills in defaults and looks up each name on the context: { type: 'FLOAT' } gives gl.FLOAT as the
 * type and gl.RGBA as the format. A key that is present but undefined still replaces its default.
 */
function resolveAttachment(gl: GL, params: AttachmentParams): Attachment {
  const names = { ...DEFAULT_ATTACHMENT, ...params };
  const values = Object.entries(names).map(([key, name]) => [key, (gl as any)[name]]);
  return Object.fromEntries(values) as unknown as Attachment;
}
