/*
 * Turns a node's config into a texture layer and keeps the layer's picture on the GPU. `_init`
 * puts up a single texel and then starts on the source that the config names. Pictures end up in
 * `showPicture` and containers in `showCompressed`, and both hand over to `_setCoreTexture`, which
 * settles filters and wrapping by the picture's size. Nodes with the same `coreId` share one core,
 * so one load serves them together. The source stays in the core, where `restore` finds it after a
 * lost context, and `_compile` stacks the core upon the enclosing layers.
 */
import { errors, Plexora_error } from '../core/errors';
import { TEXTURE_FLAGS } from '../core/flags';
import { library } from '../core/library';
import { Plexora_math_isPOT } from '../core/math';
import { Plexora_NodeFactory } from '../core/node-factory';
import { retryAfterBreak } from '../core/retry-after-break';
import {
  readContainer,
  type CompressedImage,
  type ContainerFormat,
} from '../gl/containers/read-container';
import { getCompressedTextureSupport } from '../gl/containers/support';
import { uploadLevels } from '../gl/containers/upload-levels';
import { enumMap } from '../gl/enum-map';
import { Texture2D } from '../gl/texture-2d';
import type { GL, NodeConfig, StateCore } from '../types';
import { createTexel, getImageSize, loadImage, type Picture } from './image-loader';
import { Node } from './node';
import {
  canUpload,
  fitPicture,
  PRELOAD_GREY,
  releaseTexture,
  takeTarget,
  uploadPicture,
  type PictureCore,
} from './picture-texture';
import { StateStack } from './state-stack';
import { readFlags, readUVLayer } from './texture-config';

interface Pair {
  x: number;
  y: number;
}

type Bytes = ArrayBuffer | ArrayBufferView;
type Sampling = 'minFilter' | 'magFilter' | 'wrapS' | 'wrapT';

/** Where the picture came from, and comes from again after a lost context. */
interface Source {
  src?: string;
  image?: Picture;
  compressedSrc?: string;
  compressedImage?: Bytes;
  containerFormat?: string;
}

/**
 * The keys are written out so that `Object.assign` wipes each source that a new one doesn't name.
 * An empty object would leave the old ones in place.
 */
const NO_SOURCE: Source = {
  src: undefined,
  image: undefined,
  compressedSrc: undefined,
  compressedImage: undefined,
  containerFormat: undefined,
};

/** One texture, and what it does to the surface. */
export interface TextureLayerCore extends PictureCore, Source, Partial<Record<Sampling, string>> {
  /** Target, blend mode and options: bits of `TEXTURE_FLAGS`. */
  flags: number;
  uvLayerIdx: number;
  blendFactor: number;
  isNormalMap: boolean;
  isAlphaMap: boolean;
  isTransparencyMap: boolean;
  flipY?: boolean;
  width: number;
  height: number;
  /** Of a compressed picture. Others get all levels from the GPU. */
  mipMapLevels: number;
  /** The texture holds a compressed picture, which can't be turned upside down at upload. */
  compressed: boolean;
  drawTexture: boolean;
  translate?: Pair;
  scale?: Pair;
  rotate?: number;
  preloadColor?: { r?: number; g?: number; b?: number; a?: number };
}

/** The layers around an object. */
export interface TextureState extends StateCore {
  /** From the outermost node to the innermost. */
  layers?: TextureLayerCore[];
  transparent: boolean;
  /** Which layer the painting tool draws into. */
  drawLayerIndex?: number;
  hash: string;
}

/** The order in which a layer's target is looked up for the statistics. */
const COUNTED_TARGETS = [
  'baseColor',
  'occlusion',
  'normals',
  'alpha',
  'specular',
  'emit',
  'shine',
  'transparency',
  'metallic',
  'roughness',
] as const;

const states = new StateStack<TextureState>('texture', {
  type: 'texture',
  coreId: null,
  stateId: 0,
  useCount: 0,
  transparent: false,
  empty: true,
  hash: '',
});

