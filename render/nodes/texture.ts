import { errors, Plexora_error } from '../core/errors';
import { TEXTURE_FLAGS } from '../core/flags';
import { library } from '../core/library';
import { Plexora_math_isPOT } from '../core/math';
import { Plexora_NodeFactory } from '../core/node-factory';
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
import { getImageSize, loadImage, type Picture } from './image-loader';
import { Node } from './node';
import { StateStack } from './state-stack';
import { getTargetTexture } from './texture-target';

interface Pair {
  x: number;
  y: number;
}

type Bytes = ArrayBuffer | ArrayBufferView;
type Sampling = 'minFilter' | 'magFilter' | 'wrapS' | 'wrapT';

/** One texture, and what it does to the surface. */
export interface TextureLayerCore extends StateCore, Partial<Record<Sampling, string>> {
  texture?: Texture2D;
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
  mipMapLevels: number;
  /** The texture holds a compressed picture, which can't be turned upside down at upload. */
  compressed: boolean;
  src?: string | null;
  image?: Picture | null;
  compressedSrc?: string | null;
  compressedImage?: Bytes | null;
  containerFormat?: string;
  target?: Node | null;
  drawTexture: boolean;
  translate?: Pair;
  scale?: Pair;
  rotate?: number;
  preloadColor?: number[];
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

const PRELOAD_GREY = 0.57735;

const TARGETS = [
  'baseColor',
  'specular',
  'emit',
  'alpha',
  'normals',
  'shine',
  'metallic',
  'roughness',
  'occlusion',
  'transparency',
  'metallicRoughness',
];
const BLEND_MODES = ['add', 'multiply', 'over', 'conditionalAlpha'];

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
  declare core: TextureLayerCore;
  private state?: TextureState;

  static load(): void {
    states.load();
    Plexora_NodeFactory.addNodeType('texture', TextureMap);
  }

  override _init(config: NodeConfig): void {
    const { core } = this;
    if (core.useCount !== 1) return;
    const { applyTo, flags } = readFlags(config);
    core.uvLayerIdx = readUVLayer(config['applyFrom']);
    core.flags = flags;
    core.blendFactor = config['blendFactor'] ?? 1;
    core.isNormalMap = applyTo === 'normals';
    core.isAlphaMap = applyTo === 'alpha';
    core.isTransparencyMap = applyTo === 'transparency';
    const { minFilter, magFilter, wrapS, wrapT, flipY, preloadColor } = config as any;
    Object.assign(core, { minFilter, magFilter, wrapS, wrapT, flipY });
    core.preloadColor = preloadColor && [
      preloadColor.r ?? 0,
      preloadColor.g ?? 0,
      preloadColor.b ?? 0,
      preloadColor.a ?? 1,
    ];
    core.containerFormat = config['containerFormat'];
    core.compressed = false;
    core.mipMapLevels = 0;
    core.drawTexture = !!config['drawTexture'];
    core.webglRestored = () => this.restore();
    this.preload();

    const { compressedImage, compressedSrc, image, src, preloadSrc } = config as any;
    if (compressedImage) {
      this.setCompressedImage(compressedImage, core.containerFormat, compressedSrc);
    } else if (compressedSrc) {
      core.compressedSrc = compressedSrc;
      this.loadContainer();
    } else if (image) {
      this.setImage(image);
    } else if (src) {
      core.src = src;
      this.loadPicture(src, preloadSrc);
    }
  }

  override _compile(): void {
    this.state ??= this.engine._coreFactory.getCore('texture') as TextureState;
    const { core, state } = this;
    const enclosing = states.getEnclosing(this);
    state.layers = [...(enclosing.layers ?? []), core];
    state.transparent = core.isAlphaMap || core.isTransparencyMap || enclosing.transparent;
    state.drawLayerIndex = core.drawTexture ? state.layers.length - 1 : undefined;
    state.hash = state.layers
      .map(({ uvLayerIdx, flags, compressed }) => {
        return `/${uvLayerIdx}/${flags}${compressed ? '/comp' : ''}`;
      })
      .join('');
    states.compileBelow(this, state);
  }

  override _destroy(): void {
    const { core } = this;
    if (core.useCount === 1 && !core.target) core.texture?.destroy();
    if (this.state) this.engine._coreFactory.putCore(this.state);
  }

  setSrc(src: string): void {
    this.setSource({ src });
    this.loadPicture(src);
  }

  setImage(image: Picture): void {
    this.setSource({ image });
    this.uploadPicture(image);
  }

