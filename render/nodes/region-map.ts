/*
 * Lays a picture of flat colours over the surfaces below a node, so that one region can be
 * highlighted, hidden or shown alone. The picture comes from an address, an image or another
 * node's target; the first two pass through show, which fits and uploads them, and a grey texel
 * stands in while an address loads. The source kept on the core tells a late load whether it is
 * still wanted, and tells a restored context what to upload again.
 */
import { errors, Plexora_error } from '../core/errors';
import { Plexora_math_isPOT } from '../core/math';
import { Plexora_NodeFactory } from '../core/node-factory';
import { Texture2D } from '../gl/texture-2d';
import type { NodeConfig, RGB } from '../types';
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

export interface RegionDataEntry {
  color: { r: number; g: number; b: number; a?: number };
  data: unknown;
}

export interface RegionMapCore extends PictureCore {
  src?: string;
  /** The picture in the texture, which a restored context gets again. */
  image?: Picture;
  /** Which set of texture coordinates the map lies on; -1 for none. */
  uvLayerIdx: number;
  /**
   * With -1 in its channels it matches no colour, so no region is singled out.
   */
  regionColor: Float32Array;
  highlightFactor: Float32Array;
  hideAlpha: number;
  regionData: RegionDataEntry[];
  mode: string;
  transparent: boolean;
  hash: string;
}

const MODES = ['info', 'highlight', 'hide', 'isolate'];

const states = new StateStack<RegionMapCore>('regionMap', {
  type: 'regionMap',
  coreId: null,
  stateId: 0,
  useCount: 0,
  uvLayerIdx: 0,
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
    core.uvLayerIdx = readUVLayer(config['applyFrom'] ?? 'uv');
    // Each core needs arrays of its own before the setters below write into them in place; those
    // of the default core must stay as they are.
    core.regionColor = new Float32Array(3);
    core.highlightFactor = new Float32Array(3);
    core.transparent = false;
    core.webglRestored = () => this.restore();
    const { src, image } = config as Record<string, any>;
    // Gives the map a texture to draw with until the picture is there.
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
    // With a higher count, other nodes still draw with this texture.
    if (this.core.useCount === 1) releaseTexture(this.core);
  }

  setSrc(src: string): void {
    // The address must be on the core before loading starts, since the callback compares against
    // it.
    this.setSource({ src });
    this.load(src);
  }

  setImage(image: Picture): void {
    // Forgets the address as well, so a load still under way is dropped when it arrives.
    this.setSource({});
    this.show(image);
    // What the GPU refuses must not come back with a restored context.
    this.core.image = image;
  }

  setTarget(node: Node): void {
    if (!takeTarget(this.core, node)) return;
    // Drops a pending load too, and leaves restore with nothing to upload.
    Object.assign(this.core, { src: undefined, image: undefined });
    this.redraw();
  }

  setRegionColor(color?: RGB | null): this {
    this.core.regionColor.set([color?.r ?? -1, color?.g ?? -1, color?.b ?? -1]);
    return this.redraw();
  }

  /**
   * Each missing channel has its own default: { r: 0.2 } gives 0.2, 1.5, 0.
   */
  setHighlightFactor(factor?: RGB | null): this {
    this.core.highlightFactor.set([factor?.r ?? 1.5, factor?.g ?? 1.5, factor?.b ?? 0]);
    return this.redraw();
  }

  setHideAlpha(alpha?: number | null): this {
    this.core.hideAlpha = alpha ?? 0;
    return this.redraw();
  }

  setRegionData(data?: RegionDataEntry[] | null): this {
    this.core.regionData = data ?? [];
    return this;
  }

  /**
   * Anything not in MODES, undefined included, becomes info. Hiding and isolating count as
   * transparent, so going from info to hide marks the object list, and going from hide to isolate
   * doesn't. The hash carries the mode, as in reg-hide, and each call asks for a compile.
   */
  setMode(mode?: string): this {
    const { core } = this;
    const wasTransparent = core.transparent;
    core.mode = MODES.includes(mode!) ? mode! : 'info';
    core.transparent = core.mode === 'hide' || core.mode === 'isolate';
    if (core.transparent !== wasTransparent) this.engine.display.objectListDirty = true;
    core.hash = `reg-${core.mode}`;
    this.engine.coreDirty(this);
    return this.redraw();
  }

  private setSource(source: Pick<RegionMapCore, 'src' | 'image'>): void {
    // Only a target's texture is released here; an earlier picture stays in use until show
    // replaces it.
    if (this.core.target) releaseTexture(this.core);
    Object.assign(this.core, { src: undefined, image: undefined, ...source });
  }

  private load(src: string): void {
    loadImage(src, (image) => {
      // If a second address is set before the first has loaded, the first no longer matches and
      // its picture is thrown away.
      if (this.core.src !== src) return;
      this.show(image);
      this.core.image = image;
    });
  }

  private show(image: Picture): void {
    const { core } = this;
    const gl = this.engine.canvas.gl!;
    if (!canUpload(gl, core)) return;
    const picture = fitPicture(gl, image, false);
    // Measured after fitting, since that can change the size and with it the choice below.
    const { width, height } = getImageSize(picture);
    // The GPU repeats and shrinks no others.
    const isPOT = Plexora_math_isPOT(width) && Plexora_math_isPOT(height);
    const wrap = isPOT ? gl.REPEAT : gl.CLAMP_TO_EDGE;
    // Filtering takes the nearest texel throughout, because a mix of two region colours would be
    // the colour of neither.
    core.texture = new Texture2D(gl, {
      texture: uploadPicture(gl, core, picture, true),
      minFilter: isPOT ? gl.NEAREST_MIPMAP_NEAREST : gl.NEAREST,
      magFilter: gl.NEAREST,
      wrapS: wrap,
      wrapT: wrap,
    });
    this.redraw();
  }

  /** No region has this grey. */
  private preload(): void {
    this.show(createTexel(PRELOAD_GREY, PRELOAD_GREY, PRELOAD_GREY, 1));
  }

  private restore(): void {
    const { src, image } = this.core;
    if (!src && !image) return;
    // The old texture went with the lost context. A picture that had already loaded is shown again
    // without a second request, even if it came from an address.
    this.core.texture = undefined;
    this.preload();
    if (image) this.show(image);
    else this.load(src!);
  }

  private redraw(): this {
    this.engine.display.imageDirty = true;
    return this;
  }
}

/**
 * 'uv' gives 0 and 'uv2' gives 2, while 'uv2b' is reported as invalid and 'normal' as unsupported.
 * If the report returns, -1 puts the map on no coordinates.
 */
function readUVLayer(applyFrom: string): number {
  if (applyFrom === 'uv') return 0;
  if (/^uv\d+$/.test(applyFrom)) return Number(applyFrom.slice(2));
  const problem = applyFrom.startsWith('uv') ? 'invalid' : 'is unsupported';
  const message = `texture applyFrom value ${problem} - should be 'uv<index>'`;
  Plexora_error.fatalError(errors.NODE_CONFIG_EXPECTED, message);
  return -1;
}