/** Adds a texture layer to the objects below. */
export class TextureMap extends Node {
  /**
   * `declare` narrows the type without making a field, which could otherwise reset what the base
   * class has put there.
   */
  declare core: TextureLayerCore;
  private state?: TextureState;

  static load(): void {
    states.load();
    Plexora_NodeFactory.addNodeType('texture', TextureMap);
  }

  override _init(config: NodeConfig): void {
    const { core } = this;
    // A node that joins an existing core leaves it as it is: nothing in its own config is read,
    // sources included.
    if (core.useCount !== 1) return;
    const { minFilter, magFilter, wrapS, wrapT, flipY, preloadColor } = config as any;
    Object.assign(core, { minFilter, magFilter, wrapS, wrapT, flipY, preloadColor });
    core.uvLayerIdx = readUVLayer(config['applyFrom'] ?? 'uv');
    core.flags = readFlags(config);
    core.blendFactor = config['blendFactor'] ?? 1;
    core.isNormalMap = (core.flags & TEXTURE_FLAGS.normals) !== 0;
    core.isAlphaMap = (core.flags & TEXTURE_FLAGS.alpha) !== 0;
    core.isTransparencyMap = (core.flags & TEXTURE_FLAGS.transparency) !== 0;
    core.compressed = false;
    core.mipMapLevels = 0;
    core.drawTexture = !!config['drawTexture'];
    // The core holds on to this node through the closure, and may outlive it when other nodes
    // share the core.
    core.webglRestored = () => this.restore();
    // Has to follow the assignments above: it reads `preloadColor`, and `_setCoreTexture` reads
    // the sampling names, `flipY` and `compressed`.
    this.preload();

    const { compressedImage, compressedSrc, containerFormat, image, src, preloadSrc } =
      config as any;
    // The first source found wins, and those that are at hand come before an address of their
    // kind. An address given along with compressed bytes is stored but not loaded.
    if (compressedImage) {
      this.setCompressedImage(compressedImage, containerFormat, compressedSrc);
    } else if (compressedSrc) {
      this.setSource({ compressedSrc, containerFormat });
      this.loadContainer();
    } else if (image) {
      this.setImage(image);
    } else if (src) {
      this.setSource({ src });
      this.loadPicture(src, preloadSrc);
    }
  }

  override _compile(): void {
    // Made at the first compile and used again in later ones, until `_destroy` gives it back.
    this.state ??= this.engine._coreFactory.getCore('texture') as TextureState;
    const { core, state } = this;
    const enclosing = states.getEnclosing(this);
    // A new list each time, because other nodes inside the same enclosing one build on its list
    // too.
    state.layers = [...(enclosing.layers ?? []), core];
    // One alpha or transparency layer makes everything inside it transparent, whatever the inner
    // layers are.
    state.transparent = core.isAlphaMap || core.isTransparencyMap || enclosing.transparent;
    // This node's layer is the last in the list. Without `drawTexture` the index is cleared, not
    // taken over from the enclosing node.
    state.drawLayerIndex = core.drawTexture ? state.layers.length - 1 : undefined;
    // A compressed base colour with 'multiply' gives '/0/1025/comp'. Pictures, blend factors and
    // transforms stay out of the hash, so their setters ask for a new image and not for a compile.
    state.hash = state.layers
      .map(({ uvLayerIdx, flags, compressed }) => {
        return `/${uvLayerIdx}/${flags}${compressed ? '/comp' : ''}`;
      })
      .join('');
    states.compileBelow(this, state);
  }

  override _destroy(): void {
    const { core, state } = this;
    // The count still includes this node, so 1 means that no other node uses the core.
    if (core.useCount === 1) releaseTexture(core);
    if (state) this.engine._coreFactory.putCore(state);
  }

  setSrc(src: string): void {
    // Comes first because the callback in `loadPicture` compares `core.src` with the address it
    // was started for.
    this.setSource({ src });
    this.loadPicture(src);
  }

  setImage(image: Picture): void {
    // Clearing the source also calls off loads under way: their address no longer matches when
    // they arrive.
    this.setSource({});
    this.showPicture(image);
    // What the GPU refuses must not come back with a restored context.
    this.core.image = image;
  }