  setCompressedImage(bytes: Bytes, containerFormat?: string, compressedSrc?: string): void {
    // With an address the bytes can be loaded again, without one they are kept.
    this.setSource(compressedSrc ? { compressedSrc } : { compressedImage: bytes });
    this.core.containerFormat = containerFormat;
    this.parse(
      bytes,
      containerFormat === 'dds' || containerFormat === 'pvr' ? containerFormat : 'ktx',
    );
  }

  setTarget(node: Node): void {
    const texture = getTargetTexture(node);
    if (!texture) return;
    this.setSource({ target: node });
    this.core.texture = texture;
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
    this.core.translate = { x: x ?? translate?.x ?? 0, y: y ?? translate?.y ?? 0 };
    this.engine.display.imageDirty = true;
  }
  getTranslate(): Pair | undefined {
    return this.core.translate;
  }
  setScale({ x, y }: Partial<Pair>): void {
    const { scale } = this.core;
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
    this.uploadCompressed({ data, extension, format, width, height, numLevels, hasSizes });
  }

  private setSource(source: Partial<TextureLayerCore>): void {
    const none = {
      src: null,
      image: null,
      compressedSrc: null,
      compressedImage: null,
      target: null,
    };
    Object.assign(this.core, none, source);
  }

  private get gl(): GL {
    return this.engine.canvas.gl!;
  }

  /** Nobody uses the layer any more, or there is no context to upload to. */
  private isObsolete(): boolean {
    return this.core.useCount === 0 || this.gl.isContextLost();
  }

  /** One texel, until the picture is there. */
  private preload(): void {
    if (this.isObsolete()) return;
    const { gl, core } = this;
    const color = core.preloadColor ?? [PRELOAD_GREY, PRELOAD_GREY, PRELOAD_GREY, 1];
    const texel = new Uint8Array(color.map((component) => Math.floor(255 * component)));
    const texture = gl.createTexture();
    gl.bindTexture(gl.TEXTURE_2D, texture);
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, 1, 1, 0, gl.RGBA, gl.UNSIGNED_BYTE, texel);
    core.width = 1;
    core.height = 1;
    this._setCoreTexture(texture);
  }

  /** A preview shows until the picture itself has come. */
  private loadPicture(src: string, preloadSrc?: string): void {
    let isLoaded = false;
    loadImage(src, (image) => {
      isLoaded = true;
      this.uploadPicture(image);
    });
    if (!preloadSrc) return;
    loadImage(preloadSrc, (image) => {
      if (!isLoaded) this.uploadPicture(image);
    });
  }

  private uploadPicture(image: Picture): void {
    if (this.isObsolete()) return;
    const { gl, core } = this;
    const texture = core.texture?.texture ?? gl.createTexture();
    gl.bindTexture(gl.TEXTURE_2D, texture);
    gl.pixelStorei(gl.UNPACK_FLIP_Y_WEBGL, core.flipY !== false);
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, image);
    const { width, height } = getImageSize(image);
    core.width = width;
    core.height = height;
    core.mipMapLevels = 0;
    this.setCompressed(false);
    this._setCoreTexture(texture);
    this.countBytes(width * height * 4);
  }

  private loadContainer(): void {
    const { compressedSrc, containerFormat } = this.core;
    if (!['dds', 'pvr', 'ktx'].includes(containerFormat!)) {
      const message = "Compressed textures require containerFormat parameter to be 'dds' or 'pvr'";
      return Plexora_error.fatalError(errors.NODE_CONFIG_EXPECTED, message);
    }
    library._loadBinary(compressedSrc!, (bytes) =>
      this.parse(bytes, containerFormat as ContainerFormat),
    );
  }

  private parse(bytes: Bytes, format: ContainerFormat): void {
    if (this.isObsolete()) return;
    const image = readContainer(bytes, format, getCompressedTextureSupport(this.gl));
    if (typeof image !== 'string') this.uploadCompressed(image);
    else Plexora_error.fatalError(errors.ILLEGAL_NODE_CONFIG, image);
  }

  private uploadCompressed(image: CompressedImage): void {
    const { gl, core } = this;
    const { extension } = image;
    // Asking for the extension also switches it on, which a restored context needs.
    if (!extension || !library._getExtension(gl, extension)) {
      const message = `Compressed texture format ${extension}not available.`;
      return Plexora_error.fatalError(errors.ILLEGAL_NODE_CONFIG, message);
    }
    const texture = core.texture?.texture ?? gl.createTexture();
    gl.bindTexture(gl.TEXTURE_2D, texture);
    core.width = image.width;
    core.height = image.height;
    core.mipMapLevels = image.numLevels;
    this.setCompressed(true);
    const numUploaded = uploadLevels(gl, image, getCompressedTextureSupport(gl));
    const numLevels = Math.floor(Math.log2(Math.max(image.width, image.height))) + 1;
    // A chain of levels with a gap would be sampled as black.
    if (numUploaded < numLevels) core.mipMapLevels = 1;
    this._setCoreTexture(texture);
    this.countBytes(image.data.byteLength);
  }

  /** Compressed layers are sampled the other way up, which is written into the shaders. */
  private setCompressed(compressed: boolean): void {
    if (this.core.compressed === compressed) return;
    this.core.compressed = compressed;
    // Nodes elsewhere can share the layer.
    this.engine.branchDirty(this.getScene());
  }

  private _setCoreTexture(texture: WebGLTexture | null): void {
    const { gl, core } = this;
    const isPOT = Plexora_math_isPOT(core.width) && Plexora_math_isPOT(core.height);
    const usesMipmaps = isPOT && core.mipMapLevels !== 1;
    const wrap = isPOT ? gl.REPEAT : gl.CLAMP_TO_EDGE;
    core.texture = new Texture2D(gl, {
      texture,
      minFilter: this.getSampling('minFilter', usesMipmaps ? gl.LINEAR_MIPMAP_NEAREST : gl.LINEAR),
      magFilter: this.getSampling('magFilter', gl.LINEAR),
      wrapS: this.getSampling('wrapS', wrap),
      wrapT: this.getSampling('wrapT', wrap),
      compressed: core.compressed,
      flipY: core.flipY,
    });
    this.engine.display.imageDirty = true;
  }

  private getSampling(property: Sampling, byDefault: number): number | undefined {
    const value = this.core[property];
    if (!value) return byDefault;
    if (enumMap[value]) return (this.gl as any)[enumMap[value]];
    const message = `Unrecognised value for texture node property '${property}' value: '${value}'`;
    Plexora_error.fatalError(errors.ILLEGAL_NODE_CONFIG, message);
    return undefined;
  }

  private restore(): void {
    const { src, image, compressedSrc, compressedImage, containerFormat, target } = this.core;
    if (target) return;
    this.core.texture = undefined;
    this.preload();
    if (compressedSrc) this.loadContainer();
    else if (compressedImage)
      this.parse(compressedImage, (containerFormat ?? 'ktx') as ContainerFormat);
    else if (image) this.uploadPicture(image);
    else if (src) this.loadPicture(src);
  }

  private countBytes(bytes: number): void {
    const { flags, width, height } = this.core;
    const { stats } = this.engine;
    const target = COUNTED_TARGETS.find((name) => flags & TEXTURE_FLAGS[name]) ?? '';
    const counts = (stats.textures[target] ??= { memory: 0 });
    const size = `${width}x${height}`;
    counts[size] = (counts[size] ?? 0) + 1;
    counts['memory'] += bytes;
    stats.memory.textures += bytes;
  }
}

