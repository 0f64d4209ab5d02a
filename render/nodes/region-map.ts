import { errors, Plexora_error } from '../core/errors';
import { Plexora_NodeFactory } from '../core/node-factory';
import { Texture2D } from '../gl/texture-2d';
import type { NodeConfig, RGB, StateCore } from '../types';
import { loadImage, type Picture } from './image-loader';
import { Node } from './node';
import { StateStack } from './state-stack';
import { getTargetTexture } from './texture-target';

export interface RegionDataEntry {
  color: { r: number; g: number; b: number; a?: number };
  data: unknown;
}

export interface RegionMapCore extends StateCore {
  texture?: Texture2D;
  src?: string | null;
  image?: Picture | null;
  target?: Node | null;
  uvLayerIdx?: number;
  regionColor: Float32Array;
  highlightFactor: Float32Array;
  hideAlpha: number;
  regionData: RegionDataEntry[];
  mode: string;
  transparent: boolean;
  hash: string;
}

const MODES = ['info', 'highlight', 'hide', 'isolate'];

/** Shown until the picture is there. No region has this colour. */
const PRELOAD_TEXEL = new Uint8Array([147, 147, 147, 255]);

const states = new StateStack<RegionMapCore>('regionMap', {
  type: 'regionMap',
  coreId: null,
  stateId: 0,
  useCount: 0,
  regionColor: new Float32Array([-1, -1, -1]),
  highlightFactor: new Float32Array([1.5, 1.5, 0]),
  hideAlpha: 0,
  regionData: [],
  mode: 'info',
  transparent: false,
  empty: true,
  hash: '',
});

/** Divides surfaces into regions by the flat colours of a picture. */
export class RegionMap extends Node {
  declare core: RegionMapCore;

  static load(): void {
    states.load();
    Plexora_NodeFactory.addNodeType('regionMap', RegionMap);
  }

  override _init(config: NodeConfig): void {
    const { core } = this;
    if (core.useCount !== 1) return;
    core.uvLayerIdx = readUVLayer(config['applyFrom']);
    core.transparent = false;
    core.webglRestored = () => this.restore();
    const { src, image } = config as Record<string, any>;
    if (src || image) this.preload();
    if (src) this.setSrc(src);
    else if (image) this.setImage(image);
    this.setRegionColor(config['regionColor']);
    this.setHighlightFactor(config['highlightFactor']);
    this.setHideAlpha(config['hideAlpha']);
    this.setRegionData(config['regionData']);
    this.setMode(config['mode']);
  }

  override _compile(): void {
    states.compileBelow(this, this.core);
  }

  override _destroy(): void {
    const { core } = this;
    if (core.useCount === 1 && !core.target) core.texture?.destroy();
  }

  setSrc(src: string): void {
    Object.assign(this.core, { image: null, target: null, src });
    this.load(src);
  }

  setImage(image: Picture): void {
    Object.assign(this.core, { src: null, target: null, image });
    this.upload(image);
  }

  setTarget(node: Node): void {
    const texture = getTargetTexture(node);
    if (!texture) return;
    Object.assign(this.core, { src: null, image: null, target: node, texture });
    this.engine.display.imageDirty = true;
  }

  setRegionColor(color: RGB = {}): this {
    this.core.regionColor = new Float32Array([color.r ?? -1, color.g ?? -1, color.b ?? -1]);
    return this.redraw();
  }

  setHighlightFactor(factor: RGB = {}): this {
    this.core.highlightFactor = new Float32Array([factor.r ?? 1.5, factor.g ?? 1.5, factor.b ?? 0]);
    return this.redraw();
  }

  setHideAlpha(alpha?: number | null): this {
    this.core.hideAlpha = alpha ?? 0;
    return this.redraw();
  }

  setRegionData(data: RegionDataEntry[] = []): this {
    this.core.regionData = data;
    return this;
  }

  setMode(mode?: string): this {
    const { core } = this;
    const wasTransparent = core.transparent;
    core.mode = MODES.includes(mode!) ? mode! : 'info';
    core.transparent = core.mode === 'hide' || core.mode === 'isolate';
    if (core.transparent !== wasTransparent) this.engine.display.objectListDirty = true;
    core.hash = `reg-${core.mode}`;
    this.engine.branchDirty(this);
    return this.redraw();
  }

  private load(src: string): void {
    loadImage(src, (image) => {
      if (this.core.src === src) this.upload(image);
    });
  }

  private preload(): void {
    const { gl } = this.engine.canvas;
    this.fill(gl!.createTexture(), (target) => {
      const { RGBA, UNSIGNED_BYTE } = gl!;
      gl!.texImage2D(target, 0, RGBA, 1, 1, 0, RGBA, UNSIGNED_BYTE, PRELOAD_TEXEL);
    });
  }

  private upload(image: Picture): void {
    const gl = this.engine.canvas.gl!;
    this.fill(this.core.texture?.texture ?? gl.createTexture(), (target) => {
      gl.pixelStorei(gl.UNPACK_FLIP_Y_WEBGL, true);
      gl.texImage2D(target, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, image);
    });
  }

  private fill(texture: WebGLTexture | null, upload: (target: number) => void): void {
    const gl = this.engine.canvas.gl!;
    if (gl.isContextLost() || this.core.useCount === 0) return;
    gl.bindTexture(gl.TEXTURE_2D, texture);
    upload(gl.TEXTURE_2D);
    this.core.texture = new Texture2D(gl, {
      texture,
      minFilter: gl.NEAREST_MIPMAP_NEAREST,
      magFilter: gl.NEAREST,
      wrapS: gl.REPEAT,
      wrapT: gl.REPEAT,
    });
    this.engine.display.imageDirty = true;
  }

  private restore(): void {
    const { src, image } = this.core;
    if (!src && !image) return;
    this.core.texture = undefined;
    this.preload();
    if (image) this.upload(image);
    else this.load(src!);
  }

  private redraw(): this {
    this.engine.display.imageDirty = true;
    return this;
  }
}

function readUVLayer(applyFrom = 'uv'): number | undefined {
  if (applyFrom === 'uv') return 0;
  if (/^uv\d+$/.test(applyFrom)) return +applyFrom.slice(2);
  const problem = applyFrom.startsWith('uv') ? 'invalid' : 'is unsupported';
  const message = `texture applyFrom value ${problem} - should be 'uv<index>'`;
  Plexora_error.fatalError(errors.NODE_CONFIG_EXPECTED, message);
  return undefined;
}