  setCompressedImage(
    compressedImage: Bytes,
    containerFormat?: string,
    compressedSrc?: string,
  ): void {
    // Kept although it has an address: a context may be lost where there is no network.
    this.setSource({ compressedSrc, compressedImage, containerFormat });
    // A missing or unknown format name is read as 'ktx' here, whereas `loadContainer` reports it.
    this.parse(compressedImage, isContainerFormat(containerFormat) ? containerFormat : 'ktx');
  }

  setTarget(node: Node): void {
    if (!takeTarget(this.core, node)) return;
    // The layer now shows what the target node draws. Without its address, a load still under way
    // can't replace that.
    Object.assign(this.core, NO_SOURCE);
    this.setCompressed(false);
    this.engine.display.imageDirty = true;
  }

  setBlendFactor(factor: number): void {
    this.core.blendFactor = factor;
    this.engine.display.imageDirty = true;
  }
  getBlendFactor(): number {
    return this.core.blendFactor;
  }
  setTranslate({ x, y }: Partial<Pair>): void {
    const { translate } = this.core;
    // A coordinate that is left out keeps its value, or 0 at first: `{ x: 2 }` followed by `{ y: 3
    // }` gives 2 and 3.
    this.core.translate = { x: x ?? translate?.x ?? 0, y: y ?? translate?.y ?? 0 };
    this.engine.display.imageDirty = true;
  }
  getTranslate(): Pair | undefined {
    return this.core.translate;
  }
  setScale({ x, y }: Partial<Pair>): void {
    const { scale } = this.core;
    // As with the translation, but what was never set counts as 1, which leaves the size alone.
    this.core.scale = { x: x ?? scale?.x ?? 1, y: y ?? scale?.y ?? 1 };
    this.engine.display.imageDirty = true;
  }
  getScale(): Pair | undefined {
    return this.core.scale;
  }
  setRotate(angle: number): void {
    this.core.rotate = angle;
    this.engine.display.imageDirty = true;
  }
  getRotate(): number | undefined {
    return this.core.rotate;
  }

  _parseDDS(bytes: Bytes): void {
    this.parse(bytes, 'dds');
  }
  _parsePVR(bytes: Bytes): void {
    this.parse(bytes, 'pvr');
  }
  _parseKTX(bytes: Bytes): void {
    this.parse(bytes, 'ktx');
  }

  /** Replaces the layer's picture by a compressed one. */
  _setCompressedTextureImage(
    data: Uint8Array,
    extension: string,
    format: number | undefined,
    width: number,
    height: number,
    numLevels: number,
    hasSizes: boolean,
  ): void {
    this.showCompressed({ data, extension, format, width, height, numLevels, hasSizes });
  }

  private get gl(): GL {
    return this.engine.canvas.gl!;
  }

  private setSource(source: Source): void {
    // `showCompressed` writes into the texture that the core holds, and that must not be the one a
    // render target draws into.
    if (this.core.target) releaseTexture(this.core);
    Object.assign(this.core, NO_SOURCE, source);
  }

  /** One texel, until the picture is there. */
  private preload(): void {
    const { core, gl } = this;
    if (!canUpload(gl, core)) return;
    const { r, g, b, a } = core.preloadColor ?? {};
    // Each channel falls back by itself, so a colour of only `r`, `g` and `b` is opaque.
    const texel = createTexel(r ?? PRELOAD_GREY, g ?? PRELOAD_GREY, b ?? PRELOAD_GREY, a ?? 1);
    // The size has to be set before `_setCoreTexture`, which works out wrapping and mip levels
    // from it.
    core.width = 1;
    core.height = 1;
    this._setCoreTexture(uploadPicture(gl, core, texel, false));
  }