function readFlags(config: NodeConfig): { applyTo: string; flags: number } {
  let { applyTo = 'baseColor' } = config as { applyTo?: string };
  const { blendMode = 'multiply', swizzledNormals } = config as any;
  if (applyTo === 'color') applyTo = 'baseColor';
  const isTarget = TARGETS.includes(applyTo);
  if (!isTarget) {
    const message = `texture applyTo value is unsupported: ${applyTo}`;
    Plexora_error.fatalError(errors.NODE_CONFIG_EXPECTED, message);
  }
  const isBlendMode = BLEND_MODES.includes(blendMode);
  if (!isBlendMode) {
    const message =
      "texture layer blendMode value is unsupported - should be either 'add' or 'multiply'";
    Plexora_error.fatalError(errors.NODE_CONFIG_EXPECTED, message);
  }
  const bits = TEXTURE_FLAGS as Record<string, number>;
  const targetBit = isTarget ? (bits[applyTo] ?? 0) : 0;
  const blendBit = isBlendMode ? bits[blendMode] : 0;
  const optionBit = swizzledNormals ? TEXTURE_FLAGS.swizzledNormals : 0;
  return { applyTo, flags: targetBit | blendBit | optionBit };
}

function readUVLayer(applyFrom = 'uv'): number {
  if (!applyFrom.startsWith('uv')) {
    reject("texture applyFrom value is unsupported - should be 'uv<index>'");
  }
  if (applyFrom === 'uv') return 0;
  const index = parseInt(applyFrom.slice(2), 10);
  if (Number.isInteger(index)) return index;
  reject("texture applyFrom value invalid - should be 'uv<index>'");
  return 0;
}

function reject(message: string): void {
  Plexora_error.fatalError(errors.NODE_CONFIG_EXPECTED, message);
}
