import { TEXTURE_BLEND_MODES, TEXTURE_TARGETS } from '../../render/core/flags';
import { Plexora, requestImage, retryAfterBreak } from '../../render/plexora';
import { countdown } from '../core/countdown';
import { events } from '../core/events';
import { log } from '../core/log';
import { stats } from '../core/stats';
import { utils } from '../core/utils';
import {
  holdsTexture,
  SWIZZLED_NORMALS,
  TEXTURE_FORMATS,
  type TextureFormat,
} from './texture-formats';

/** A picture on a surface, as content describes it; once loaded, the configuration of a texture node. */
export interface TextureLayer {
  type?: 'texture';
  src?: string | null;
  uri?: string;
  applyTo?: string;
  blendMode?: string;
  blendFactor?: number;
  preloadColor?: unknown;
  preloadSrc?: string;
  /** Its compressed form has the channels of a normal map in other places. */
  swizzledNormals?: boolean;
  compressedSrc?: string | null;
  containerFormat?: string;
  compressedImage?: ArrayBuffer;
  image?: HTMLImageElement;
}

/** Nobody who can do without pictures for a while waits longer. */
const LONGEST_WAIT = 10_000; // ms

/** Content says "add" where it means "over". */
const BLEND_MODES = new Map([
  ['add', 'over'],
  ['hack_add', 'add'],
]);

/** Loads the pictures of texture layers. */
export const textures = {
  /** The one that the GPU reads, once it has been asked. */
  format: undefined as TextureFormat | null | undefined,
  /** How many lists are still loading that somebody goes on without. */
  late: 0,

  /**
   * Replaces the layers in the list by loaded ones, and drops those without a picture or of no known kind. When that
   * takes long, `goOn` is called before `done`.
   */
  load(
    layers: TextureLayer[] | null | undefined,
    done: (isLate?: boolean) => void,
    goOn?: () => void,
  ): void {
    if (layers) utils.filterInPlace(layers, isKnown);
    if (!layers?.length) return done();
    if (textures.format === undefined) {
      textures.format =
        TEXTURE_FORMATS.find(({ extension }) => Plexora.checkExtension(extension)) ?? null;
    }
    let isLate = false;
    const onImpatience = () => {
      isLate = true;
      textures.late++;
      goOn!();
    };
    const timer = goOn && setTimeout(onImpatience, LONGEST_WAIT);
    const onLayer = countdown(layers.length, () => {
      clearTimeout(timer);
      utils.filterInPlace(layers, ({ image, compressedImage }) => image || compressedImage);
      done(isLate);
      if (isLate && !--textures.late) events.fire('assets.textures.finish');
    });
    layers.forEach((layer, index) => {
      layers[index] = readLayer(layer);
    });
    for (const layer of [...layers]) loadLayer(layer, onLayer);
  },
};

/** To the render library, any other is a fatal error, which one wrong word must not cause. */
function isKnown({ src, applyTo, blendMode }: TextureLayer): boolean {
  const blend = BLEND_MODES.get(blendMode ?? '') ?? blendMode;
  const hasTarget = !applyTo || TEXTURE_TARGETS.has(applyTo);
  if (hasTarget && (!blend || TEXTURE_BLEND_MODES.has(blend))) return true;
  log.error('Orvex.assets.textures', `No such kind of layer: ${applyTo}, ${blendMode} (${src})`);
  return false;
}

function readLayer(layer: TextureLayer): TextureLayer {
  const { src, uri, applyTo, blendMode = '', blendFactor, preloadColor, preloadSrc } = layer;
  const source = src ?? uri ?? '';
  const record: TextureLayer = {
    src: source,
    applyTo,
    blendMode: BLEND_MODES.get(blendMode) ?? layer.blendMode,
    blendFactor,
    preloadColor,
    preloadSrc,
    swizzledNormals: layer.swizzledNormals ?? false,
    compressedSrc: null,
  };
  const format = findFormat(record);
  if (format) {
    record.compressedSrc = source.replace(/\.(jpg|jpeg|png)$/, '') + format.suffix;
    record.containerFormat = format.container;
    record.swizzledNormals &&= format.container === 'dds';
  }
  return record;
}

function findFormat({ applyTo, swizzledNormals }: TextureLayer): TextureFormat | null | undefined {
  const isSwizzled = applyTo === 'normals' && swizzledNormals === true;
  return isSwizzled && textures.format === TEXTURE_FORMATS[0] ? SWIZZLED_NORMALS : textures.format;
}

function loadLayer(layer: TextureLayer, done: () => void): void {
  const url = layer.compressedSrc;
  if (!url) return loadPicture(layer, done);
  const fallBack = () => {
    layer.compressedSrc = null;
    loadPicture(layer, done);
  };
  const onBytes = (bytes: ArrayBuffer) => {
    if (!holdsTexture(bytes, textures.format!)) {
      log.error('Orvex.assets.textures', `Unreadable texture: ${url}`);
      return fallBack();
    }
    layer.type = 'texture';
    layer.compressedImage = bytes;
    layer.src = null;
    if (stats.trackingDownloadSize) countBytes(url, utils.binaryGzipSize(bytes));
    done();
  };
  retryAfterBreak(url, (fail) => utils.getBinary(url, onBytes, fail), fallBack);
}

function loadPicture(layer: TextureLayer, done: () => void): void {
  const url = layer.src!;
  const image = new Image();
  image.onload = () => {
    layer.type = 'texture';
    layer.image = image;
    done();
  };
  requestImage(image, url, done);
  layer.src = null;
  layer.swizzledNormals = false;
  if (stats.trackingDownloadSize) {
    utils.getBinary(url, ({ byteLength }) => countBytes(url, byteLength));
  }
}

function countBytes(url: string, size: number): void {
  stats.textureDownloadSizes[url] = size;
  stats.textureDownloadTotal += size;
}