  /** A preview shows until the picture itself has come. Neither replaces a picture that was set since. */
  private loadPicture(src: string, preloadSrc?: string): void {
    let isLoaded = false;
    loadImage(src, (image) => {
      isLoaded = true;
      if (this.core.src !== src) return;
      this.showPicture(image);
      // Kept once it has been shown, so that `restore` needs no second load. If `showPicture`
      // throws, the picture is not kept.
      this.core.image = image;
    });
    if (!preloadSrc) return;
    loadImage(preloadSrc, (image) => {
      // The preview is not stored in the core, so `restore` can't bring it back in place of the
      // picture.
      if (!isLoaded && this.core.src === src) this.showPicture(image);
    });
  }

  private showPicture(image: Picture): void {
    const { core, gl } = this;
    // `setImage` and `loadPicture` store the picture itself even if this returns here, and
    // `restore` shows it later.
    if (!canUpload(gl, core)) return;
    const picture = fitPicture(gl, image);
    const texture = uploadPicture(gl, core, picture, core.flipY !== false);
    // Measured after fitting, because filters, wrapping and statistics depend on the size that was
    // uploaded.
    const { width, height } = getImageSize(picture);
    core.width = width;
    core.height = height;
    core.mipMapLevels = 0;
    // Must precede `_setCoreTexture`, which passes `compressed` on and judges the mip levels by
    // it.
    this.setCompressed(false);
    this._setCoreTexture(texture);
    // Four bytes for each texel of the first level: 64 by 32 counts as 8192. Generated levels are
    // left out.
    this.countBytes(width * height * 4);
  }

  private loadContainer(): void {
    const { core } = this;
    const { compressedSrc, containerFormat } = core;
    if (!isContainerFormat(containerFormat)) {
      const message = "Compressed textures require containerFormat parameter to be 'dds' or 'pvr'";
      return Plexora_error.fatalError(errors.NODE_CONFIG_EXPECTED, message);
    }
    const onBytes = (bytes: ArrayBuffer) => {
      // Bytes are dropped if the last node has gone or the layer has been given another source in
      // the meantime.
      const isWanted = core.useCount > 0 && core.compressedSrc === compressedSrc;
      if (isWanted) this.setCompressedImage(bytes, containerFormat, compressedSrc);
    };
    retryAfterBreak(
      compressedSrc!,
      (fail) => library._loadBinary(compressedSrc!, onBytes, () => fail({})),
      () => {},
    );
  }

  private parse(bytes: Bytes, format: ContainerFormat): void {
    if (!canUpload(this.gl, this.core)) return;
    const image = readContainer(bytes, format, getCompressedTextureSupport(this.gl));
    // A string is the reason why the container can't be used. The layer then goes on showing the
    // texture it has.
    if (typeof image !== 'string') this.showCompressed(image);
    else Plexora_error.fatalError(errors.ILLEGAL_NODE_CONFIG, image);
  }

  private showCompressed(image: CompressedImage): void {
    const { gl, core } = this;
    if (!canUpload(gl, core)) return;
    const { extension } = image;
    // Asking for the extension also switches it on, which a restored context needs.
    if (!extension || !library._getExtension(gl, extension)) {
      const message = `Compressed texture format ${extension}not available.`;
      return Plexora_error.fatalError(errors.ILLEGAL_NODE_CONFIG, message);
    }
    // Uses the layer's present texture again if there is one, such as that of the preloaded texel.
    const texture = core.texture?.texture ?? gl.createTexture();
    gl.bindTexture(gl.TEXTURE_2D, texture);
    const numLevels = uploadLevels(gl, image, getCompressedTextureSupport(gl));
    // When no level went up, size, sampling and statistics stay as they were.
    if (numLevels === 0) return;
    core.width = image.width;
    core.height = image.height;
    core.mipMapLevels = numLevels;
    this.setCompressed(true);
    this._setCoreTexture(texture);
    // Counts the container's data as it is, not four bytes per texel as for other pictures.
    this.countBytes(image.data.byteLength);
  }

  /** Compressed layers are sampled the other way up, which is written into the shaders. */
  private setCompressed(compressed: boolean): void {
    // `compressed` is part of the hash that `_compile` builds, so just a real change is worth a
    // recompile.
    if (this.core.compressed === compressed) return;
    this.core.compressed = compressed;
    this.engine.coreDirty(this);
  }

  private _setCoreTexture(texture: WebGLTexture | null): void {
    const { gl, core } = this;
    // WebGL 1 repeats a picture and reads its mip levels only if both sides are powers of two: 64
    // by 32 gets both, 30 by 30 gets neither.
    const isPOT = Plexora_math_isPOT(core.width) && Plexora_math_isPOT(core.height);
    const hasLevels = isPOT && hasMipmaps(core);
    const wrap = isPOT ? gl.REPEAT : gl.CLAMP_TO_EDGE;
    const minFilter = this.getSampling(
      'minFilter',
      hasLevels ? gl.LINEAR_MIPMAP_NEAREST : gl.LINEAR,
    );
    const wrapS = this.getSampling('wrapS', wrap);
    const wrapT = this.getSampling('wrapT', wrap);
    // What the GPU can't do with a picture of this size would show it black.
    const usesLevels = minFilter !== gl.LINEAR && minFilter !== gl.NEAREST;
    // Built anew for each picture, since the same sampling names can lead to other filters and
    // wrapping at another size.
    core.texture = new Texture2D(gl, {
      texture,
      minFilter: usesLevels && !hasLevels ? gl.LINEAR : minFilter,
      magFilter: this.getSampling('magFilter', gl.LINEAR),
      wrapS: isPOT ? wrapS : gl.CLAMP_TO_EDGE,
      wrapT: isPOT ? wrapT : gl.CLAMP_TO_EDGE,
      compressed: core.compressed,
      flipY: core.flipY,
    });
    this.engine.display.imageDirty = true;
  }

  private getSampling(property: Sampling, byDefault: number): number | undefined {
    const value = this.core[property];
    if (!value) return byDefault;
    // Takes two steps: `enumMap` gives the name of a constant, and the context gives its value.
    if (enumMap[value]) return (this.gl as any)[enumMap[value]];
    const message = `Unrecognised value for texture node property '${property}' value: '${value}'`;
    Plexora_error.fatalError(errors.ILLEGAL_NODE_CONFIG, message);
    return undefined;
  }

  private restore(): void {
    const { core } = this;
    // What a render target draws has no source in this core to upload again.
    if (core.target) return;
    // The old texture belonged to the lost context. Left here, `showCompressed` would bind it
    // instead of making a new one.
    core.texture = undefined;
    this.preload();
    const { compressedImage, compressedSrc, containerFormat } = core;
    // Kept bytes come before their address, and a kept picture before its own, so something is
    // loaded only if nothing was kept.
    if (compressedImage) this.setCompressedImage(compressedImage, containerFormat, compressedSrc);
    else if (compressedSrc) this.loadContainer();
    else if (core.image) this.showPicture(core.image);
    else if (core.src) this.loadPicture(core.src);
  }

  private countBytes(bytes: number): void {
    const { flags, width, height } = this.core;
    const { stats } = this.engine;
    // The first name whose bit is set decides. A layer that matches none of them is counted under
    // an empty name.
    const target = COUNTED_TARGETS.find((name) => flags & TEXTURE_FLAGS[name]) ?? '';
    const counts = (stats.textures[target] ??= { memory: 0 });
    const size = `${width}x${height}`;
    // These are running totals of uploads: showing another picture adds to them, and nothing is
    // taken off here.
    counts[size] = (counts[size] ?? 0) + 1;
    counts['memory'] += bytes;
    stats.memory.textures += bytes;
  }
}

function isContainerFormat(name: string | undefined): name is ContainerFormat {
  return name === 'dds' || name === 'pvr' || name === 'ktx';
}

/** Compressed levels can't be generated, and a chain with a gap would be sampled as black. */
function hasMipmaps({ compressed, mipMapLevels, width, height }: TextureLayerCore): boolean {
  // A side of 8 needs 4 levels (8, 4, 2 and 1): log2(8) is 3, and the count must be greater. The
  // lower bound of 1 means that a single level never counts as a chain.
  return !compressed || mipMapLevels > Math.max(1, Math.log2(Math.max(width, height)));
}
